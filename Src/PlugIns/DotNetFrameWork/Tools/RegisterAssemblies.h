/*
 * Declares two actions around Framework tools: one runs Regasm.exe, the other regsvcs.exe. Each
 * names its executable in GetTool and overrides GetCommandLine to supply the arguments, while its
 * settings sit in private fields with in-class defaults. The regsvcs action also overrides the
 * starting directory and logs its command line. The three page functions at the end serve the
 * settings dialogs.
 */
#pragma once

#include "Core/Actions/Switches.h"
#include "PlugIns/DotNetFrameWork/DotNetAction.h"

// What makes assemblies known to COM and COM+.
namespace Orvane::DotNet {

enum class TRegAsmMode { asmRegister, asmUnregister, asmGenerateRegFile, asmGenAndRegTLB };
// The text names the enumerators in the same order as the enum, so edit both together.
inline void Describe(EnumBuilder<TRegAsmMode>& e) {
  e.Members(u"asmRegister asmUnregister asmGenerateRegFile asmGenAndRegTLB");
}

class TPMRegasmAction : public TPMDotNetAction {
public:
  static void Describe(ClassBuilder<TPMRegasmAction>& c);
  TDotNetTool GetTool() const override { return {u"Regasm.exe", ttFramework}; }

  TRegAsmMode GetRegAsmMode() const { return FRegAsmMode; }
  void SetRegAsmMode(TRegAsmMode value) { FRegAsmMode = value; }
  bool GetUnregisterTlb() const { return FUnregisterTlb; }
  void SetUnregisterTlb(bool value) { FUnregisterTlb = value; }

protected:
  bool GetCommandLine(TCommandLine& line) override;

private:
  // Declared without a size: the definition sets the length, so code that loops over the table has
  // to come after that definition.
  static const TSwitch<TPMRegasmAction> Switches[];

  TRegAsmMode FRegAsmMode = TRegAsmMode::asmRegister;
  Text FAssemblyPath, FExportToTLB, FGenRegFile;
  bool FUnregisterTlb = false;
  bool FCodebase = false, FRegistered = false, FNoLogo = false, FSilent = false, FVerbose = false;
  Text FAsmPath;  // projects have it
};

enum class TSvcCreateMode { raFindCreate, raFindExpect, raCreate, raUninstall };
inline void Describe(EnumBuilder<TSvcCreateMode>& e) {
  e.Members(u"raFindCreate raFindExpect raCreate raUninstall");
}

class TRegsvcsAction : public TPMDotNetAction {
public:
  static void Describe(ClassBuilder<TRegsvcsAction>& c);
  TDotNetTool GetTool() const override { return {u"regsvcs.exe", ttFramework}; }

protected:
  bool GetCommandLine(TCommandLine& line) override;
  TExpanded GetStartingDir(const TExpanded& executable) override;
  // The line could be changed through this reference, but it is only logged, in the form that
  // GetAsLogString gives.
  void BeforeExecute(TCommandLine& line) override { LogInfo(u"Command line : regsvcs ", line.GetAsLogString()); }

private:
  void AddInstallation(TCommandLine& line) const;

  Text FAssemblyFile;
  TSvcCreateMode FCreateMode = TSvcCreateMode::raFindCreate;
  Text FAppName, FAppRootDir, FPartitionName, FTlbFileName;
  bool FComponentsOnly = false, FUseExistingTypeLibrary = false, FNoReconfigure = false, FQuietMode = false;
};

void RegasmPage(PageBuilder& p);
void RegsvcsPage(PageBuilder& p);
void RegsvcsVersionPage(PageBuilder& p);

}  // namespace Orvane::DotNet
