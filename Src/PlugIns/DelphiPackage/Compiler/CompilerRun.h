#pragma once

#include "Core/Actions/Complaints.h"
#include "PlugIns/DelphiPackage/Compiler/ToolRunner.h"

namespace Orvane::Delphi {

class TProjectResources;

// One run of a compiler action, with what it has found on its way. What goes wrong fails the action. Whatever
// it has moved or changed beside the project for the compiler gets its old place and text back, however the
// run ends.
class TCompilerRun {
public:
  explicit TCompilerRun(TDelphiCompilerAction& action) : FAction(action), FTools(action) {}
  bool Execute();

private:
  // ---- Preparation ----
  void FindProject();
  void FindSettings();
  void FindStartingDir();
  void CheckOutputDirectories() const;
  void LoadProjectSettings();
  void LoadPackageManager();
  void FindCompiler();
  void UseOtherCompiler(TextView name, TextView complaint);
  void UseFastDCC();
  TExpanded FindEurekaLog() const;

  // ---- Version ----
  void FindVersion();
  void LoadVersionOfProject();
  void AskForVersion();
  void SaveVersionToProject();

  // ---- Resources ----
  void MakeResources();
  void MakeProgramResource(const TProjectResources& resources);

  // ---- Compiler ----
  TExpanded ConfigurationFile() const;
  Text GenerateConfiguration(const TExpanded& file) const;
  bool CompileWithConfiguration();
  bool CompileSource();
  bool Compile();
  // Names the exit code, unless the log says already why the compiler has failed.
  [[noreturn]] void FailByCompiler(int32_t exitCode) const;
  bool IsCompileSkipped() const;
  int32_t RunCompiler(const TExpanded& commandLine);
  int32_t JudgeOutput(int32_t result) const;
  int32_t CompileOnceMore();
  int32_t AskForResult(int32_t result) const;
  TExpanded CommandLine() const;
  TExpanded ShortCommandLine(TextView way) const;

  template <class Work>
  auto TryOrExplain(const Text& complaint, Work work) const;
  template <class Work, class Restore>
  bool DoAndRestore(Work work, Restore restore) const;
  bool Has(TextView extension) const;
  TCompilerVersion Version() const { return FAction.GetDelphiVersion(); }
  bool UsesEurekaLog() const { return FAction.UseEurekaLogCompiler; }

  TDelphiCompilerAction& FAction;
  TToolRunner FTools;
  TExpanded FProject, FSettings, FStartingDir;
  TBuildTarget FTarget;
  TExpanded FExtraParameters, FFastDCCOptions;
  TExpanded FCompiler, FPlainCompiler;  // the one of the IDE, which another may use
  Text FCompilerComplaint;              // when it is missing
  bool FUpdatesProject = false;         // with the version, once it is compiled
};

}  // namespace Orvane::Delphi
