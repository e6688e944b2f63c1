/*
 * Lays out the property pages of the FxCop action and of its options. Each control is tied to a
 * property by name, so the names written here must match the published ones exactly. Lists of
 * paths, types and rules are edited as rows or lines but kept as one comma text, and the
 * conversion happens on the way in and out of the control. Handlers keep references to controls,
 * so the controls have to live as long as the page can call them.
 */
#include "Forms/PathList.h"
#include "Forms/TextRows.h"
#include "PlugIns/DotNetFrameWork/Testing/FxCop.h"

namespace Orvane::DotNet {
namespace {

// Label and pattern alternate between the bars, and several patterns in one entry are parted by
// semicolons. Target and rule lists share it.
constexpr TextView AssemblyFilter = u"Assemblies (*.exe;*.dll)|*.exe;*.dll|All files (*.*)|*.*";

// The list is the same for any action, so the parameter is unused; it is there to fit what
// NameList calls. The literals join into one text before the split at blanks, so each but the last
// must end with a blank: without it "ko" and "kok" would merge into "kokok".
std::vector<Text> Cultures(TPMAction&) {
  return Split(
      u"af ar az be bg ca cs da de dv el en es et eu fa fi fo fr gl gu he hi hr hu hy id is it ja ka kk kn ko "
      u"kok ky lt lv mk mn mr ms nl no pa pl pt ro ru sa sk sl sq sr sv sw syr ta te th tr tt uk ur uz vi "
      u"zh-CHS zh-CHT",
      u' ');
}

// The tooltip of an entry shows the folder of FxCop in its place.
void ShowFxCopDir(TControl& control) {
  // Reads the control when the hint is asked for, so it follows what is typed and any change of
  // the options.
  control.HintOfText = [&control] { return Options<TPMFxCopOptions>()->ReplaceFxCopDir(control.GetText()); };
}

// One rule a line; the action has them in one text.
void AddExcludedRules(PageBuilder& p) {
  // The property is named three times below, in Bind and in both directions of the conversion; all
  // three must stay the same.
  p.Section(u"Exclude specific rules");
  TControl& rules = p.Add(TControlKind::Memo, u"one rule per line");
  // Turns the stored comma text into lines: "A,B" becomes A and B on two lines. Loading and the
  // comparison before storing both use it, so they agree on what counts as unchanged.
  const auto linesOf = [](TPMAction& action) {
    TStrings list;
    list.SetCommaText(action.GetClass().PropertyNamed(u"ExludeRules").GetText(action));
    return list.GetText();
  };
  p.Bind(
      u"ExludeRules", rules, [&rules, linesOf](TPMAction& action) { rules.SetText(linesOf(action)); },
      [&rules, linesOf](TPMAction& action) {
        // An untouched memo leaves the property alone. Otherwise merely storing the page could
        // rewrite the text in the form that GetCommaText gives it.
        if (rules.GetText() == linesOf(action)) return;
        TStrings list;
        list.SetText(rules.GetText());
        action.GetClass().PropertyNamed(u"ExludeRules").SetText(action, list.GetCommaText());
      });
}

}  // namespace

void FxCopTargetsPage(PageBuilder& p) {
  p.Name(u"Targets");
  TControl& project =
      p.FileEdit(u"ProjectFile", u"Select File", u"FxCop Projects (*.FxCop)|*.FxCop|All files (*.*)|*.*");
  project.Caption = u"Project file";
  ShowFxCopDir(project);
  p.Section(u"Targets");
  // IsCommaText makes the rows share one text, as the action holds its targets in a single Text
  // and not in a list.
  AddPathList(p, u"Targets",
              {.FileFilter = Text(AssemblyFilter),
               .FolderMask = {},
               .FolderTitle = u"Select a folder containing target assemblies",
               .OtherTitle = u"Other target",
               .OtherPrompt = u"Filename:",
               .IsCommaText = true});
}

void FxCopRulesPage(PageBuilder& p) {
  p.Name(u"Rules");
  p.Section(u"Rules");
  TControl& rules = AddPathList(p, u"Rules",
                                {.FileFilter = Text(AssemblyFilter),
                                 .FolderMask = {},
                                 .FolderTitle = u"Select a folder containing rules assemblies",
                                 .OtherTitle = u"Other rule",
                                 .OtherPrompt = u"Filename:",
                                 .IsCommaText = true});
  // Adds the folder with the variable still in it, so the entry follows the tool when its location
  // changes. A second click adds nothing. The index is looked up again after the insertion: with
  // two other entries the folder lands at index 2, while one already at index 0 is left there and
  // 0 is passed on.
  p.Add(TControlKind::Button, u"Default Rules Folder").ButtonClick = [&rules] {
    const Text folder = u"$(FxCopDir)\\Rules";
    std::vector<Text> entries = TextsOf(rules);
    if (IndexOfText(entries, folder) < 0) entries.push_back(folder);
    SetTexts(rules, entries, IndexOfText(entries, folder));
  };
  AddExcludedRules(p);
}

void FxCopActionOptionsPage(PageBuilder& p) {
  constexpr TextView styleSheets = u"XSL files (*.xsl;*.xslt)|*.xsl;*.xslt|All files (*.*)|*.*";
  p.Name(u"Options");
  p.FileEdit(u"OutputFilename", u"Select File", u"Report files (*.xml)|*.xml|All files (*.*)|*.*").Caption =
      u"Output file";
  p.FolderEdit(u"PlatformFolder",
               u"Select the folder containing the mscorlib.dll used when compiling the target assemblies:")
      .Caption = u"Platform folder";
  p.FileEdit(u"TransformationXSL", u"Select File", styleSheets).Caption = u"Transformation XSL";
  p.FileEdit(u"OutXSL", u"Select File", styleSheets).Caption = u"Out XSL";
  p.Check(u"CaptureOutput", u"Capture output");
  p.Check(u"SummaryReport", u"Include summary report in output");
  p.Check(u"UpdateProjectFile", u"Update project file");
  p.Check(u"VerboseReport", u"Verbose");
  p.Check(u"ApplyXSLToReport", u"Apply XSL tranformation to the analysis report");
  p.Check(u"IgnoreGenerated", u"Ignore generated code");
  // Passes the function itself, not its result, so the names are produced when the control asks
  // for them.
  p.NameList(u"Culture", u"Culture", Cultures);
}

void FxCopTypesPage(PageBuilder& p) {
  p.Name(u"Types and Members");
  // Entries are names and not paths, so files and folders are switched off and just the typed
  // entry remains, with "*" as its proposal.
  AddPathList(p, u"AnalyzeTypes",
              {.TakesFiles = false,
               .TakesFolders = false,
               .OtherProposal = u"*",
               .OtherTitle = u"Add type or member to check",
               .OtherPrompt = u"Name:",
               .OtherCaption = u"Add...",
               .IsCommaText = true});
}

void FxCopAdditionalPage(PageBuilder& p) {
  p.Name(u"Directories and Imports");
  p.Section(u"Target assemblies dependency folders");
  // Takes folders alone; the import list further down accepts files, folders and typed entries.
  AddPathList(p, u"Directories",
              {.TakesFiles = false,
               .TakesOthers = false,
               .FolderMask = {},
               .FolderTitle = u"Select Directory",
               .FolderCaption = u"Add...",
               .IsCommaText = true});
  p.Check(u"SearchGac", u"Search global assembly cache for missing references");
  p.Section(u"Import reports and projects");
  AddPathList(p, u"ImportReports",
              {.FileFilter = u"FxCop Projects and Reports (*.FxCop;*.xml)|*.FxCop;*.xml|All files (*.*)|*.*",
               .FolderMask = {},
               .FolderTitle = u"Select a folder containing reports and/or project sto import:",
               .OtherTitle = u"Other imports",
               .OtherPrompt = u"File/Folder:",
               .IsCommaText = true});
}

void FxCopOptionsPage(PageBuilder& p) {
  p.Name(u"FxCop");
  p.Section(u"FxCop location");
  p.FileEdit(u"FxCopExe", u"Select File", u"FxCopCmd.Exe|FxCopCmd.exe");
}

}  // namespace Orvane::DotNet
