#include "PlugIns/DotNetFrameWork/Compilers/CompilerPages.h"

#include "Core/Utils/Values/CodePages.h"
#include "Forms/EditPath.h"
#include "Forms/ValueList.h"
#include "PlugIns/DotNetFrameWork/Compilers/CompilerDialogs.h"
#include "PlugIns/DotNetFrameWork/DotNetAction.h"
#include "PlugIns/DotNetFrameWork/PageParts.h"
#include "Runtime/Numbers.h"

namespace Orvane::DotNet {

namespace {

constexpr TextView IconFiles = u"Icon Files (*.ico)|*.ico|All Files (*.*)|*.*";
constexpr TextView Win32ResourceFiles = u"Resource Files (*.res)|*.res|All Files (*.*)|*.*";
constexpr TextView ManagedResourceFiles =
    u"Resource Files (*.resource)|*.resource|Resources Files (*.resources)|*.resources|All Files (*.*)|*.*";

// Entries between commas, which may be files that lie in folders to choose.
void AddCommaList(PageBuilder& p, TextView property, TextView caption, TextView window, TextView title,
                  TextView filter = u"*.*") {
  AddPathEdit(p, property, caption,
              {.Caption = Text(window), .Title = Text(title), .FileFilter = Text(filter), .Separator = u','});
}

void AddResourceList(PageBuilder& p, TextView property, TextView caption) {
  TControl& control = p.Edit(property, caption);
  control.ButtonClick = [&control] {
    Text list = control.GetText();
    EditResourceList(list, u"Resource Files", ManagedResourceFiles);
    control.SetText(list);
  };
}

void AddCodePage(PageBuilder& p) {
  TControl& codePage = p.Edit(u"CodePage", u"Code page");
  codePage.ButtonClick = [&codePage] {
    Text number = codePage.GetText();
    PickCodePage(number);
    codePage.SetText(number);
  };
  TControl& name = p.Note({});
  p.Rule([&] {
    const Text& number = codePage.GetText();
    name.Caption = number.empty() ? Text() : TUnicodeUtils::CodePageToString(TryInt32(number).value_or(0));
  });
}

}  // namespace

void AddSourcesPage(PageBuilder& p, const TManagedLanguage& language) {
  p.Name(u"Files && Directories");
  p.Section(u"Input files");
  p.FolderEdit(u"ProjectDir", u"Select the working folder").Caption = u"Project directory:";
  using enum TPMPathEditOptions;
  AddPathEdit(p, u"Files", u"File(s) to compile:",
              {.Caption = u"Files to compile",
               .Title = u"Files",
               .FileFilter = u"*.*",
               .Options = language == CSharp ? poSelectDir : poSelectFile});
  p.Choice(u"Target", {u"Executable", u"Library", u"Module", u"Windows Executable"}, u"Target type:");
  p.Edit(u"RecurseDir", u"Sub-directory");
  p.Edit(u"RecurseFiles", u"Files");
  if (language == CSharp)
    AddFileEdit(p, u"DocFile", u"XML Files (*.xml)|*.xml|All Files (*.*)|*.*",
                u"Documentation comments to XML file:");
  AddFileEdit(p, u"OutputFile", language == CSharp ? u"Text Files (*.txt)|*.txt|All Files (*.*)|*.*" : u"",
              u"Output file:");
  if (language == VisualBasic) p.Check(u"TargetCF", u"Target the .NET Compact Framework");
  AddToolVersion(p);
}

void AddOptionsPage(PageBuilder& p, const TManagedLanguage& language) {
  p.Name(u"Options");
  p.Section(u"Options");
  if (language == CSharp)
    p.Choice(u"FileAlign", {u"Default", u"512", u"1024", u"2048", u"4096", u"8192"}, u"File align");
  p.Check(u"Optimize", u"Optimize");
  AddPathEdit(p, u"Defines", u"Define preprocessor symbols:",
              {.Caption = u"Define Preprocessor Symbols",
               .Title = u"Preprocessor Symbols",
               .Options = TPMPathEditOptions::NoButton});
  p.Edit(u"BaseAddress", u"Base address");
  if (language != VisualBasic) AddCodePage(p);
  p.Edit(u"MainClass", language == VisualBasic ? u"Main class" : u"Main method");
  p.Check(u"NoLogo", u"Suppress compiler banner information");
  p.Check(u"OutputInUTF8", u"Display compiler output using UTF-8 encoding");
  if (language == CSharp) {
    p.Check(u"Incremental", u"Enable incremental compilation");
    p.Check(u"NoConfig", u"Do not compile with the csc.rsp file (/noconfig)");
    p.Check(u"CompileUnsafe", u"Enable unsafe mode");
  } else if (language == VisualBasic) {
    p.FolderEdit(u"SDKPath", u"Select the SDK directory").Caption =
        u"SDK path (location of mscorlib.dll and microsoft.visualbasic.dll)";
    p.Edit(u"RootNameSpace", u"Root namespace");
    p.Check(u"Verbose", u"Output extra information during compilation");
  } else {
    p.Check(u"DisableLangExt", u"Disable language extensions");
    p.Section(u"Java/COM");
    AddValueList(p, u"JCPA", u"\"package\" \"association\"").Columns = {{u"Package"}, {u"Namespace"}};
  }
}

void AddDebuggingPage(PageBuilder& p, const TManagedLanguage& language) {
  p.Name(u"Debugging");
  p.Section(u"Debugging/Error checking options");
  if (language == CSharp) p.Check(u"Checked", u"Check integer arithmetic at run time");
  if (language == VisualBasic)
    p.Check(u"Quiet", u"Prevent compiler from displaying code for syntax-related errors and warnings");
  p.Choice(u"Debug", {u"Debug Off", u"Full Debug", u"Debug PDB Only"}, u"Debug information:");
  if (language == CSharp) p.Check(u"FullPaths", u"Specify the absolute path to the file in compiler output");
  if (language == VisualBasic) p.Check(u"RemoveIntChecks", u"Disable interger overflow checking");
  if (language != VisualBasic)
    p.Choice(u"WarningLevel",
             {u"0 - Turns off emission of all warning messages.", u"1 - Displays severe warning messages.",
              u"2 - Displays level 1 warnings plus certain, less-severe warnings.",
              u"3 - Displays level 2 warnings plus certain, less-severe warnings.",
              u"4 - Displays all level 3 warnings plus informational warnings."},
             u"Set warning level:");
  p.Check(u"WarnAsError", u"Promote warnings to errors");
  p.Edit(u"SupressWarnings", u"Supress warnings:");
  p.Note(u"Separate multiple warning numbers with a comma");
}

void AddAssembliesPage(PageBuilder& p, const TManagedLanguage& language) {
  p.Name(u"Assemblies");
  p.Section(u"Assemblies");
  if (language == CSharp) p.Check(u"NoSTDLib", u"Do not import standard library (mscorlib.dll)");
  if (language == JSharp)
    p.Check(u"SecureScoping", u"Make package-scoped members internal to the assembly");
  else
    AddCommaList(p, u"Modules", u"Modules to be part of this assembly", u"Modules to be part of the assembly",
                 u"Add Modules");
  AddCommaList(p, u"LibLocations", u"Location of assemblies referenced by means of /reference",
               u"Location of Assemblies", u"Add Assembly Locations");
  AddCommaList(p, u"References", u"Import metadata from a file that contains an assembly (/reference)",
               u"Import metadata from files that contain assemblies", u"Add References");
  if (language != VisualBasic) return;
  p.Check(u"DelaySign", u"Partially sign the assembly (/delaysign)");
  AddPathEdit(p, u"Imports", u"Import a namespace from a specified assembly (/imports)",
              {.Caption = u"Edit Namespaces Import",
               .Title = u"Namespaces",
               .FileFilter = u"*.*",
               .Separator = u',',
               .Options = TPMPathEditOptions::NoButton});
  AddFileEdit(p, u"KeyContainer", {}, u"Key container");
  AddFileEdit(p, u"KeyFile", {}, u"Key file");
}

void AddResourcesPage(PageBuilder& p, const TManagedLanguage& language) {
  p.Name(language == VisualBasic ? u"Resources && Language" : u"Resources");
  p.Section(u"Resources");
  AddResourceList(
      p, u"LinkResources",
      language == CSharp ? u"Create links to a managed resources" : u"Create links to managed resources");
  AddResourceList(p, u"Resources", u"Embed .NET Framework resources into the output file");
  constexpr TextView icon = u"Insert .ico files into the output file",
                     win32 = u"Insert Win32 resources into the output file";
  if (language == CSharp) {
    AddCommaList(p, u"Icon", icon, u"Insert ico file into output file", u"Add Icons", u"*.ico");
    AddCommaList(p, u"Win32Resources", win32, u"Insert Resource Files into output file", u"Resource Files",
                 u"*.res");
    return;
  }
  if (language == VisualBasic) AddFileEdit(p, u"Icon", IconFiles, icon);
  AddFileEdit(p, u"Win32Resources", Win32ResourceFiles, win32);
  if (language != VisualBasic) return;
  p.Section(u"Language");
  p.Check(u"OptionExplicit", u"Require explicit declaration of variables");
  p.Check(u"OptionStrict", u"Enforce strict type sematics");
  p.Choice(u"OptionCompare", {u"Binary (default)", u"Use Locale-specific text semantics"},
           u"String comparisons");
}

}  // namespace Orvane::DotNet
