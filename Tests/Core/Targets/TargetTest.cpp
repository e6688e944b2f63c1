#include "Core/Actions/ActionScript.h"
#include "Core/Project/ProjectSupport.h"

using namespace Orvane;
using testing::ElementsAre;

namespace {

struct Targets : ProjectTest {
  Ref<TPMProject> Project = Make<TPMProject>();
  Ref<TTargetCollection> List = Project->GetActionLists();
};

std::vector<Text> NamesIn(const TTargetCollection& targets) {
  std::vector<Text> names;
  for (auto& target : targets.GetTargets()) names.push_back(target->GetListName());
  return names;
}

}  // namespace

TEST_F(Targets, ActionsFindParametersBeforeTheVariablesOfTheProject) {
  auto target = AddTarget(Project, u"Build");
  Project->GetVariables()->AddVariable({.Name = u"Config", .DefaultValue = u"Debug"});
  Project->GetVariables()->AddVariable({.Name = u"Output", .DefaultValue = u"out"});
  target->GetParameters()->AddNewParameter(u"config")->SetAsVariant(u"Release");
  auto action = AddAction(AddAction<SampleActions::TBlockAction>(target->GetRootAction()));
  EXPECT_EQ(action->GetVariableNameSpace()->GetVariableValue(u"Config"), u"Release");
  EXPECT_EQ(action->GetVariableNameSpace()->GetVariableValue(u"Output"), u"out");
  EXPECT_EQ(action->GetProject(), Project);
}

TEST_F(Targets, ATargetOutlivesItsProject) {
  auto target = AddTarget(Project, u"Build");
  auto action = AddAction(target->GetRootAction());
  List = nullptr;
  Project = nullptr;
  EXPECT_EQ(action->GetProject(), nullptr);
  EXPECT_EQ(action->GetVariableNameSpace(), target->GetParameters());
  EXPECT_FALSE(target->GetParameters()->IsVariableDefined(u"Config"));
}

TEST_F(Targets, OfTwoDefaultTargetsTheSecondIsRead) {
  auto project = Load(uR"(project
begin
  targets
  begin
    target
    begin
      name = Clean
    end
    target
    begin
      name = Default
    end
    target
    begin
      name = default
      targetid = second
    end
  end
end)");
  EXPECT_THAT(NamesIn(*project->GetActionLists()), ElementsAre(u"default", u"Clean"));
  EXPECT_EQ(project->GetActionLists()->GetStartActionList()->GetTargetID(), u"second");
  EXPECT_TRUE(project->GetActionLists()->GetStartActionList()->GetIsMain());
}

// Without a parent, the run would end after the first of these actions.
TEST_F(Targets, ActionsOfOldFilesMoveBelowTheRoot) {
  auto project = Load(uR"(project
begin
  actionlist
  begin
    name = Old
    target.arg
    begin
      name = Config
      paramtype = paInteger
    end
    tpmaction
    begin
      action.pack
      begin
        description = first
      end
      action.pack
      begin
        description = second
      end
      action.pack
      begin
        description = third
      end
    end
  end
end)");
  auto target = project->GetActionLists()->GetListByName(u"Old");
  auto root = target->GetRootAction();
  EXPECT_EQ(DescriptionsIn(*root), u"first second third");
  EXPECT_EQ(root->GetChildAction(0)->GetNextSibling(), root->GetChildAction(1));
  EXPECT_EQ(root->GetChildAction(2)->GetVariableNameSpace()->GetVariableType(u"Config"),
            TVariableType::btInteger);
  EXPECT_EQ(target->GetRenamedProperty(u"ListID"), u"TargetID");
}

// Files written by hand may lack the root action and the lists.
TEST_F(Targets, WhatStandsInTheTargetItselfIsRead) {
  auto project = Load(uR"(project
begin
  target
  begin
    name = Build
    target.dependency
    begin
      targetid = {c}
    end
    action.pack
    begin
      description = first
    end
    action.pack
    begin
      description = second
    end
  end
end)");
  auto target = project->GetActionLists()->GetListByName(u"Build");
  EXPECT_EQ(DescriptionsIn(*target->GetRootAction()), u"first second");
  EXPECT_EQ(target->GetDependencies()->IndexOf(u"{c}"), 0);
}

TEST_F(Targets, NamesAreTakenIgnoringCase) {
  EXPECT_EQ(ErrorOf([&] { List->AddNewActionList(u"default"); }), u"Target : [default] already exists");
  EXPECT_EQ(List->GetCount(), 1);
}

TEST_F(Targets, RenamedTargetsAreFoundByTheirNewNames) {
  auto build = AddTarget(Project, u"Build");
  build->SetListName(u"Make");
  EXPECT_EQ(List->GetListByName(u"MAKE"), build);
  EXPECT_EQ(List->GetListByName(u"Build"), nullptr);
  List->RemoveActionList(*build);
  build->SetListName(u"Build");
  EXPECT_EQ(List->GetListByName(u"Build"), nullptr);
}

TEST_F(Targets, TargetsAreFoundByTheIDsOfTheLastFixUp) {
  AddTarget(Project, u"Build", u"{b}");
  auto test = AddTarget(Project, u"Test", u"{t}");
  List->Swap(0, 2);
  List->RemoveActionList(*List->GetListByName(u"Build"));
  EXPECT_EQ(List->GetListByTargetID(u"{T}"), test);
  EXPECT_EQ(List->GetListByTargetID(u"{b}"), nullptr);

  test->GenerateNewID();
  EXPECT_EQ(List->GetListByTargetID(u"{t}"), nullptr);
  EXPECT_EQ(List->GetListByTargetID(test->GetTargetID()), nullptr);
  List->FixUpIds();
  EXPECT_EQ(List->GetListByTargetID(test->GetTargetID()), test);
  EXPECT_EQ(test->GetObjectID(), test->GetTargetID());
}

TEST_F(Targets, ACopyRunsBesideItsTarget) {
  auto target = AddTarget(Project, u"Build", u"{b}");
  auto block = AddAction<SampleActions::TBlockAction>(target->GetRootAction(), u"block");
  auto inner = AddAction(block, u"inner");
  target->GetParameters()->AddNewParameter(u"Config")->SetAsVariant(u"Debug");
  target->GetDependencies()->Add(u"{c}");
  target->SetRunInstance(3);
  target->SetStatus(TTargetState::asRunning);
  auto caller = Make<TVariableNamespace>();
  caller->AddVariable({.Name = u"Local", .DefaultValue = u"of the caller"});

  auto copy = target->Clone(nullptr, caller);
  EXPECT_EQ(copy->GetTargetID(), u"{b}");
  EXPECT_EQ(copy->GetListName(), u"Build");
  EXPECT_NE(copy->GetObjectID(), target->GetObjectID());
  EXPECT_EQ(copy->GetStatus(), TTargetState::asStopped);
  EXPECT_EQ(copy->GetRunInstance(), 0);
  EXPECT_EQ(copy->GetDependencies()->IndexOf(u"{C}"), 0);
  EXPECT_EQ(copy->GetActionCount(), 2);

  auto copied = copy->FindActionByOriginalID(inner->GetObjectID());
  ASSERT_TRUE(copied);
  EXPECT_NE(copied->GetObjectID(), inner->GetObjectID());
  EXPECT_EQ(copied->GetProject(), Project);
  copied->GetVariableNameSpace()->SetVariableValue(u"Config", u"Release");
  EXPECT_EQ(copied->GetVariableNameSpace()->GetVariableValue(u"Local"), u"of the caller");
  EXPECT_EQ(inner->GetVariableNameSpace()->GetVariableValue(u"Config"), u"Debug");
  EXPECT_FALSE(inner->GetVariableNameSpace()->IsVariableDefined(u"Local"));
}

// Two targets of one ID may be in a file that nobody has checked yet.
TEST_F(Targets, FilesHoldTheTargetWhileACopyHasItsPlace) {
  auto target = AddTarget(Project, u"Build", u"{b}");
  AddTarget(Project, u"Twin", u"{b}");
  AddAction(target->GetRootAction(), u"kept");
  const Text before = Save(Project);
  auto copy = target->Clone(nullptr, Project->GetVariables());
  copy->Clear();

  List->PushTarget(copy);
  EXPECT_EQ(List->GetListByTargetID(u"{b}"), copy);
  EXPECT_EQ(Save(Project), before);
  List->PopTarget(*copy);
  EXPECT_EQ(List->GetListByTargetID(u"{b}"), target);
  EXPECT_THROW(List->PopTarget(*copy), EAssertionFailed);
  EXPECT_THROW(List->PushTarget(Make<TTarget>()), EAssertionFailed);
}

TEST_F(Targets, OnlyTargetsOfTheProjectItselfCountTheirStartsAnew) {
  auto target = AddTarget(Project, u"Build");
  target->IncRunInstance();
  target->SetIsIncluded(true);
  Project->ResetBuildStatus();
  EXPECT_EQ(target->GetRunInstance(), 1);
  target->SetIsIncluded(false);
  Project->ResetBuildStatus();
  EXPECT_EQ(target->GetRunInstance(), 0);
}

using TargetsThreads = Targets;

TEST_F(TargetsThreads, ParallelBranchesCopyATargetAtTheSameTime) {
  auto target = AddTarget(Project, u"Build");
  auto block = AddAction<SampleActions::TBlockAction>(target->GetRootAction());
  for (int i = 0; i < 20; i++) AddAction(block)->AddScript(u"Condition")->SetScript(u"x");
  target->GetParameters()->AddNewParameter(u"Config");
  std::vector<std::thread> branches;
  for (int i = 0; i < 4; i++)
    branches.emplace_back([&] {
      for (int run = 0; run < 20; run++)
        EXPECT_EQ(target->Clone(nullptr, Project->GetVariables())->GetActionCount(), 21);
    });
  for (auto& branch : branches) branch.join();
}
