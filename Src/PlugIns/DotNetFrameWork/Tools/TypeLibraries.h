#pragma once

#include "Core/Actions/Switches.h"
#include "PlugIns/DotNetFrameWork/DotNetAction.h"

// Type libraries made of assemblies, and assemblies made of type libraries.
namespace Orvane::DotNet {

class TTLBExportAction : public TPMDotNetAction {
public:
  static void Describe(ClassBuilder<TTLBExportAction>& c);
  TDotNetTool GetTool() const override { return {u"TLBExp.exe", ttSDK}; }

protected:
  bool GetCommandLine(TCommandLine& line) override;

private:
  Text FAssemblyName, FOutputFile, FNamesCaseFile;
  bool FNoLogo = false, FSilent = false;
};

class TTLBImportAction : public TPMDotNetAction {
public:
  static void Describe(ClassBuilder<TTLBImportAction>& c);
  TDotNetTool GetTool() const override { return {u"TLBImp.exe", ttSDK}; }

protected:
  bool GetCommandLine(TCommandLine& line) override;

private:
  TExpanded GetLibrary() const;

  static const TSwitch<TTLBImportAction> Switches[];

  Text FTypeLibraryName, FResourceID, FAssemblyOutFile, FNamespace, FAsmVersion;
  TStrings FReferences;
  Text FPublicKeyFile, FKeyFile, FKeyContainer;
  bool FTransform = false, FDelaySign = false, FAllowUnsafe = false, FNoLogo = false, FSilent = false;
  bool FVerbose = false, FPrimary = false, FSysArray = false, FStrictRef = false;
};

void TypeLibraryExportPage(PageBuilder& p);
void TypeLibraryImportPage(PageBuilder& p);
void TypeLibraryReferencesPage(PageBuilder& p);
void TypeLibraryStrongNamePage(PageBuilder& p);
void TypeLibraryLoggingPage(PageBuilder& p);

}  // namespace Orvane::DotNet
