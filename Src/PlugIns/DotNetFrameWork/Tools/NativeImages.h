#pragma once

#include "Core/Actions/Switches.h"
#include "PlugIns/DotNetFrameWork/DotNetAction.h"

// Assemblies compiled for this machine ahead of time, by ngen.exe.
namespace Orvane::DotNet {

class TPMNGen20BaseAction : public TPMDotNetAction {
public:
  static void Describe(ClassBuilder<TPMNGen20BaseAction>& c);
  TDotNetTool GetTool() const override { return {u"ngen.exe", ttFramework, u"v2.0"}; }

protected:
  void BeforeExecute(TCommandLine& line) override { LogInfo(u"Command line : ngen ", line.GetAsLogString()); }
  void AddHowToRun(TCommandLine& line, const Text& queue = u"/queue") const;

private:
  bool FQueued = false, FVerbose = false;
};

// The base of the actions that work on one assembly.
class TNGenAssemblyAction : public TPMNGen20BaseAction {
public:
  static void Describe(ClassBuilder<TNGenAssemblyAction>& c);
  Text GetFormattedDescription() const override;

protected:
  TExpanded GetStartingDir(const TExpanded& executable) override;
  void AddAssembly(TCommandLine& line) const;

private:
  static const TSwitch<TNGenAssemblyAction> Switches[];

  bool FUseAssemblyName = false;
  Text FAssemblyName, FAssemblyPath;
  bool FDebug = false, FProfile = false, FNoDep = false;
  bool FUseExecConfig = false, FUseAppBase = false;
  Text FExeConfigPath, FAppBasePath;
};

class TPMNGen20InstallAction : public TNGenAssemblyAction {
public:
  static void Describe(ClassBuilder<TPMNGen20InstallAction>& c);
  int32_t GetQueuePriority() const { return FQueuePriority; }
  void SetQueuePriority(int32_t value) { FQueuePriority = value; }

protected:
  bool GetCommandLine(TCommandLine& line) override;

private:
  int32_t FQueuePriority = 3;  // 1 is the highest
};

class TPMNGen20UninstallAction : public TNGenAssemblyAction {
public:
  static void Describe(ClassBuilder<TPMNGen20UninstallAction>& c);

protected:
  bool GetCommandLine(TCommandLine& line) override;
};

class TPMNGen20UpdateAction : public TPMNGen20BaseAction {
public:
  static void Describe(ClassBuilder<TPMNGen20UpdateAction>& c);

protected:
  bool GetCommandLine(TCommandLine& line) override;
};

void NGenAssemblyPage(PageBuilder& p);
void NGenInstallOptionsPage(PageBuilder& p);
void NGenUninstallOptionsPage(PageBuilder& p);
void NGenUpdatePage(PageBuilder& p);

}  // namespace Orvane::DotNet
