#include "PlugIns/DelphiPackage/Projects/ClassicValues.h"
#include "PlugIns/DelphiPackage/Projects/MSBuildProject.h"
#include "PlugIns/DelphiPackage/Projects/SettingsLoaders.h"

namespace Orvane::Delphi {
namespace {

using enum TPMUseProjectSetting;

void LoadClassicDirectories(const TSettingValues& directories, TDelphiCompilerOptions& options) {
  options.SearchPath = directories.ReadText(u"SearchPath");
  options.Conditionals = directories.ReadText(u"Conditionals");
  options.OutputDir = directories.ReadText(u"OutputDir");
  options.UnitOutputDir = directories.ReadText(u"UnitOutputDir");
  options.BPLOutputDir = directories.ReadText(u"PackageDLLOutputDir");
  options.DCPOutputDir = directories.ReadText(u"PackageDCPOutputDir");
}

void LoadClassicPackages(const TSettingValues& directories, TDelphiCompilerOptions& options) {
  options.Packages = LowerCase(directories.ReadText(u"Packages"));
  options.UsePackages = directories.ReadBool(u"UsePackages", false);
}

void SetLinkerOutput(int32_t outputs, bool generateHPP, TDelphiCompilerOptions& options) {
  const bool isAll = outputs == 44, isCPlus = outputs != 0 && outputs != 9 && !isAll;
  options.LinkerOutput = isAll     ? loGenerateAllCBuilder
                         : isCPlus ? loGenerateCPlusObj
                         : outputs ? loGenerateCOBJ
                                   : loGenerateDCU;
  options.IncludeNamespaces = isAll || (isCPlus && outputs & 4);
  options.ExportAllSymbols = isAll || (isCPlus && outputs & 16);
  options.GenerateHPP = isAll || (isCPlus && generateHPP);
}

void LoadClassicLinker(const TSettingValues& linker, TextView outputs, TDelphiCompilerOptions& options) {
  options.Mapfile = linker.ReadInteger(u"MapFile", 0);
  SetLinkerOutput(linker.ReadInteger(outputs, 0), linker.ReadBool(u"GenerateHpps", false), options);
  options.IncludeTD32 = linker.ReadBool(u"DebugInfo", false);
  options.IncludeRemoteSymbols = linker.ReadBool(u"RemoteSymbols", false);
  options.MinStackSize = uint32_t(linker.ReadInteger(u"MinStackSize", 0x4000));
  options.MaxStackSize = uint32_t(linker.ReadInteger(u"MaxStackSize", 0x100000));
  options.ImageBase = uint32_t(linker.ReadInteger(u"ImageBase", 0x400000));
  options.ExeDescription = linker.ReadText(u"ExeDescription");
}

void LoadDOFCompiler(const TSettingValues& compiler, TCompilerVersion version, TDelphiCompilerOptions& options) {
  options.RecordFieldAlign = TFieldAlign::fa8;
  if (version < TCompilerVersion::Delphi6) options.SetAlignFields(compiler.ReadBool(u"A", true));
  else SetRecordFieldAlign(compiler.ReadInteger(u"A", 8), options);
  LoadSwitches(compiler, TSwitchNames::Letters, options);
  SetReferenceInfo(compiler.ReadInteger(u"Y", 1), options);
  options.ShowHints = compiler.ReadBool(u"ShowHints", true);
  options.ShowWarnings = compiler.ReadBool(u"ShowWarnings", true);
}

void LoadBDSPROJCompiler(const TSettingValues& compiler, TDelphiCompilerOptions& options) {
  SetRecordFieldAlign(compiler.ReadInteger(u"A", 8), options);
  LoadSwitches(compiler, TSwitchNames::Letters, options);
  options.ReferenceInfo = compiler.ReadBool(u"Y", true);
  SetReferenceInfo(compiler.ReadInteger(u"Y", 1), options);
  options.ShowHints = compiler.ReadBool(u"ShowHints", true);
  options.ShowWarnings = compiler.ReadBool(u"ShowWarnings", true);
  options.UnitAliases = compiler.ReadText(
      u"UnitAliases",
      u"WinTypes=Borland.Vcl.Windows;WinProcs=Borland.Vcl.Windows;DbiTypes=BDE;DbiProcs=BDE;DbiErrs=BDE;");
  options.NamespacePrefixes = compiler.ReadText(u"NamespacePrefix");
  options.GenerateDocumentation = compiler.ReadBool(u"GenerateDocumentation", false);
  options.DefaultNamespace = compiler.ReadText(u"DefaultNamespace");
}

}  // namespace

void LoadDOFSettings(const TSettingsRequest& request) {
  const IniDocument file = IniDocument::Load(request.File);
  const TIniValues compiler(file, u"Compiler"), linker(file, u"Linker"), directories(file, u"Directories");
  TDelphiCompilerOptions& options = request.Options;
  if (request.Wants(usPackages)) LoadClassicPackages(directories, options);
  if (request.Wants(usCompiler)) {
    LoadDOFCompiler(compiler, request.Target.Version, options);
    LoadWarnings(compiler, request.Target.Version, options);
  }
  if (request.Wants(usLinker)) {
    LoadClassicLinker(linker, u"Linker", options);
    options.ConsoleApp = !linker.ReadBool(u"ConsoleApp", true);  // 1 is an application with windows
  }
  if (request.Wants(usDirectories)) {
    options.UnitAliases = compiler.ReadText(u"UnitAliases", TDelphiCompilerOptions::DefaultUnitAliases);
    LoadClassicDirectories(directories, options);
  }
}

void LoadBDSPROJSettings(const TSettingsRequest& request) {
  const Ref<TXmlDocument> file = LoadXMLDocument(request.File);
  const TXmlNode personality = PersonalityOf(file->Root());
  const TPersonalityValues compiler(personality, u"Compiler"), linker(personality, u"Linker"),
      directories(personality, u"Directories");
  TDelphiCompilerOptions& options = request.Options;
  if (request.Wants(usCompiler)) {
    LoadBDSPROJCompiler(compiler, options);
    LoadWarnings(compiler, request.Target.Version, options);
  }
  if (request.Wants(usLinker)) {
    LoadClassicLinker(linker, u"OutputObjs", options);
    options.ConsoleApp = linker.ReadInteger(u"ConsoleApp", 0) != 1;
  }
  if (request.Wants(usDirectories)) LoadClassicDirectories(directories, options);
  if (request.Wants(usPackages)) LoadClassicPackages(directories, options);
}

}  // namespace Orvane::Delphi
