#include "Core/Project/DSLParser.h"
#include "Core/Project/DSLProject.h"
#include "Core/Project/DSLWriter.h"
#include "Core/Utils/Strings/StringLines.h"
#include "HostileAction.h"
#include "Runtime/Streams.h"
#include "Support.h"

#include <gmock/gmock.h>

using namespace Orvane;
using namespace SampleProject;
using testing::ElementsAre;

namespace {

struct ProjectText : testing::Test {
  static void SetUpTestSuite() { RegisterTypes(); }
  void TearDown() override {
    AssignClassNotFoundProc(nullptr);
    AssignProjectWarningProc(nullptr);
  }
};

Ref<TSampleProject> Load(TextView text, const TEncoding& encoding = TEncoding::Unicode()) {
  auto stream = Make<TMemoryStream>(Bytes(encoding.Preamble()) + encoding.GetBytes(text));
  return Cast<TSampleProject>(TDSLProjectReader(cCurrentProjectFileVersion).LoadFromStream(*stream));
}

// A sample file.
Text SampleFile(TextView name) {
  return FromUtf8(FileSystem::ReadFile(Concat({FromUtf8(TEST_FILES_DIR "/"), name})));
}

Ref<TSampleAction> ActionOf(const Ref<TSampleProject>& project) {
  return Cast<TSampleAction>(project->FChildren.at(0));
}

Ref<TSampleProject> ProjectWith(const Ref<TSerializableObject>& child) {
  auto project = Make<TSampleProject>();
  project->AddChildObject(child);
  return project;
}

Ref<TSampleAction> Reload(const Ref<TSampleAction>& action) {
  return ActionOf(Load(TDSLWriter::Write(ProjectWith(action))));
}

// The errors of a text as "line,character message", without the text around them.
std::vector<Text> ErrorsIn(TextView text) {
  std::vector<Text> errors;
  for (auto& error : TDSLParser().Parse(text).Errors) {
    const TTextPosition& start = error.TextPositionRange.Start;
    TextView description = error.ErrorDescription;
    description.remove_prefix(TextView(u"[Expression Error]: ").size());
    errors.push_back(Concat({IntToText(start.Line), u",", IntToText(start.Character), u" ",
                             description.substr(0, description.rfind(u" ["))}));
  }
  return errors;
}

}  // namespace

TEST_F(ProjectText, ProjectsWrittenByHandComeBackInOneForm) {
  AssignProjectWarningProc([](const Text&) {});
  Text written = TDSLWriter::Write(Load(SampleFile(u"ByHand.pmp8"), TEncoding::Utf8()));
  EXPECT_EQ(ToUtf8(written), ToUtf8(ReplaceAll(SampleFile(u"AsWritten.pmp8"), u"\n", CrLf)));
  EXPECT_EQ(TDSLWriter::Write(Load(written)), written);
}

TEST_F(ProjectText, ErrorsSayWhereTheyAre) {
  struct { TextView text; std::vector<Text> errors; } cases[] = {
      {u"", {u"1,1 Expected project but got \"\"."}},
      {u"\nproject\nbegin\nend", {u"4,4 Expected project but got \"\"."}},
      {u"project x\nbegin\nend", {u"1,9 Expected begin but got \"x\"."}},
      {u"project\nbegin\n  \"name\" = x\nend", {u"3,4 Expected end but got \"name\"."}},
      {u"project\nbegin\n  name \"x\"\nend", {u"3,9 Expected = or > or CRLF but got \"x\"."}},
      {u"project\nbegin\n  name = end\nend", {u"3,10 Expected Text but got \"end\"."}},
      {u"project\nbegin\n  name =\nend", {u"3,9 Expected Text but got \"CRLF\"."}},
      {u"project\nbegin\n  name = one two\nend", {u"3,14 A value with blanks needs quotes; \"two\" stands behind it."}},
      {u"project\nbegin\nend end", {u"3,5 Expected CRLF but got \"end\"."}},
      {u"project\nbegin\n  target\n  name = x\nend", {u"4,3 Expected begin but got \"name\"."}},
      {u"project\nbegin\n  script >\n    a\n  endscript\nend",
       {u"4,5 Expected beginscript but got \"a\".", u"5,3 Expected begin but got \"endscript\"."}},
      {u"project\nbegin\n  script >\n  beginscript\n    a\nend",
       {u"4,3 This script has no \"endscript\"."}},
       // An unknown name needs no value.
      {u"project\nbegin\n  gone = begin\nend", {u"3,10 Expected Text but got \"begin\"."}},
      {u"project\nbegin\n  a >\n  x = 1\n  b >\n  y = 1\nend",
       {u"4,3 Expected beginscript but got \"x\".", u"6,3 Expected beginscript but got \"y\"."}},
  };
  for (auto& [text, errors] : cases) EXPECT_EQ(ErrorsIn(text), errors) << ToUtf8(text);

  EXPECT_EQ(ErrorOf([] { Load(u"project\na"); }),
            u"Error parsing project. Errors Reported: "
            u"Error 1 [2],[1] [Expression Error]: Expected begin but got \"a\". [project\n\u2038a]\r\n");
}

// A project that was loaded by half would build by half, and the next save would lose the rest.
TEST_F(ProjectText, ATextThatWasCutOffIsRefused) {
  const Text text(Trim(ReplaceAll(SampleFile(u"AsWritten.pmp8"), u"\n", CrLf)));
  AssignProjectWarningProc([](const Text&) {});  // half the name of a member is none
  for (size_t length = 0; length < text.size(); length++) {
    Text start = text.substr(0, length);
    EXPECT_TRUE(ErrorOf([&] { Load(start); }).starts_with(u"Error parsing project.")) << ToUtf8(start);
  }
  EXPECT_EQ(ErrorOf([&] { Load(text); }), u"(no error)");
  EXPECT_THAT(ErrorsIn(u"project\nbegin\n  name = x\n"), ElementsAre(u"4,1 Expected end but got \"\"."));

  Text deep = u"project\nbegin\n";
  for (int i = 0; i < 100'000; i++) deep += u"target\nbegin\n";
  EXPECT_EQ(ErrorsIn(deep), std::vector<Text>{u"2002,1 The objects are nested too deeply."});
}

namespace {

// What the format keeps of a text: no characters 0, and CR LF for each line break. A lone CR or LF at the end goes.
Text Kept(TextView value, const TEncoding& encoding) {
  Text text = encoding.GetString(encoding.GetBytes(value)), kept;
  std::erase(text, u'\0');
  SplitStr(text, [&](TextView line, bool isLast) {
    kept += line;
    if (!isLast) kept += CrLf;
  });
  return kept;
}

}  // namespace

TEST_F(ProjectText, NoTextIsTakenForSyntax) {
  std::mt19937 random(1);
  for (int i = 0; i < 100 && !HasFailure(); i++) {
    const TEncoding& encoding = i % 2 ? TEncoding::Utf8() : TEncoding::Unicode();
    auto action = HostileAction(random, 4);
    auto project = ProjectWith(action);
    project->FCryptoLevel = i % 3 == 0;
    Text text = TDSLWriter::Write(project);
    auto loaded = Load(text, encoding);
    ExpectSame(*action, *ActionOf(loaded), [&](TextView text) { return Kept(text, encoding); });
    Text again = TDSLWriter::Write(loaded);
    EXPECT_EQ(TDSLWriter::Write(Load(again)), again);
    if (HasFailure()) ADD_FAILURE() << ToUtf8(text);
  }
}

TEST_F(ProjectText, ScriptsMayHoldTheWordThatEndsThem) {
  struct { TextView script, loaded; } cases[] = {
      {u"  a\r\n    b\r\n", u"a\r\n    b\r\n"},
      {u"endscripts \"endscript", u"endscripts \"endscript\r\n"},
      {u"' the EndScript\r\n", u"' the EndScript\r\n"},
      {u" =endscript", u" =endscript"},  // as a quoted text it keeps its blanks
      {u" a=endscript", u"a=endscript\r\n"},
      {u"a\nendscript", u"a\r\nendscript"},
      {u" ", u"\r\n"},
  };
  for (auto& [script, loaded] : cases) {
    auto action = Make<TSampleAction>();
    action->FScript.assign(script);
    EXPECT_EQ(TextView(Reload(action)->FScript), loaded);
  }
}

TEST_F(ProjectText, WhatWasEmptiedStaysEmpty) {
  auto action = Make<TSampleAction>();
  action->FSource.clear();  // "*.*" in a new one
  EXPECT_EQ(Reload(action)->FSource, u"");
  action->FArguments.SetLineBreak(u"\n");
  for (TextView line : {u"a", u"", u""}) action->FArguments.Add(Text(line));
  EXPECT_EQ(Reload(action)->FArguments.GetCount(), 3);
}

TEST_F(ProjectText, SecretsAreReadByTheAlgorithmTheyWereWrittenWith) {
  auto action = Make<TSampleAction>();
  action->FPassword = action->FToken = u"secret";
  Text text = TDSLWriter::Write(ProjectWith(action));
  EXPECT_EQ(text.find(u"secret"), Text::npos);
  // When somebody changes the algorithm in the file, values with a key of their own can still be read.
  text = ReplaceAll(text, u"project\r\nbegin", u"project\r\nbegin\r\n  cryptolevel = 1");
  auto changed = ActionOf(Load(text));
  EXPECT_EQ(changed->FPassword, u"");
  EXPECT_EQ(changed->FToken, u"secret");
}

TEST_F(ProjectText, TheHostDecidesAboutUnknownClasses) {
  constexpr TextView text = u"project\nbegin\n  Action.Gone\n  begin\n  end\nend";
  EXPECT_TRUE(Load(text)->FChildren.empty());
  AssignClassNotFoundProc([](const Text&) { return true; });
  EXPECT_EQ(ErrorOf<ESerializableClassNotFound>([&] { Load(text); }), u"line 3: class : action.gone not registered");
}

// ---- Slips of the pen ----

TEST_F(ProjectText, WhatIsSaidInVainIsToldAndKept) {
  const Text text = ReplaceAll(
      u"project\nbegin\n  nmae = x\n  action.sample\n  begin\n    count = many\n    enabled = yes\n"
      u"    exportformat = efPDF\n    options = [eoIncludeSummary,eoAll]\n    ratio = 1,5\n    source = a\n"
      u"  end\nend\n  tvariables\n",
      u"\n", CrLf);
  std::vector<Text> warnings;
  AssignProjectWarningProc([&](const Text& warning) { warnings.push_back(warning.substr(0, 80)); });
  auto project = Load(text);
  const std::vector<Text> expected = {
      u"line 3: project has no property nmae",
      u"line 6: count of action.sample can't be \"many\": it must be a whole number",
      u"line 7: enabled of action.sample can't be \"yes\": it must be True or False",
      u"line 8: exportformat of action.sample can't be \"efPDF\": it must be one of efXML,",
      u"line 9: options of action.sample can't be \"[eoIncludeSummary,eoAll]\": it must be",
      u"line 10: ratio of action.sample can't be \"1,5\": it must be a number",
      u"line 14: the project has ended above, and what follows is passed over"};
  EXPECT_EQ(warnings, expected);
  EXPECT_EQ(TDSLWriter::Write(project), text);
  ActionOf(project)->FCount = 3;  // what is right since takes its place
  EXPECT_EQ(TDSLWriter::Write(project), ReplaceAll(text, u"many", u"3"));
}

TEST_F(ProjectText, NumbersBeyondTheirTypeAreRefused) {
  Text told;
  AssignProjectWarningProc([&](const Text& warning) { told = warning; });
  auto project = Load(u"project\nbegin\n  action.sample\n  begin\n    count = 3000000000\n  end\nend");
  EXPECT_EQ(told, u"line 5: count of action.sample can't be \"3000000000\": it must be a whole number from "
                  u"-2147483648 to 2147483647");
  EXPECT_EQ(ActionOf(project)->FCount, 1);
}

namespace {

struct TFollower : TSerializableObject {
  static void Describe(ClassBuilder<TFollower>& c) {
    c.Base<TSerializableObject>().StoredAs(u"follower");
    c.Published(u"Decides", &TFollower::Decides);
    c.Published(u"Errors", &TFollower::GetErrors);
    c.Published(u"Version", &TFollower::GetVersion, &TFollower::SetVersion);
  }
  Text GetErrors() const { return {}; }
  const Text& GetVersion() const { return Version; }
  void SetVersion(const Text& value) { if (Decides) Version = value; }
  bool Decides = false;
  Text Version;
};

}  // namespace

TEST_F(ProjectText, PropertiesStandInAnyOrder) {
  TSerializationRegistry::RegisterClass<TFollower>();
  auto project = Load(u"project\nbegin\n  follower\n  begin\n    version = 2\n    decides = true\n  end\nend");
  EXPECT_EQ(Cast<TFollower>(project->FChildren.at(0))->Version, u"2");
}

TEST_F(ProjectText, APropertyThatCanOnlyBeReadIsWrittenBackOnce) {
  TSerializationRegistry::RegisterClass<TFollower>();
  const Text text = ReplaceAll(
      u"project\nbegin\n  follower\n  begin\n    decides = false\n    errors = x\n  end\nend", u"\n", CrLf);
  EXPECT_EQ(TDSLWriter::Write(Load(text)), text);
}

TEST_F(ProjectText, UsualMistakesAreToldWhereTheyWereMade) {
  struct { TextView body, error; } cases[] = {
      {u"  target\n  begin\n    target\n    begin\n      name = x\n  end\nend\n",
       u"5,5 The object \"target\" has no \"end\"."},
      {u"  target\n  begin\n  target\n  begin\n  end\nend\n", u"3,3 The object \"target\" has no \"end\"."},
      {u"  command=ls\nend", u"3,3 There must be blanks around the \"=\" in \"command=ls\"."},
      {u"  name= \"a b\"\nend", u"3,3 There must be blanks around the \"=\" in \"name=\"."},
      {u"  name = make all tests\nend", u"3,15 A value with blanks needs quotes; \"all\" stands behind it."},
      {u"  name = \"a \"b\" c\"\nend", u"3,14 A quote within a value is written \\\"; \"b\"\" stands behind it."},
      {u"  name = \"a\n  target\n  begin\n  end\nend", u"3,11 This quote isn't closed in its line."},
      {u"  name = \"a\n  note = \"b\"\nend", u"3,11 This quote isn't closed in its line."},
      {u"  target\nbegin\n  name = \"a\nend\nend", u"5,11 This quote isn't closed in its line."},
      {u"  name = \"a\n  note = \"b c\"\nend", u"3,11 This quote isn't closed in its line."},
  };
  for (auto& [body, error] : cases)
    EXPECT_EQ(ErrorsIn(Concat({u"project\nbegin\n", body})), std::vector<Text>{Text(error)}) << ToUtf8(body);
}

// The count is that of the action, but stands in an object that goes on.
TEST_F(ProjectText, AMissingEndIsToldOnce) {
  TSerializationRegistry::RegisterClass<TFollower>();
  const Text text =
      u"project\nbegin\n  action.sample\n  begin\n    follower\n    begin\n    count = 1\n  end\n"
      u"  action.sample\n  begin\n  end\nend\n";
  std::vector<Text> warnings;
  AssignProjectWarningProc([&](const Text& warning) { warnings.push_back(warning); });
  EXPECT_THAT(ToUtf8(ErrorOf([&] { Load(text); })),
              testing::HasSubstr("The object \"follower\" has no \"end\"."));
  EXPECT_THAT(warnings, testing::IsEmpty());
}
