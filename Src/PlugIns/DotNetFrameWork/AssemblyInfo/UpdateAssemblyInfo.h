#pragma once

#include "Core/Actions/Action.h"
#include "Core/Actions/ActionEditing.h"
#include "Core/Utils/Files/FileReader.h"
#include "Forms/PropertyPage.h"
#include "PlugIns/DotNetFrameWork/AssemblyInfo/AssemblyInfo.h"

namespace Orvane::DotNet {

// Sets the attributes of assemblies in their sources, such as the version.
class TPMAssemblyInfoUpdaterAction : public TPMAction, public IActionRenameVariableReferences {
public:
  static void Describe(ClassBuilder<TPMAssemblyInfoUpdaterAction>& c);
  Text GetFormattedDescription() const override;
  void RenameVariableReference(const TStrings& newNames) override;
  bool Execute() override;

protected:
  void AfterConstruction() override;

private:
  std::vector<TExpanded> FindFiles();
  std::vector<Text> Update(const TExpanded& file);
  void BackUp(const TExpanded& file);
  void Save(const TExpanded& file, const TTextFile& content) const;

  void AddAttributes(TOrvaneAssemblyInfo& wanted);
  void AddVersions(TOrvaneAssemblyInfo& wanted);
  void AddVersion(TOrvaneAssemblyInfo& wanted, TextView attribute, Text (*versionOf)(const TPMPropertySetObject&));

  void CallOnProcessFile(const TExpanded& file, const Ref<TOrvaneAssemblyInfo>& wanted);
  void CallOnProcessEntry(const TExpanded& file, const Text& name, TExpanded& value);

  TStrings FSelection, FAttributes;
  bool FBackupFiles = true, FRecurse = false, FFullyQualifyPropSet = false, FUpdateOnly = false;
  bool FUpdateAssemblyVersion = false, FUpdateAssemblyFileVersion = false;
  Text FPropertySetForVersion;
};
void AssemblyInfoUpdaterPage(PageBuilder& p);
void AssemblyInfoAttributesPage(PageBuilder& p);

}  // namespace Orvane::DotNet
