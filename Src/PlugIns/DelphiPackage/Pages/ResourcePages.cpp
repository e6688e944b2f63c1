/*
 * Builds three pages: resource compiler, platform SDK and C++ Builder output. Each one creates its
 * controls first and then adds rules that enable them according to the compiler version and
 * platform shown on the project page, which ShownTarget supplies. Values are seldom touched:
 * defaults are filled in when another resource compiler is chosen, and the linker output falls
 * back when the new version lacks it. The C++ Builder page can also be locked as a whole while its
 * settings come from the project.
 */
#include "Forms/EditPath.h"
#include "PlugIns/DelphiPackage/IDE/DelphiOptions.h"
#include "PlugIns/DelphiPackage/Pages/CompilerPages.h"
#include "PlugIns/DelphiPackage/Pages/SettingsSource.h"
#include "PlugIns/DelphiPackage/Pages/ShownValues.h"

namespace Orvane::Delphi {

using enum TCompilerVersion;

// ---- Resources ----

static void AddResourceCompiler(PageBuilder& p) {
  p.Section(u"Compiler");
  TControl& compiler =
      p.Choice(u"ResourceCompilerType", {u"Embarcadero (BRCC32.EXE)", u"Microsoft (RC.EXE)", u"Other"});
  p.Section(u"Resource compiler location");
  TControl& location =
      p.FileEdit(u"ResourceCompilerPath", u"Select resource compiler", u"Executable(*.exe)|*.exe");
  p.Section(u"Resource compiler parameters");
  TControl& parameters = p.Edit(u"ResourceCompilerOptions");
  p.Note(u"%1% is replaced by the name of the resource script, and %2% by that of the output file");
  // Index 0, BRCC32, needs neither a location nor parameters; both fields are open for the other
  // two choices.
  p.Rule([&] { location.IsEnabled = parameters.IsEnabled = compiler.GetItemIndex() > 0; });
  p.WhenChanged(compiler, [&] {
    if (compiler.GetItemIndex() <= 0) return;
    // Fills blanks only, so what the user has entered survives a switch between the compilers.
    if (Trim(location.GetText()).empty()) location.SetText(DelphiOptions()->ResourceCompilerLocation);
    // Passes just the name of the script, in the notation that the note above explains.
    if (parameters.GetText().empty()) parameters.SetText(u"%1%");
  });
}

void ResourcesPage(PageBuilder& p) {
  p.Name(u"Resource Compiler");
  AddResourceCompiler(p);
  p.Section(u"Manifest");
  p.Check(u"IncludeManifest", u"Include manifest file in resources");
  p.FileEdit(u"ManifestFile", u"Select Manifest File", u"Manifest Files (*.xml)|*.xml|All Files (*.*)|*.*");
  p.Section(u"Custom VCL styles");
  TControl& styles = AddPathEdit(p, u"CustomVCLStyles", {},
                                 {.Caption = u"Custom VCL Styles",
                                  .Title = u"Custom VCL Styles",
                                  .FileFilter = u"*.vsf",
                                  .Options = TPMPathEditOptions::poSelectFile});
  styles.Hint = u"Custom VCL Styles";
  TControl& resources = p.Check(u"CompileProjectResources", u"Compile project resources (D2009 or later)");
  // The styles need Delphi XE2 and the project resources Delphi 2009; the manifest controls have
  // no condition.
  p.Rule([&, &page = p.Page()] {
    const TCompilerVersion version = ShownTarget(page).Version;
    styles.IsEnabled = version >= DelphiXE2;
    resources.IsEnabled = version >= Delphi2009;
  });
}

// ---- Platform SDK ----

void PlatformSDKPage(PageBuilder& p) {
  p.Name(u"Platform SDK");
  // The two notes start empty and get their captions from the rule below, so they follow the
  // target.
  TControl& version = p.Note({});
  TControl& platform = p.Note({});
  TControl& source =
      p.Choice(u"PlatformSDKType",
               {u"Use Project SDK Settings", u"Use Custom SDK Settings File", u"Use Custom SDK Settings"});
  TControl& file = p.FileEdit(u"PlatformSDKFile", u"Select SDK Settings File", u"SDK files (*.sdk)|*.sdk");
  file.Caption = u"SDK Settings File :";
  TControl& root = p.FolderEdit(u"PlatformSDKSysRoot", u"Select Sys Root Folder");
  root.Caption = u"SDK Root :";
  TControl& libraries = AddPathEdit(p, u"PlatformSDKLibPath", u"Library Paths :",
                                    {.Caption = u"SDK Library Paths", .Title = u"Library Paths"});
  TControl& frameworks = AddPathEdit(p, u"PlatformSDKFrameworkPath", u"Framework Paths :",
                                     {.Caption = u"SDK Framework Paths", .Title = u"Framework Paths"});
  p.Rule([&, &page = p.Page()] {
    const TShownTarget target = ShownTarget(page);
    version.Caption = Concat({u"Compiler Version : ", CompilerOf(target.Version).Title});
    platform.Caption = u"Platform : " + PlatformToString(target.Platform);
    // Compares by the order of the TPlatform values: a platform declared before OSX32 has no SDK
    // to choose. A value added to the enumeration must keep to that order.
    source.IsEnabled = target.Version >= DelphiXE5 && target.Platform >= TPlatform::OSX32;
    // The order of the choices has to match TPlatformSDKType, because the index is cast to it. A
    // disabled choice counts as ProjectSDK whatever index it still shows, so before Delphi XE5 the
    // file, the root and both path lists are disabled, even if custom settings were chosen
    // earlier.
    const auto type =
        source.IsEnabled ? TPlatformSDKType(source.GetItemIndex()) : TPlatformSDKType::ProjectSDK;
    const bool isLinux = target.Platform == TPlatform::Linux64;
    file.IsEnabled = type == TPlatformSDKType::FileSDK;
    root.IsEnabled = type == TPlatformSDKType::CustomSDK;
    // Custom settings open the root and one of the two lists: library paths for Linux64, framework
    // paths for the other platforms.
    libraries.IsEnabled = root.IsEnabled && isLinux;
    frameworks.IsEnabled = root.IsEnabled && !isLinux;
  });
}

// ---- Output for C++ Builder ----

static void AddLinkerOutput(PageBuilder& p) {
  p.Section(u" Linker output ");
  // The four buttons share one property, and the second argument is the value that each stands
  // for.
  TControl& units = p.Radio(u"LinkerOutput", u"0", u"Generate DC&Us");
  TControl& cObjects = p.Radio(u"LinkerOutput", u"1", u"Generate C &object files");
  TControl& cppObjects = p.Radio(u"LinkerOutput", u"2", u"&Generate C++ object files");
  TControl& all = p.Radio(u"LinkerOutput", u"3", u"&Generate All C++ Builder files");
  const std::vector<TControl*> details = {&p.Check(u"IncludeNamespaces", u"Include na&mespaces"),
                                          &p.Check(u"ExportAllSymbols", u"Export &all symbols"),
                                          &p.Check(u"GenerateHPP", u"Generate .hpp files")};
  // The list of details is captured by copy, since the rule outlives this function. The details
  // belong to the C++ object files alone: with "Generate All" chosen, or for Win64x, they are
  // disabled.
  p.Rule([&, details, &page = p.Page()] {
    const TShownTarget target = ShownTarget(page);
    cObjects.IsEnabled = cppObjects.IsEnabled = target.Platform != TPlatform::Win64x;
    all.IsEnabled = target.Version >= Delphi2006;
    for (TControl* detail : details) detail->IsEnabled = cppObjects.IsEnabled && cppObjects.GetChecked();
  });
  // The rule can disable a button but leaves it chosen, so going from Delphi 2007 to Delphi 7 with
  // "Generate All" moves the choice to plain DCUs.
  WhenTargetChanges(p, [&](const TShownTarget&, const TShownTarget& to) {
    if (to.Version < Delphi2006 && all.GetChecked()) units.SetChecked(true);
  });
}

void CBuilderOutputPage(PageBuilder& p) {
  p.Name(u"CBuilder");
  // Uses the same group as the linker page, so one check box locks both. It is destroyed after the
  // folder rules below have been added, which lets its own rule run after them.
  const TSettingsOfProject settings(p, TPMUseProjectSetting::usLinker);
  p.PropertiesOf(CompilerOptionsOf);
  AddLinkerOutput(p);
  p.Section({});
  const auto addFolder = [&](TextView property, TextView caption) {
    TControl& folder = p.FolderEdit(property, u"Select Directory");
    folder.Caption = caption;
    // Captures the control and the page, not the local helper, which is gone when the rule runs.
    p.Rule([&folder, &page = p.Page()] { folder.IsEnabled = ShownTarget(page).Version >= Delphi2009; });
  };
  addFolder(u"BPIOutputDir", u"BPI output directory :");
  addFolder(u"OBJOutputDir", u"Obj/Lib output directory :");
  addFolder(u"HPPOutputDir", u"HPP output directory :");
}

}  // namespace Orvane::Delphi
