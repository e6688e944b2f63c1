#include "Core/Actions/ActionScript.h"
#include "Core/BuiltInActions/RegisterCoreActions.h"
#include "Core/CustomActions/RegisterCustomActionTypes.h"
#include "Core/Project/LegacyProject.h"
#include "Core/Project/PM1Project.h"
#include "Core/Project/ProjectZip.h"
#include "Core/Stepping/SteppingSupport.h"
#include "Runtime/Streams.h"

using namespace Orvane;
using enum TProjectFileVersion;

namespace {

class TFormatAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TFormatAction>& c) {
    c.Base<TPMAction>().StoredAs(u"action.format").Title(u"Format");
    c.Published(u"Format", &TFormatAction::Format);
    c.Published(u"ExpandExpressions", &TFormatAction::ExpandExpressions);
  }
  bool Execute() override { return ExpandExpressions && Format == TExportFormat::efText; }

  TExportFormat Format = TExportFormat::efXML;
  bool ExpandExpressions = false;
};

class LegacyProjectThreads : public TSteppingTest {
protected:
  static void SetUpTestSuite() {
    TSteppingTest::SetUpTestSuite();
    TSerializationRegistry::RegisterClass<TFormatAction>();
    RegisterCoreActions();
    RegisterCustomActionTypes();
    AssignClassNotFoundProc([](const Text&) { return true; });
  }

  static Text Sample(TextView name) { return Concat({FromUtf8(TEST_FILES_DIR "/"), name}); }
  static Ref<TPMProject> Load(const Text& fileName) {
    return Cast<TPMProject>(TProjectReaderFactory::CreateReader(fileName)->LoadFromFile(fileName));
  }
  static Ref<TPMProject> LoadText(TProjectFileVersion version, TextView text) {
    return Cast<TPMProject>(
        TOVXMLProjectReader(version).LoadFromStream(*Make<TStringStream>(text, TEncoding::Utf8())));
  }

  // Runs the project, and returns its messages, with "!" at the end if it fails.
  Text SaidBy(const Ref<TPMProject>& project) {
    project->GetVariables()->SetParentNamespace(System);
    TVariableAntiRecursion antiRecursion;
    project->GetVariables()->ResetVariables({antiRecursion});
    Application->Variables = project->GetVariables();
    Application->Channel->Project = project;
    Runner.SetProject(Application, project);
    return Said();
  }
};

// A project of version 6 with these targets. Each word behind the name of a target is an action: it calls the
// target with that ID, or else says the word.
Text ProjectWith(TextView targets) {
  Text xml = u"<OVXML><Object Class='TPMProject'><Object Class='TTargetCollection'>";
  for (const Text& target : Split(targets, u',')) {
    auto words = Split(Trim(target), u' ');
    xml += Concat({u"<Object Class='TTarget'><Property name='ListID' type='String'>{", words[0],
                   u"}</Property><Property name='Name' type='String'>", words[0],
                   u"</Property><Object Class='TPMAction'>"});
    for (size_t i = 1; i < words.size(); i++) {
      const bool isCall = words[i].starts_with(u"{");
      xml += isCall ? u"<Object Class='TRunActionListAction'><Property name='ActionListID' type='String'>"
                    : u"<Object Class='TLineAction'><Property name='Line' type='String'>say ";
      xml += words[i] + u"</Property></Object>";
    }
    xml += u"</Object></Object>";
  }
  return xml + u"</Object></Object></OVXML>";
}

Text TargetsOf(const TPMProject& project) {
  std::vector<Text> names;
  for (auto& target : project.GetActionLists()->GetTargets())
    names.push_back(target->GetListName() + (target->GetIsMain() ? u"*" : u""));
  return Join(names, u" ");
}

}  // namespace

TEST_F(LegacyProjectThreads, Version1RunsItsListsAsItAlwaysDid) {
  auto project = Load(Sample(u"Version1.pmp"));
  EXPECT_EQ(project->GetName(), u"Imported PM1 Project");
  EXPECT_EQ(TargetsOf(*project), u"Default* Main OnFailure");
  auto tool = project->GetVariables()->GetVariable(u"OLD_TOOL");
  EXPECT_TRUE(tool->GetMakeEnv());
  EXPECT_FALSE(project->GetVariables()->GetVariable(u"City")->GetMakeEnv());
  EXPECT_EQ(tool->GetVariableScope(), TVariableScope::vtProject);

  auto action = project->GetActionLists()->GetListByName(u"Main")->GetRootAction()->GetChildAction(0);
  EXPECT_EQ(action->GetScriptByName(u"BeforeAction")->GetScript(),
            u"say Action.ExpandExpression\r\nAction.SetLogTitle\r\n"
            u"'- ExportLogFile not available in PM2 \"a.xml\"");
  action->ClearScripts();
  EXPECT_EQ(SaidBy(project), u"Orvane: Z\u00FCrich & Gen\u00E8ve broken cleaned Run Stopped !");
}

TEST_F(LegacyProjectThreads, Version5KeepsItsScriptsVariablesAndCalls) {
  TemporaryFolder folder;
  ZipProject(folder.File(u"a.pmz5"), FileSystem::ReadFile(Sample(u"Version5.pmp5")), true);
  for (const Text& file : {Sample(u"Version5.pmp5"), folder.File(u"a.pmz5")}) {
    auto project = Load(file);
    EXPECT_EQ(project->GetProjectID(), u"{11}");
    ASSERT_EQ(project->GetProjectGlobalScripts().size(), 1u);
    EXPECT_EQ(project->GetProjectGlobalScript(u"VBScript")->GetScript(), u"If a < b Then\r\n  c\r\nEnd If");
    auto level = project->GetVariables()->GetVariable(u"Level");
    EXPECT_EQ(level->GetVariableScope(), TVariableScope::vtProject);
    EXPECT_EQ(level->GetVariableType(), TVariableType::btInteger);
    EXPECT_EQ(SaidBy(project), u"6");
  }
}

TEST_F(LegacyProjectThreads, TheDefaultTargetDoesWhatARunDid) {
  struct { TextView Old, New, Said; } cases[] = {
      {u"Main a, OnFailure", u"Default*", u"a"},
      {u"Main a", u"Default*", u"a"},
      {u"Main a, OnFailure b", u"Default* Main OnFailure", u"a"},
      {u"Main a, Default_ c, Default b", u"Default* Default__ Default_", u"a"},
      {u"Main {OnFailure} a, OnFailure", u"Default* OnFailure", u"a"},
      {u"Default a, OnFailure b", u"Default* OnFailure", u"a"},
      {u"Other b, Main a", u"Default* Other", u"a"},  // as it is read when it has been saved
  };
  for (auto& [old, upgraded, said] : cases) {
    auto project = LoadText(pm6, ProjectWith(old));
    EXPECT_EQ(TargetsOf(*project), upgraded) << ToUtf8(old);
    EXPECT_EQ(SaidBy(project), said) << ToUtf8(old);
  }
}

namespace {

class TLostAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TLostAction>& c) {
    c.Base<TPMAction>().StoredAs(u"action.lost").Title(u"Lost").OldClassName(u"TPMLostAction");
    c.OldPropertyName(u"OldFolder", u"Folder");
    c.Published(u"Folder", &TLostAction::Folder);
  }
  Text Folder;
};

}  // namespace

// The project is saved in the present format while the package is missing, and loaded when it is there.
TEST_F(LegacyProjectThreads, AnActionOfAnUnknownClassWaitsForItsPackage) {
  AssignClassNotFoundProc(nullptr);
  AssignProjectWarningProc([](const Text&) {});
  const Text lost =
      u"<Object Class='TPMLostAction' XMLID='{L}'>"
      u"<Property name='OldFolder' type='String'>a &amp;lt; b</Property>"
      u"<Property name='Enabled' type='Boolean'>False</Property>"
      u"<Property name='Calls' type='String'>{OnFailure}</Property>"
      u"<Object Class='TLineAction'><Property name='Line' type='String'>below</Property></Object></Object>";
  constexpr TextView place =
      u"<Object Class='TLineAction'><Property name='Line' type='String'>say here</Property></Object>";
  const Text old = ReplaceAll(ProjectWith(u"Main here a b, OnFailure"), place, lost);
  const TemporaryFolder folder;
  for (TextView name : {u"a.pmp8", u"a.pmx8"}) {
    const Text file = folder.File(name);
    TProjectWriterFactory::CreateWriter(file)->WriteToFile(LoadText(pm6, old), file, TEncoding::Utf8());
  }
  TSerializationRegistry::RegisterClass<TLostAction>();
  for (TextView name : {u"a.pmp8", u"a.pmx8"}) {
    const auto project = Load(folder.File(name));
    EXPECT_EQ(TargetsOf(*project), u"Default* OnFailure");  // which is empty, but perhaps it is called
    const auto root = project->GetActionLists()->GetStartActionList()->GetRootAction();
    ASSERT_EQ(root->GetChildActions().size(), 3u) << ToUtf8(name);
    const auto found = Cast<TLostAction>(root->GetChildAction(0));
    ASSERT_TRUE(found) << ToUtf8(name);
    EXPECT_EQ(found->Folder, u"a < b");
    EXPECT_EQ(found->GetObjectID(), u"{L}");
    EXPECT_FALSE(found->GetEnabled());
    EXPECT_EQ(found->GetChildActions().size(), 1u);
  }
  AssignProjectWarningProc(nullptr);
  AssignClassNotFoundProc([](const Text&) { return true; });
}

TEST_F(LegacyProjectThreads, WhatCantBeReadIsTold) {
  constexpr TextView noProject = u"<OVXML><Object Class='TLineAction'/></OVXML>";
  struct { TProjectFileVersion Version; TextView Text, Error; } cases[] = {
      {pfInvalid, u"", u"Unknown project version"},
      {pm8, u"", u"Cannot load PM8 project using TOVXMLProjectReader"},
      {pm3, u"<OVXML>\n</Object>", u"Line : 2"},
      {pm1, u"<OVXML>\n</Object>", u"Line : 2"},
      {pm1, noProject, u"Invalid project file: it has no list of actions"},
      {pm7, noProject, u"Invalid project file: there is no project in it"},
      {pm7, u"<pellmar/>", u"Invalid project file: there is no project in it"},
      {pm7, u"<OVXML><Object Class='TGone'/></OVXML>", u"class : TGone not registered"},
  };
  for (auto& [version, text, error] : cases)
    EXPECT_THAT(ToUtf8(ErrorOf([&] { LoadText(version, text); })), testing::HasSubstr(ToUtf8(error)));
}

TEST_F(LegacyProjectThreads, HostsGetVersion1AsVersion2HadIt) {
  const Text old = TEncoding::Ansi().GetString(FileSystem::ReadFile(Sample(u"Version1.pmp")));
  const Text converted = ConvertPM1Project(old);
  EXPECT_EQ(TargetsOf(*LoadText(pm2, converted)), u"Default* Main OnFailure");
  EXPECT_EQ(ErrorOf([&] { ConvertPM1Project(converted); }), u"Not a pellmar 1 project file");
  EXPECT_EQ(ConvertPM1Project(u"<OVXML xmlns:orvane='x'/>"), u"");
  EXPECT_EQ(ConvertPM1Project(u"<OVXML xmlns:orvane='x'>"), u"");
}
