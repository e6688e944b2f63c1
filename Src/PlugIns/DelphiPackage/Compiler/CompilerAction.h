#pragma once

#include "Core/Actions/Action.h"
#include "Core/Actions/TimeoutAction.h"
#include "Core/ProjectObjects/VersionInfoContainer.h"
#include "Core/Variables/VariableNamespace.h"
#include "PlugIns/DelphiPackage/Compiler/CompilerOutput.h"
#include "PlugIns/DelphiPackage/Compiler/ConfigurationFile.h"

namespace Orvane::Delphi {

enum class TPMDelphiResourceCompiler { rcBorland, rcMicrosoft, rcOther };
inline void Describe(EnumBuilder<TPMDelphiResourceCompiler>& e) {
  e.Members(u"rcBorland rcMicrosoft rcOther");
}

// What scripts call a version, where Delphi 13 is 37.
constexpr int32_t ScriptNumberOf(TCompilerVersion version) {
  return version == TCompilerVersion::Delphi13 ? 37 : int32_t(version);
}

// Compiles one Delphi or C++ Builder project with the command-line compiler of an installed IDE. This class
// is what the user sets; TCompilerRun does the work.
//
// The variables CONFIG, PLATFORM and PMPROJECTBASENAME, and those of the IDE, stand for themselves in its
// texts.
class TDelphiCompilerAction : public TPMAction, public IPMTimeoutAction, public IOwnsVariableNamespace {
public:
  static void Describe(ClassBuilder<TDelphiCompilerAction>& c);
  TDelphiCompilerAction();
  bool Execute() override;
  Text GetFormattedDescription() const override;

  // ---- The project, and what is taken from its settings ----

  Text ProjectFile;   // ".dpr", ".dpk" or ".pas"
  Text SettingsFile;  // empty: the one beside the project
  Text StartingDir;   // of the compiler; empty: the folder of the project
  TPMUseProjectSettings UseProjectSettings;
  bool UseVersionFromDOF = false;

  // ---- The compiler ----

  TCompilerVersion GetDelphiVersion() const { return FVersion; }
  void SetDelphiVersion(TCompilerVersion value);
  int32_t GetCompilerVersion() const { return ScriptNumberOf(FVersion); }
  void SetCompilerVersion(int32_t value);
  TPlatform GetPlatform() const { return FPlatform; }
  void SetPlatform(TPlatform value);
  Text GetPlatformName() const;  // empty for versions that know but one
  const Text& GetConfigName() const { return FConfigName; }
  void SetConfigName(const Text& value);

  bool BuildAll = true, VerboseOutput = false;
  bool Use64bitCompiler = false;  // which Delphi 12 and later have, too
  Text ExtraCommandline;
  bool UseEurekaLogCompiler = false, EurekalogVerboseLogging = false;
  bool UseFastDCCCompiler = false;
  Text FastDCCOptions;
  bool WorkAroundD5Bug = false;
  bool KeepCFG = false;  // the configuration file, as ".used"
  bool UpdatePackageSource = false;
  TPlatformSDKSettings SDK;
  const Ref<TDelphiCompilerOptions>& GetOptions() const { return FOptions; }
  // Returns a copy that takes the options' place until the run has ended: the project's settings must not
  // change the user's.
  TDelphiCompilerOptions& UseOptionsOfRun();
  void EndAction(bool result) override;

  bool GetCanTimeout() const override { return true; }
  bool GetEnableTimeout() const override { return FEnableTimeout; }
  void SetEnableTimeout(bool value) override { FEnableTimeout = value; }
  uint32_t GetTimeoutLength() const override { return FTimeoutLength; }
  void SetTimeoutLength(uint32_t value) override { FTimeoutLength = value; }

  // ---- The result ----

  bool WarningsAsError = false, HintsAsError = false, AllowImplicitImport = true;
  TCompilerCounts Counts;  // of the latest run

  // ---- Version ----

  TVersionInfoContainer& GetVersionInfo() { return FVersionInfo; }
  const TVersionInfoContainer& GetVersionInfo() const { return FVersionInfo; }
  Text GetVersionInfoKey(const Text& name) const { return FVersionInfo.VersionInfoKeys.GetValue(name); }
  void SetVersionInfoKey(const Text& name, const Text& value);
  bool UsePropertySet = false;
  Text VersionInfoPropertySetName;
  // Whether the project gets the version after the compiler has succeeded, and the texts of the version with
  // it.
  bool GetUpdateDofFile() const { return FUpdateDofFile; }
  void SetUpdateDofFile(bool value);
  bool GetUpdateVersionInfoKeys() const { return FUpdateVersionInfoKeys; }
  void SetUpdateVersionInfoKeys(bool value) { FUpdateVersionInfoKeys = value && FUpdateDofFile; }

  // ---- Resources ----

  bool RegenerateResource = true, CompileProjectResources = false;
  Text IconFile, ManifestFile;
  bool IncludeManifest = false;
  TPMDelphiResourceCompiler GetResourceCompilerType() const { return FResourceCompilerType; }
  void SetResourceCompilerType(TPMDelphiResourceCompiler value);
  Text ResourceCompilerPath, ResourceCompilerOptions;
  bool CompileRIDL = true, RIDLOutputSameFolder = true;
  Text GenTLBOptions;

  // ---- For scripts ----

  void SetDelphiVariable(TCompilerVersion version, const Text& name, const Text& value);
  void ReloadPackageList();  // from the project

  // ---- Variables ----

  // While the project is built; empty at other times.
  void SetProjectBaseName(const Text& value);
  // What the project says takes the place of the IDE's variables until the run has ended, and only here:
  // another platform of the project may be built at once.
  using TVariables = std::vector<std::pair<Text, Text>>;
  void SetProjectVariables(TVariables value);
  Ref<TVariableNamespace> GetVariableNameSpace() const override;
  void ResetLocalVariables(bool raiseExceptions) override;
  void HandleParentChanged() override { UpdateNamespaceParent(); }
  void UpdateNamespaceParent() override;

  void GetChildren(const TSerializeChildProc& proc) const override;
  void AddChildObject(const Ref<TSerializableObject>& child) override;
  void Loaded() override;

protected:
  void AfterConstruction() override;
  Text ActionExpandExpression(const Text& value) const override;

private:
  static void DescribeCompiler(ClassBuilder<TDelphiCompilerAction>& c);
  static void DescribeVersion(ClassBuilder<TDelphiCompilerAction>& c);
  static void DescribeResources(ClassBuilder<TDelphiCompilerAction>& c);
  static void DescribeOptions(ClassBuilder<TDelphiCompilerAction>& c);
  static void DescribeEvents(ClassBuilder<TDelphiCompilerAction>& c);
  static void DescribeLines(ClassBuilder<TDelphiCompilerAction>& c);

  bool IsReading() const { return GetObjectStates().Contains(TObjectState::osReading); }
  void TargetChanged();
  void UpdateVariables();
  bool GetAutoIncBuild() const { return FVersionInfo.AutoIncBuild; }
  void SetAutoIncBuild(bool value);
  bool NeedsLastingID() const override;
  int32_t GetCodePage() const { return FVersionInfo.CodePage; }
  void SetCodePage(int32_t value);
  int32_t CountErrors() const { return Counts.Errors; }
  int32_t CountWarnings() const { return Counts.Warnings; }
  int32_t CountHints() const { return Counts.Hints; }

  TCompilerVersion FVersion{};
  TPlatform FPlatform = TPlatform::Win32;
  Text FConfigName = u"Release";
  TFrameWorkType FFrameWorkType = TFrameWorkType::VCL;  // stored for old files; the options have their own
  bool FDebugVersionNumbers = false;                    // likewise
  bool FEnableTimeout = false;
  uint32_t FTimeoutLength = 1;  // in minutes
  bool FUpdateDofFile = false, FUpdateVersionInfoKeys = false;
  TPMDelphiResourceCompiler FResourceCompilerType = TPMDelphiResourceCompiler::rcBorland;

  Ref<TDelphiCompilerOptions> FOptions = Make<TDelphiCompilerOptions>();
  Ref<TDelphiCompilerOptions> FOptionsOfUser;  // while a run has others; else null
  TVersionInfoContainer FVersionInfo;
  const Ref<TVariableNamespace> FVariables = Make<TVariableNamespace>();
  Text FProjectBaseName;
  TVariables FProjectVariables;
};

}  // namespace Orvane::Delphi
