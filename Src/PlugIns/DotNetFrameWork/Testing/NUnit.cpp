/*
 * Builds the command line of the NUnit console for version 2.6 or 3.0, then turns the XML results
 * into log messages, metrics and a verdict. The steps share FResultFile: GetCommandLine chooses
 * it, BeforeExecute clears away an older file and notes the start time, InterpretResult reads it,
 * and AfterRun forgets the name and deletes a temporary file. They depend on that order, as the
 * later ones rely on the name and on FIsResultFileTemporary. The path of the runner comes from the
 * options, which look for the 2.6 console in the registry if none is stored.
 */
#include "PlugIns/DotNetFrameWork/Testing/NUnit.h"

#include "Core/Actions/PathOfTool.h"
#include "Core/Utils/Files/FileInfo.h"
#include "Core/Utils/Xml/NUnitResults.h"
#include "PlugIns/DotNetFrameWork/ToolPaths.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Process.h"
#include "Runtime/Registry.h"

namespace Orvane::DotNet {

// ---- Where the runners are ----

namespace {

// Beside the program that the system opens NUnit's projects with.
Text FindNUnitConsole() {
  // The first key that exists decides, even if it leads to no file; the result is then empty and
  // the second key is not tried. For the command "C:\NUnit\bin\nunit.exe" "%1" the argument and
  // the quotes are removed, and nunit-console.exe is looked for in C:\NUnit\bin.
  for (TextView program : {u"Applications\\nunit.exe", u"NUnitTestProject"}) {
    const TRegistryKey key(TRegistryRoot::HKEY_CLASSES_ROOT, Concat({program, u"\\shell\\Open\\command"}));
    if (!key.Exists()) continue;
    // The empty name reads the default value of the key, which is where Windows keeps the command
    // of a verb.
    const Text opener = StripQuotes(Trim(ReplaceAll(key.ReadText({}), u" \"%1\"", {})));
    // No separator is put in between, so this relies on the folder ending with one.
    const Text console = Path::Folder(opener) + u"nunit-console.exe";
    // The registration can outlive the program, so both files must be on the disk.
    return FileSystem::FileExists(opener) && FileSystem::FileExists(console) ? console : Text();
  }
  return {};
}

}  // namespace

void TPMNUnitOptions::Describe(ClassBuilder<TPMNUnitOptions>& c) {
  c.Base<TPMOptionsObject>().Title(u"NUnit").StoredAs(u"NUnit");
  c.Published(u"NUnitLocation", &TPMNUnitOptions::NUnitLocation);
  c.Published(u"NUnit30Location", &TPMNUnitOptions::NUnit30Location);
}

void TPMNUnitOptions::LoadOptions(TPMOptionsStore& reader) {
  TPMOptionsObject::LoadOptions(reader);
  // Runs after the base class has read the stored values, so a path that the user has set wins.
  // There is no such search for version 3.0, whose path has to be entered.
  if (NUnitLocation.empty()) NUnitLocation = FindNUnitConsole();
}

// ---- The action ----

void TPMNUnitAction::Describe(ClassBuilder<TPMNUnitAction>& c) {
  using T = TPMNUnitAction;
  c.Base<TPMExecuteAbstractAction>().Title(u"NUnit").HelpPage(2610, u"Plugins\\NUnit.html");
  // The property pages bind to these names as text, so a name changed here must be changed there
  // too.
  c.Published(u"UseProjectFile", &T::FUseProjectFile).Default();
  c.Published(u"ProjectFile", &T::FProjectFile);
  c.Published(u"Assemblies", &T::FAssemblies);
  c.Published(u"Fixture", &T::FFixture);
  c.Published(u"XMLOutputFile", &T::FXMLOutputFile);
  c.Published(u"TransformFile", &T::FTransformFile);
  c.Published(u"NoLogo", &T::FNoLogo).Default();
  c.Published(u"XMLToConsole", &T::FXMLToConsole).Default();
  c.Published(u"ProjectConfig", &T::FProjectConfig);
  c.Published(u"FailIfNoTests", &T::FFailIfNoTests).Default();
  c.Published(u"NoThread", &T::FNoThread).Default();
  c.Published(u"SetFrameworkVer", &T::FSetFrameworkVer).Default();
  c.Published(u"FrameworkVer", &T::FFrameworkVer);
  c.Published(u"NoShadow", &T::FNoShadow).Default();
  c.Published(u"NUnitVersion", &T::FNUnitVersion).Default();
  c.Published(u"WhereExpression", &T::FWhereExpression);
  c.Published(u"CategoryMask", &T::FCategoryMask);
  c.Published(u"CategoryMaskType", &T::FCategoryMaskType).Default();
  c.PropertiesOf(&T::FImport);
  // Each of the two rules holds by itself when the other version is chosen. With Version26 and
  // both paths empty, just this one reports, and the path for 3.0 may stay empty.
  c.Required(u"NUnit Options", u"Path to nunit-console.exe not defined for [NUnit 2.6]",
             [](const T& t) { return t.IsVersion3() || !Options<TPMNUnitOptions>()->NUnitLocation.empty(); },
             u"NUnit");
  c.Required(u"NUnit Options", u"Path to nunit-console.exe not defined for [NUnit 3.0]",
             [](const T& t) { return !t.IsVersion3() || !Options<TPMNUnitOptions>()->NUnit30Location.empty(); },
             u"NUnit");
  // Built the same way as the pair above: the source of tests that is not in use may be empty.
  c.Required(u"Project File", u"Project file has not been set",
             [](const T& t) { return !t.FUseProjectFile || !t.FProjectFile.empty(); });
  c.Required(u"Assemblies", u"No assemblies have been specified",
             [](const T& t) { return t.FUseProjectFile || !t.FAssemblies.IsEmpty(); });
  c.Help({u"ProjectFile=With UseProjectFile",
          u"Assemblies=Without UseProjectFile: files, one a line",
          u"FrameworkVer=With SetFrameworkVer",
          u"CategoryMask=The categories, unless CategoryMaskType is None",
          u"XMLOutputFile=The results. A relative name starts from the folder of the project, or of the first "
          u"assembly"});
}

void TPMNUnitAction::AfterConstruction() {
  TPMExecuteAbstractAction::AfterConstruction();
  // Set here because these flags belong to the import object; a new action thus starts with both
  // on.
  FImport.FailIfTestsFail = FImport.FailIfTestsError = true;
}

Text TPMNUnitAction::GetFormattedDescription() const {
  std::vector<Text> names;
  // A project is shown as entered, assemblies by file name alone, as in "[ A.dll, B.dll ]".
  if (FUseProjectFile) names.push_back(FProjectFile);
  else for (auto& assembly : FAssemblies) names.push_back(Path::Name(assembly.String));
  return Concat({GetActionName(), u" [ ", Join(names, u", "), u" ]"});
}

Text TPMNUnitAction::GetExecutable() {
  // The options property is found by its published name, so these texts must match those in
  // TPMNUnitOptions::Describe.
  return PathOfTool<TPMNUnitOptions>(IsVersion3() ? u"NUnit30Location" : u"NUnitLocation");
}

// Of the project, or of the first assembly.
TExpanded TPMNUnitAction::GetStartingDir(const TExpanded& /*executable*/) {
  if (FUseProjectFile) return ExpandFolderOf(*this, u"ProjectFile", FProjectFile);
  // With no assemblies the folder is empty; the Required rule for assemblies covers that case.
  return FAssemblies.IsEmpty() ? TExpanded() : ExpandFolderOf(*this, u"Assembly", FAssemblies[0]);
}

// ---- The command line ----

bool TPMNUnitAction::GetCommandLine(TCommandLine& line) {
  // Must come first, since both sets of options write FResultFile into the line.
  ChooseResultFile();
  AddTests(line);
  if (IsVersion3()) AddVersion3Options(line);
  else AddVersion2Options(line);
  LogInfo(u"Command Line: ", line.GetAsLogString());
  return true;
}

void TPMNUnitAction::ChooseResultFile() {
  // Without a chosen file the results go to a temporary one, because InterpretResult needs a file
  // in either case. The flag records which it is for the later steps.
  FResultFile = ExpandUnquoted(*this, u"XMLOutputFile", FXMLOutputFile);
  FIsResultFileTemporary = FResultFile.empty();
  if (FIsResultFileTemporary) FResultFile = TExpanded(TFileInfo::GetTemporaryFileName(u"PMN"));
  // The runner sees it from the folder in which it runs.
  const Text folder = GetStartingDir({}).Value;
  // The name is made absolute so that this process and the runner mean the same file. With the
  // project in C:\Work, "results.xml" becomes C:\Work\results.xml.
  FResultFile = FResultFile.Changed([&](const Text& file) { return Path::Absolute(file, folder); });
}

void TPMNUnitAction::AddTests(TCommandLine& line) {
  if (FUseProjectFile) {
    // The project names its own assemblies, so the list is left out even if it is filled.
    AddFileArgument(line, {}, ExpandRequired(u"Project File", FProjectFile));
    return;
  }
  for (int i = 0; i < FAssemblies.GetCount(); i++) {
    // Catches an entry that has text but expands to nothing, such as a variable without a value.
    // It only warns, and the loop goes on to the other assemblies.
    if (!Trim(FAssemblies[i]).empty() && Expand(u"Assembly", FAssemblies[i]).empty())
      LogWarning(u"No tests are run: ", FAssemblies[i], u" is empty");
    if (i == 0) AddFileArgument(line, {}, Expand(u"Assembly", FAssemblies[i]));
    else line.AddInput({}, u"Assembly", FAssemblies[i]);
  }
}

void TPMNUnitAction::AddFramework(TCommandLine& line, TextView option) const {
  if (!FSetFrameworkVer) return;
  // Versions may be listed with a leading "v", which the option does not take: "v4.0" becomes
  // "4.0" and gives "net-4.0" after the option. An empty version adds no argument, so the runner
  // chooses for itself.
  const TExpanded version =
      Expand(u"FrameworkVer", FFrameworkVer).Changed([](const Text& text) { return ReplaceAll(text, u"v", {}); });
  if (!version.empty())
    line.AddArgument(version.Changed([&](const Text& text) { return Concat({option, text}); }));
}

static TExpanded WithOption(TextView option, const TExpanded& path) {
  return path.Changed([&](const Text& text) { return PathArgument(option, text); });
}

// The runner without ".exe" runs where paths begin with "/": there its options begin with "-".
static TextView OptionMarkOf(const TExpanded& runner) {
  return EndsText(FindProgramFile(runner.Value), u".exe") ? u"/" : u"-";
}

void TPMNUnitAction::AddVersion2Options(TCommandLine& line) const {
  // Judged by the 2.6 runner, as just the options of that version change their mark; those of 3.0
  // begin with "--" everywhere.
  const TextView mark =
      OptionMarkOf(ExpandUnquoted(*this, u"Program Name", Options<TPMNUnitOptions>()->NUnitLocation));
  const auto option = [mark](TextView name) { return Concat({mark, name}); };
  AddFramework(line, option(u"framework:net-"));
  line.AddOption(option(u"fixture="), u"Fixture", FFixture);
  // Passed on each run, also for a temporary file, as the verdict is read from it.
  line.AddArgument(WithOption(option(u"xml="), FResultFile));
  line.AddInput(option(u"transform="), u"TransformFile", FTransformFile);
  line.AddOption(option(u"config="), u"ProjectConfig", FProjectConfig);
  line.AddSwitches({{option(u"nologo"), FNoLogo},
                    {option(u"xmlConsole"), FXMLToConsole},
                    {option(u"nothread"), FNoThread},
                    {option(u"noshadow"), FNoShadow}});
  // With None neither option is added, so the mask has no effect even if it still holds text.
  if (FCategoryMaskType == TNUnitCategoryMaskType::Include)
    line.AddOption(option(u"Include:"), u"CategoryMask", FCategoryMask);
  if (FCategoryMaskType == TNUnitCategoryMaskType::Exclude)
    line.AddOption(option(u"Exclude:"), u"CategoryMask", FCategoryMask);
}

void TPMNUnitAction::AddVersion3Options(TCommandLine& line) const {
  AddFramework(line, u"--framework:net-");
  line.AddOption(u"--test=", u"Fixture", FFixture);
  // Works on a copy, because the transform is added to the same argument: "r.xml" and "t.xslt"
  // give "--result=r.xml;transform=t.xslt". FResultFile itself must stay a plain path for the
  // steps that open or delete it.
  TExpanded result = FResultFile;
  if (const TExpanded transform = ExpandUnquoted(*this, u"TransformFile", FTransformFile).Changed(PathOfInput);
      !transform.empty()) {
    result.Append(u";transform=");
    result.Append(transform);
  }
  line.AddArgument(WithOption(u"--result=", result));
  line.AddOption(u"--config=", u"ProjectConfig", FProjectConfig);
  // The meaning is turned round here: 2.6 has a switch that disables shadow copies, 3.0 one that
  // enables them. With FNoShadow false, 2.6 gets no switch and 3.0 gets "--shadowcopy".
  line.AddSwitches({{u"--noheader", FNoLogo}, {u"--shadowcopy", !FNoShadow}});
  line.AddOption(u"--where=", u"WhereExpression", FWhereExpression);
  line.AddSwitches({{u"--trace=Verbose", true}});
}

// ---- The results ----

// Results of an earlier run must never be taken for those of this run.
void TPMNUnitAction::BeforeExecute(TCommandLine& line) {
  TPMExecuteAbstractAction::BeforeExecute(line);
  // A temporary file is left alone, as its name was made for this run in ChooseResultFile.
  if (!FIsResultFileTemporary && FileSystem::FileExists(FResultFile.Value))
    FileSystem::DeleteFile(FResultFile.Value);
  // Taken just before the run and handed to the loader of the results along with the file.
  FStartTime = Now();
}

bool TPMNUnitAction::InterpretResult(uint32_t exitCode) {
  TPMUnitTestRun run;
  try {
    run = TPMUnitTestRun::GetResultsTotal(LoadNUnitResultsFile(FResultFile.Value, FStartTime),
                                          ExpandText(GetDescription(), false).Shown());
  } catch (const Exception& error) {
    // Results that cannot be read fail the action even when the exit code is 0, and nothing is
    // sent to the server or to the metrics.
    LogError(u"Could not interpret NUnit results: ", error.Message());
    LogError(u"NUnit test results file: ", FResultFile);
    return false;
  }
  // Comes before the verdict, so that results with failed tests are reported as well.
  OfferResultsToServer();
  SendUnitTestMetrics(*this, run);
  // Only passed and failed tests count. If neither occurs the sum is 0, and the action fails when
  // FFailIfNoTests is set, even with exit code 0.
  const bool lacksTests = FFailIfNoTests && run.TotalPassed + run.TotalFailed == 0;
  if (lacksTests) LogError(u"No tests were run");
  return exitCode == 0 && !lacksTests;
}

void TPMNUnitAction::OfferResultsToServer() {
  if (!FImport.IsWanted()) return;
  // AfterRun deletes a temporary file, so the server could not count on finding it later.
  if (FIsResultFileTemporary)
    LogWarning(u"Action using temporary file for results, cannot register with Halyard CI");
  else FImport.Announce(*this, u"nunit", FResultFile);
}

void TPMNUnitAction::AfterRun() {
  // The name is cleared for a chosen file too, so the next run starts afresh; the chosen file
  // itself stays on the disk.
  const TExpanded file = std::exchange(FResultFile, {});
  if (FIsResultFileTemporary && FileSystem::FileExists(file.Value)) FileSystem::DeleteFile(file.Value);
}

}  // namespace Orvane::DotNet
