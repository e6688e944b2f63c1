#pragma once

#include "Core/Actions/ExecuteAction.h"
#include "Core/Actions/PathOfTool.h"
#include "Core/Options/OptionsService.h"
#include "Forms/PropertyPage.h"

// Reference documentation of assemblies by the tools of Sandcastle: one tells what is in the assemblies, one
// transforms that, and one builds the topics.
namespace Orvane::DotNet {

struct TPMSandCastleOptions : TPMOptionsObject {
  static void Describe(ClassBuilder<TPMSandCastleOptions>& c);
  void LoadOptions(TPMOptionsStore& reader) override;
  Text BuildAssemblerPath, MRefBuilderPath, XslTransformPath;
};

class TPMSandCastleMRefBuilderAction : public TPMExecuteAbstractAction {
public:
  static void Describe(ClassBuilder<TPMSandCastleMRefBuilderAction>& c);
  Text GetFormattedDescription() const override;

protected:
  Text GetExecutable() override { return PathOfTool<TPMSandCastleOptions>(u"SandCastleMRefBuilderPath"); }
  TExpanded GetStartingDir(const TExpanded& executable) override;
  bool GetCommandLine(TCommandLine& line) override;

private:
  bool FUseInputFileSet = false, FUseDependencyFileSet = false;
  Text FInputFileSetName, FDependencyFileSetName;
  TStrings FAssemblies, FDependencyAssemblies;
  Text FOutputFile;
  bool FIncludeInternal = false;
  bool FIncludeNamespace = true;  // the tool always does
};

class TPMSandCastleBuildAssemblerAction : public TPMExecuteAbstractAction {
public:
  static void Describe(ClassBuilder<TPMSandCastleBuildAssemblerAction>& c);

protected:
  Text GetExecutable() override { return PathOfTool<TPMSandCastleOptions>(u"SandCastleBuildAssemblerPath"); }
  TExpanded GetStartingDir(const TExpanded& executable) override;
  bool GetCommandLine(TCommandLine& line) override;

private:
  Text FManifestFile, FConfigFile;
};

class TPMSandCastleXslTransformAction : public TPMExecuteAbstractAction {
public:
  static void Describe(ClassBuilder<TPMSandCastleXslTransformAction>& c);

protected:
  Text GetExecutable() override { return PathOfTool<TPMSandCastleOptions>(u"SandCastleXslTransformPath"); }
  TExpanded GetStartingDir(const TExpanded& executable) override;
  bool GetCommandLine(TCommandLine& line) override;

private:
  TStrings FArguments, FTransformFiles;
  Text FInputFile, FOutputFile;
};

void SandcastleReflectionPage(PageBuilder& p);
void SandcastleReflectionOptionsPage(PageBuilder& p);
void SandcastleTopicsPage(PageBuilder& p);
void SandcastleTransformPage(PageBuilder& p);
void SandcastleTransformArgumentsPage(PageBuilder& p);
void SandcastleOptionsPage(PageBuilder& p);

}  // namespace Orvane::DotNet
