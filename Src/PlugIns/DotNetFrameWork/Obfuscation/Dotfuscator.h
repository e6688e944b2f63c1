#pragma once

#include "Core/Actions/ExecuteAction.h"
#include "Core/Actions/PathOfTool.h"
#include "Core/Options/OptionsService.h"
#include "Forms/PropertyPage.h"

// Hides the names in assemblies by the tool Dotfuscator, as a configuration file says that was made with it.
namespace Orvane::DotNet {

struct TPMDotfuscatorOptions : TPMOptionsObject {
  static void Describe(ClassBuilder<TPMDotfuscatorOptions>& c);
  void LoadOptions(TPMOptionsStore& reader) override;
  Text DotfuscatorExe;
};

enum class TPMDotfuscatorVerbosity { dvQuiet, dvNormal, dvVerbose };
inline void Describe(EnumBuilder<TPMDotfuscatorVerbosity>& e) { e.Members(u"dvQuiet dvNormal dvVerbose"); }

class TPMDotfuscatorAction : public TPMExecuteAbstractAction {
public:
  static void Describe(ClassBuilder<TPMDotfuscatorAction>& c);
  Text GetCopyRight() const override;

protected:
  Text GetExecutable() override { return PathOfTool<TPMDotfuscatorOptions>(u"DotfuscatorExe"); }
  TExpanded GetStartingDir(const TExpanded& executable) override;
  bool GetCommandLine(TCommandLine& line) override;
  bool InterpretResult(uint32_t exitCode) override;

private:
  void AddProperties(TCommandLine& line) const;

  bool FInvestigateOnly = false, FShowDotfuscatorWindow = false;
  TStrings FProperties;  // "Name=Value", for placeholders in the configuration
  Text FConfigurationFile;
  TPMDotfuscatorVerbosity FVerbosity = TPMDotfuscatorVerbosity::dvNormal;
};

void DotfuscatorPage(PageBuilder& p);
void DotfuscatorOptionsPage(PageBuilder& p);

}  // namespace Orvane::DotNet
