#include "PlugIns/PackageTest.h"

#include "Forms/PropertyPage.h"
#include "Runtime/Registry.h"

using namespace Orvane;
using testing::ElementsAre;

namespace {

class RegistryActions : public TPackageTest {
protected:
  void SetUp() override {
    FProject->Define(u"Result", u"", TVariableType::btVariant);
    Key().DeleteWithSubkeys();
  }
  TRegistryKey Key() const { return TRegistryKey(TRegistryRoot::HKEY_CURRENT_USER, u"Software\\Sample"); }
  Settings At(TextView name, Settings more = {}) const {
    more.insert({{u"RegRoot", u"2147483649"}, {u"RegKey", u"Software\\Sample"}, {u"RegValueName", Text(name)}});
    return more;
  }
  std::vector<Text> Read(TextView name, TextView type, bool expected) {
    return Run(u"Read Registry Value", At(name, {{u"RegValType", Text(type)}, {u"PMVariable", u"Result"}}),
               expected);
  }
  std::vector<Text> Set(TextView name, TextView type, TextView value, bool expected) {
    return Run(u"Set Registry Value",
               At(name, {{u"RegValType", Text(type)}, {u"RegValue", Text(value)}, {u"AllowCreateKey", u"True"}}),
               expected);
  }
};

}  // namespace

TEST_F(RegistryActions, SetsAndReadsEachType) {
  const std::tuple<Text, Text, Text> cases[] = {
      {u"rtInteger", u"-1", u"-1"},     {u"rtString", u"a b", u"a b"},
      {u"rtBoolean", u"true", u"True"}, {u"rtDWord", u"4294967295", u"4294967295"},
      {u"rtExpandString", u"~/a", u"~/a"},
  };
  for (auto& [type, value, expected] : cases) {
    EXPECT_THAT(Set(type, type, value, true), ElementsAre(Concat({u"S Set Value ", type, u" to : ", value})));
    EXPECT_THAT(Read(type, type, true), ElementsAre(u"I Read Value : " + expected));
    EXPECT_EQ(FProject->ValueOf(u"Result"), expected);
  }
  EXPECT_EQ(Key().ReadNumber(u"rtBoolean"), 1u);
  EXPECT_THAT(Read(u"rtDWord", u"rtInteger", true), ElementsAre(u"I Read Value : -1"));
  EXPECT_TRUE(Set(u"x", u"rtInteger", u"4294967295", false).back().starts_with(u"E Error expanding Value : "));
  EXPECT_THAT(Set(u"x", u"rtDWord", u"4294967296", false),
              ElementsAre(u"E Error expanding Value : 4294967296 doesn't fit into 32 bits"));
}

TEST_F(RegistryActions, WhatIsMissingIsEmptyOrAnError) {
  EXPECT_THAT(Read(u"x", u"rtString", false), ElementsAre(u"E Key does not exist : [Software\\Sample]"));
  Key().Create();
  EXPECT_THAT(Read(u"x", u"rtString", true), ElementsAre(u"W There is no value named x", u"I Read Value : "));
  EXPECT_THAT(Read(u"x", u"rtInteger", false), ElementsAre(u"E There is no value named x"));
  EXPECT_THAT(Run(u"Read Registry Value", At(u"x", {{u"PMVariable", u"None"}}), false),
              ElementsAre(u"E Variable : None is not defined"));
}

TEST_F(RegistryActions, AKeyThatCantBeNamedIsAnError) {
  EXPECT_THAT(Run(u"Read Registry Value", {{u"RegRoot", u"2147483649"}, {u"RegKey", u"Soft\nware"}}, false),
              ElementsAre(u"E The name of a registry key has invalid characters"));
}

TEST_F(RegistryActions, Deletes) {
  Key().Write(u"x", u"1");
  Key().Subkey(u"Below").Create();
  EXPECT_THAT(Run(u"Delete Registry Key/Value", At(u"x"), true), ElementsAre(u"S Deleted Value x"));
  EXPECT_THAT(Run(u"Delete Registry Key/Value", At(u"x"), false),
              ElementsAre(u"E Error Deleting Value x - Value does not exist"));
  EXPECT_EQ(Run(u"Delete Registry Key/Value", At(u"", {{u"DeleteKey", u"True"}}), false).back(),
            u"E The key cannot be deleted as it contains subkeys. Enable recursion to delete all child keys and "
            u"values.");
  EXPECT_THAT(Run(u"Delete Registry Key/Value", At(u"", {{u"DeleteKey", u"True"}, {u"Recursive", u"True"}}), true),
              ElementsAre(u"I Deleting key Software\\Sample...", u"S Key deleted"));
  EXPECT_FALSE(Key().Exists());
}

TEST_F(RegistryActions, AKeyThatIsEmptyByMistakeDeletesNothing) {
  Key().Create();
  FProject->Define(u"Empty", u"");
  for (TextView key : {u"%Empty%", u"\\"}) {
    const Settings all{{u"RegKey", Text(key)}, {u"DeleteKey", u"True"}, {u"Recursive", u"True"}};
    EXPECT_THAT(Run(u"Delete Registry Key/Value", At(u"", all), false), ElementsAre(u"E Registry Key is empty"));
  }
  EXPECT_TRUE(Key().Exists());
}

TEST_F(RegistryActions, ToolsAreFoundInBothViews) {
  const TRegistryKey key(TRegistryRoot::HKEY_LOCAL_MACHINE, u"Software\\SampleTool");
  key.Write(u"Folder", u"/opt/tool");
  Run(u"Read Registry Value",
      {{u"RegKey", u"Software\\SampleTool"}, {u"RegValueName", u"Folder"}, {u"PMVariable", u"Result"}}, true);
  EXPECT_EQ(FProject->ValueOf(u"Result"), u"/opt/tool");
  key.Delete();
}

TEST_F(RegistryActions, ThePageNamesTheRoots) {
  auto action = New(u"Delete Registry Key/Value", At(u"x"));
  EXPECT_EQ(action->GetDescription(), u"Delete Registry Key/Value [ HKCU\\Software\\Sample - x ]");
  auto page = PageOf(action);
  auto& controls = dynamic_cast<TPropertyPage&>(*page);
  EXPECT_EQ(controls.Find(u"RegRoot").GetText(), u"HKEY_CURRENT_USER");
  controls.Find(u"RegRoot").SetText(u"HKEY_CURRENT_CONFIG");
  controls.Find(u"Delete Key").SetChecked(true);
  EXPECT_FALSE(controls.Find(u"RegValueName").IsEnabled);
  EXPECT_TRUE(controls.Find(u"Recursive").IsEnabled);
  page->WriteActionData(action);
  EXPECT_EQ(ValueOf(action, u"RegRoot"), u"2147483653");
}

TEST_F(RegistryActions, ThePageKeepsARootThatItDoesntName) {
  auto action = New(u"Read Registry Value", {{u"RegRoot", u"2147483652"}});
  PageOf(action)->WriteActionData(action);
  EXPECT_EQ(ValueOf(action, u"RegRoot"), u"2147483652");
}
