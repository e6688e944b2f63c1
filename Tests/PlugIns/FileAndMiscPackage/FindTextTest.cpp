#include "PlugIns/ActionPages.h"
#include "PlugIns/PackageTest.h"

#include "Core/ProjectObjects/FileSets/FileSet.h"
#include "Runtime/LineBreaks.h"

using namespace Orvane;
using testing::Contains;
using testing::ElementsAre;

namespace {

class FindText : public TPackageTest {
protected:
  void SetUp() override {
    FProject->Define(u"Result", u"");
    FProject->Define(u"Name", u"World");
    FProject->Define(u"Secret", u"hunter2", TVariableType::btPassword);
  }
  // The text after a replacement in a variable.
  Text Replaced(TextView text, Settings settings) {
    FProject->Variables->SetVariableValue(u"Result", Text(text));
    settings.insert(
        {{u"UseVariable", u"True"}, {u"PMVariable", u"Result"}, {u"ReplacementMode", u"trOriginalFile"}});
    FMessages = Run(u"Text Find / Replace", settings, true);
    return FProject->ValueOf(u"Result");
  }
  std::vector<Text> FMessages;
};

}  // namespace

TEST_F(FindText, ReplacesWhatIsMeant) {
  const Text search = u"SearchString", by = u"ReplacementText", yes = u"True", no = u"False";
  const std::tuple<Text, Settings, Text> cases[] = {
      {u"a.b axb", {{search, u"a.b"}, {by, u"$0 %Name%"}}, u"$0 World axb"},
      {u"A a", {{search, u"a"}, {by, u"b"}}, u"A b"},
      {u"A a", {{search, u"a"}, {by, u"b"}, {u"CaseSensitive", no}}, u"b b"},
      {u"cat concat", {{search, u"cat"}, {by, u"dog"}, {u"WholeWords", yes}}, u"dog concat"},
      {u"\u00FCber ber", {{search, u"ber"}, {by, u"x"}, {u"WholeWords", yes}}, u"\u00FCber x"},
      {u"a\r\nab\r\na", {{search, u"a"}, {by, u"x"}, {u"WholeLinesOnly", yes}}, u"x\r\nab\r\nx"},
      {u"<a> b",
       {{search, u"<*>"}, {by, u"[$1|$0]"}, {u"MatchWildcards", yes}, {u"Substitute", yes}},
       u"[a|$0] b"},
      {u"v1.2",
       {{search, u"(\\d)\\.(\\d)"}, {by, u"$2.$1"}, {u"MatchRegExpr", yes}, {u"Substitute", yes}},
       u"v2.1"},
      {u"gcc -Wall x-Walls C++", {{search, u"-Wall"}, {by, u"!"}, {u"WholeWords", yes}}, u"gcc ! x-Walls C++"},
      {u"C++ C", {{search, u"C++"}, {by, u"D"}, {u"WholeWords", yes}}, u"D C"},
      {u"a b", {{search, u"a"}, {by, u"costs $1.50"}, {u"Substitute", yes}}, u"costs $1.50 b"},
      {u"aaa", {{search, u"a"}, {by, u"b"}, {u"MatchType", u"mtFirstOnly"}}, u"baa"},
      {u"aaa", {{search, u"a"}, {by, u"b"}, {u"MatchType", u"mtLastOnly"}}, u"aab"},
      {u"a\r\nb", {{search, u"a\r\nb"}, {by, u""}}, u""},
  };
  for (auto& [text, settings, expected] : cases) EXPECT_EQ(Replaced(text, settings), expected);
}

TEST_F(FindText, LineBreaksInExpressionsAreOfBothKinds) {
  const std::pair<TextView, TextView> cases[] = {{u"^a\nb$", u"a\nb"},
                                                 {u"a\n{2}b", u"a\n\nb"},
                                                 {u"a\\\nb", u"a\nb"},
                                                 {u"\\Qa.\nb\\E.", u"a.\nb."},
                                                 {u"a[^]\\[][^[:blank:]\n]b", u"a.?b"},
                                                 {u"a(?#\n)b", u"ab"},
                                                 {u"(?ix) a # first\n B", u"ab"}};
  for (auto& [search, text] : cases)
    for (TextView written : {u"\n", u"\r\n"})
      for (TextView searched : {u"\n", u"\r\n"})
        EXPECT_EQ(Replaced(WithLineBreaks(text, searched), {{u"SearchString", WithLineBreaks(search, written)},
                                                            {u"MatchRegExpr", u"True"}}),
                  u"")
            << ToUtf8(search);
  // What stands behind must have one length.
  for (TextView search : {u"(?<=(a)\n)b", u"(?<=[^)]\n)b", u"(?<![(]\n)b"})
    EXPECT_EQ(Replaced(u"a\nb", {{u"SearchString", Text(search)}, {u"MatchRegExpr", u"True"}}), u"a\n") << ToUtf8(search);
}

// The title is expanded in the log, where a part of a reference would be told as a mistake.
TEST_F(FindText, TheTitleCutsNoReferenceInTwo) {
  const std::pair<Text, TextView> cases[] = {{u"//$1 $(Url)/x", u"//$1 ..."}, {u"a %Version% b", u"a ..."},
                                             {u"%V% and more", u"%V% and ..."}};
  for (auto& [replacement, shown] : cases)
    EXPECT_THAT(ToUtf8(New(u"Text Find / Replace", {{u"SearchString", u"x"}, {u"ReplacementText", replacement},
                                                    {u"ReplacementMode", u"trOriginalFile"}})
                           ->GetFormattedDescription()),
                testing::HasSubstr(ToUtf8(Concat({u"with [ ", shown, u" ]"}))));
}

TEST_F(FindText, PutsValuesInAsTheyAre) {
  FProject->Define(u"Price", u"$1.50 \\0");
  FProject->Define(u"Pattern", u"<$1>");
  FProject->Define(u"Password", u"a$$b", TVariableType::btPassword);
  const std::pair<TextView, TextView> cases[] = {{u"$1%Price%$2", u"[$1.50 \\0]"},
                                                 {u"costs %Price%", u"costs $1.50 \\0"},
                                                 {u"%Pattern%", u"<[>"},
                                                 {u"%Password%", u"a$$b"}};
  for (auto& [replacement, expected] : cases)
    EXPECT_EQ(Replaced(u"[x]", {{u"SearchString", u"(\\[).*(\\])"}, {u"ReplacementText", Text(replacement)},
                                {u"MatchRegExpr", u"True"}, {u"Substitute", u"True"}}),
              expected);
}

TEST_F(FindText, WarnsOfGroupsThatAreWrittenAsTheyAre) {
  const std::tuple<Text, Text, bool> cases[] = {
      {u"(\\d)", u"${1}0", true}, {u"\\d", u"$1", false}, {u"(\\d)", u"$2.50", false}};
  for (auto& [search, replacement, warns] : cases) {
    EXPECT_EQ(Replaced(u"1", {{u"SearchString", search}, {u"ReplacementText", replacement},
                              {u"MatchRegExpr", u"True"}}),
              replacement);
    EXPECT_EQ(std::ranges::any_of(FMessages, [](auto& line) { return line.starts_with(u"W "); }), warns);
  }
}

TEST_F(FindText, WarnsOfAPriceThatIsTakenForAGroup) {
  const std::tuple<Text, Text, bool> cases[] = {
      {u"$5.00", u".00", true}, {u"$$5.00", u"$5.00", false}, {u"$12", u"12", false}};
  for (auto& [replacement, expected, warns] : cases) {
    EXPECT_EQ(Replaced(u"1", {{u"SearchString", u"(\\d)"}, {u"ReplacementText", replacement},
                              {u"MatchRegExpr", u"True"}, {u"Substitute", u"True"}}),
              expected);
    EXPECT_EQ(std::ranges::any_of(FMessages, [](auto& line) { return line.starts_with(u"W "); }), warns);
  }
}

TEST_F(FindText, NeedsTheVariablesThatItWorksOn) {
  const Text file = FFolder.File(u"t.txt", "a");
  const Settings cases[] = {{{u"UseVariable", u"True"}, {u"PMVariable", u"Reslut"}},
                            {{u"SourcePath", file}, {u"ReplacementMode", u"trDestinationVariable"}},
                            {{u"SourcePath", file}, {u"TextFindBehaviour", u"tfPutIntoVar"}}};
  for (Settings settings : cases) {
    settings.emplace(u"SearchString", u"a");
    EXPECT_EQ(Run(u"Text Find / Replace", settings, false).size(), 1u);
  }
}

TEST_F(FindText, CountsAndJudges) {
  const Text file = FFolder.File(u"t.txt", "a a a");
  const auto run = [&](Settings settings, bool expected) {
    settings.insert({{u"SourcePath", file}, {u"SearchString", u"a"}});
    return Run(u"Text Find / Replace", settings, expected);
  };
  auto messages = run({}, true);
  EXPECT_THAT(messages, Contains(u"I Expression to Match is : a"));
  EXPECT_THAT(messages, Contains(u"I Found 3 matches."));
  EXPECT_EQ(messages.back(), u"S Found 3 matches");
  EXPECT_EQ(run({{u"TextFindBehaviour", u"tfFailOnLess"}, {u"FailMatchCount", u"4"}}, false).back(),
            u"E Failing due to insufficient matches.");
  EXPECT_EQ(run({{u"TextFindBehaviour", u"tfFailOnMore"}, {u"ReplacementMode", u"trOriginalFile"}}, false).back(),
            u"E Failing due to too many matches.");
  EXPECT_EQ(FileSystem::ReadFile(file), "a a a");
  run({{u"TextFindBehaviour", u"tfPutIntoVar"}, {u"PutCountIntoVar", u"Result"}}, true);
  EXPECT_EQ(FProject->ValueOf(u"Result"), u"3");
  EXPECT_THAT(run({{u"SearchString", u""}}, false),
              ElementsAre(u"E An error occurred:", u"E Search string is blank"));
  EXPECT_EQ(run({{u"SourcePath", u"/none"}}, false).front(), u"E An error occurred:");
  EXPECT_EQ(run({{u"UseVariable", u"True"}, {u"UseFileSet", u"True"}}, false).back(),
            u"E Error: Both \"Use Variable\" and \"Use FileSet\" are enabled.");
}

TEST_F(FindText, AFileComesBackInItsOwnForm) {
  using namespace std::string_literals;
  const std::pair<Bytes, Bytes> cases[] = {
      {"a\n\xC3\xA9\r\n\r", "b\n\xC3\xA9\r\n\r"},
      {"\xEF\xBB\xBF" "a\n", "\xEF\xBB\xBF" "b\n"},
      {"\xFE\xFF\0a\xD8\0"s, "\xFE\xFF\0b\xD8\0"s},  // half a character
      {"a\xFF\xC3\0\x81"s, "b\xFF\xC3\0\x81"s},
      {Bytes(100'000, 'x') + "\xF0\x9F\x98\x80" "a\n", Bytes(100'000, 'x') + "\xF0\x9F\x98\x80" "b\n"},
  };
  for (auto& [before, after] : cases) {
    const Text file = FFolder.File(u"t.txt", before);
    Run(u"Text Find / Replace",
        {{u"SourcePath", file}, {u"SearchString", u"a"}, {u"ReplacementText", u"b"},
         {u"ReplacementMode", u"trOriginalFile"}},
        true);
    EXPECT_EQ(FileSystem::ReadFile(file), after);
  }
}

TEST_F(FindText, AMarkIsWrittenWhereItIsWanted) {
  for (const Bytes& end : {Bytes("z"), Bytes("\xC3\xA9")}) {
    const Text file = FFolder.File(u"t.txt", "a" + end);
    Run(u"Text Find / Replace",
        {{u"SourcePath", file}, {u"SearchString", u"a"}, {u"ReplacementText", u"b"},
         {u"ReplacementMode", u"trOriginalFile"}, {u"WriteBOM", u"True"}},
        true);
    EXPECT_EQ(FileSystem::ReadFile(file), "\xEF\xBB\xBF" "b" + end);
  }
}

TEST_F(FindText, LineBreaksAreThoseOfTheFile) {
  const std::tuple<Bytes, Settings, Bytes> cases[] = {
      {"a\nb\n", {{u"SearchString", u"a\r\nb"}, {u"ReplacementText", u"x\r\ny"}}, "x\ny\n"},
      {"a\r\nb\r\n", {{u"SearchString", u"a\nb"}, {u"ReplacementText", u"x\ny"}}, "x\r\ny\r\n"},
      {"a b", {{u"SearchString", u" "}, {u"ReplacementText", u"\r\n"}}, "a\nb"},
      {"\\r\\n\n", {{u"SearchString", u"\\r\\n"}, {u"ReplacementText", u"x"}}, "x\n"},  // no line break
  };
  for (auto [before, settings, after] : cases) {
    const Text file = FFolder.File(u"t.txt", before);
    settings.insert({{u"SourcePath", file}, {u"ReplacementMode", u"trOriginalFile"}});
    Run(u"Text Find / Replace", settings, true);
    EXPECT_EQ(FileSystem::ReadFile(file), after);
  }
}

TEST_F(FindText, WithoutAMatchOnlyAnotherFileIsWritten) {
  const Text file = FFolder.File(u"t.txt", "a\xFF"), copy = FFolder.File(u"copy.txt");
  const Settings settings{{u"SourcePath", file}, {u"SearchString", u"x"}, {u"DestinationFile", copy},
                          {u"ReplacementMode", u"trDestinationFile"}};
  EXPECT_THAT(Run(u"Text Find / Replace", settings, true), Contains(u"I Writing replaced data to file " + copy));
  EXPECT_EQ(FileSystem::ReadFile(copy), "a\xFF");
}

TEST_F(FindText, ScriptsSeeEachMatch) {
  FProject->Variables->SetVariableValue(u"Result", u"a1 b2");
  auto action = New(u"Text Find / Replace",
                    {{u"UseVariable", u"True"}, {u"PMVariable", u"Result"}, {u"SearchString", u"\\w(\\d)"},
                     {u"MatchRegExpr", u"True"}, {u"ReplacementMode", u"trOriginalFile"}});
  SetScript(*action, u"OnFindText", u"…");
  SetScript(*action, u"OnMatchGroup", u"…");
  auto context = Make<TRecordingContext>();
  std::vector<Text> groups;
  context->OnExecuteScript = [&](TPMAction& owner, const Text& name, Variant&) {
    TScriptParams& parameters = owner.GetScriptByName(name)->GetParams();
    const auto value = [&](TextView parameter) -> Variant& { return parameters.GetParamByName(parameter)->Value; };
    if (name == u"OnMatchGroup") groups.push_back(value(u"Text").ToText());
    else
      value(u"ReplaceText") = Concat({u"<", value(u"FoundText").ToText(), u"@", value(u"Offset").ToText(), u">"});
    return true;
  };
  EXPECT_TRUE(context->Run(*action));
  EXPECT_EQ(FProject->ValueOf(u"Result"), u"<a1@0> <b2@3>");
  EXPECT_THAT(groups, ElementsAre(u"a1", u"1", u"b2", u"2"));
}

TEST_F(FindText, PasswordsStayHidden) {
  EXPECT_EQ(Replaced(u"key=@", {{u"SearchString", u"@"}, {u"ReplacementText", u"%Secret%"}}), u"key=hunter2");
  EXPECT_TRUE(FProject->Variables->ResolveVariable(u"Result")->GetIsSecret());
  Replaced(u"hunter2", {{u"SearchString", u"%Secret%"}});
  for (auto& line : FMessages) EXPECT_EQ(line.find(u"hunter2"), Text::npos) << ToUtf8(line);
}

TEST_F(FindText, ThePagesKnowOfEachOther) {
  auto pages = Make<TActionPages>(
      New(u"Text Find / Replace", {{u"UseFileSet", u"True"}, {u"ReplacementMode", u"trDestinationFile"}}));
  TPropertyPage &find = pages->Open(0), &replace = pages->Open(1), &behaviour = pages->Open(2);
  const TControl& toFile = replace.Find(u"Replace text and write to other file:");
  EXPECT_TRUE(toFile.GetChecked());
  EXPECT_FALSE(toFile.IsEnabled);
  find.Find(u"Search in variable contents:").SetChecked(true);
  replace.OnPageActivate();
  EXPECT_TRUE(toFile.IsEnabled);
  EXPECT_EQ(toFile.Caption, u"Replace text and write to file:");

  EXPECT_NO_THROW(behaviour.Find(u"Fail if there is LESS than"));
  behaviour.Find(u"FailMatchCount").SetText(u"2");
  EXPECT_NO_THROW(behaviour.Find(u"Fail if there are LESS than"));
}

// ---- The older action ----

TEST_F(FindText, TheOlderActionWorksByLines) {
  const Text search = u"SearchText", by = u"ReplaceText", yes = u"True";
  const std::tuple<Bytes, Settings, Bytes> cases[] = {
      {"a a\na a\r\n", {{search, u"a"}, {by, u"b"}, {u"DoRepeat", u"3"}}, "b b\nb a\r\n"},
      {"A\xFF", {{search, u"a"}, {by, u"b"}, {u"CaseSensitive", u"False"}}, "b\xFF"},
      {"cats cat", {{search, u"cat"}, {by, u"dog"}, {u"WholeWordsOnly", yes}}, "cats dog"},
      {"a1", {{search, u"\\d$"}, {by, u"\u00E9"}, {u"MatchRegularExpression", yes}}, "\xEF\xBB\xBF" "a\xC3\xA9"},
      {"a1", {{search, u"\\d$"}, {by, u"b"}, {u"MatchRegularExpression", yes}}, "ab"},  // ASCII needs no mark
      {"\xEF\xBB\xBF" "a", {{search, u"a"}, {by, u"b"}, {u"MatchRegularExpression", yes}}, "\xEF\xBB\xBF" "b"},
      {"#!a", {{search, u"a"}, {by, u"b"}, {u"MatchRegularExpression", yes}}, "#!b"},  // as it runs
      {"%Name% a", {{u"DoReplaceVariables", yes}, {search, u"a"}, {by, u"b"}}, "World b"},
  };
  for (auto [before, settings, expected] : cases) {
    const Text file = FFolder.File(u"t.txt", before);
    settings.insert({{u"Filename", file}, {u"DoReplaceText", yes}});
    Run(u"Text Replace (Deprecated)", settings, true);
    EXPECT_EQ(FileSystem::ReadFile(file), expected);
  }
  const Text file = FFolder.File(u"t.txt", "a\n");
  Settings settings{{u"Filename", file}, {u"DoReplaceText", yes}, {search, u"a\r\n"}};
  EXPECT_THAT(Run(u"Text Replace (Deprecated)", settings, false),
              ElementsAre(u"E Error: Cannot search for text containing CR/LF characters"));
  settings[search] = u"";
  EXPECT_THAT(Run(u"Text Replace (Deprecated)", settings, false), ElementsAre(u"E Error: SearchText is empty"));
  settings[search] = u"a";
  FProject->Define(u"Nothing", u"");
  settings[u"NewFileName"] = u"%Nothing%";  // the file itself is to stay
  EXPECT_THAT(Run(u"Text Replace (Deprecated)", settings, false), ElementsAre(u"E NewFileName is empty"));
  EXPECT_EQ(FileSystem::ReadFile(file), "a\n");
  settings[u"NewFileName"] = u"";
  settings[search] = u"x";
  settings[u"FailOnFewReplacements"] = yes;
  EXPECT_THAT(Run(u"Text Replace (Deprecated)", settings, false),
              ElementsAre(u"I 0 matches found, 0 replaced in file : " + file,
                          u"E Failing because less than 1 replacements were made."));
}
