#pragma once

#include "PlugIns/DotNetFrameWork/DotNetAction.h"

// The global assembly cache, by gacutil.exe.
namespace Orvane::DotNet {

class TPMGACAction : public TPMDotNetAction {
public:
  static void Describe(ClassBuilder<TPMGACAction>& c);
  TDotNetTool GetTool() const override { return {.Name = u"gacutil.exe", .Kind = ttSDK, .FollowsDefault = true}; }

protected:
  bool GetCommandLine(TCommandLine& line) override;
  Text DescribedBy(TextView what, const Text& value) const;

  Text FAssemblyName, FAssemblyPath, FAssemblyListFile;
  bool FUseListFile = false;

private:
  bool FForce = false;
  bool FReferenceCount = false;  // counts who uses the assembly; the others say who this is
  Text FRefScheme, FRefID, FRefDescription;
};

class TGACInstallAction : public TPMGACAction {
public:
  static void Describe(ClassBuilder<TGACInstallAction>& c);
  Text GetFormattedDescription() const override;

protected:
  bool GetCommandLine(TCommandLine& line) override;
};

class TGACUninstallAction : public TPMGACAction {
public:
  static void Describe(ClassBuilder<TGACUninstallAction>& c);
  Text GetFormattedDescription() const override;

protected:
  bool GetCommandLine(TCommandLine& line) override;

private:
  bool FUseAssemblyPath = false;  // else the name; a list goes before both
};

// Of what was downloaded.
class TGACListAction : public TPMGACAction {
public:
  static void Describe(ClassBuilder<TGACListAction>& c);

protected:
  bool GetCommandLine(TCommandLine& line) override;

private:
  bool FDeleteDownloadCache = false;
};

void GACInstallPage(PageBuilder& p);
void GACUninstallPage(PageBuilder& p);
void GACDownloadCachePage(PageBuilder& p);

}  // namespace Orvane::DotNet
