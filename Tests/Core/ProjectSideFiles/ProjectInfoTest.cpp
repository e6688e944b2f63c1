#include "Core/Project/ProjectInfo.h"
#include "Core/Variables/VariableNamespace.h"
#include "Runtime/Numbers.h"
#include "Support.h"

#include <gmock/gmock.h>

#include <thread>

using namespace Orvane;
using enum TVariableType;
using enum TCryptoAlgorithm;
using testing::StartsWith;

namespace {

struct ProjectInfo : testing::Test {
  void SetUp() override { FInfo.SetProjectFilename(FFolder.File(u"Build.pmp8")); }
  void Reload() {
    FInfo.Save();
    FLoaded.SetProjectFilename(FFolder.File(u"Build.pmx8"));
    FLoaded.Load(false);
  }

  TemporaryFolder FFolder;
  TPMProjectInfo FInfo, FLoaded;
};

// A project's namespace as a reader leaves it: no variable has a value yet.
Ref<TVariableNamespace> NamespaceOf(const std::vector<TVariableSettings>& variables) {
  auto space = Make<TVariableNamespace>();
  space->SetNameSpaceScope(TVariableScope::vtProject);
  for (TVariableSettings settings : variables) {
    settings.IsPersistent = true;
    space->AddVariable(Make<TVariable>(settings));
  }
  return space;
}

}  // namespace

TEST_F(ProjectInfo, TheFileSaysWhatWasKept) {
  FInfo.SetWatchesList({u"%a% < 1", u"  "});
  FInfo.SetCollapsedNodeStates({u"{1}", u"two words"});
  FInfo.ActionPersistValue(u"{1}", u"2nd value", u"a\r\nb");
  FInfo.ActionPersistValue(u"{1}", u"Last", u"");
  FInfo.PropertySetReplaceValues(u"Versions", {{u"Major", u"1"}});
  FInfo.SetPersistentVariableValue(u"Größe", u"a]]>&\"");
  FInfo.ApplyProjectProperties(u"Ann", u"\"notes\"\r\n", TextToDateTime(u"2026-03-07 09:05:01"),
                               TextToDateTime(u"00:02:03"), false);
  EXPECT_TRUE(FInfo.GetModified());
  FInfo.Save();
  EXPECT_FALSE(FInfo.GetModified());
  Text written = FromUtf8(FileSystem::ReadFile(FFolder.File(u"Build.pmpInf")));
  EXPECT_EQ(ToUtf8(ReplaceAll(written, CrLf, u"\n")), R"(<?xml version="1.0" encoding="UTF-8"?>
<project>
  <watches>
    <watch>%a% &lt; 1</watch>
    <watch>  </watch>
  </watches>
  <collapsedNodes>{1},"two words"</collapsedNodes>
  <actions>
    <action id="{1}">
      <_x0032_nd_x0020_value>a&#13;
b</_x0032_nd_x0020_value>
      <Last/>
    </action>
  </actions>
  <propertysets>
    <propertyset name="Versions">
      <Major>1</Major>
    </propertyset>
  </propertysets>
  <variables>
    <Größe>
      <![CDATA[a]]&gt;&amp;&quot;]]>
    </Größe>
  </variables>
  <properties>
    <Author>Ann</Author>
    <Notes>
      <![CDATA["notes"
]]>
    </Notes>
    <LastBuildRun>00:02:03</LastBuildRun>
    <LastBuildStart>2026-03-07 09:05:01</LastBuildStart>
    <LastBuildState>False</LastBuildState>
  </properties>
</project>
)");
  Reload();
  TStrings watches, nodes, names;
  FLoaded.GetWatchesList(watches);
  FLoaded.GetCollapsedNodeStates(nodes);
  FLoaded.PropertySetGetNames(u"VERSIONS", names);
  EXPECT_EQ(watches.GetCommaText(), u"\"%a% < 1\",\"  \"");
  EXPECT_EQ(nodes.GetCommaText(), u"{1},\"two words\"");
  EXPECT_EQ(names.GetCommaText(), u"Major");
  EXPECT_EQ(FLoaded.ActionRetrieveValue(u"{1}", u"2ND VALUE"), u"a\r\nb");
  EXPECT_EQ(FLoaded.GetPersistentVariableValue(u"größe"), u"a]]>&\"");
  EXPECT_EQ(FLoaded.GetProjectNotes(), u"\"notes\"\r\n");
  // Saving the loaded file again loses nothing.
  FLoaded.Save();
  EXPECT_EQ(FromUtf8(FileSystem::ReadFile(FFolder.File(u"Build.pmpInf"))), written);
}

TEST_F(ProjectInfo, ValuesStayThatTheFileDoesNotMention) {
  FFolder.File(u"Build.pmpInf", "<project><actions><action id='{1}'><a>new</a></action></actions></project>");
  FInfo.ActionPersistValue(u"{1}", u"A", u"old");
  FInfo.ActionPersistValue(u"{1}", u"b", u"old");
  FInfo.Load(false);
  EXPECT_EQ(FInfo.ActionRetrieveValue(u"{1}", u"a"), u"new");
  EXPECT_EQ(FInfo.ActionRetrieveValue(u"{1}", u"b"), u"old");
  EXPECT_TRUE(FInfo.GetLastBuildState());
  EXPECT_FALSE(FInfo.GetModified());
  FInfo.ActionClearPersistValues(u"{1}");
  EXPECT_EQ(FInfo.ActionRetrieveValue(u"{1}", u"a"), u"");
  EXPECT_TRUE(FInfo.GetModified());
}

// What an action keeps for each file of a loop.
TEST_F(ProjectInfo, AThingThatNobodyHasAskedForInAYearIsForgotten) {
  const auto keep = [&](const Text& owner, double daysAgo) {
    FInfo.ActionPersistValue(owner, u"LastRunUTC", DoubleToText(UtcNow() - daysAgo));
  };
  keep(u"{1}", 400);
  keep(u"{1}/old", 400);
  keep(u"{1}/new", 300);
  Reload();
  const auto isKept = [&](TextView owner) { return !FLoaded.ActionRetrieveValue(owner, u"LastRunUTC").empty(); };
  EXPECT_TRUE(isKept(u"{1}"));
  EXPECT_FALSE(isKept(u"{1}/old"));
  EXPECT_TRUE(isKept(u"{1}/new"));
  FLoaded.ActionClearPersistValues(u"{1}");
  EXPECT_FALSE(isKept(u"{1}/new"));
}

TEST_F(ProjectInfo, VariablesKeepTheirValuesBetweenRuns) {
  const std::vector<TVariableSettings> settings{
      {.Name = u"Count", .VariableType = btInteger, .FormatString = u"no. %d", .DefaultValue = u"1"},
      {.Name = u"Key", .VariableType = btPassword, .DefaultValue = u"default"},
      {.Name = u"Day", .VariableType = btDateTime, .FormatString = u"dddd"},
      {.Name = u"Emptied", .VariableType = btString, .DefaultValue = u"default"},
      {.Name = u"Url", .VariableType = btString},
      {.Name = u"Folder", .VariableType = btString},
      {.Name = u"Untouched", .VariableType = btString, .DefaultValue = u"default"}};
  auto variables = NamespaceOf(settings);
  variables->SetVariableValue(u"Count", 7);
  variables->SetVariableValue(u"Key", u"secret");
  variables->SetVariableValue(u"Day", TextToDateTime(u"2026-03-07"));
  variables->SetVariableValue(u"Emptied", u"");
  variables->SetVariableValue(u"Url", u"https://me:secret@host", {.IsSecret = true});
  variables->SetVariableValue(u"Folder", u"/50%_a%b", {.IsLiteral = true});
  FInfo.SetPersistentVariableValue(u"Gone", u"1");
  FInfo.UpdatePersistentVariables(AES256, variables);
  EXPECT_TRUE(FInfo.PersistentVariableExists(u"Gone"));
  FInfo.SavePersistentVariables(AES256, variables);
  EXPECT_FALSE(FInfo.PersistentVariableExists(u"Gone"));
  EXPECT_FALSE(FInfo.PersistentVariableExists(u"Untouched"));
  for (TextView name : {u"Key", u"Url"})
    EXPECT_EQ(FInfo.GetPersistentVariableValue(name).find(u"secret"), Text::npos);

  // A save before any run, when no variable has a value yet, keeps the stored values.
  Reload();
  FLoaded.SavePersistentVariables(AES256, NamespaceOf(settings));
  variables = NamespaceOf(settings);
  FLoaded.LoadPersistentVariables(AES256, variables);
  EXPECT_EQ(variables->GetVariableValue(u"Count"), Variant(int64_t(7)));
  EXPECT_EQ(variables->GetVariableValue(u"Key"), Variant(u"secret"));
  EXPECT_EQ(variables->GetVariableValue(u"Day").ToText(), u"2026-03-07");
  EXPECT_EQ(variables->GetVariableValue(u"Url"), Variant(u"https://me:secret@host"));
  EXPECT_TRUE(variables->GetVariable(u"Url")->GetIsSecret());
  EXPECT_EQ(variables->GetVariableValue(u"Folder"), Variant(u"/50%_a%b"));
  EXPECT_TRUE(variables->GetVariable(u"Folder")->GetTraits().IsLiteral);
  EXPECT_TRUE(variables->GetVariable(u"Emptied")->HasValue());

  // A stored value that can't be read leaves its variable as it is: "seven" is no number, and the key was
  // enciphered by another algorithm.
  FLoaded.SetPersistentVariableValue(u"Count", u"seven");
  variables->SetVariableValue(u"Count", 1);
  variables->SetVariableValue(u"Key", u"default");
  FInfo.SavePersistentVariables(Blowfish, variables);
  FLoaded.SetPersistentVariableValue(u"Key", FInfo.GetPersistentVariableValue(u"Key"));
  FLoaded.LoadPersistentVariables(AES256, variables);
  EXPECT_EQ(variables->GetVariableValue(u"Count"), Variant(int64_t(1)));
  EXPECT_EQ(variables->GetVariableValue(u"Key"), Variant(u"default"));
}

// What it refers to, or the project, may have another one in the next run.
TEST_F(ProjectInfo, APasswordThatNobodyHasSetIsNotKept) {
  auto variables = NamespaceOf({{.Name = u"Key", .VariableType = btPassword, .DefaultValue = u"default"}});
  variables->SetVariableValue(u"Key", u"default");  // older versions have kept it
  FInfo.SavePersistentVariables(AES256, variables);
  EXPECT_TRUE(FInfo.PersistentVariableExists(u"Key"));
  variables->GetVariable(u"Key")->Reset();
  FInfo.LoadPersistentVariables(AES256, variables);
  EXPECT_TRUE(variables->GetVariable(u"Key")->IsByDefault());
  FInfo.SavePersistentVariables(AES256, variables);
  EXPECT_FALSE(FInfo.PersistentVariableExists(u"Key"));
}

TEST_F(ProjectInfo, FilesOfOlderVersionsAreTakenOver) {
  FFolder.File(u"Build.pmv", "<x><Version><![CDATA[a &lt; b]]></Version><Other>passed over</Other></x>");
  FFolder.File(u"Build.pmd", "[{1}]\r\nLast=a=b\r\n[Versions]\r\nMajor=1\r\n");
  FInfo.Load(false);
  EXPECT_FALSE(FInfo.PersistentVariableExists(u"Version"));
  FInfo.Load(true);
  EXPECT_EQ(FInfo.GetPersistentVariableValue(u"Version"), u"a < b");
  EXPECT_FALSE(FInfo.PersistentVariableExists(u"Other"));
  EXPECT_EQ(FInfo.ActionRetrieveValue(u"{1}", u"Last"), u"a=b");
  EXPECT_EQ(FInfo.PropertySetRetrieveValue(u"Versions", u"Major"), u"1");
  EXPECT_TRUE(FInfo.GetModified());
}

TEST_F(ProjectInfo, ErrorsNameTheFile) {
  Text file = FFolder.File(u"Build.pmpInf", "<project>");
  EXPECT_THAT(ToUtf8(ErrorOf([&] { FInfo.Load(false); })),
              StartsWith(ToUtf8(Concat({u"Error loading project information file (", file, u"): "}))));
  FInfo.SetProjectFilename(FFolder.File(u"none/Build.pmp8"));
  EXPECT_THAT(ToUtf8(ErrorOf([&] { FInfo.Save(); })),
              StartsWith(ToUtf8(
                  Concat({u"Error saving project info file : ", FFolder.File(u"none/Build.pmpInf"), CrLf}))));
  FInfo.SetProjectFilename(u"");
  FInfo.Save();
  FInfo.Load(true);
}

// Two runs of one project that raise a number in turn.
TEST_F(ProjectInfo, RunsSeeThePropertySetsOfEachOther) {
  const auto number = [](TPMProjectInfo& info) { return info.PropertySetRetrieveValue(u"Version", u"Build"); };
  const auto save = [](TPMProjectInfo& info, TextView value) {
    info.PropertySetReplaceValues(u"Version", {{u"Build", Text(value)}});
    info.Save();
  };
  FInfo.Load(false);
  FLoaded.SetProjectFilename(FFolder.File(u"Build.pmp8"));
  FLoaded.Load(false);
  save(FInfo, u"1");
  FLoaded.PropertySetsRefresh();
  EXPECT_EQ(number(FLoaded), u"1");
  save(FLoaded, u"2");
  FInfo.PropertySetsRefresh();
  EXPECT_EQ(number(FInfo), u"2");
  // What a run has changed itself stays.
  FInfo.PropertySetReplaceValues(u"Version", {{u"Build", u"7"}});
  save(FLoaded, u"3");
  FInfo.PropertySetsRefresh();
  EXPECT_EQ(number(FInfo), u"7");
}

TEST(ProjectInfoThreads, BranchesSaveEachTheirOwn) {
  const TemporaryFolder folder;
  TPMProjectInfo info;
  info.SetProjectFilename(folder.File(u"Build.pmp8"));
  info.Load(false);
  std::vector<std::thread> branches;
  for (int branch = 0; branch < 4; branch++)
    branches.emplace_back([&info, set = u"Set" + IntToText(branch)] {
      for (int i = 0; i <= 50; i++) {
        info.PropertySetReplaceValues(set, {{u"Value", IntToText(i)}});
        info.Save();
      }
    });
  for (auto& branch : branches) branch.join();
  TPMProjectInfo stored;
  stored.SetProjectFilename(folder.File(u"Build.pmp8"));
  stored.Load(false);
  for (int branch = 0; branch < 4; branch++)
    EXPECT_EQ(stored.PropertySetRetrieveValue(u"Set" + IntToText(branch), u"Value"), u"50");
}

TEST(ProjectInfoThreads, ActionsOfSeveralBranchesKeepTheirValues) {
  TPMProjectInfo info;
  std::vector<std::thread> branches;
  for (int branch = 0; branch < 4; branch++)
    branches.emplace_back([&info, branch] {
      for (int i = 0; i < 100; i++)
        info.ActionPersistValue(u"{" + IntToText(branch) + u"}", u"value" + IntToText(i), IntToText(i));
    });
  for (auto& branch : branches) branch.join();
  for (int branch = 0; branch < 4; branch++)
    EXPECT_EQ(info.ActionRetrieveValue(u"{" + IntToText(branch) + u"}", u"value99"), u"99");
}
