#pragma once

#include "Core/Actions/ExecuteAction.h"
#include "Core/Actions/PathOfTool.h"
#include "Core/Actions/Switches.h"
#include "Core/Options/OptionsService.h"
#include "Forms/PropertyPage.h"

// Hides the names in an assembly by the tool Demeanor.
namespace Orvane::DotNet {

struct TPMDemeanorOptions : TPMOptionsObject {
  static void Describe(ClassBuilder<TPMDemeanorOptions>& c);
  void LoadOptions(TPMOptionsStore& reader) override;
  Text DemeanorExe;
};

enum class TDemeanorNamingOption { dnoName, dnoNumeric, dnoUnicode };
inline void Describe(EnumBuilder<TDemeanorNamingOption>& e) { e.Members(u"dnoName dnoNumeric dnoUnicode"); }

enum class TDemeanorCategory {
  dcEnumerations, dcEvents, dcFields, dcMethods, dcParameters, dcProperties, dcTypes, dcResources
};
inline void Describe(EnumBuilder<TDemeanorCategory>& e) {
  e.Members(u"dcEnumerations dcEvents dcFields dcMethods dcParameters dcProperties dcTypes dcResources");
}
using TDemeanorCategories = TSet<TDemeanorCategory>;

class TPMDemeanorAction : public TPMExecuteAbstractAction {
public:
  static void Describe(ClassBuilder<TPMDemeanorAction>& c);
  Text GetCopyRight() const override;

protected:
  Text GetExecutable() override { return PathOfTool<TPMDemeanorOptions>(u"DemeanorExe"); }
  TExpanded GetStartingDir(const TExpanded& /*executable*/) override { return {}; }
  bool GetCommandLine(TCommandLine& line) override;
  void AddExcluded(TCommandLine& line) const;
  bool InterpretResult(uint32_t exitCode) override;

private:
  static void DescribeEnterprise(ClassBuilder<TPMDemeanorAction>& c);

  static const TSwitch<TPMDemeanorAction> Switches[];

  Text FAssemblyName, FOutputFolder, FReportFile;
  bool FObfuscateAll = false, FCompilerControlled = false, FInSitu = false, FVerbose = false;
  bool FForceParameters = false;
  TStrings FExclude, FRegularExpressions;
  TDemeanorNamingOption FNaming = TDemeanorNamingOption::dnoName;
  TDemeanorCategories FObfuscateCategories = TDemeanorCategories::FromBits(0xFF);

  // What projects hold for another edition of the tool, which we don't run.
  bool FIsEnterprise = false, FEnterpriseApplication = false, FEnterpriseEncryptStrings = false;
  bool FEnterpriseNoSerializable = false;
  Text FEnterpriseAssemblyName, FEnterpriseConfigFile;
  TStrings FEnterpriseExcludeAssemblyName, FEnterpriseSatelliteAssemblies;
};

void DemeanorPage(PageBuilder& p);
void DemeanorExcludePage(PageBuilder& p);
void DemeanorOptionsPage(PageBuilder& p);

}  // namespace Orvane::DotNet
