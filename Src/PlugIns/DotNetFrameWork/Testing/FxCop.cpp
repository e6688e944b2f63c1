#include "PlugIns/DotNetFrameWork/Testing/FxCop.h"

#include "Core/Actions/ActionProcess.h"
#include "Core/Actions/Complaints.h"
#include "Core/Utils/Strings/StringQuotes.h"
#include "PlugIns/DotNetFrameWork/RegistryLookups.h"
#include "PlugIns/DotNetFrameWork/ToolPaths.h"
#include "Runtime/CommandLine.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"
#include "Runtime/RegularExpression.h"

namespace Orvane::DotNet {

// ---- Where the tool is ----

namespace {

constexpr TextView FxCopProgram = u"FxCopCmd.exe";

Text FindFxCop() {
  using enum TRegistryRoot;
  if (Text path = FindProgramOfUser(FxCopProgram); !path.empty()) return path;

  struct TPlace {
    TRegistryRoot Root;
    TextView Key, Value;
  };
  constexpr TPlace places[] = {
      {HKEY_CURRENT_USER, u"Software\\Microsoft\\FxCop", u"InstallRoot"},
      {HKEY_LOCAL_MACHINE, u"Software\\Microsoft\\FxCop", u"InstallRoot"},
      {HKEY_LOCAL_MACHINE, u"Software\\Microsoft\\VisualStudio\\9.0\\Setup\\EDev", u"FxCopDir"},
      {HKEY_LOCAL_MACHINE, u"Software\\Microsoft\\VisualStudio\\8.0\\Setup\\EDev", u"FxCopDir"},
      {HKEY_LOCAL_MACHINE, u"Software\\Microsoft\\VisualStudio\\8.0Exp\\Setup\\EDev", u"FxCopDir"}};
  for (auto& [root, key, value] : places) {
    const Text folder = TRegistryKey(root, key).ReadText(value);
    if (Text path = Path::Join(folder, FxCopProgram); !folder.empty() && FileSystem::FileExists(path)) return path;
  }
  return {};
}

}  // namespace

void TPMFxCopOptions::Describe(ClassBuilder<TPMFxCopOptions>& c) {
  c.Base<TPMOptionsObject>().Title(u"FxCop").StoredAs(u"FxCop");
  c.Published(u"FxCopExe", &TPMFxCopOptions::FxCopExe);
}

void TPMFxCopOptions::LoadOptions(TPMOptionsStore& reader) {
  TPMOptionsObject::LoadOptions(reader);
  if (FxCopExe.empty()) FxCopExe = FindFxCop();
}

Text TPMFxCopOptions::ReplaceFxCopDir(const Text& text) const {
  static const TRegularExpression reference(u"\\$\\(FxCopDir\\)", {RegExOption::IgnoreCase});
  return reference.Replace(text, [this](const TMatch&) { return Path::Folder(FxCopExe); });
}

// ---- The action ----

const TSwitch<TPMFxCopAction> TPMFxCopAction::Switches[] = {
    {u"CaptureOutput", u"/c", &TPMFxCopAction::FCaptureOutput},
    {u"SummaryReport", u"/s", &TPMFxCopAction::FSummaryReport},
    {u"VerboseReport", u"/v", &TPMFxCopAction::FVerboseReport},
    {u"UpdateProjectFile", u"/u", &TPMFxCopAction::FUpdateProjectFile},
    {u"SearchGac", u"/searchgac", &TPMFxCopAction::FSearchGac},
};

void TPMFxCopAction::Describe(ClassBuilder<TPMFxCopAction>& c) {
  using T = TPMFxCopAction;
  c.Base<TPMAction>().Title(u"FxCop", u"ProjectFile").HelpPage(3820, u"Plugins\\FxCop.html");
  c.Published(u"ProjectFile", &T::FProjectFile);
  c.Published(u"Targets", &T::FTargets);
  c.Published(u"Rules", &T::FRules);
  c.Published(u"Directories", &T::FDirectories);
  c.Published(u"OutputFilename", &T::FOutputFilename);
  c.Published(u"ImportReports", &T::FImportReports);
  c.Published(u"PlatformFolder", &T::FPlatformFolder);
  c.Published(u"AnalyzeTypes", &T::FAnalyzeTypes);
  c.Published(u"TransformationXSL", &T::FTransformationXSL);
  c.Published(u"OutXSL", &T::FOutXSL);
  c.Published(u"IgnoreGenerated", &T::FIgnoreGenerated).Default();
  c.Published(u"Culture", &T::FCulture);
  PublishSwitches(c, Switches);
  c.Published(u"ApplyXSLToReport", &T::FApplyXSLToReport).Default();
  c.Published(u"AdditionalCommandLineArgs", &T::FAdditionalCommandLineArgs);
  c.Published(u"ExludeRules", &T::FExcludeRules);  // so projects spell it
  c.Required(u"FxCop Options", u"The path to FxCopCmd.exe has not been set in the options",
             [](const T&) { return !Options<TPMFxCopOptions>()->FxCopExe.empty(); }, u"FxCop");
  c.Required(u"OutputFilename", u"Either OutputFilename or CaptureOutput must be set",
             [](const T& t) { return t.FCaptureOutput || !t.FOutputFilename.empty(); });
  c.Required(u"ProjectFile", u"Either ProjectFile or Targets must be specified",
             [](const T& t) { return !t.FSearchGac || !t.FProjectFile.empty() || !t.FTargets.empty(); });
  c.Required(u"ProjectFile", u"Either ProjectFile or both Targets and Rules must be specified", [](const T& t) {
    return t.FSearchGac || !t.FProjectFile.empty() || (!t.FTargets.empty() && !t.FRules.empty());
  });
  c.Captions({u"[FxCop]", u"ProjectFile=FxCop Project File", u"Targets=Target Assemblies",
              u"Rules=Rule Assemblies", u"Directories=Target Dependency Folders",
              u"OutputFilename=Output Filename", u"ImportReports=Imported Reports and Projects",
              u"PlatformFolder=MsCorLib Folder", u"AnalyzeTypes=Types To Analyze",
              u"TransformationXSL=Output XSL Transform FIle", u"CaptureOutput=Capture Output",
              u"SummaryReport=Include Summary In Report", u"VerboseReport=Verbose Report",
              u"UpdateProjectFile=Update Project File"});
  c.Help(
      {u"ProjectFile=The FxCop Project File to read settings from. Can be combined with Target Assemblies. If not "
       u"set, both Targets and Rules must be set.",
       u"Targets=Assemblies or folders containing assemblies to check with FxCop.",
       u"Rules=Assemblies or folders with assemblies containing FxCop rules.",
       u"Directories=Directories where assemblies required by the targets are located.",
       u"OutputFilename=The file to save the output to. If not specified, Capture Output must be set to true. A "
       u"relative name starts from the folder of the project file.",
       u"ImportReports=Reports and/or FxCop Projects to import in this run.",
       u"PlatformFolder=The location of the version of mscorlib.dll used to build the target assemblies. Not "
       u"needed if the target assemblies use the same mscorlib as FxCop.",
       u"AnalyzeTypes=List of types and members that should be analyzed. If empty, all types and members are "
       u"analyzed.",
       u"TransformationXSL=XSL or XSLT file used to transform the output to another format.",
       u"CaptureOutput=Indicates whether the output should be captured or not. If this property is false, Output "
       u"Filename must be set to a valid filename.",
       u"SummaryReport=Indicates whether a sumary report should be added to the output.",
       u"VerboseReport=Indicates whether the output is verbose or not.",
       u"UpdateProjectFile=Indicates whether the project file should be updated with the result of this run or "
       u"not. Only valid if Project Filename is set."});
}

void TPMFxCopAction::AfterConstruction() {
  TPMAction::AfterConstruction();
  SetCanTerminate(true);
}

// ---- The command line ----

// The tool wants all types in one argument, without the quotes that our lists have.
static Text TypesArgument(const Text& list) {
  TStrings types;
  types.SetCommaText(list);
  return QuoteArgument(u"/t:" + Join(types.Texts(), u","));
}

void TPMFxCopAction::AddParameters(TCommandLine& line) const {
  AddFileArgument(line, u"/p:", Expand(u"ProjectFile", FProjectFile));
  AddInputs(line, u"/f:", u"Targets", FTargets);
  AddInputs(line, u"/r:", u"Rules", FRules);
  AddInputs(line, u"/directory:", u"Directories", FDirectories);
  AddInputs(line, u"/i:", u"ImportReports", FImportReports);
  AddRules(line);
  AddPath(line, u"/o:", u"OutputFilename", FOutputFilename);
  AddInput(line, u"/plat:", u"PlatformFolder", FPlatformFolder);
  if (const TExpanded types = Expand(u"AnalyzeTypes", FAnalyzeTypes); !types.empty())
    line.AddArgument(types.Changed(TypesArgument));
  const int32_t count = line.GetCount();
  AddInput(line, u"/cXsl:", u"Transformation XSL", FTransformationXSL);
  line.AddSwitches({{u"/aXsl", FApplyXSLToReport && line.GetCount() > count}});
  AddPath(line, u"/oXsl:", u"Out XSL", FOutXSL);
  Orvane::AddSwitches(line, *this, Switches);
  line.AddOption(u"/culture:", u"Culture", FCulture);
  line.AddSwitches({{u"/igc", FIgnoreGenerated}});
  line.AddParameters(u"Additional Command Line Arguments", FAdditionalCommandLineArgs);
}

// Titles show the folder of FxCop, too.
Text TPMFxCopAction::ActionExpandExpression(const Text& value) const {
  return Options<TPMFxCopOptions>()->ReplaceFxCopDir(value);
}

// With a separator before the closing quote, the tool would take that for a part of the path.
static void AddPathArgument(TCommandLine& line, TextView option, const TExpanded& path) {
  if (path.empty()) return;
  line.AddArgument(path.Changed([&](const Text& text) {
    return PathArgument(option, Path::WithoutSeparator(StripQuotes(text)));
  }));
}

void TPMFxCopAction::AddPath(TCommandLine& line, TextView option, TextView setting, const Text& path) const {
  AddPathArgument(line, option, Expand(setting, path));
}

static TExpanded AsInput(const TExpanded& path) {
  return path.Changed([](const Text& text) { return PathOfInput(StripQuotes(text)); });
}

void TPMFxCopAction::AddInput(TCommandLine& line, TextView option, TextView setting, const Text& path) const {
  AddPathArgument(line, option, AsInput(Expand(setting, path)));
}

void TPMFxCopAction::AddInputs(TCommandLine& line, TextView option, TextView setting, const Text& list) const {
  TStrings paths;
  paths.SetCommaText(list);
  for (auto& [path, object] : paths) {
    const TExpanded expanded = Expand(setting, path);
    TStrings parts{expanded.Value};
    if (expanded.Value != path) parts.SetDelimitedText(expanded.Value, u',', true);  // a variable may hold several
    for (auto& part : parts)
      AddPathArgument(line, option, AsInput(expanded.With(part.String)));
  }
}

void TPMFxCopAction::AddRules(TCommandLine& line) const {
  TStrings rules;
  rules.SetCommaText(FExcludeRules);
  for (auto& rule : rules)
    line.AddArgument(Expand(u"Exclude Rules", rule.String).Changed([](const Text& id) {
      return QuoteArgument(u"/rid:-" + id);
    }));
}

// ---- The run ----

TExpanded TPMFxCopAction::GetExecutable() const {
  const TExpanded executable = Expand(u"FxCopExe", Options<TPMFxCopOptions>()->FxCopExe);
  if (executable.empty())
    Fail(u"The path to the FxCop executable has not been set: ", Options<TPMFxCopOptions>()->WhereToSet(u"FxCopExe"));
  return executable;
}

bool TPMFxCopAction::Execute() {
  const TExpanded executable = GetExecutable();
  auto line = Make<TCommandLine>(*this);
  AddParameters(*line);
  LogInfo(u"Calling FxCop with command line: ", line->GetAsLogString());
  TStrings output;
  const int32_t exitCode = TryOrFail(u"Error running FXCop : ", [&] { return Run(executable, *line, output); });
  if (exitCode == TPMProcess::Terminated) Fail(u"Process was terminated.");
  const bool result = SendErrorMessage(uint32_t(exitCode));
  if (!result || FCaptureOutput) LogOutput(output);
  return result;
}

int32_t TPMFxCopAction::Run(const TExpanded& executable, const TCommandLine& line, TStrings& output) {
  auto process = Make<TPMProcess>();
  process->SetExecutable(executable.Value);
  process->SetParams(line.GetAsString());
  process->SetStartDir(Path::Folder(StripQuotes(Expand(u"ProjectFile", FProjectFile).Value)));
  return RunForAction(*this, *process, [&](const Text& line, bool) { output.Add(line); });
}

// Each bit says what went wrong.
bool TPMFxCopAction::SendErrorMessage(uint32_t exitCode) {
  constexpr std::pair<uint32_t, TextView> complaints[] = {{0x1, u"No analysis performed"},
                                                          {0x2, u"An exception occurred"},
                                                          {0x4, u"Could not load the project file"},
                                                          {0x8, u"Could not load an assembly"},
                                                          {0x10, u"Could not load a rules library"},
                                                          {0x20, u"Could not import a report"},
                                                          {0x40, u"Could not create the output"},
                                                          {0x80, u"Invalid command-line"},
                                                          {0x100, u"Initialization error"},
                                                          {0x200, u"Assembly reference error"},
                                                          {0x1000000, u"Unknown error"}};
  bool isFirst = true;
  for (auto& [bit, complaint] : complaints) {
    if (!(exitCode & bit)) continue;
    if (std::exchange(isFirst, false)) LogError(u"FXCOP ERROR(S):");
    LogError(complaint);
  }
  return exitCode == 0;
}

void TPMFxCopAction::LogOutput(const TStrings& output) {
  constexpr TextView countBegins = u"Messages  : ";
  for (auto& [line, object] : output) {
    LogInfo(line);
    if (!line.starts_with(countBegins)) continue;
    const Text count = Split(line.substr(countBegins.size()), u' ')[0];
    SendMetricInt(u"Static_Analysis", u"Messages", TryInt32(count).value_or(0), false);
  }
}

}  // namespace Orvane::DotNet
