#include "PlugIns/ActionPages.h"
#include "PlugIns/PackageTest.h"
#include "PlugIns/StandInTool.h"

#include "Core/Options/OptionsService.h"

using namespace Orvane;
using testing::Contains;
using testing::ElementsAre;

namespace {

class AntThreads : public TPackageTest {
protected:
  void SetUp() override {
    auto options = OptionsService()->GetOptions(u"Build Tools", u"Apache Ant");
    options->GetClass().PropertyNamed(u"AntLocation").SetText(*options, FFolder.File(u"bin/ant.bat"));
    FProject->Define(u"ANT_HOME", FFolder.Path());
    FProject->Define(u"JAVA_HOME", u"/java");
  }
  std::vector<Text> RunAnt(const Settings& changes, bool expected) {
    Settings settings{{u"BuildFile", FBuildFile}};
    for (auto& [name, value] : changes) settings[name] = value;
    return Run(u"Ant Project ", settings, expected);
  }

  const Text FBuildFile = FFolder.File(u"build.xml", "<project/>");
  // The batch file beside it is not for this system.
  const Text FBatchFile = FFolder.File(u"bin/ant.bat");
  TStandInTool FAnt{FFolder.File(u"bin/ant"), u"pwd; [ -z \"$WARNS\" ] || echo careful >&2; exit ${CODE:-0}"};
};

}  // namespace

TEST_F(AntThreads, AntGetsItsOptions) {
  const std::string file = ToUtf8(FBuildFile);
  EXPECT_THAT(RunAnt({}, true), Contains(u"I " + FFolder.Path()));
  EXPECT_THAT(FAnt.Arguments(), ElementsAre("-buildfile", file));
  RunAnt({{u"Properties", u"a=1\r\nb=x y\r\na=2\r\n\r\nc=\"p q\""},
          {u"PropFile", u"my props"},
          {u"LogLevel", u"llQuiet"},
          {u"EmacsFlag", u"True"},
          {u"OutputToLog", u"True"},
          {u"LogFile", u"out\\ant.log"},
          {u"CustomLogger", u"True"},
          {u"LoggerClass", u"org.Logger"},
          {u"Targets", u"clean  all"},
          {u"ExtraCmdLineParamsAtEnd", u"-diagnostics"}},
         true);
  EXPECT_THAT(FAnt.Arguments(), ElementsAre("-quiet", "-buildfile", file, "-Da=1", "-Db=x y", "-Da=1", "-Dc=p q",
                                            "-propertyfile", "my props", "-emacs", "-logfile", "out/ant.log",
                                            "-logger", "org.Logger", "clean", "all", "-diagnostics"));
}

TEST_F(AntThreads, APropertyFileMayLieBesideTheBuildFile) {
  const Text complaint = u"W Property file does not exist : own.properties";
  EXPECT_THAT(RunAnt({{u"PropFile", u"own.properties"}}, true), Contains(complaint));
  FFolder.File(u"own.properties", "");
  EXPECT_THAT(RunAnt({{u"PropFile", u"own.properties"}}, true), testing::Not(Contains(complaint)));
}

TEST_F(AntThreads, ALineThatSetsNothingIsTold) {
  EXPECT_THAT(RunAnt({{u"Properties", u"release"}}, true),
              Contains(u"W The tool gets no property \"release\": write Name=Value"));
  EXPECT_EQ(FAnt.Arguments().size(), 2u);
}

TEST_F(AntThreads, WhatIsMissingIsTold) {
  const std::pair<Settings, Text> cases[] = {
      {{{u"BuildFile", u"/none.xml"}}, u"E Build file does not exist : /none.xml"},
      {{{u"Properties", u"a="}}, u"E Value is empty"},
      {{{u"OutputToLog", u"True"}}, u"E Logfile is empty"},
  };
  for (auto& [settings, message] : cases) EXPECT_THAT(RunAnt(settings, false), Contains(message));
  FProject->Variables->RemoveVariable(u"ANT_HOME");
  EXPECT_THAT(RunAnt({}, false), ElementsAre(u"E ANT_HOME environment variable not set."));
}

TEST_F(AntThreads, WarningsCountAsFailureIfThatIsWanted) {
  const Text complaint =
      u"E \"Fail on Warnings\" property enabled. Failing because of Error/Warning log messages.";
  const Text warns = u"EnvironmentVariables";
  auto messages = RunAnt({{warns, u"WARNS=1"}}, false);
  EXPECT_THAT(messages, Contains(u"E careful"));
  EXPECT_THAT(messages, Contains(complaint));
  RunAnt({{warns, u"WARNS=1"}, {u"FailOnWarnings", u"False"}}, true);
  messages = RunAnt({{warns, u"CODE=3"}}, false);
  EXPECT_THAT(messages, Contains(u"I Ant.bat returned exit code 3"));
  EXPECT_THAT(messages, Contains(u"E Failed"));
}

TEST_F(AntThreads, PropertiesAlwaysHaveARowToTypeInto) {
  auto action = New(u"Ant Project ", {{u"Properties", u"a=1"}});
  auto pages = Make<TActionPages>(action);
  TPropertyPage& page = pages->Open(0);
  TControl& grid = page.Find(u"Properties");
  page.Find(u"&Add").ButtonClick();
  EXPECT_FALSE(page.Find(u"&Add").IsEnabled);
  grid.SetCell(1, 0, u"b");
  grid.SetCell(1, 1, u"x=y");
  pages->Write();
  EXPECT_EQ(ValueOf(action, u"Properties"), u"a=1\r\nb=x=y\r\n");
  for (int i = 0; i < 2; i++) {
    grid.SetSelectedRow(0);
    page.Find(u"&Delete").ButtonClick();
  }
  EXPECT_EQ(grid.GetRows(), std::vector<TGridRow>{TGridRow(2)});
  pages->Write();
  EXPECT_EQ(ValueOf(action, u"Properties"), u"");
}
