/*
 * Implements the export of a type library from an assembly and the import of an assembly from a
 * type library, together with their settings pages. Both actions publish their fields in Describe
 * and turn them into arguments in GetCommandLine. The import keeps its on/off options in the
 * Switches table, which serves both steps. Its main argument is composed by GetLibrary, because a
 * resource number may have to be joined to the file name. Four pages edit the one import action,
 * each of them a part of its settings.
 */
#include "PlugIns/DotNetFrameWork/Tools/TypeLibraries.h"

#include "Core/Utils/Strings/StringQuotes.h"
#include "PlugIns/DotNetFrameWork/PageParts.h"
#include "PlugIns/DotNetFrameWork/ToolPaths.h"
#include "Runtime/CommandLine.h"
#include "Runtime/Numbers.h"

namespace Orvane::DotNet {

// ---- Export ----

void TTLBExportAction::Describe(ClassBuilder<TTLBExportAction>& c) {
  using T = TTLBExportAction;
  c.Base<TPMDotNetAction>();
  c.Title(u"Type Library Export", u"AssemblyName").HelpPage(2730, u"Plugins\\DotNetTLBExport.html");
  c.Published(u"AssemblyName", &T::FAssemblyName);
  c.Published(u"OutputFile", &T::FOutputFile);
  c.Published(u"NamesCaseFile", &T::FNamesCaseFile);
  c.Published(u"NoLogo", &T::FNoLogo).Default();
  c.Published(u"Silent", &T::FSilent).Default();
  c.Required(u"Output filename", u"Output filename has not been set", &T::FOutputFile);
  c.Required(u"Assembly", u"Assembly name has not been set", &T::FAssemblyName);
}

// The assembly stands alone as the input, and everything else carries an option prefix. For a.dll,
// a.tlb and NoLogo the line begins "a.dll /out:a.tlb /nologo".
bool TTLBExportAction::GetCommandLine(TCommandLine& line) {
  line.AddPath({}, u"AssemblyName", FAssemblyName, Required);
  line.AddPath(u"/out:", u"OutputFile", FOutputFile, Required);
  line.AddSwitches({{u"/nologo", FNoLogo}, {u"/silent", FSilent}});
  // Added without Required, as Describe has no rule for this file either: the export can do
  // without it.
  line.AddPath(u"/names:", u"NamesCaseFile", FNamesCaseFile);
  return true;
}

void TypeLibraryExportPage(PageBuilder& p) {
  p.Name(u"TLB Export Options");
  p.Section(u"Files");
  AddFileEdit(p, u"AssemblyName", AssemblyFiles, u"Assembly");
  AddFileEdit(p, u"OutputFile", u"TypeLibrary Files (*.tlb)|*.tlb", u"Type library output file");
  AddFileEdit(p, u"NamesCaseFile", u"Capitalization File (*.txt)|*.txt|All Files|*.*", u"Capitalization file");
  p.Section(u"Options");
  p.Check(u"NoLogo", u"Don't display Logo");
  p.Check(u"Silent", u"Don't display success messages");
  AddToolVersion(p);
}

// ---- Import ----

const TSwitch<TTLBImportAction> TTLBImportAction::Switches[] = {
    {u"Transform", u"/transform:DispRet", &TTLBImportAction::FTransform},
    {u"DelaySign", u"/delaysign", &TTLBImportAction::FDelaySign},
    {u"AllowUnsafe", u"/unsafe", &TTLBImportAction::FAllowUnsafe},
    {u"NoLogo", u"/nologo", &TTLBImportAction::FNoLogo},
    {u"Silent", u"/silent", &TTLBImportAction::FSilent},
    {u"Verbose", u"/verbose", &TTLBImportAction::FVerbose},
    {u"Primary", u"/primary", &TTLBImportAction::FPrimary},
    {u"SysArray", u"/sysarray", &TTLBImportAction::FSysArray},
    {u"StrictRef", u"/strictref", &TTLBImportAction::FStrictRef},
};

void TTLBImportAction::Describe(ClassBuilder<TTLBImportAction>& c) {
  using T = TTLBImportAction;
  c.Base<TPMDotNetAction>();
  c.Title(u"Type Library Import", u"TypeLibraryName").HelpPage(2720, u"Plugins\\DotNetTLBImport.html");
  c.Published(u"TypeLibraryName", &T::FTypeLibraryName);
  c.Published(u"ResourceID", &T::FResourceID);
  c.Published(u"AssemblyOutFile", &T::FAssemblyOutFile);
  c.Published(u"Namespace", &T::FNamespace);
  c.Published(u"AsmVersion", &T::FAsmVersion);
  c.Published(u"References", &T::FReferences);
  c.Published(u"PublicKeyFile", &T::FPublicKeyFile);
  c.Published(u"KeyFile", &T::FKeyFile);
  c.Published(u"KeyContainer", &T::FKeyContainer);
  // The same table is read here and by AddSwitches in GetCommandLine, so a new switch needs a
  // field and a row but no change in either method. Its check box must use the name given in the
  // row.
  PublishSwitches(c, Switches);
  c.Required(u"Type Library name", u"Type Library name has not been set", &T::FTypeLibraryName);
  c.Required(u"Assembly", u"Assembly output filename has not been set", &T::FAssemblyOutFile);
}

bool TTLBImportAction::GetCommandLine(TCommandLine& line) {
  // GetLibrary hands back text that is already quoted, so it is added as a finished argument and
  // not through AddPath, which the other files use.
  line.AddArgument(GetLibrary());
  line.AddPath(u"/out:", u"AssemblyOutFile", FAssemblyOutFile);
  line.AddOption(u"/namespace:", u"Namespace", FNamespace);
  line.AddOption(u"/asmversion:", u"AsmVersion", FAsmVersion);
  // Each reference gets its own /reference: option. The label counts from 1, so the entry at index
  // 1 is called "Reference 2".
  for (int i = 0; i < FReferences.GetCount(); i++)
    line.AddPath(u"/reference:", u"Reference " + IntToText(i + 1), FReferences[i]);
  line.AddPath(u"/publickey:", u"PublicKeyFile", FPublicKeyFile);
  line.AddPath(u"/keyfile:", u"KeyFile", FKeyFile);
  line.AddOption(u"/keycontainer:", u"KeyContainer", FKeyContainer);
  AddSwitches(line, *this, Switches);
  return true;
}

// A file may have several: "controls.dll\2".
TExpanded TTLBImportAction::GetLibrary() const {
  // Quotes typed around the file name have to go before anything is appended, or the resource
  // number would land behind the closing quote.
  TExpanded library = ExpandRequired(u"TypeLibraryName", FTypeLibraryName).Changed(StripQuotes);
  const TExpanded resource = Expand(u"Resource ID", FResourceID);
  // The backslash is added only if there is a number to follow it. Without one, the append below
  // adds an empty text and the path stays as it was.
  if (!resource.empty()) library.Append(u"\\");
  library.Append(resource);
  // Conversion and quoting work on the joined text, with quoting last. A quoted "C:\my
  // libs\controls.dll" with resource 2 becomes C:\my libs\controls.dll\2 and is then quoted as a
  // whole, so the space does no harm.
  return library.Changed([](const Text& path) { return QuoteArgument(TypeLibraryForProgram(path)); });
}

void TypeLibraryImportPage(PageBuilder& p) {
  // In Windows captions a single ampersand marks the access key, so it is doubled to be shown as a
  // character.
  p.Name(u"Files && Options");
  p.Section(u"Files");
  AddFileEdit(
      p, u"TypeLibraryName",
      u"TLB & DLL Files (*.tlb;*.dll)|*.tlb;*.dll|TLB Files (*.tlb)|*.tlb|DLL Files (*.dll)|*.dll|All Files|*.*",
      u"Type library name");
  p.Edit(u"ResourceID", u"Resource ID");
  AddFileEdit(p, u"AssemblyOutFile", u"Assemblies (*.dll, *.exe)|*.dll;*.exe|All Files|*.*",
              u"Assembly output file");
  p.Edit(u"Namespace", u"Namespace");
  p.Edit(u"AsmVersion", u"Version number of assembly");
  p.Section(u"Options");
  p.Check(u"AllowUnsafe", u"Produce interfaces without runtime security checks (/unsafe)");
  p.Check(u"Primary", u"Produce a primary interop assembly (/primary)");
  p.Check(u"SysArray", u"Import SAFEARRAY as System.Array (/sysarray)");
  // The box only turns the option on or off; the value DispRet is fixed in the Switches table.
  p.Check(u"Transform", u"Apply the [out, retval] parameter transformation to methods of disp only interfaces");
  AddToolVersion(p);
}

void TypeLibraryReferencesPage(PageBuilder& p) {
  p.Name(u"References");
  p.Section(u"References");
  // This is a switch from the table and not part of the list: it adds /strictref, while the list
  // below gives the /reference: options.
  p.Check(u"StrictRef", u"Only use assemblies specified here");
  AddFileLines(p, u"References", u"Select File", u"Assemblies (*.dll, *.exe)|*.dll;*.exe");
}

void TypeLibraryStrongNamePage(PageBuilder& p) {
  constexpr TextView keyFiles = u"Key File (*.snk)|*.snk|All Files|*.*";
  p.Name(u"Strong Name");
  p.Section(u"Strong name");
  AddFileEdit(p, u"PublicKeyFile", keyFiles, u"Public key file");
  AddFileEdit(p, u"KeyFile", keyFiles, u"Key file");
  AddFileEdit(p, u"KeyContainer", AllFiles, u"Key container");
  // Comes from the Switches table like the check boxes on the other pages, although the key
  // settings above it are published one by one.
  p.Check(u"DelaySign", u"Delay sign");
}

void TypeLibraryLoggingPage(PageBuilder& p) {
  p.Name(u"Logging");
  p.Section(u"Logging options");
  // The three boxes here set separate switches, and AddSwitches handles them together with those
  // of the other pages.
  p.Check(u"NoLogo", u"Supress logo (/nologo)");
  p.Check(u"Silent", u"Suppress all output except errors (/silent)");
  p.Check(u"Verbose", u"Display extra information (/verbose)");
}

}  // namespace Orvane::DotNet
