/*
 * Runs the NDoc console tool with a command line made from the action's settings. The mode decides
 * where the input comes from: a project file, a list of assemblies, or a folder to search. It also
 * decides which settings are required and whether the settings of the documenter are passed. The
 * version picks one of two tool paths in the options. Lists of documenter settings are filled up
 * with missing names, and entries left empty never reach the tool.
 */
#include "PlugIns/DotNetFrameWork/Documentation/NDoc.h"

#include "Core/Actions/PathOfTool.h"
#include "Core/Utils/Strings/NamedValue.h"
#include "PlugIns/DotNetFrameWork/ToolPaths.h"
#include "Runtime/CommandLine.h"
#include "Runtime/Numbers.h"

namespace Orvane::DotNet {

void TPMNDocOptions::Describe(ClassBuilder<TPMNDocOptions>& c) {
  using T = TPMNDocOptions;
  c.Base<TPMOptionsObject>().Title(u"NDoc").StoredAs(u"NDoc");
  c.Published(u"NDocLocation", &T::NDocLocation);
  c.Published(u"NDoc13Location", &T::NDoc13Location);
  // Both names lead to the same member; the options page asks for it as DefaultNDocVer.
  c.Published(u"DefaultVersion", &T::DefaultNDocVer);
  c.Public(u"DefaultNDocVer", &T::DefaultNDocVer);
}

void TPMNDocAction::Describe(ClassBuilder<TPMNDocAction>& c) {
  using T = TPMNDocAction;
  using enum TNDocMode;
  c.Base<TPMExecuteAbstractAction>().StoredAs(u"action.ndoc.execute").Title(u"NDoc");
  c.HelpPage(2770, u"Plugins\\NDoc.html");
  c.Published(u"NDocMode", &T::FNDocMode).Default();
  // Each documenter brings its own property, so a new row in Documenters() is published without a
  // change here.
  for (auto& documenter : Documenters()) c.Published(documenter.Property, documenter.Settings);
  c.Published(u"Documenter", &T::FDocumenter).Default();
  c.Published(u"ProjectFile", &T::FProjectFile);
  c.Published(u"FindDirectory", &T::FFindDirectory);
  c.Published(u"MaximumDepth", &T::FMaximumDepth);
  c.Published(u"Verbose", &T::FVerbose).Default();
  c.Published(u"NamespaceSummFile", &T::FNamespaceSummFile);
  c.Published(u"Assemblies", &T::FAssemblies);
  c.Published(u"NDocVersion", &T::FNDocVersion).Default();
  // Checks the path of the chosen version only, so the other may stay empty. The conditions after
  // it likewise ask only for the input of the chosen mode.
  c.Required(u"NDoc Options", u"Path to NDocConsole.exe not defined",
             [](const T& t) { return !t.GetLocation().empty(); }, u"NDoc");
  c.Required(u"Project File", u"Project file has not been set",
             [](const T& t) { return t.FNDocMode != ndocUseProjectFile || !t.FProjectFile.empty(); });
  c.Required(u"Assemblies", u"Please specify at least one assembly",
             [](const T& t) { return t.FNDocMode != ndocAssemblies || !t.FAssemblies.IsEmpty(); });
  c.Required(u"Directory", u"Search directory has not been set",
             [](const T& t) { return t.FNDocMode != ndocFindAssemblies || !t.FFindDirectory.empty(); });
  // Documenters() leaves out docDefault, so entry 0 belongs to the enum value 1, docHtmlHelp2.
  for (size_t i = 0; i < Documenters().size(); i++)
    c.Help({Concat({Documenters()[i].Property, u"=Only with the Documenter ",
                    EnumInfo::Of<TDocumenter>().NameOf(int64_t(i) + 1), u", and without a project file"})});
  c.Help({u"ProjectFile=With ndocUseProjectFile",
          u"FindDirectory=With ndocFindAssemblies",
          u"Assemblies=With ndocAssemblies, a line for each: a.dll=a.xml, with the file that has its comments"});
}

void TPMNDocAction::AfterConstruction() {
  TPMExecuteAbstractAction::AfterConstruction();
  AddMissingSettings();
}

// Loading can bring lists that lack some names, so they are filled up again after
// AfterConstruction has done it once.
void TPMNDocAction::Loaded() {
  TPMExecuteAbstractAction::Loaded();
  AddMissingSettings();
}

// Adds "name=" for each setting that a list lacks, so that the user sees which ones there are.
// Names already present keep their values, so a second call changes nothing. One text of
// SettingNames can hold several names, hence the Split.
void TPMNDocAction::AddMissingSettings() {
  for (auto& documenter : Documenters()) {
    TStrings& settings = this->*documenter.Settings;
    for (TextView names : documenter.SettingNames)
      for (const Text& name : Split(names, u' '))
        if (!settings.ContainsName(name)) settings.Add(name + u"=");
  }
}

Text TPMNDocAction::GetFormattedDescription() const {
  const auto describe = [this](TextView what, const Text& value) {
    return Concat({GetActionName(), u" [ ", what, value, u" ]"});
  };
  switch (FNDocMode) {
    case TNDocMode::ndocUseProjectFile: break;
    case TNDocMode::ndocAssemblies: return describe(u"Assemblies: ", IntToText(FAssemblies.GetCount()));
    case TNDocMode::ndocFindAssemblies: return describe(u"Search Dir: ", FFindDirectory);
  }
  return describe(u"Project File: ", FProjectFile);
}

// ---- The run ----

Text TPMNDocAction::GetLocation() const {
  const auto options = Options<TPMNDocOptions>();
  return FNDocVersion == TNDocVersion::NDoc13 ? options->NDoc13Location : options->NDocLocation;
}

// Passes the name of the option, not its path. The choice by version has to agree with
// GetLocation, or the check before the run would look at another tool than the one started.
Text TPMNDocAction::GetExecutable() {
  return PathOfTool<TPMNDocOptions>(FNDocVersion == TNDocVersion::NDoc13 ? u"NDoc13Location" : u"NDocLocation");
}

TExpanded TPMNDocAction::GetStartingDir(const TExpanded& /*executable*/) {
  switch (FNDocMode) {
    case TNDocMode::ndocUseProjectFile: return ExpandFolderOf(*this, u"Project File", FProjectFile);
    case TNDocMode::ndocFindAssemblies: return ExpandFolderOf(*this, u"Starting Directory", FFindDirectory);
    case TNDocMode::ndocAssemblies: break;
  }
  // A list of assemblies has no single folder to start in, so the result is empty.
  return {};
}

// The enum counts docDefault as 0, hence the - 1: docMSDN is 5 and stands at index 4. The pointer
// leads into the data behind Documenters(), which therefore has to outlive the call.
const TPMNDocAction::TDocumenterType* TPMNDocAction::ChosenDocumenter() const {
  return FDocumenter == TDocumenter::docDefault ? nullptr : &Documenters()[size_t(FDocumenter) - 1];
}

// With a project file only the documenter, the file and the verbose switch are passed. Otherwise
// the input comes first, and the documenter stands before its settings. Missing required input
// fails inside the helpers, so the result is true whenever the end is reached.
bool TPMNDocAction::GetCommandLine(TCommandLine& line) {
  const auto addDocumenter = [&] {
    if (auto* documenter = ChosenDocumenter())
      line.AddArgument(TExpanded(Concat({u"-documenter=", documenter->Name})));
  };
  if (FNDocMode == TNDocMode::ndocUseProjectFile) {  // the file says all the rest
    addDocumenter();
    AddFileArgument(line, u"-project=", ExpandRequired(u"ProjectFile", FProjectFile));
    line.AddSwitches({{u"-verbose", FVerbose}});
  } else {
    FNDocMode == TNDocMode::ndocAssemblies ? AddAssemblies(line) : AddSearch(line);
    addDocumenter();
    AddDocumenterSettings(line);
    line.AddSwitches({{u"-verbose", FVerbose}});
    line.AddInput(u"-namespacesummaries=", u"Namespace summaries file", FNamespaceSummFile);
  }
  LogInfo(line.GetAsLogString());
  return true;
}

// The tool takes two values that belong together with a comma between them.
static void AppendSecond(TExpanded& first, const TExpanded& second) {
  // Without a second value there must be no comma: "a.dll" stays "a.dll", while "a.dll" and
  // "a.xml" give "a.dll,a.xml".
  if (second.empty()) return;
  first.Append(u",");
  first.Append(second);
}

void TPMNDocAction::AddAssemblies(TCommandLine& line) const {
  if (FAssemblies.IsEmpty()) Fail(u"No assemblies found");
  for (auto& [text, object] : FAssemblies) {
    const TNamedValue files(text);
    TExpanded assembly = WholePath(Expand(u"Assembly File", files.Name));
    // A line whose assembly expands to nothing is skipped, together with its documentation file.
    if (assembly.empty()) continue;
    AppendSecond(assembly, WholePath(Expand(u"XML Doc File", files.Value)));
    // Quoted only after joining, so that both paths stay one argument even with blanks in them.
    line.AddArgument(assembly.Changed(QuoteArgument));
  }
}

void TPMNDocAction::AddSearch(TCommandLine& line) const {
  TExpanded search =
      WholePath(ExpandRequired(u"Starting Directory", FFindDirectory)).Changed(Path::WithoutSeparator);
  AppendSecond(search, Expand(u"Maximum Depth", FMaximumDepth));
  line.AddArgument(search.Changed([](const Text& text) { return u"-recurse=" + QuoteArgument(text); }));
}

void TPMNDocAction::AddDocumenterSettings(TCommandLine& line) const {
  const TDocumenterType* documenter = ChosenDocumenter();
  if (!documenter) return;
  // The test looks at the text before expansion, so it drops the empty entries that
  // AddMissingSettings made, but not a variable that turns out empty.
  for (auto& [text, object] : this->*documenter->Settings)
    if (!TNamedValue(text).Value.empty())
      line.AddArgument(Expand(u"Documenter Property: " + text, text).Changed([](const Text& setting) {
        // Here the quotes take in the dash and the name too: "Title=My Lib" becomes one argument,
        // "-Title=My Lib".
        return QuoteArgument(u"-" + setting);
      }));
}

}  // namespace Orvane::DotNet
