/*
 * Checks the actions that run the consoles of NUnit and FxCop, with shell scripts in place of the
 * programs. The options are pointed at the scripts before each test; an action then runs one, and
 * the test compares the recorded arguments, the messages or the metrics. Variables steer the
 * scripts: SAMPLE names the report to copy, CODE the exit code and OUTPUT the text to print. The
 * NUnit tests hand them over in a setting of the action, the FxCop tests in the environment of
 * this process.
 */
#include "PlugIns/PackageTest.h"
#include "PlugIns/StandInTool.h"

#include "Core/Actions/ValidateErrorList.h"
#include "Core/BuildContext/HalyardContext.h"
#include "Core/Options/OptionsService.h"
#include "Forms/PropertyPage.h"
#include "Runtime/Environment.h"
#include "Runtime/Registry.h"

using namespace Orvane;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

namespace {

// Each tool copies a file of ours to where it shall write its results.
class TestToolThreads : public TPackageTest {
protected:
  // The scripts are members and so exist by now, which is why their paths can be entered here.
  void SetUp() override {
    SetOption(u"Unit Testing", u"NUnit", u"NUnitLocation", FNUnit2.GetPath());
    SetOption(u"Unit Testing", u"NUnit", u"NUnit30Location", FNUnit3.GetPath());
    SetOption(u".Net Tools", u"FxCop", u"FxCopExe", FFxCop.GetPath());
  }
  static void SetOption(TextView category, TextView set, TextView name, const Text& value) {
    auto options = OptionsService()->GetOptions(category, set);
    options->GetClass().PropertyNamed(name).SetText(*options, value);
  }
  static Text Sample(TextView name) { return Concat({FromUtf8(TEST_FILES_DIR "/../../Core/XmlHelper/"), name}); }

  // The run must succeed. Its messages are kept in FMessages, so that a test can check arguments
  // and metrics after a single run.
  std::vector<std::string> ArgumentsOf(const TStandInTool& tool, TextView action, const Settings& settings) {
    FMessages = Run(action, settings, true);
    return tool.Arguments();
  }

  // Looks for the argument /xml=, cuts off everything up to the first equals sign and copies the
  // sample to the rest: /xml=/t/out.xml fills /t/out.xml. The exit code is CODE, or 0 if that is
  // unset or empty, even when the copy fails.
  TStandInTool FNUnit2{
      FFolder.File(u"tools/nunit-console.exe"),
      u"for a in \"$@\"; do case \"$a\" in /xml=*) cp \"$SAMPLE\" \"${a#*=}\";; esac; done; exit ${CODE:-0}"};
  // As above, but the path also ends at the first semicolon, because a transformation may follow
  // it: --result=/t/out.xml;transform=/my.xslt fills /t/out.xml.
  TStandInTool FNUnit3{
      FFolder.File(u"tools/nunit3-console.exe"),
      u"for a in \"$@\"; do case \"$a\" in --result=*) f=${a#*=}; cp \"$SAMPLE\" \"${f%%;*}\";; esac; done"};
  TStandInTool FFxCop{FFolder.File(u"tools/FxCopCmd.exe"), u"echo \"$OUTPUT\"; exit ${CODE:-0}"};
  // The space in the name shows whether the path stays one argument.
  Text FProjectFile = FFolder.File(u"a b.nunit", "");
  std::vector<Text> FMessages;
};

}  // namespace

// ---- NUnit ----

TEST_F(TestToolThreads, NUnit2GetsItsOptions) {
  // The project is given relative to the current folder and the report as a bare name. Both must
  // arrive as full paths, with the report in the folder of the project.
  const Text results = FFolder.File(u"out.xml");
  const auto arguments = ArgumentsOf(FNUnit2, u"NUnit",
                                     {{u"ProjectFile", Path::Relative(FProjectFile, {})},
                                      {u"XMLOutputFile", u"out.xml"},
                                      {u"SetFrameworkVer", u"True"},
                                      {u"FrameworkVer", u"v4.0"},
                                      {u"Fixture", u"My.Tests"},
                                      {u"NoLogo", u"True"},
                                      {u"NoThread", u"True"},
                                      {u"NoShadow", u"True"},
                                      {u"WhereExpression", u"cat==x"},
                                      {u"CategoryMaskType", u"Exclude"},
                                      {u"CategoryMask", u"Slow,Big"},
                                      {u"EnvironmentVariables", u"SAMPLE=" + Sample(u"NUnit2.xml")}});
  // The where clause is set as well but must not appear, since only version 3 is given it.
  EXPECT_THAT(arguments,
              ElementsAre(ToUtf8(FProjectFile), "/framework:net-4.0", "/fixture=My.Tests",
                          ToUtf8(u"/xml=" + results), "/nologo", "/nothread", "/noshadow", "/Exclude:Slow,Big"));
  // The metrics come from the sample report that the script has copied, not from its exit code.
  EXPECT_THAT(FMessages, Contains(u"metric Unit_Tests/Tests_Successful=1"));
  EXPECT_THAT(FMessages, Contains(u"metric Unit_Tests/Tests_Failed=1"));
  EXPECT_THAT(FMessages, Contains(u"metric Unit_Tests/Tests_Not_Run=1"));
  EXPECT_THAT(FMessages, Contains(u"metric Unit_Tests/Tests_Run_Time=373"));
}

TEST_F(TestToolThreads, NUnit2TakesOtherOptionsWherePathsBeginWithASlash) {
  const TStandInTool runner(FFolder.File(u"bin/nunit-console"));
  SetOption(u"Unit Testing", u"NUnit", u"NUnitLocation", runner.GetPath());
  // Here the runner has no .exe at its end and the switch begins with a dash. Where paths begin
  // with a slash, /nologo could be taken for a file.
  EXPECT_THAT(ArgumentsOf(runner, u"NUnit", {{u"ProjectFile", FProjectFile}, {u"NoLogo", u"True"}}),
              Contains("-nologo"));
}

TEST_F(TestToolThreads, NUnit3GetsItsOptions) {
  const auto arguments = ArgumentsOf(FNUnit3, u"NUnit",
                                     {{u"NUnitVersion", u"Version30"},
                                      {u"UseProjectFile", u"False"},
                                      {u"Assemblies", Concat({FFolder.File(u"a.dll"), u"\r\nb.dll"})},
                                      {u"XMLOutputFile", FFolder.File(u"out.xml")},
                                      {u"TransformFile", u"/my.xslt"},
                                      {u"CategoryMaskType", u"Include"},
                                      {u"CategoryMask", u"Slow"},
                                      {u"NoThread", u"True"},
                                      {u"WhereExpression", u"cat == \"Fast tests\""},
                                      {u"EnvironmentVariables", u"SAMPLE=" + Sample(u"NUnit3.xml")}});
  // The category mask and NoThread are set but left out for this version. The transformation is
  // joined to the result path by a semicolon, and the where clause stays one argument with its
  // inner quotes.
  EXPECT_THAT(arguments,
              ElementsAre(ToUtf8(FFolder.File(u"a.dll")), "b.dll",
                          ToUtf8(Concat({u"--result=", FFolder.File(u"out.xml"), u";transform=/my.xslt"})),
                          "--shadowcopy", "--where=cat == \"Fast tests\"", "--trace=Verbose"));
  EXPECT_THAT(FMessages, Contains(u"metric Unit_Tests/Tests_Successful=1"));
  EXPECT_THAT(FMessages, Contains(u"metric Unit_Tests/Tests_Not_Run=2"));
}

TEST_F(TestToolThreads, NUnitWritesBesideATestThatHasNoFolder) {
  // An assembly without a folder gives the report no folder to start from, so the relative path
  // has to be resolved from the current one.
  const Text results = Path::Relative(FFolder.File(u"out.xml"), {});
  EXPECT_THAT(ArgumentsOf(FNUnit3, u"NUnit",
                          {{u"NUnitVersion", u"Version30"},
                           {u"UseProjectFile", u"False"},
                           {u"Assemblies", u"a.dll"},
                           {u"XMLOutputFile", results}}),
              Contains("--result=" + ToUtf8(FFolder.File(u"out.xml"))));
}

TEST_F(TestToolThreads, AnAssemblyOfAnEmptyVariableIsTold) {
  FProject->Define(u"More", u"");
  // The warning names the variable, because its empty value would tell the reader nothing. The run
  // still succeeds.
  EXPECT_THAT(Run(u"NUnit", {{u"UseProjectFile", u"False"}, {u"Assemblies", u"a.dll\r\n\r\n%More%"}}, true),
              Contains(u"W No tests are run: %More% is empty"));
}

TEST_F(TestToolThreads, TheResultOfNUnitIsThatOfItsTests) {
  const Text sample = u"SAMPLE=" + Sample(u"NUnit2.xml");
  // The setting holds one variable per line. With CODE=1 the script writes a proper report and
  // then fails, and the action has to fail with it.
  Settings settings{{u"ProjectFile", FProjectFile}, {u"EnvironmentVariables", sample + u"\r\nCODE=1"}};
  Run(u"NUnit", settings, false);

  // The report of an earlier run doesn't count.
  settings[u"EnvironmentVariables"] = u"SAMPLE=/none";
  // Copying from /none fails, yet the script ends with 0, so old.xml keeps what it held before the
  // run. That report has one successful test; a metric of 0 therefore shows that it wasn't read.
  settings[u"XMLOutputFile"] = FFolder.File(u"old.xml", FileSystem::ReadFile(Sample(u"NUnit2.xml")));
  EXPECT_THAT(Run(u"NUnit", settings, true), Contains(u"metric Unit_Tests/Tests_Successful=0"));
  // The same run without tests now counts as a failure.
  settings[u"FailIfNoTests"] = u"True";
  EXPECT_THAT(Run(u"NUnit", settings, false), Contains(u"E No tests were run"));

  // The test-case element lacks all attributes, so the report can be read as XML but not as
  // results.
  settings[u"EnvironmentVariables"] =
      u"SAMPLE=" + FFolder.File(u"bad", "<test-results><test-case/></test-results>");
  EXPECT_THAT(Run(u"NUnit", settings, false), Contains(Starts(u"E Could not interpret NUnit results: ")));
}

TEST_F(TestToolThreads, TheServerIsToldOfTheResultFile) {
  const Text results = FFolder.File(u"out.xml");
  Settings settings{{u"ProjectFile", FProjectFile},
                    {u"HalyardRegisterResults", u"True"},
                    {u"HalyardVerbose", u"True"},
                    {u"EnvironmentVariables", u"SAMPLE=" + Sample(u"NUnit2.xml")}};
  const auto isOfServer = Starts(u"I @@halyard");
  // Registering is switched on, but no build context is loaded yet, so nothing is sent to the
  // server.
  EXPECT_THAT(Run(u"NUnit", settings, true), Not(Contains(isOfServer)));
  HalyardContext()->LoadFromFile(FromUtf8(TEST_FILES_DIR "/../../Core/BuildContext/Context.xml"));
  // The rest relies on a loaded context, so the test ends here if there is none.
  ASSERT_TRUE(HalyardContext()->GetIsRunningUnderHalyard()) << ToUtf8(HalyardContext()->GetErrors());
  // No output file is set, so the report goes to a temporary one, and a warning says so.
  EXPECT_THAT(Run(u"NUnit", settings, true), Contains(Starts(u"W Action using temporary file for results")));
  settings[u"XMLOutputFile"] = results;
  EXPECT_THAT(
      Run(u"NUnit", settings, true),
      Contains(Concat({u"I @@halyard[importUnitTestResults type='nunit' filePatterns='", results,
                       u"' failIfTestFails='true' failIfTestErrors='true' quiet='false' verbose='true']"})));
}

TEST_F(TestToolThreads, NUnitIsFoundByWhatOpensItsProjects) {
  const Text program = FFolder.File(u"tools/nunit.exe", "");
  // Once unescaped, the command is the quoted program followed by a quoted %1, so the path has to
  // be cut out of it.
  ImportRegistry(Concat({u"[HKEY_CLASSES_ROOT\\NUnitTestProject\\shell\\Open\\command]\n@=\"\\\"", program,
                         u"\\\" \\\"%1\\\"\"\n"}));
  OptionsService()->LoadOptions();
  auto options = OptionsService()->GetOptions(u"Unit Testing", u"NUnit");
  // The registry names nunit.exe, but the option must hold the console program in the same folder.
  EXPECT_EQ(options->GetClass().PropertyNamed(u"NUnitLocation").GetText(*options), FNUnit2.GetPath());
  // A location that was found rather than entered doesn't mark the options as changed.
  EXPECT_FALSE(options->IsModified());
}

TEST_F(TestToolThreads, ThePageOfNUnitShowsWhatTheVersionHas) {
  auto action = New(u"NUnit", {{u"NoThread", u"True"}});
  auto page = PageOf(action, 1);
  auto& controls = dynamic_cast<TPropertyPage&>(*page);
  EXPECT_TRUE(controls.Find(u"No threads").IsVisible);
  EXPECT_FALSE(controls.Find(u"Where clause").IsVisible);
  controls.Find(u"Version").SetText(u"NUnit 3.0");
  EXPECT_FALSE(controls.Find(u"No threads").IsVisible);
  EXPECT_TRUE(controls.Find(u"Where clause").IsVisible);
  // The box for threads is hidden by now, yet its value must survive the write, so that switching
  // versions loses no settings.
  page->WriteActionData(action);
  EXPECT_EQ(ValueOf(action, u"NoThread"), u"True");
}

// ---- FxCop ----

TEST_F(TestToolThreads, FxCopGetsItsOptions) {
  // One value has a space and the other a comma. The space must not split a target, while the
  // comma must, so that %Two% gives two /f: arguments.
  FProject->Define(u"Out", u"/my out");
  FProject->Define(u"Two", u"/1.dll,/2.dll");
  const auto arguments = ArgumentsOf(FFxCop, u"FxCop",
                                     {{u"Targets", u"%Out%/a.dll,\"b c.dll\",%Two%"},
                                      {u"Rules", u"$(fxcopdir)Rules/"},
                                      {u"ExludeRules", u"CA1,CA2"},
                                      {u"AnalyzeTypes", u"A.*, B"},
                                      {u"TransformationXSL", u"/x.xsl"},
                                      {u"ApplyXSLToReport", u"True"},
                                      {u"SearchGac", u"True"},
                                      {u"Culture", u"de"},
                                      {u"AdditionalCommandLineArgs", u"/q /w"}});
  // Lists are passed on in different ways: each excluded rule gets its own /rid:-, the types share
  // one /t: without the space after the comma, and the additional arguments are split at spaces.
  // $(fxcopdir) is replaced by the folder of the tool although its case differs, and the slash at
  // the end of the rules path is dropped.
  EXPECT_THAT(arguments,
              ElementsAre("/f:/my out/a.dll", "/f:b c.dll", "/f:/1.dll", "/f:/2.dll",
                          ToUtf8(u"/r:" + FFolder.File(u"tools/Rules")), "/rid:-CA1", "/rid:-CA2", "/t:A.*,B",
                          "/cXsl:/x.xsl", "/aXsl", "/c", "/searchgac", "/culture:de", "/q", "/w"));
}

TEST_F(TestToolThreads, FxCopTellsWhatItHasFound) {
  // The tool prints the variable OUTPUT, which it inherits from us.
  Environment::Set(u"OUTPUT", u"Messages  : 12 (3 new)");
  // The metric takes the total, 12, and not the number of new messages in brackets.
  EXPECT_THAT(Run(u"FxCop", {}, true), Contains(u"metric Static_Analysis/Messages=12"));
  EXPECT_THAT(Run(u"FxCop", {{u"CaptureOutput", u"False"}}, true), Not(Contains(Starts(u"I Messages"))));
  Environment::Set(u"CODE", u"5");
  // After a failure the output of the tool is shown even though capturing is off, and the single
  // exit code 5 brings several error lines.
  const auto messages = Run(u"FxCop", {{u"CaptureOutput", u"False"}}, false);
  // An empty CODE counts as 0 in the scripts, so later runs in this process succeed again.
  Environment::Set(u"CODE", u"");
  EXPECT_THAT(messages, testing::IsSupersetOf({Text(u"E FXCOP ERROR(S):"), Text(u"E No analysis performed"),
                                               Text(u"E Could not load the project file"),
                                               Text(u"I Messages  : 12 (3 new)")}));
}

TEST_F(TestToolThreads, FxCopNeedsSomethingToCheck) {
  // A project file is enough by itself. Targets need rules or the search of the global assembly
  // cache beside them, and that search doesn't replace the targets.
  const std::pair<Settings, int> cases[] = {
      {{}, 1},
      {{{u"ProjectFile", u"p"}}, 0},
      {{{u"Targets", u"t"}}, 1},
      {{{u"Targets", u"t"}, {u"Rules", u"r"}}, 0},
      {{{u"Targets", u"t"}, {u"SearchGac", u"True"}}, 0},
      {{{u"SearchGac", u"True"}, {u"CaptureOutput", u"False"}}, 2}};
  for (auto& [settings, count] : cases) {
    auto action = New(u"FxCop", settings);
    TPMActionValidationError error(*action, {}, {});
    // The return value has to agree with the list: true just when there are no findings.
    EXPECT_EQ(action->Validate(error), count == 0);
    EXPECT_EQ(error.GetErrors().GetCount(), count);
  }
}

TEST_F(TestToolThreads, ThePagesOfFxCopEditListsInOneText) {
  auto action = New(u"FxCop", {{u"Rules", u"a.dll"}, {u"ExludeRules", u"CA1"}});
  auto page = PageOf(action, 1);
  auto& controls = dynamic_cast<TPropertyPage&>(*page);
  // The button adds its folder to the rules already listed instead of replacing them, and it
  // writes the variable, not the path it stands for.
  controls.Find(u"Default Rules Folder").ButtonClick();
  // The page shows one entry per line, while the action stores them separated by commas. CA 2 gets
  // quotes because of its space, and the line break at the end must not add an empty entry.
  controls.Find(u"ExludeRules").SetText(u"CA1\r\nCA 2\r\n");
  page->WriteActionData(action);
  EXPECT_EQ(ValueOf(action, u"Rules"), u"a.dll,$(FxCopDir)\\Rules");
  EXPECT_EQ(ValueOf(action, u"ExludeRules"), u"CA1,\"CA 2\"");
}
