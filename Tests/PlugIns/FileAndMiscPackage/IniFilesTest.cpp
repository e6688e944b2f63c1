#include "PlugIns/PackageTest.h"

#include "Forms/PropertyPage.h"

using namespace Orvane;
using testing::ElementsAre;

namespace {

class IniFiles : public TPackageTest {
protected:
  void SetUp() override {
    FProject->Define(u"Result", u"");
    FProject->Define(u"Name", u"World");
    FProject->Define(u"Secret", u"hunter2", TVariableType::btPassword);
  }
  Settings Entry(TextView valueName, Settings more = {}) const {
    more.insert({{u"IniFile", FIni}, {u"Section", u" Main "}, {u"ValueName", Text(valueName)}});
    return more;
  }
  Settings Reading(TextView valueName, Settings more = {}) const {
    more.emplace(u"VariableName", u"Result");
    return Entry(valueName, more);
  }
  Bytes Content() const { return FileSystem::ReadFile(FIni); }

  const Text FIni =
      FFolder.File(u"a.ini", "; kept\n[Main]\nGreeting = Hello %Name%\nOn=1\nSize=12\n\n[Other]\nX=1\n");
};

}  // namespace

TEST_F(IniFiles, ReadsAValueOrItsDefault) {
  const std::tuple<Text, Settings, Text> cases[] = {
      {u"Greeting", {}, u"Hello %Name%"},
      {u"Greeting", {{u"ExpandVariablesInValue", u"True"}}, u"Hello World"},
      {u"None", {{u"DefaultValue", u"<%Name%>"}}, u"<World>"},
      {u"On", {{u"ValueType", u"vtBool"}, {u"DefaultValue", u" false "}}, u"True"},
      {u"None", {{u"ValueType", u"vtBool"}, {u"DefaultValue", u"TRUE"}}, u"True"},
      {u"Word", {{u"ValueType", u"vtBool"}, {u"DefaultValue", u"False"}}, u"True"},
      {u"Size", {{u"ValueType", u"vtInteger"}, {u"DefaultValue", u"5"}}, u"12"},
      {u"Greeting", {{u"ValueType", u"vtInteger"}, {u"DefaultValue", u"5"}}, u"5"},
  };
  Run(u"Write Ini File", Entry(u"Word", {{u"NewValue", u"True"}}), true);
  for (auto& [name, settings, expected] : cases) {
    EXPECT_EQ(Run(u"Read Ini File", Reading(name, settings), true).back(), u"I New Value : " + expected);
    EXPECT_EQ(FProject->ValueOf(u"Result"), expected);
  }
  const Settings asBoolean{{u"ValueType", u"vtBool"}, {u"DefaultValue", u"True"}};
  EXPECT_THAT(Run(u"Read Ini File", Reading(u"Greeting", asBoolean), true),
              testing::Contains(u"W Greeting is no Boolean, so the default value counts: Hello %Name%"));
  EXPECT_THAT(
      Run(u"Read Ini File", Reading(u"On"), true),
      ElementsAre(Concat({u"I Reading from IniFile: ", FIni, u" Section : Main ValueName: On Default Value : "}),
                  u"I New Value : 1"));
}

TEST_F(IniFiles, AMisspeltValueIsTold) {
  const Text warning = u"W The file has no value Sise in the section Main";
  EXPECT_THAT(Run(u"Read Ini File", Reading(u"Sise"), true), testing::Contains(warning));
  EXPECT_THAT(Run(u"Read Ini File", Reading(u"Sise", {{u"DefaultValue", u"1"}}), true),
              testing::Not(testing::Contains(warning)));
}

TEST_F(IniFiles, RefusesWhatCantBeRead) {
  EXPECT_THAT(Run(u"Read Ini File", Reading(u"On", {{u"IniFile", u"a.ini"}}), false),
              ElementsAre(u"E No path to the Ini File specified!"));
  EXPECT_THAT(Run(u"Read Ini File", Reading(u"On", {{u"Section", u" "}}), false),
              ElementsAre(u"E Unable to Read from Section :  ", u"E Section Name not specified"));
  EXPECT_THAT(Run(u"Read Ini File", Reading(u"On", {{u"ValueType", u"vtBool"}}), false),
              ElementsAre(u"E Default Value is not True or False and the Value Type is Boolean"));
  EXPECT_THAT(Run(u"Read Ini File", Reading(u"On", {{u"ValueType", u"vtInteger"}}), false),
              ElementsAre(u"E Default Value :  : is not an integer and the Value Type is Integer"));
  EXPECT_EQ(Run(u"Read Ini File", Reading(u"%None%"), false).front(),
            u"E Unable to Read Value from Ini File : %None%");
  EXPECT_EQ(Run(u"Write Ini File", Entry(u"%Result%", {{u"NewValue", u"w"}}), false).back(),
            u"E Value Name not specified");
  EXPECT_EQ(Run(u"Read Ini File", Reading(u"On", {{u"VariableName", u""}}), false).back(),
            u"E The variable name has not been set");
}

TEST_F(IniFiles, WarnsOfValuesWithSeveralLines) {
  FileSystem::Save(FIni, "[Main]\ndeps =\n  pytest\nuses = a\n  b>=1.2\nOne = 1\n  Two = 2\nLast = 1");
  for (auto [name, warns] : {std::pair(u"deps", true), {u"uses", true}, {u"One", false}, {u"Last", false}})
    for (TextView action : {u"Read Ini File", u"Write Ini File"}) {
      const auto messages = Run(action, action.starts_with(u"R") ? Reading(name) : Entry(name), true);
      EXPECT_EQ(std::ranges::any_of(messages, [](auto& line) { return line.starts_with(u"W "); }), warns);
    }
}

TEST_F(IniFiles, WritesAndLeavesTheRestAsItIs) {
  EXPECT_THAT(Run(u"Write Ini File", Entry(u"size", {{u"NewValue", u"13"}, {u"ValueType", u"vtInteger"}}), true),
              ElementsAre(Concat({u"I Writing to IniFile: ", FIni, u"Section : Main ValueName: size Value: 13"})));
  Run(u"Write Ini File", Entry(u"On", {{u"NewValue", u"false"}, {u"ValueType", u"vtBool"}}), true);
  Run(u"Write Ini File", Entry(u"Greeting", {{u"DeleteIfBlank", u"True"}}), true);
  EXPECT_EQ(Content(), "; kept\n[Main]\nOn=0\nSize=13\n\n[Other]\nX=1\n");
  EXPECT_THAT(Run(u"Erase Ini File Section", {{u"IniFile", FIni}, {u"Section", u"Main"}}, true),
              ElementsAre(Concat({u"I Writing to IniFile: ", FIni, u" - Erasing Section : Main"})));
  EXPECT_EQ(Content(), "; kept\n[Other]\nX=1\n");

  EXPECT_THAT(Run(u"Write Ini File", Entry(u"A", {{u"NewValue", u"12a"}, {u"ValueType", u"vtInteger"}}), false),
              ElementsAre(u"E New Value is not an integer : 12a"));
  EXPECT_EQ(Run(u"Write Ini File", Entry(u"A", {{u"NewValue", u"yes"}, {u"ValueType", u"vtBool"}}), false).front(),
            u"E Unable to Write to Ini File : " + FIni);
}

TEST_F(IniFiles, AMissingFileIsMadeOnRequestAndAReadOnlyOneIsLeft) {
  const Text missing = FFolder.File(u"new.ini");
  EXPECT_THAT(Run(u"Write Ini File", Entry(u"A", {{u"IniFile", missing}}), false),
              ElementsAre(u"E Unable to Write to Ini File : " + missing, u"E File does not Exist!"));
  Run(u"Write Ini File", Entry(u"A", {{u"IniFile", missing}, {u"NewValue", u"b"}, {u"AllowCreate", u"True"}}),
      true);
  EXPECT_EQ(FileSystem::ReadFile(missing), "[Main]\r\nA=b\r\n");

  FileSystem::SetAttributes(FIni, {TFileAttribute::faReadOnly});
  EXPECT_THAT(Run(u"Write Ini File", Entry(u"A"), false),
              ElementsAre(Concat({u"E File : ", FIni, u" is marked as Read Only!"})));
  FileSystem::SetAttributes(FIni, {});
}

// What was missing would count as empty, and a second file would get what the first one should have.
TEST_F(IniFiles, AMissingFileIsToldAndSoIsOneInOtherLetters) {
  const Text wrong = FFolder.File(u"A.ini"), missing = FFolder.File(u"none.ini");
  const Text warning = Concat({u"W There is no ", wrong, u"; there is \"a.ini\""});
  const Settings inWrong{{u"IniFile", wrong}, {u"DefaultValue", u"x"}};
  EXPECT_EQ(Run(u"Read Ini File", Reading(u"On", inWrong), true).front(), warning);
  EXPECT_EQ(Run(u"Read Ini File", Reading(u"On", {{u"IniFile", missing}}), true).front(),
            u"W There is no " + missing);
  EXPECT_THAT(Run(u"Read Ini File", Reading(u"On", {{u"IniFile", missing}, {u"DefaultValue", u"x"}}), true),
              ElementsAre(testing::_, u"I New Value : x"));
  EXPECT_EQ(Run(u"Write Ini File", Entry(u"A", {{u"IniFile", wrong}}), false).back(),
            u"E File does not Exist; there is \"a.ini\"!");
  EXPECT_EQ(Run(u"Write Ini File", Entry(u"A", {{u"IniFile", wrong}, {u"AllowCreate", u"True"}}), true).front(),
            warning);
}

TEST_F(IniFiles, PasswordsAreWrittenButNotLogged) {
  for (auto& line : Run(u"Write Ini File", Entry(u"Key", {{u"NewValue", u"-%Secret%-"}}), true))
    EXPECT_EQ(line.find(u"hunter2"), Text::npos);
  EXPECT_NE(Content().find("Key=-hunter2-"), Bytes::npos);
  for (auto& line : Run(u"Read Ini File", Reading(u"Key", {{u"VariableName", u"Secret"}}), true))
    EXPECT_EQ(line.find(u"hunter2"), Text::npos);
}

TEST_F(IniFiles, OnThePageAnotherTypeTakesOverTheValue) {
  auto action = New(u"Read Ini File", Reading(u"On", {{u"DefaultValue", u" TRUE "}}));
  auto page = PageOf(action);
  auto& controls = dynamic_cast<TPropertyPage&>(*page);
  const auto seen = [&] {
    for (auto& control : controls.GetControls())
      if (control->IsVisible && (control->Caption == u"Default value:" || control->Caption == u"True"))
        return control.Get();
    return static_cast<TControl*>(nullptr);
  };
  controls.Find(u"Boolean").SetChecked(true);
  EXPECT_TRUE(seen()->GetChecked());
  controls.Find(u"Integer").SetChecked(true);
  EXPECT_EQ(seen()->GetText(), u"1");
  EXPECT_FALSE(controls.Find(u"Expand variables in value").IsEnabled);
  page->WriteActionData(action);
  EXPECT_EQ(ValueOf(action, u"ValueType"), u"vtInteger");
  EXPECT_EQ(ValueOf(action, u"DefaultValue"), u"1");
  controls.Find(u"String").SetChecked(true);
  EXPECT_EQ(seen()->GetText(), u"1");
}
