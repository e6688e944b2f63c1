/*
 * Builds the command line for resgen.exe and the two settings pages that feed it. Describe
 * publishes the fields under names, and the pages refer to the settings by those same names, so a
 * rename has to be made in both places. GetCommandLine adds the class options first and the input
 * files last, and takes one of two routes, depending on the number of files and on what
 * KnowsSeveralFiles says of the SDK. The output file is used on the single-file route only.
 */
#include "PlugIns/DotNetFrameWork/Tools/ResGen.h"

#include "Forms/TextRows.h"
#include "PlugIns/DotNetFrameWork/ToolPaths.h"
#include "Runtime/CommandLine.h"
#include "Runtime/Numbers.h"

namespace Orvane::DotNet {

void TPMResGenAction::Describe(ClassBuilder<TPMResGenAction>& c) {
  using T = TPMResGenAction;
  c.Base<TPMDotNetAction>().Title(u"Resource Compiler [ResGen]").HelpPage(2890, u"Plugins\\DotNetResGen.html");
  c.Published(u"InputFiles", &T::FInputFiles);
  c.Published(u"OutputFile", &T::FOutputFile);
  c.Published(u"TypeFile", &T::FTypeFile);
  c.Published(u"CreateClassFile", &T::FCreateClassFile).Default();
  c.Published(u"ClassLanguage", &T::FClassLanguage);
  c.Published(u"IsPublicClass", &T::FIsPublicClass).Default();
  c.Published(u"Namespace", &T::FNamespace);
  c.Published(u"StrongClassName", &T::FStrongClassName);
  c.Published(u"ClassFileName", &T::FClassFileName);
  c.Published(u"TypeAssemblyFileName", &T::FTypeAssemblyFileName);
  c.Published(u"WorkingDirectory", &T::FWorkingDirectory);
  c.Required(u"Input files", u"The input file(s) need to be specified",
             [](const T& t) { return !t.FInputFiles.IsEmpty(); });
  // The condition returns true for acceptable settings. An empty list therefore passes here and is
  // reported by the rule above instead.
  c.Required(u"Input Files", u"Creating Strongly-Typed Class Files is only allowed with a single input file",
             [](const T& t) { return !t.FCreateClassFile || t.FInputFiles.GetCount() <= 1; });
  c.Help({u"OutputFile=Only with one input file. A relative name starts from the WorkingDirectory",
          u"TypeFile=Does nothing"});
}

// No file gives the bare action name and one file is shown itself. More are shown as a number:
// three files give "[ Input Files: 3 ]" after the name.
Text TPMResGenAction::GetFormattedDescription() const {
  const int count = FInputFiles.GetCount();
  if (count == 0) return GetActionName();
  return Concat(
      {GetActionName(), u" [ ", count == 1 ? FInputFiles[0] : u"Input Files: " + IntToText(count), u" ]"});
}

TExpanded TPMResGenAction::GetStartingDir(const TExpanded& /*executable*/) {
  return ExpandUnquoted(*this, u"Working Directory", FWorkingDirectory);
}

bool TPMResGenAction::GetCommandLine(TCommandLine& line) {
  if (FCreateClassFile) AddClass(line);
  line.AddSwitches({{u"/publicClass", FIsPublicClass}});
  line.AddInput(u"/r:", u"Type Assembly File Name", FTypeAssemblyFileName);
  std::vector<Text> files = FInputFiles.Texts();
  // Blank lines go before anything is counted, so "a.resx" followed by a line of spaces is one
  // file and still gets its OutputFile.
  std::erase_if(files, [](const Text& file) { return Trim(file).empty(); });
  if (files.empty()) return true;
  if (files.size() > 1 && KnowsSeveralFiles()) {
    // With /compile each argument that follows is an input, so OutputFile must not be added on
    // this route.
    line.AddSwitches({{u"/compile", true}});
    for (const Text& file : files) line.AddInput({}, u"InputFiles", file, Required);
    return true;
  }
  // An SDK of v1.0 or v1.1 does not fail the action: the first file is compiled and the rest are
  // left out with this warning.
  if (files.size() > 1) LogWarning(u"This version of the tool compiles only one file: ", files[0]);
  line.AddInput({}, u"InputFiles", files[0], Required);
  // Resgen takes the output name by position, so it has to follow the input file.
  line.AddPath({}, u"OutputFile", FOutputFile);
  return true;
}

// Compares the exact text of the version. Anything other than these two strings, an empty version
// included, counts as able to compile several files.
bool TPMResGenAction::KnowsSeveralFiles() const {
  const Text version = GetSDKVersion();
  return version != u"v1.0" && version != u"v1.1";
}

// Joins language, namespace, class and file name by commas into one argument. C#, My.App and
// Strings without a file name give "/str:C#,My.App,Strings".
void TPMResGenAction::AddClass(TCommandLine& line) const {
  TExpanded description(u"/str:" + FClassLanguage);
  for (const TExpanded& part :
       {ExpandUnquoted(*this, u"Namespace", FNamespace), ExpandUnquoted(*this, u"Class", FStrongClassName),
        ExpandUnquoted(*this, u"Class Filename", FClassFileName).Changed(PathForProgram)}) {
    if (part.empty()) continue;
    description.Append(u",");
    description.Append(part);
  }
  // Quoting comes last and covers the joined text, so a space in one part cannot split the
  // argument.
  line.AddArgument(description.Changed(QuoteArgument));
}

// ---- Pages ----

static constexpr TextView ResourceFiles =
    u"Compatible Files (*.txt *.resources *.resx)|*.txt;*.resources;*.resx|All Files|*.*";

void ResGenPage(PageBuilder& p) {
  p.Name(u"Resources");
  p.Section(u"Resources");
  p.FileEdit(u"OutputFile", u"Select File",
             u"Resources (*.resources)|*.resources|ResX Files (*.resx)|*.resx|Text Files (*.txt)|*.txt|All Files "
             u"(*.*)|*.*")
      .Caption = u"Output file";
  p.Note(u"Ignored if using multiple input files");
  p.FileEdit(u"TypeAssemblyFileName", u"Select File", u"Assemblies|*.dll;*.exe|All Files|*.*").Caption =
      u"Type assembly";
  const TControl& creates = p.Check(u"CreateClassFile", u"Create a strongly-typed resource class file");
  p.EnabledWhile(p.Combo(u"ClassLanguage", {u"C#", u"VisualBasic"}, u"Language"), creates);
  p.EnabledWhile(p.Check(u"IsPublicClass", u"Public Class"), creates);
  p.EnabledWhile(p.Edit(u"Namespace", u"Namespace"), creates);
  p.EnabledWhile(p.Edit(u"StrongClassName", u"Class"), creates);
  TControl& file = p.FileEdit(u"ClassFileName", u"Select File", ResourceFiles);
  file.Caption = u"File";
  p.EnabledWhile(file, creates);
  p.FolderEdit(u"WorkingDirectory", u"Select Directory").Caption = u"Working directory";
  AddToolVersion(p);
}

// A file that is typed in the box goes into the list by "Add", or at the latest when the page is written.
void ResGenInputPage(PageBuilder& p) {
  p.Name(u"Input Files");
  p.Section(u"Input files");
  TControl& entry = p.Add(TControlKind::Edit, {});
  const auto dialog = [](const Text& path) {
    return TPathDialog{.Ask = TPathDialog::Kind::OpenFile, .Title = u"Select File", .Filter = Text(ResourceFiles),
                       .Path = path};
  };
  entry.ButtonClick = p.Browse(entry, dialog);
  TControl& list = p.Add(TControlKind::Grid, {});
  list.Columns = {{}};
  // Moves the text of the box to the end of the list and clears the box, so a second call adds
  // nothing. The captured references are bound to the controls, not to local variables, so the
  // lambda can be used after this function has returned.
  const auto takeEntry = [&entry, &list] {
    if (entry.GetText().empty()) return;
    std::vector<Text> files = TextsOf(list);
    files.push_back(entry.GetText());
    SetTexts(list, files);
    entry.SetText({});
  };
  p.Bind(
      u"InputFiles", list, [&list](TPMAction& action) { SetTexts(list, LinesOf(action, u"InputFiles")); },
      [&list, takeEntry](TPMAction& action) {
        // This has to run before TextsOf reads the list, or a name still in the box would not be
        // saved.
        takeEntry();
        SetLines(action, u"InputFiles", TextsOf(list));
      });
  p.Add(TControlKind::Button, u"Add").ButtonClick = [&entry, takeEntry] {
    // With an empty box, "Add" first opens the file dialog. If the box is still empty afterwards,
    // takeEntry returns without adding a row.
    if (entry.GetText().empty()) entry.ButtonClick();
    takeEntry();
  };
  p.Add(TControlKind::Button, u"Remove").ButtonClick = [&list] { DeleteSelectedRows(list); };
  p.Add(TControlKind::Button, u"Clear").ButtonClick = [&list] { list.SetRows({}); };
  p.Note(u"Multiple input file support only available when using SDK versions above 2.0.");
}

}  // namespace Orvane::DotNet
