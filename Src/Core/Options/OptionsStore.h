#pragma once

#include "Core/Options/Forward.h"
#include "Core/Options/OptionsFile.h"
#include "Runtime/Variant.h"

#include <map>

namespace Orvane {

// Reads and writes named values in one section of the settings at a time. Reading needs a fallback, for a
// value that isn't there or can't be converted. What is written reaches the file with `Commit`, at the latest
// when the store goes.
class TPMOptionsStore : public TObject {
public:
  explicit TPMOptionsStore(TPMOptionType type) : TPMOptionsStore(type, TOptionsFile::Of(type)) {}
  TPMOptionsStore(TPMOptionType type, TOptionsFile& file) : FType(type), FFile(file) {}
  void BeforeDestruction() override;

  TPMOptionType GetOptionType() const { return FType; }
  const Text& GetFilename() const { return FFile.Path(); }

  // `erase` removes all values of the section first.
  void SetKey(TextView key, bool erase = false);
  void PushKey(TextView key, bool erase = false);  // a section within the current one
  void PopKey();                                   // back to where `PushKey` was called
  bool HasKey(TextView key) const;
  void GetSectionNames(TStrings& names) const;
  void ReadCurrentSectionNames(TStrings& names) const;  // of its values
  bool ValueExists(TextView name) const;

  Text ReadString(TextView name, TextView fallback) const;
  int64_t ReadInteger(TextView name, int64_t fallback) const;
  bool ReadBool(TextView name, bool fallback) const;  // "True" and "False", or a number
  double ReadFloat(TextView name, double fallback) const;
  TDateTime ReadDateTime(TextView name, TDateTime fallback) const;
  TDateTime ReadDate(TextView name, TDateTime fallback) const { return ReadDateTime(name, fallback); }
  TDateTime ReadTime(TextView name, TDateTime fallback) const { return ReadDateTime(name, fallback); }
  Variant ReadValue(TextView name, const Variant& fallback) const;  // in the type of the fallback

  // The values that can't be read as what they are for, by name and text. The reader has got the fallback.
  const std::map<Text, Text>& GetRefused() const { return FRefused; }
  void Refuse(TextView name) const { FRefused.emplace(name, ReadString(name, {})); }

  // A value without a name is passed over.
  void WriteString(TextView name, TextView value);
  void WriteInteger(TextView name, int64_t value);
  void WriteBool(TextView name, bool value) { WriteInteger(name, value); }
  void WriteFloat(TextView name, double value);
  void WriteDateTime(TextView name, TDateTime value);
  void WriteDate(TextView name, TDateTime value) { WriteDateTime(name, value); }
  void WriteTime(TextView name, TDateTime value) { WriteDateTime(name, value); }
  void WriteValue(TextView name, const Variant& value);

  void Commit();

private:
  const Text& Section() const;  // raises when there is none
  template <class T> T Checked(TextView name, const std::optional<T>& value, T fallback) const;

  const TPMOptionType FType;
  TOptionsFile& FFile;
  Text FSection;
  std::vector<Text> FKeyStack;
  bool FModified = false;
  mutable std::map<Text, Text> FRefused;
};

inline Ref<TPMOptionsStore> NewOptionsReader(TPMOptionType type) { return Make<TPMOptionsStore>(type); }
inline Ref<TPMOptionsStore> NewOptionsWriter(TPMOptionType type) { return Make<TPMOptionsStore>(type); }

}  // namespace Orvane
