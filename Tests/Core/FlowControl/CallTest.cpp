#include "../OutlinedProject.h"

#include "Core/BuiltInActions/FlowControl/RunActionListAction.h"

using namespace Orvane;
using testing::ElementsAre;
using testing::IsSupersetOf;

namespace {

class RunTargetThreads : public TOutlineTest {
protected:
  RunTargetThreads() {
    Define(u"Name", u"x");
    Define(u"Out");
    Define(u"E");
  }
};

TEST_F(RunTargetThreads, PassesParametersInAndOut) {
  EXPECT_THAT(Run(uR"(
action.actionlist.run ActionListID=Called
  target.argvalues
    target.argvalue VariableName=Count Value='%Name%%Name%' OutVariableName=Out
say %Out%
target Called Count=1 Rest=y
  say %Count%%Rest%
  set Count z)"),
              IsSupersetOf({u"> Run Target [ Called ]", u"I Running Target : Called",
                            u"I Parameter: [Count] = [xx]", u"D xxy", u"D z"}));
  EXPECT_TRUE(Succeeded);
}

TEST_F(RunTargetThreads, AsksForAValueBackWithoutGivingOne) {
  EXPECT_EQ(Said(uR"(
action.actionlist.run ActionListID=Called
  target.argvalue VariableName=Jobs OutVariableName=Out
  target.argvalue VariableName=Size
say %Out%
target Called Jobs:paInteger=4 Size:paInteger=5
  say %Jobs%%Size%)"),
            u"40 4");
}

TEST_F(RunTargetThreads, CallsItselfWithParametersOfItsOwn) {
  EXPECT_EQ(Said(uR"(
action.actionlist.run ActionListID=Down
target Down N=3
  say in%N%
  action.ifthen Value1=%N% Operator=coGreaterThan Value2=1
    action.variable.set VariableName=N NewValue=%N% Modifier=smDeincrement
    action.actionlist.run ActionListID=Down
      target.argvalues
        target.argvalue VariableName=N Value=%N%
  say out%N%)"),
            u"in3 in2 in1 out1 out1 out2");
}

// In projects written by hand, values may stand in the action itself, without a list around them.
TEST_F(RunTargetThreads, TakesValuesWithoutTheirList) {
  EXPECT_EQ(Said(uR"(
action.actionlist.run ActionListID=Called
  target.argvalue VariableName=A Value=1
  target.argvalue VariableName=B Value=2
target Called A= B=
  say %A%%B%)"),
            u"12");
}

TEST_F(RunTargetThreads, TellsWhenAnEmptyTargetLeavesOutWhatItNeeds) {
  Load(u"action.actionlist.run ActionListID=All\ntarget All\ntarget Needed\n  say needed");
  const auto told =
      testing::Contains(u"W Nor do the targets run that it depends on: give it an empty action.group");
  EXPECT_THAT(Run(), testing::Not(told));
  Project->GetActionLists()->GetListByName(u"All")->GetDependencies()->Add(u"Needed");
  EXPECT_THAT(Run(), told);
}

TEST_F(RunTargetThreads, FailsWithItsTarget) {
  EXPECT_EQ(Said(uR"(
action.try
  action.actionlist.run ActionListID=Called
  say never
action.catch ErrorsVariableName=E ErrorActionVariableName=Out
  say %E%: %Out%
action.end
action.actionlist.run ActionListID=Called
say never
target Called
  action.group
    action.raise ExceptionMessage='%Name% is lost')"),
            u"x is lost x is lost: Raise Exception [x is lost] x is lost !");
}

TEST_F(RunTargetThreads, EndsWithAStopInIt) {
  EXPECT_EQ(Said(uR"(
action.try
  action.actionlist.run ActionListID=Called
action.finally
  say f
action.end
say never
target Called
  action.build.stop BuildResult=True)"),
            u"f");
}

TEST_F(RunTargetThreads, SaysWhatIsMissing) {
  EXPECT_EQ(Said(u"action.actionlist.run"), u"No Target selected !");
  EXPECT_EQ(Said(u"action.actionlist.run ActionListID=Lost"), u"Target : Lost not found in project! !");
  EXPECT_THAT(Messages(u"action.actionlist.run ActionListID=Empty\ntarget Empty"),
              ElementsAre(u"I Target Has No Actions"));
  EXPECT_EQ(Said(u"action.actionlist.run ActionListID=Empty FailIfActionListEmpty=True\ntarget Empty"),
            u"Target Has No Actions !");
}

TEST_F(RunTargetThreads, TakesWhatOldFilesHave) {
  Load(u"action.actionlist.run\ntarget Other");
  auto call = Cast<TRunActionListAction>(
      Project->GetActionLists()->GetStartActionList()->GetRootAction()->GetFirstExcutableChildAction());
  call->GetClass().PropertyNamed(u"Parameters").SetText(*call, u"A=1\r\nB=2\r\nA=3");
  std::vector<Text> values;
  for (auto& value : call->GetTargetParamValueList()->ToList())
    values.push_back(Concat({value->GetVariableName(), u"=", value->GetValue()}));
  EXPECT_THAT(values, ElementsAre(u"A=1", u"B=2", u"A=1"));

  // Users edit the values as one line each. Settings that the line doesn't show stay as they are.
  const auto& parameters = call->GetClass().PropertyNamed(u"Parameters");
  auto first = call->GetTargetParamValueList()->ToList()[0];
  first->SetValue(u"1\r\nand more");
  first->SetOutVariableName(u"Out");
  parameters.SetText(*call, ReplaceAll(parameters.GetText(*call), u"B=2", u"C=3"));
  EXPECT_EQ(parameters.GetText(*call), u"A=1\r\nand more\r\nC=3\r\nA=1\r\nand more");
  EXPECT_EQ(call->GetTargetParamValueList()->ToList()[0]->GetOutVariableName(), u"Out");

  call->SetActionListByName(u"Other");
  EXPECT_EQ(call->GetActionListID(), u"Other");
  EXPECT_EQ(ErrorOf([&] { call->SetActionListByName(u"Lost"); }), u"Unable to find Target: Lost");
}

}  // namespace
