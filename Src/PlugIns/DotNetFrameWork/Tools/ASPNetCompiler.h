/*
 * Declares the action that precompiles a web application, with the choices it offers and the pages
 * that edit it. The settings are plain fields, filled through the names that Describe publishes,
 * and the three Add methods each write one part of the command line for GetCommandLine.
 */
#pragma once

#include "PlugIns/DotNetFrameWork/DotNetAction.h"

namespace Orvane::DotNet {

enum class TPathSpecifier { apVirtual, apMetabase, apVirtualPhysical };
// The names stand in the order of the enumerators, so a new value has to be added to both lists.
inline void Describe(EnumBuilder<TPathSpecifier>& e) { e.Members(u"apVirtual apMetabase apVirtualPhysical"); }
enum class TStrongName { snNone, snKeyFile, snKeyContainer };
inline void Describe(EnumBuilder<TStrongName>& e) { e.Members(u"snNone snKeyFile snKeyContainer"); }

// Compiles a web application before its first visitor comes, by aspnet_compiler.exe.
class TASPNetCompilerAction : public TPMDotNetAction {
public:
  static void Describe(ClassBuilder<TASPNetCompilerAction>& c);
  TDotNetTool GetTool() const override { return {u"aspnet_compiler.exe", ttFramework, u"v2.0"}; }
  Text GetFormattedDescription() const override;

  // The page needs this pair because it converts the value from and to two pairs of radio buttons
  // by itself; the other settings are bound by name.
  TPathSpecifier GetUsePathSpecifier() const { return FUsePathSpecifier; }
  void SetUsePathSpecifier(TPathSpecifier value) { FUsePathSpecifier = value; }

protected:
  bool GetCommandLine(TCommandLine& line) override;
  void BeforeExecute(TCommandLine& line) override;
  TExpanded GetStartingDir(const TExpanded& executable) override;

private:
  void AddApplication(TCommandLine& line) const;
  void AddTarget(TCommandLine& line) const;
  void AddKey(TCommandLine& line) const;

  TPathSpecifier FUsePathSpecifier = TPathSpecifier::apVirtual;
  // The virtual path starts as the root, so the default mode, apVirtual, has its required path
  // from the beginning.
  Text FVirtualDirPath = u"/", FPhysicalDirPath, FFullMetabasePath;
  bool FUseTargetDir = false;  // else the application is compiled where it is
  Text FTargetDirPath;
  bool FMakeUpdatable = false, FOverwrite = false, FDebug = false, FFixedNames = false;
  bool FFullRebuild = false, FErrorStack = false;
  TStrongName FUseStrongName = TStrongName::snNone;
  Text FKeyFilePath, FKeyContainerName;
  // Used with snKeyContainer alone.
  bool FAllowPartiallyTrusted = false, FDelaySigning = false;
  Text FStartingDirectory;
};

void ASPNetCompilerPage(PageBuilder& p);
void ASPNetTargetPage(PageBuilder& p);
void ASPNetStrongNamePage(PageBuilder& p);

}  // namespace Orvane::DotNet
