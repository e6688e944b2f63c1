#include "PlugIns/PackageTest.h"
#include "PlugIns/StandInTool.h"

#include "Core/BuildContext/HalyardContext.h"

using namespace Orvane;
using testing::Contains;
using testing::ElementsAre;
using testing::IsSupersetOf;
using testing::Not;

namespace {

constexpr BytesView Report = R"(<test-results><test-suite><results>
  <test-case name="A" executed="True" success="True" time="0.25"/>
  <test-case name="B" executed="False"/>
  <test-case name="C" executed="true" success="False" time="1,2346">
    <failure><message> expected 1 </message><stack-trace>C.pas:3</stack-trace></failure>
  </test-case></results></test-suite></test-results>)";

class TestProgramThreads : public TPackageTest {
protected:
  TestProgramThreads() {
    FileSystem::Save(FTool.GetPath() + u".report", Report);
    for (TextView name : {u"Passed", u"Failed", u"Time"}) FProject->Define(Text(name), u"?");
  }
  Settings With(Settings more) const {
    more.merge(Settings{{u"TestExecutable", FTool.GetPath()},
                        {u"XMLReportFile", u"my report.xml"},
                        {u"PassedVariableName", u"Passed"},
                        {u"FailedVariableName", u"Failed"},
                        {u"TestTimeVariable", u"Time"}});
    return more;
  }
  Text ReportFile() const { return FFolder.File(u"my report.xml"); }

  // Writes the report that lies beside it, if any.
  TStandInTool FTool{FFolder.File(u"tests.exe"),
                     u"cp \"$0.report\" \"${1#--xml:}\" 2> /dev/null; exit ${CODE:-0}"};
};

}  // namespace

TEST_F(TestProgramThreads, ResultsAreCounted) {
  const auto messages = Run(u"DUnit", With({}), false);
  EXPECT_THAT(FTool.Arguments(), ElementsAre("my report.xml"));
  EXPECT_THAT(messages,
              IsSupersetOf({u"metric Unit_Tests/Tests_Successful=1", u"metric Unit_Tests/Tests_Failed=1",
                            u"metric Unit_Tests/Tests_Not_Run=1", u"metric Unit_Tests/Tests_Run_Time=1485",
                            u"E Fail if Failures is set and 1 tests failed"}));
  EXPECT_NE(Join(messages, u"").find(u"[expected 1]]></Message> <StackTrace><![CDATA[C.pas:3]"), Text::npos);
  EXPECT_EQ(FProject->ValueOf(u"Passed"), u"1");
  EXPECT_EQ(FProject->ValueOf(u"Failed"), u"1");
  EXPECT_EQ(FProject->ValueOf(u"Time"), u"1485");

  auto action = New(u"Testrel", With({{u"FailIfTestFailures", u"False"}}));
  Run(action, true);
  EXPECT_THAT(FTool.Arguments(), ElementsAre("--xml:my report.xml"));
  EXPECT_EQ(ValueOf(action, u"TestsRun"), u"2");
}

TEST_F(TestProgramThreads, FailuresCountWhateverTheReportIsCalled) {
  FileSystem::Save(FTool.GetPath() + u".report",
                   ToUtf8(ReplaceAll(FromUtf8(Report), u"test-results", u"results-of-tests")));
  EXPECT_THAT(Run(u"DUnit", With({}), false), Contains(u"E Fail if Failures is set and 1 tests failed"));
}

TEST_F(TestProgramThreads, AProgramOfThisSystemIsFoundByARelativePath) {
  FileSystem::Rename(FTool.GetPath(), FFolder.File(u"tests"));
  FFolder.File(u"tests.report", Report);
  EXPECT_THAT(Run(u"DUnit", With({{u"TestExecutable", Path::Relative(FTool.GetPath(), {})}}), false),
              Contains(u"metric Unit_Tests/Tests_Successful=1"));
}

TEST_F(TestProgramThreads, TheExitCodeSaysWhetherThereIsAReport) {
  const std::tuple<Text, Text, Text> cases[] = {
      {u"DUnit", u"0", u""},
      {u"DUnit", u"1", u"E Test executable returned non Zero [1]"},
      {u"Testrel", u"1", u""},
      {u"Testrel", u"2", u"E Test executable returned exit code [2]"},
  };
  for (auto& [action, code, complaint] : cases) {
    const bool succeeds = complaint.empty();
    const auto messages =
        Run(action, With({{u"FailIfTestFailures", u"False"}, {u"EnvironmentVariables", u"CODE=" + code}}),
            succeeds);
    EXPECT_EQ(std::ranges::count(messages, u"metric Unit_Tests/Tests_Failed=1"), succeeds);
    EXPECT_EQ(std::ranges::count(messages, complaint), !succeeds);
  }
}

TEST_F(TestProgramThreads, AReportThatCannotBeReadFailsTheAction) {
  const std::pair<BytesView, Text> cases[] = {
      {"<test-results><test-case name='A'/></test-results>", u"E Could not interpret DUnit results: "},
      {"<test-case", u"E Error loading report file : " + ReportFile()},
  };
  for (auto& [report, complaint] : cases) {
    FileSystem::Save(FTool.GetPath() + u".report", report);
    EXPECT_THAT(Run(u"DUnit", With({}), false), Contains(Starts(complaint)));
  }
  // The report of the run before is still there, but doesn't count.
  FileSystem::DeleteFile(FTool.GetPath() + u".report");
  EXPECT_THAT(Run(u"DUnit", With({}), false), Contains(u"E Report File : [" + ReportFile() + u"] not found."));
}

TEST_F(TestProgramThreads, TheServerIsToldOfTheReport) {
  const Settings settings = With({{u"HalyardRegisterResults", u"True"},
                                  {u"HalyardFailIfTestsFail", u"True"},
                                  {u"XMLLoggerType", u"JUnit"},
                                  {u"EnvironmentVariables", u"CODE=1"}});
  EXPECT_THAT(Run(u"DUnit", settings, false), Not(Contains(Starts(u"I @@halyard"))));
  ASSERT_TRUE(
      HalyardContext()->LoadFromFile(FFolder.File(u"context.xml", "<context context-major-version='2'/>")));
  EXPECT_THAT(Run(u"DUnit", settings, false),
              Contains(Concat(
                  {u"I @@halyard[importUnitTestResults type='junit' filePatterns='", ReportFile(),
                   u"' failIfTestFails='true' failIfTestErrors='false' quiet='false' verbose='false']"})));
}
