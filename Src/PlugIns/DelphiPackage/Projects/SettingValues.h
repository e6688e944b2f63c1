#pragma once

#include "PlugIns/DelphiPackage/Settings/CompilerOptions.h"

#include <optional>

// What the loaders of all project formats share.
namespace Orvane::Delphi {

// Named values of one section of a project's settings.
class TSettingValues {
public:
  virtual ~TSettingValues() = default;
  virtual std::optional<Text> Find(TextView name) const = 0;

  virtual Text ReadText(TextView name, TextView fallback = {}) const {
    return Find(name).value_or(Text(fallback));
  }
  virtual bool ReadBool(TextView name, bool fallback) const;
  virtual int32_t ReadInteger(TextView name, int32_t fallback) const;
  // "error" is more than true.
  TCodeGearTriState ReadTriState(TextView name, TCodeGearTriState fallback) const;
};

bool IsTrue(TextView text);  // "1" or "true"

// Most formats name the switches of the compiler by their letters, and the later ones by words.
enum class TSwitchNames { Letters, Words };
void LoadSwitches(const TSettingValues& values, TSwitchNames names, TDelphiCompilerOptions& options);
// Numbers that say more than yes and no; others change nothing.
void SetRecordFieldAlign(int32_t bytes, TDelphiCompilerOptions& options);
void SetReferenceInfo(int32_t level, TDelphiCompilerOptions& options);

// All that `version` knows; only what isn't as usual is listed.
void LoadWarnings(const TSettingValues& values, TCompilerVersion version, TDelphiCompilerOptions& options);
// The same warnings as lines for those who choose from them: "SYMBOL_DEPRECATED=Symbol deprecated|1", with the
// number of the usual state at the end.
void DescribeWarnings(TCompilerVersion version, TStrings& lines);

}  // namespace Orvane::Delphi
