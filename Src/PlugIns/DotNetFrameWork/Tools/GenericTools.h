#pragma once

#include "PlugIns/DotNetFrameWork/DotNetAction.h"

// Tools whose arguments the user writes.
namespace Orvane::DotNet {

class TGenericToolAction : public TPMDotNetAction {
public:
  static void Describe(ClassBuilder<TGenericToolAction>& c);

protected:
  bool GetCommandLine(TCommandLine& line) override;
  TExpanded GetStartingDir(const TExpanded& executable) override;

  Text FOptions, FStartDir;
};

class TSNGenericSN : public TGenericToolAction {
public:
  static void Describe(ClassBuilder<TSNGenericSN>& c);
  TDotNetTool GetTool() const override { return {.Name = u"sn.exe", .Kind = ttSDK, .FollowsDefault = true}; }
};

class TALGenericAL : public TGenericToolAction {
public:
  static void Describe(ClassBuilder<TALGenericAL>& c);
  TDotNetTool GetTool() const override { return {.Name = u"al.exe", .Kind = ttBoth, .FollowsDefault = true}; }
};

class TASPIISRegGeneric : public TGenericToolAction {
public:
  static void Describe(ClassBuilder<TASPIISRegGeneric>& c);
  TDotNetTool GetTool() const override { return {.Name = u"Aspnet_regiis.exe", .Kind = ttFramework}; }

protected:
  bool GetCommandLine(TCommandLine& line) override;
  void OnOutputLine(const Text& line, bool isError) override;
  bool InterpretResult(uint32_t exitCode) override { return exitCode == 0 && !FHasComplained; }

private:
  bool FHasComplained = false;
};

void GenericStrongNamePage(PageBuilder& p);
void GenericAssemblyLinkerPage(PageBuilder& p);
void ASPNetRegistrationPage(PageBuilder& p);

}  // namespace Orvane::DotNet
