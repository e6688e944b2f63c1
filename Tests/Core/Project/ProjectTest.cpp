/*
 * Tests the project as a whole: its text and XML files, the checks of IDs and names, passwords,
 * persistent values, references in texts, proxies and global scripts. Most tests start from the
 * new Project that the fixture makes, fill it through AddTarget, AddAction and AddObject, and then
 * look at its getters or at the text that Save gives. Others load a sample file or a text written
 * in the test. Hooks for warnings and the list of trigger files are global, so a test that sets
 * them puts them back at its end.
 */
#include "Core/Project/ProjectDebuggingInfo.h"
#include "Core/Project/ProjectSupport.h"
#include "Core/Project/XMLProject.h"
#include "Core/ProjectObjects/FileSets/FileSetList.h"
#include "Core/ProjectObjects/PropertySetService.h"
#include "Core/Scripting/TriggerFiles.h"
#include "Core/Variables/TargetParamValues.h"
#include "Core/VarLens/ExpressionExpander.h"

using namespace Orvane;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// A property set with one number. Its initial 7 is what the tests on references and on resetting
// expect to find.
struct TNumbers : TPMPropertySetObject {
  static void Describe(ClassBuilder<TNumbers>& c) {
    c.Base<TPMPropertySetObject>().Title(u"Numbers");
    c.Published(u"Major", &TNumbers::Major);
  }
  // This text is what a reference to the object itself expands to, as in %version%, while
  // %Version.Major% gives the number.
  Text ToString() const override { return u"all numbers"; }
  int32_t Major = 7;
};

struct Projects : ProjectTest {
  // Hides the function of the same name in ProjectTest, and GoogleTest calls only this one, so it
  // has to call the other itself or the core would not be started.
  static void SetUpTestSuite() {
    ProjectTest::SetUpTestSuite();
    ClassInfo::Of<TNumbers>();
  }

  // GoogleTest makes a new fixture object for every test, so no test sees what another did to its
  // Project.
  Ref<TPMProject> Project = Make<TPMProject>();

  template <class T>
  static Ref<T> AddObject(const Ref<TPMProject>& project, const Text& name) {
    auto object = Make<T>();
    // Named before it is registered, so the service gets an object that already has the name it is
    // looked up by.
    object->SetName(name);
    project->GetProjectObjectService()->RegisterObject(object);
    return object;
  }
  static Text Expand(const Ref<TPMProject>& project, const Text& text) {
    return ExpandReferences(text, project, project->GetVariables()).Value;
  }
};

}  // namespace

TEST_F(Projects, ComeBackFromTheirFileAsTheyWere) {
  const Text file = SampleFile(u"Sample.pmp8");
  auto project = Load(file);
  // Compared as UTF-8, which GoogleTest prints as readable text when the two differ.
  EXPECT_EQ(ToUtf8(Save(project)), ToUtf8(file));

  auto targets = project->GetActionLists();
  EXPECT_EQ(targets->GetCount(), 2);
  EXPECT_TRUE(project->GetProjectHasActions());
  auto parameters = targets->GetStartActionList()->GetParameters();
  EXPECT_EQ(parameters->ResolveVariable(u"Root")->GetDefaultValue(), u"C:\\src");
  EXPECT_EQ(project->GetEditPassword(), u"open sesame");
  EXPECT_EQ(project->GetVariables()->GetVariable(u"Login")->GetDefaultValue(), u"hush");
  // Key belongs to the first action and not to the project, so it is looked up in the namespace of
  // that action.
  EXPECT_EQ(targets->GetStartActionList()
                ->GetRootAction()
                ->GetChildAction(0)
                ->GetVariableNameSpace()
                ->GetVariable(u"Key")
                ->GetDefaultValue(),
            u"hush");
  EXPECT_EQ(Trim(project->GetProjectGlobalScript(u"javascript")->GetScript()),
            u"function twice(n) { return 2 * n }");
}

TEST_F(Projects, TellAndKeepWhatStandsInAWrongPlace) {
  const Text file =
      u"project\nbegin\n  targets\n  begin\n    target\n    begin\n      name = Default\n      action.pack\n"
      u"      begin\n        tbuildscript\n        begin\n          name = OnStart\n          script = 1\n"
      u"        end\n        variable\n        begin\n          name = Local\n        end\n      end\n    end\n"
      u"    variable\n    begin\n      name = Lost\n    end\n  end\n  tvariablenamespace\n  begin\n  end\nend";
  std::vector<Text> warnings;
  // Cut to 48 characters, which shortens the first warning in the middle of a word. The other two
  // are expected with 46 and 42 characters, so they are compared whole.
  AssignProjectWarningProc([&](const Text& warning) { warnings.push_back(warning.substr(0, 48)); });
  const Text saved = Save(Load(file));
  // The lambda refers to the local vector, so the hook must not outlive this test.
  AssignProjectWarningProc(nullptr);
  EXPECT_THAT(warnings, ElementsAre(u"line 10: action.pack has no event \"OnStart\", onl",
                                    u"line 15: action.pack can't have variable in it",
                                    u"line 21: targets can't have variable in it"));
  // A warning is not a loss: all three objects are still in the saved text.
  for (TextView name : {u"OnStart", u"Local", u"Lost"})
    EXPECT_NE(saved.find(Concat({u"name = ", name})), Text::npos) << ToUtf8(saved);
}

TEST_F(Projects, AreTheSameInXml) {
  const Text file = SampleFile(u"Sample.pmx8");
  auto xml = Make<TStringStream>(u"\uFEFF" + file);
  auto project = TXMLProjectReader(cCurrentProjectFileVersion).LoadFromStream(*xml);
  auto written = Make<TMemoryStream>();
  ASSERT_TRUE(TXMLProjectWriter().WriteToStream(project, *written, TEncoding::Utf8(), true));
  // SampleFile has cut the line break at the end of the file, while the writer puts one there,
  // hence the added "\n".
  EXPECT_EQ(ToUtf8(ReplaceAll(FromUtf8(written->Content()), CrLf, u"\n")), ToUtf8(file) + "\n");
  // Both sample files hold the same project, so what was read from XML must give the text file
  // when saved as text.
  EXPECT_EQ(ToUtf8(Save(Cast<TPMProject>(project))), ToUtf8(SampleFile(u"Sample.pmp8")));
}

TEST_F(Projects, NewOnesHaveAnEmptyDefaultTarget) {
  EXPECT_EQ(Project->GetProjectID(), Project->GetObjectID());
  EXPECT_EQ(Project->GetActionLists()->GetCount(), 1);
  EXPECT_TRUE(Project->GetActionLists()->GetStartActionList()->GetIsMain());
  EXPECT_FALSE(Project->GetProjectHasActions());
  EXPECT_TRUE(Project->GetModified());
}

TEST_F(Projects, OldFilesHoldVariablesAndTargetsAsTheyAre) {
  auto project = Load(
      uR"(project
begin
  variable
  begin
    name = Version
    defaultvalue = 1.0
  end
  target
  begin
    name = Build
  end
end)");
  EXPECT_EQ(project->GetVariables()->GetCount(), 1);
  EXPECT_TRUE(project->GetVariables()->ContainsVariable(u"Version"));
  // Parameters of a target have the variables of the project as their parent, also when both were
  // read from the project itself without lists around them.
  EXPECT_EQ(project->GetActionLists()->GetListByName(u"Build")->GetParameters()->GetParentNamespace(),
            project->GetVariables());
}

// Two targets share {1} and two actions share one ID. In both pairs the first in the order of the
// project keeps its ID and the second gets a new one. References to {1} then go to the second
// target, unlike those in a file that is loaded, which mean the first.
TEST_F(Projects, DoubledIDsAreReplacedAndReferencesFollow) {
  auto first = AddTarget(Project, u"First", u"{1}"), second = AddTarget(Project, u"Second", u"{1}");
  auto caller = AddTarget(Project, u"Caller", u"{2}");
  auto values = Make<TTargetParamValueList>();
  values->AddParamValue(u"Shared", u"by both");
  caller->GetDependencies()->Add(u"{1}", values);
  // Closes a circle, as Caller depends on {1} and First on {2}, and puts the same list of values
  // into a second dependency. The check has to get through both.
  first->GetDependencies()->Add(u"{2}", values);
  // The call sits one level down, inside a pack action, so references must be followed below the
  // top level too.
  auto call = AddAction<TCallAction>(AddAction(caller->GetRootAction()));
  call->SetReferredTargetID(u"{1}");
  auto twin = AddAction(caller->GetRootAction());
  // The twin comes after the pack action that holds the call, so the call is met first and the
  // twin is the one that changes.
  twin->SetObjectID(call->GetObjectID());

  auto messages = Project->ValidateProjectIDs();
  const Text newID = second->GetTargetID();
  auto message = [](TextView kind, TextView oldID, TextView changed) {
    return Concat({u"Duplicate ", kind, u" id [", oldID, u"] found. Updated to [", changed,
                   u"] so that it is unique."});
  };
  // The new IDs are not known beforehand. They are read from the changed objects and put into the
  // expected messages.
  EXPECT_THAT(messages, ElementsAre(message(u"target", u"{1}", newID),
                                    message(u"action", call->GetObjectID(), twin->GetObjectID())));
  EXPECT_EQ(first->GetTargetID(), u"{1}");
  EXPECT_EQ(Project->GetActionLists()->GetListByTargetID(newID), second);
  EXPECT_EQ(caller->GetDependencies()->GetItem(0)->GetTargetID(), newID);
  EXPECT_EQ(call->GetReferredTargetID(), newID);
  // A second check finds nothing, so the new IDs don't clash with others.
  EXPECT_THAT(Project->ValidateProjectIDs(), IsEmpty());
}

TEST_F(Projects, FaultsAreToldByTarget) {
  AddObject<TPMFileSetObject>(Project, u"Sources");
  // Differs from the file set only in the case of its first letter, which still counts as the same
  // name.
  Project->GetVariables()->AddVariable({.Name = u"sources"});
  auto target = AddTarget(Project, u"Build", u"{b}");
  // Nothing is set in this action, and that alone gives the second error.
  auto pack = AddAction(target->GetRootAction());

  auto errors = Project->ValidateProject(nullptr);
  ASSERT_EQ(errors->GetErrorCount(), 2);
  EXPECT_EQ(errors->GetValidationErrors(0)->GetErrors()[0],
            u"\"Sources\"=FileSetObject \"Sources\"  has the same name as a Pellmar variable.");
  // A fault in an action carries the IDs of its target and of the action, by which it can be found
  // again.
  EXPECT_EQ(errors->GetValidationErrors(1)->GetActionListID(), u"{b}");
  EXPECT_EQ(errors->GetValidationErrors(1)->GetActionID(), pack->GetObjectID());
  EXPECT_EQ(Project->ValidateSelectedActions(nullptr, {pack, pack}, false)->GetErrorCount(), 2);
}

TEST_F(Projects, PasswordsAreHeldEnciphered) {
  Project->SetEditPassword(u"open sesame");
  EXPECT_EQ(Save(Project).find(u"sesame"), Text::npos);
  EXPECT_EQ(Project->GetEditPassword(), u"open sesame");
  // Saving a zipped project only asks whether there is a password. That mustn't fail after a change of the
  // algorithm.
  Project->SetCryptoAlgorithm(TCryptoAlgorithm::AES256);
  EXPECT_TRUE(Project->HasEditPassword());
  Project->SetEditPassword({});
  EXPECT_FALSE(Project->HasEditPassword());
  // Without a password the file doesn't even have an empty line for it.
  EXPECT_EQ(Save(Project).find(u"password"), Text::npos);
  EXPECT_EQ(Project->GetEditPassword(), u"");
}

// Persistent values are in a file of their own: when they change, the project file stays as it is.
TEST_F(Projects, WhatIsKeptBesideAProjectLastsFromRunToRun) {
  TemporaryFolder folder;
  // Each call makes a project with no memory of the one before, as a new run would. What passes
  // between them can only come from the files in the folder, and Main.pmp8 itself is never written
  // here.
  auto open = [&] {
    auto project = Make<TPMProject>();
    project->SetCryptoAlgorithm(TCryptoAlgorithm::AES256);
    project->SetFileName(folder.File(u"Main.pmp8"));
    project->GetVariables()->AddVariable(
        {.Name = u"Token", .VariableType = TVariableType::btPassword, .IsPersistent = true});
    project->GetProjectInfo().Load(false);
    // Building the project may count as a change, so the mark is cleared. What the test sees later
    // then comes from the persistent values.
    project->SetModified(false);
    return project;
  };
  Project = open();
  Project->GetVariables()->SetVariableValue(u"Token", u"hush");
  Project->ProjectInfoSavePersistentVariables(Project->GetVariables());
  Project->ProjectInfoActionPersistValue(u"{a}", u"Last", u"7");
  // Unsaved persistent values count as a change of the project. Saving the file beside it is
  // enough to end that, as the check after Save shows.
  EXPECT_TRUE(Project->GetModified());
  Project->GetProjectInfo().Save();
  EXPECT_FALSE(Project->GetModified());
  // Token is a password, so its value must not be readable in the file beside the project.
  EXPECT_EQ(FileSystem::ReadFile(folder.File(u"Main.pmpInf")).find("hush"), Bytes::npos);

  Project = open();
  Project->ProjectInfoLoadPersistentVariables(Project->GetVariables());
  EXPECT_EQ(Project->GetVariables()->GetVariableValue(u"Token"), u"hush");
  EXPECT_EQ(Project->ProjectInfoActionRetrieveValue(u"{a}", u"Last"), u"7");
  // Taking over stored values is no change, else merely opening a project would call for saving
  // it.
  EXPECT_FALSE(Project->ProjectDebuggingInfo()->GetModified());
}

TEST_F(Projects, ReferencesNameTheirObjects) {
  AddObject<TNumbers>(Project, u"Version");
  AddObject<TPMFileSetObject>(Project, u"Sources");
  TriggerFiles()->Add(u"main.c", u"12", u"ann", u"edit", u"Mended");
  Project->SetName(u"/work/Main.pmp8");
  // Path is the folder with its slash at the end, the name Version is found in either case, and a
  // file set without files counts 0.
  EXPECT_EQ(Expand(Project, u"%PM.Path% %Version.Major% %version% %Sources.Count%"),
            u"/work/ 7 all numbers 0");
  EXPECT_EQ(Expand(Project, u"%PMTriggerFiles.File(0).UserName%"), u"ann");
  // The list is global, so ann's file would otherwise still be there for later tests.
  ShutDownTriggerFiles();
}

TEST_F(Projects, OnlyIncludedOnesDefineVariablesForOthers) {
  // A project that isn't included by another refuses such a variable with an exception. After
  // SetIsIncluded(true) the same call works.
  EXPECT_THROW(Project->AddRuntimeDefinedVariable(TVariableSettings{.Name = u"Out"}), Exception);
  Project->SetIsIncluded(true);
  Project->AddRuntimeDefinedVariable(TVariableSettings{.Name = u"Out", .DefaultValue = u"1"});
  EXPECT_EQ(Project->GetRuntimeDefinedVariables()->GetVariable(u"Out")->GetGroupName(), u"Runtime Defined");
}

// ---- Proxies ----

TEST_F(Projects, AProxyHasObjectsOfItsOwnInFrontOfThoseOfTheProject) {
  auto version = AddObject<TNumbers>(Project, u"Version");
  auto sources = AddObject<TPMFileSetObject>(Project, u"Sources");
  auto tests = AddObject<TPMFileSetObject>(Project, u"Tests");
  Ref<TPMProject> proxy = Make<TProjectProxy>(Project);
  // The same name as a file set of the project but for its case, so this one hides the other from
  // whoever asks the proxy.
  auto own = AddObject<TPMFileSetObject>(proxy, u"sources");

  EXPECT_EQ(proxy->GetFileSetByName(u"Sources"), own);
  EXPECT_EQ(proxy->GetFileSetByName(u"Tests"), tests);
  // An index counts the proxy's own objects first and then all those of the project, hidden ones
  // too: own is 0, version 1, the hidden sources 2 and tests 3.
  EXPECT_EQ(proxy->GetFileSetIndex(u"Tests"), 3);
  EXPECT_EQ(proxy->GetFileSetByIndex(3), tests);
  EXPECT_EQ(proxy->GetFileSetByIndex(1), nullptr);  // no file set
  EXPECT_EQ(proxy->GetFileSetByIndex(4), nullptr);
  // Unlike the indexes, the list leaves out the hidden object, so tests comes third here.
  EXPECT_THAT(proxy->GetProjectObjectList()->GetObjects(), ElementsAre(own, version, tests));
  EXPECT_EQ(Expand(proxy, u"%Version.Major%"), u"7");
  // The project itself still finds its own object, as the proxy hides it only for those who go
  // through the proxy.
  EXPECT_EQ(Project->GetFileSetByName(u"Sources"), sources);

  proxy->ResetProjectObjects();  // as the first run begins
  // Changed between two resets. The second puts back 7, even though the object belongs to the
  // project and not to the proxy.
  version->Major = 8;
  proxy->ResetProjectObjects();
  EXPECT_EQ(version->Major, 7);

  // A proxy may stand in front of another proxy, and then sees the objects of that one first.
  Ref<TPMProject> inner = Make<TProjectProxy>(proxy);
  EXPECT_EQ(inner->GetFileSetByName(u"Sources"), own);
}

TEST_F(Projects, AProxySharesAllElse) {
  Ref<TPMProject> proxy = Make<TProjectProxy>(Project);
  proxy->SetName(u"Renamed");
  EXPECT_EQ(Project->GetName(), u"Renamed");
  EXPECT_EQ(proxy->GetVariables(), Project->GetVariables());
  // Saving the proxy gives the file of the project, without a trace of the proxy.
  EXPECT_EQ(Save(proxy), Save(Project));

  // Only the branch still holds the proxy.
  auto target = AddTarget(Project, u"Build");
  AddAction(target->GetRootAction(), u"pack");
  auto copy = target->Clone(proxy, proxy->GetVariables());
  WeakRef<TPMProject> known = proxy;
  // From here on only the copied target keeps the proxy alive. Its actions still name the proxy as
  // their project, and when the copy goes, the proxy goes with it.
  proxy = nullptr;
  EXPECT_EQ(copy->GetRootAction()->GetChildAction(0)->GetProject(), known.Data());
  copy = nullptr;
  EXPECT_FALSE(known.IsAlive());
}

// ---- Global scripts ----

TEST_F(Projects, BlankGlobalScriptsAreInNoFile) {
  Project->GetProjectGlobalScript(u"VBScript")->SetScript(u" \r\n");
  EXPECT_EQ(Save(Project).find(u"globalscript"), Text::npos);
  Project->GetProjectGlobalScript(u"vbscript")->SetScript(u"x = 1");
  EXPECT_NE(Save(Project).find(u"globalscript"), Text::npos);
}

using ProjectsThreads = Projects;

// Four threads ask for the same two scripts at once, for JavaScript through a proxy of their own.
// The vector has its size beforehand, so each thread writes to its own element without a lock. Two
// scripts must be left, not up to eight, and all threads must have got the same JavaScript one.
TEST_F(ProjectsThreads, ALanguageHasOneGlobalScript) {
  std::vector<Ref<TPMProjectGlobalScript>> scripts(4);
  std::vector<std::thread> branches;
  for (auto& script : scripts)
    branches.emplace_back([&] {
      Project->GetProjectGlobalScript(u"VBScript");
      script = Make<TProjectProxy>(Project)->GetProjectGlobalScript(u"JavaScript");
    });
  for (auto& branch : branches) branch.join();
  EXPECT_EQ(Project->GetProjectGlobalScripts().size(), 2u);
  for (auto& script : scripts) EXPECT_EQ(script, scripts[0]);
}
