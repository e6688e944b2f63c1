#include "PlugIns/PackageTest.h"

#include "Core/Actions/ActionEditing.h"
#include "Forms/PropertyPage.h"

using namespace Orvane;
using testing::Contains;
using testing::ElementsAre;

namespace {

class VariableActions : public TPackageTest {
protected:
  void SetUp() override {
    FProject->Define(u"Name", u"World");
    FProject->Define(u"Count", u"3", TVariableType::btInteger);
    FProject->Define(u"On", u"True", TVariableType::btBoolean);
    FProject->Define(u"Secret", u"hunter2", TVariableType::btPassword);
  }
  Settings In(Settings more) const {
    more.emplace(u"INIFile", FIni);
    return more;
  }
  void ExpectHidden(const std::vector<Text>& messages) const {
    for (auto& line : messages) EXPECT_EQ(line.find(u"hunter2"), Text::npos) << ToUtf8(line);
  }

  const Text FIni = FFolder.File(u"v.ini", "[PMVariables]\r\nOld=1\r\n");
};

}  // namespace

TEST_F(VariableActions, AreSavedAndLoaded) {
  EXPECT_THAT(Run(u"Save Variables to INI", In({{u"Variables", u"Name\r\nCount\r\nOn"}}), true),
              ElementsAre(u"I Saving variables to INI file: " + FIni, u"I Variable \"Name\" value saved",
                          u"I Variable \"Count\" value saved", u"I Variable \"On\" value saved",
                          u"I Variables successfully saved"));
  EXPECT_EQ(FileSystem::ReadFile(FIni), "[PMVariables]\r\nName=World\r\nCount=3\r\nOn=True\r\n");
  FileSystem::Save(FIni, "[PMVariables]\r\nName=Moon\r\nCount=4\r\nOn=maybe\r\n");
  EXPECT_THAT(
      Run(u"Load Variables from INI",
          In({{u"Variables", u"Name\r\nCount\r\nOn"}, {u"VariableTypes", u"String\r\nInteger\r\nboolean"}}), true),
      ElementsAre(u"I Loading variables from INI file: " + FIni, u"I Set string variable \"Name\" to: \"Moon\"",
                  u"I Set integer variable \"Count\" to: 4",
                  u"W Variable \"On\" keeps its value: the INI file has no boolean for it",
                  u"I Set boolean variable \"On\" to: True",
                  u"S Variables successfully loaded"));
}

// Without the key, secrets would be saved in the clear.
TEST_F(VariableActions, ArentSavedWithoutTheKeyOfTheAction) {
  auto save = New(u"Save Variables to INI", In({{u"Variables", u"Secret"}}));
  FProject->SetObjectStates({TObjectState::osReading});
  TStoredProject::KeepUnreadSecret(save, u"Cookie", u"typed in by hand");
  for (auto& action : {save, save->CloneAction(true, FProject, true)})
    EXPECT_EQ(Run(action, false).back(), u"E The encryption key can't be deciphered.");
  EXPECT_EQ(FileSystem::ReadFile(FIni), "[PMVariables]\r\nOld=1\r\n");
}

TEST_F(VariableActions, AFailureInTheMiddleKeepsWhatWasSaved) {
  Settings settings{{u"Variables", u"Name\r\nNone\r\nCount"}, {u"EraseSection", u"False"}};
  EXPECT_EQ(Run(u"Save Variables to INI", In(settings), false).back(), u"E Error expanding variable: None");
  EXPECT_EQ(FileSystem::ReadFile(FIni), "[PMVariables]\r\nOld=1\r\nName=World\r\n");
  // The old values are erased only when all new ones are known.
  settings = {{u"Variables", u"Count\r\nNone"}, {u"EraseSection", u"True"}};
  EXPECT_THAT(Run(u"Save Variables to INI", In(settings), false),
              ElementsAre(u"I Saving variables to INI file: " + FIni, u"E Error expanding variable: None"));
  EXPECT_EQ(FileSystem::ReadFile(FIni), "[PMVariables]\r\nOld=1\r\nName=World\r\n");
}

TEST_F(VariableActions, ValuesComeBackAsTheyWere) {
  for (TextView value : {u"\"/a b/c\" ", u"'x'", u"\"", u" ", u"a=b;c", u"50%", u"50% or 60%", u"http://x/a%20b%C3%BC",
                         u"a%20b%20c", u"%E4%B8%ADa%20b"}) {
    FProject->Variables->SetVariableValue(u"Name", value);
    const Settings one{{u"Variables", u"Name"}, {u"VariableTypes", u"String"}};
    Run(u"Save Variables to INI", In({{u"Variables", u"Name"}}), true);
    FProject->Variables->SetVariableValue(u"Name", Text());
    Run(u"Load Variables from INI", In(one), true);
    EXPECT_EQ(FProject->ValueOf(u"Name"), value);
  }
}

TEST_F(VariableActions, ReferencesInValuesAreSavedAsWhatTheyStandFor) {
  const std::pair<TextView, TextView> cases[] = {
      {u"%Count% of $(Count)", u"3 of 3"}, {u"50% of $(Count)", u"50% of 3"}, {u"$(None)", {}}, {u"%None%/a", {}},
      {u"$(Name)", {}}, {u"%Count%/a%20b/50%", u"3/a%20b/50%"}, {u"a%20b/%Count%", u"a%20b/3"}, {u"%Date%/a", {}},
      {u"%Date%base", {}}, {u"%64Bit%/a", {}}, {u"%None.Trim(1)%", {}}, {u"a%20b/%None%", {}}};
  for (auto& [value, saved] : cases) {
    FProject->Variables->SetVariableValue(u"Name", value);
    Run(u"Save Variables to INI", In({{u"Variables", u"Name"}}), !saved.empty());
    if (saved.empty()) continue;
    EXPECT_EQ(FileSystem::ReadFile(FIni), "[PMVariables]\r\nName=" + ToUtf8(saved) + "\r\n");
  }
}

TEST_F(VariableActions, OneThatNoFileCanHoldDoesntKeepTheOthersBack) {
  FProject->Variables->SetVariableValue(u"Name", u"a\nb");
  EXPECT_THAT(Run(u"Save Variables to INI", In({{u"SaveAll", u"True"}}), true),
              Contains(u"W An ini file can't hold the lines of Name"));
  EXPECT_NE(FileSystem::ReadFile(FIni).find("Secret="), Bytes::npos);
  EXPECT_EQ(Run(u"Save Variables to INI", In({{u"Variables", u"Name"}}), false).back(),
            u"E An ini file can't hold the lines of Name");
}

TEST_F(VariableActions, AKeyEnciphersTextsAndPasswords) {
  const Settings both{{u"Variables", u"Name\r\nSecret\r\nCount"}, {u"Cookie", u"key"}};
  ExpectHidden(Run(u"Save Variables to INI", In(both), true));
  const Bytes saved = FileSystem::ReadFile(FIni);
  EXPECT_EQ(saved.find("World"), Bytes::npos);
  EXPECT_EQ(saved.find("hunter2"), Bytes::npos);
  EXPECT_NE(saved.find("Count=3"), Bytes::npos);

  FProject->Variables->SetVariableValue(u"Secret", u"changed");
  Settings loaded = both;
  loaded.emplace(u"VariableTypes", u"String\r\nString\r\nInteger");
  ExpectHidden(Run(u"Load Variables from INI", In(loaded), true));
  EXPECT_EQ(FProject->ValueOf(u"Secret"), u"hunter2");
  EXPECT_EQ(FProject->ValueOf(u"Name"), u"World");
}

// A script that sets such a key wants the value of the variable.
TEST_F(VariableActions, AReferenceAsAKeyIsTold) {
  const Settings one{{u"Variables", u"Name"}, {u"Cookie", u"$(Secret)"}};
  EXPECT_TRUE(Run(u"Save Variables to INI", In(one), true).front().starts_with(u"W Cookie is a reference"));
}

TEST_F(VariableActions, AKeyBringsBackEveryType) {
  FProject->Define(u"Any", u"7", TVariableType::btVariant);
  FProject->Define(u"Ratio", u"1.5", TVariableType::btDouble);
  FProject->Define(u"Day", u"2024-02-29 13:14:15", TVariableType::btDateTime);
  const Settings all{{u"Variables", u"Any\r\nRatio\r\nDay"}, {u"Cookie", u"key"}};
  Run(u"Save Variables to INI", In(all), true);
  FProject->Variables->SetVariableValue(u"Any", 1);
  FProject->Variables->SetVariableValue(u"Ratio", 1);
  FProject->Variables->SetVariableValue(u"Day", u"2000-01-01");
  Settings loaded = all;
  loaded.emplace(u"VariableTypes", u"Integer\r\nString\r\nString");
  Run(u"Load Variables from INI", In(loaded), true);
  EXPECT_EQ(FProject->ValueOf(u"Any"), u"7");
  EXPECT_EQ(FProject->ValueOf(u"Ratio"), u"1.5");
  EXPECT_EQ(FProject->ValueOf(u"Day"), u"2024-02-29 13:14:15");
}

TEST_F(VariableActions, WhatIsMissingInTheFileIsHandledAsWished) {
  const Settings one{{u"Variables", u"Name"}, {u"VariableTypes", u"String"}};
  const auto load = [&](Settings more, bool expected) {
    more.insert(one.begin(), one.end());
    return Run(u"Load Variables from INI", In(more), expected);
  };
  EXPECT_EQ(load({}, false).back(), u"E Variable not found in INI: Name");
  const Text never = u"FailIfVariableNotInIniFile";
  EXPECT_THAT(load({{never, u"False"}}, true), Contains(u"W Variable not found in INI: Name"));
  EXPECT_THAT(load({{never, u"False"}, {u"CreateVarInINIifNotExists", u"True"}}, true),
              Contains(u"I Variable not found in INI, created: Name"));
  EXPECT_EQ(FileSystem::ReadFile(FIni), "[PMVariables]\r\nOld=1\r\nName=World\r\n");
  EXPECT_THAT(load({{u"VariableTypes", u""}, {u"Variables", u"\r\nName"}}, true),
              Contains(u"I Set string variable \"Name\" to: \"World\""));
  EXPECT_THAT(load({{u"Variables", u"None"}}, false), Contains(u"E Variable not defined: None"));
  const Text missing = FFolder.File(u"none.ini");
  EXPECT_THAT(load({{u"INIFile", missing}}, false),
              ElementsAre(Concat({u"E File ", missing, u" does not exist."})));
  EXPECT_EQ(load({{u"INIFile", missing}, {u"IgnoreFileNotFound", u"True"}}, false).front(),
            Concat({u"W File ", missing, u" does not exist."}));
}

TEST_F(VariableActions, ThePageLeavesOneAnswerToWhatIsMissing) {
  const Text fails = u"FailIfVariableNotInIniFile", creates = u"CreateVarInINIifNotExists";
  auto action = New(u"Load Variables from INI", {{fails, u"False"}, {creates, u"True"}});
  auto page = PageOf(action, 1);
  dynamic_cast<TPropertyPage&>(*page).Find(u"Fail action").SetChecked(true);
  page->WriteActionData(action);
  EXPECT_EQ(ValueOf(action, fails), u"True");
  EXPECT_EQ(ValueOf(action, creates), u"False");
}

TEST_F(VariableActions, AreLoggedWithoutPasswords) {
  FProject->Variables->AddVariable({.Name = u"Macro", .VariableType = TVariableType::btString,
                                    .DefaultValue = u"<%Secret%>", .IsMacro = true});
  const auto all = Run(u"Log Variable Values", {{u"LogAllVariables", u"True"}}, true);
  ExpectHidden(all);
  EXPECT_THAT(all, Contains(u"I Name = World"));
  EXPECT_THAT(all, Contains(u"I Macro = *****"));
  EXPECT_THAT(Run(u"Log Variable Values", {{u"VariableStorageString", u"Count\r\nNone"}}, false),
              ElementsAre(u"I Current variable values : ", u"I Count = 3", u"E Variable None not defined."));
}

TEST_F(VariableActions, FollowTheirNewNames) {
  const TStrings newNames{u"name=Planet"};
  auto log = New(u"Log Variable Values", {{u"VariableStorageString", u"Count\r\nName"}});
  Cast<IActionRenameVariableReferences>(log)->RenameVariableReference(newNames);
  EXPECT_EQ(log->GetDescription(), u"Log Variable Values [Variables: Count,Planet]");
  auto save = New(u"Save Variables to INI", {{u"Variables", u"Name"}});
  TStrings unused{u"Name", u"On"};
  Cast<IPMCustomUnusedVariableSearch>(save)->SearchForUnusedVariables(unused);
  EXPECT_EQ(unused.GetCommaText(), u"On");
}

TEST_F(VariableActions, AreReplacedInAFile) {
  const Bytes utf16 = Bytes(TEncoding::Unicode().Preamble());
  const auto text = [&](TextView content) { return utf16 + TEncoding::Unicode().GetBytes(content); };
  const Text file = FFolder.File(u"t.txt", text(u"%Name%\n$(Name) \u00E9\r\n"));
  const Settings settings{{u"SourceFile", file}, {u"IgnorePercentExpressions", u"True"}};
  EXPECT_THAT(
      Run(u"Replace Variables", settings, true),
      ElementsAre(Concat({u"I Loading data from file ", file, u"..."}), u"I Writing result back to source file."));
  EXPECT_EQ(FileSystem::ReadFile(file), text(u"%Name%\nWorld \u00E9\r\n"));
}

TEST_F(VariableActions, WhatCantBeReplacedNeverEmptiesAFile) {
  FProject->Variables->AddVariable({.Name = u"Broken", .VariableType = TVariableType::btString,
                                    .DefaultValue = u"%Broken%", .IsMacro = true});
  const Bytes content = "100% of %Name%, %Unknown%Name%Name% 5%\n";
  const Text file = FFolder.File(u"t.txt", content);
  EXPECT_TRUE(Run(u"Replace Variables", {{u"SourceFile", file}}, false)
                  .back()
                  .starts_with(u"E Could not expand variables: "));
  EXPECT_EQ(FileSystem::ReadFile(file), content);
  const Settings lenient{{u"SourceFile", file}, {u"FailOnVariableErrors", u"False"}};
  Run(u"Replace Variables", lenient, true);
  EXPECT_EQ(FileSystem::ReadFile(file), "100% of World, %Unknown%NameWorld 5%\n");

  FileSystem::Save(file, "a %Broken% b");
  Run(u"Replace Variables", lenient, false);
  EXPECT_EQ(FileSystem::ReadFile(file), "a %Broken% b");
}

TEST_F(VariableActions, AreReplacedFromVariableToVariable) {
  FProject->Define(u"Template", u"");
  FProject->Define(u"Goal", u"");
  FProject->Variables->SetVariableValue(u"Template", u"Hello %Name% %Secret%\r\n");
  ExpectHidden(Run(u"Replace Variables",
                   {{u"SourceType", u"rfVariable"},
                    {u"SourceVariable", u"Template"},
                    {u"WriteBackToSource", u"False"},
                    {u"DestType", u"rfVariable"},
                    {u"DestVariable", u"Goal"},
                    {u"WriteToLog", u"True"}},
                   true));
  EXPECT_EQ(FProject->ValueOf(u"Goal"), u"Hello World hunter2");
  EXPECT_TRUE(FProject->Variables->ResolveVariable(u"Goal")->GetIsSecret());
}

// Also those that the project lacks by now.
TEST_F(VariableActions, ThePageTicksThoseThatAreLoaded) {
  auto action = New(u"Load Variables from INI",
                    {{u"Variables", u"Count\r\nGone"}, {u"VariableTypes", u"Integer\r\nString"}});
  auto page = PageOf(action);
  auto& grid = dynamic_cast<TPropertyPage&>(*page).Find(u"Variables");
  for (size_t row = 0; row < grid.GetRows().size(); row++)
    if (grid.GetRows()[row][1] == u"Name") grid.SetCell(row, 0, u"True");
  page->WriteActionData(action);
  EXPECT_EQ(ValueOf(action, u"Variables"), u"Count\r\nName\r\nGone\r\n");
  EXPECT_EQ(ValueOf(action, u"VariableTypes"), u"Integer\r\nString\r\nString\r\n");
  EXPECT_NO_THROW(dynamic_cast<TPropertyPage&>(*page).Find(u"3 variables selected"));
}
