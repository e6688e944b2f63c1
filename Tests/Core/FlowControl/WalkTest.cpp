#include "../OutlinedProject.h"

using namespace Orvane;

namespace {

struct TFlowCase {
  const char* Name;
  TextView Outline, Said;
};
void PrintTo(const TFlowCase& flow, std::ostream* out) { *out << flow.Name; }

// What the actions say says where the run went; "!" is a failed run.
class FlowThreads : public TOutlineTest, public testing::WithParamInterface<TFlowCase> {
protected:
  FlowThreads() {
    for (TextView name : {u"i", u"j", u"E", u"Where"}) Define(Text(name));
    Define(u"Go", u"True");
    Define(u"Three", u"3", TVariableType::btInteger);
  }
};

TEST_P(FlowThreads, LeadsThroughTheProject) { EXPECT_EQ(Said(GetParam().Outline), GetParam().Said); }

using LoopStatusThreads = TOutlineTest;
using SkippedCatchThreads = TOutlineTest;

TEST_F(SkippedCatchThreads, TellsThatTheFailureIsGone) {
  const auto warningsAfter = [&](TextView work) {
    return Messages(Concat({u"action.try\n  ", work,
                            u"\naction.catch\n  tbuildscript Name=Condition Script=false\naction.end"}),
                    u"W");
  };
  EXPECT_EQ(warningsAfter(u"say a").size(), 0u);
  EXPECT_EQ(warningsAfter(u"action.raise").size(), 1u);
}

TEST_F(LoopStatusThreads, CountsThePasses) {
  Define(u"Go", u"True");
  Run(uR"(
action.while
  tbuildscript Name=Condition Script=Go
  set Go False
action.while
  tbuildscript Name=Condition Script=Go
  say never
action.forloop ToValue=2
  say a)");
  std::vector<Text> statuses;
  for (auto& action : Project->GetActionLists()->GetStartActionList()->GetRootAction()->GetChildActions())
    statuses.push_back(action->GetStatusText());
  EXPECT_THAT(statuses, testing::ElementsAre(u"Completed 1 Iterations", u"Skipped", u"Completed x 3"));
}

const TFlowCase LoopCases[] = {
    {"For", u"action.forloop FromValue=1 ToValue=10 StepValue=3 PMVariable=i\n  say %i%", u"1 4 7 10"},
    {"ForDown", u"action.forloop FromValue=5 ToValue=1 StepValue=-2 PMVariable=i\n  say %i%", u"5 3 1"},
    {"ForNothing",
     uR"(
action.forloop FromValue=1 PMVariable=i
  say never
say %i%)",
     u"1"},
    {"ForToTheLastNumber", u"action.forloop FromValue=2147483646 ToValue=2147483647\n  say a", u"a a"},
    {"ForByVariables",
     uR"(
action.forloop FromValue=3 UseToVariable=True ToVariable=Three SubtractOneFromVar=True
  say never
action.forloop UseFromVariable=True FromVariable=Three ToValue=9 UseStepVariable=True StepVariable=Three PMVariable=i
  say %i%
  set Three 5)",
     u"3 8"},
    {"BeginsAnewWhenItsConditionHasEndedIt",
     uR"(
action.forloop ToValue=1
  set Go True
  action.forloop ToValue=9 PMVariable=i
    tbuildscript Name=Condition Script=Go
    say %i%
    action.ifthen Value1=%i% Value2=1
      set Go False)",
     u"0 1 0 1"},
    {"WithScriptsInPlaceOfActions",
     uR"(
action.forloop FromValue=1 ToValue=3 PMVariable=i
  tbuildscript Name=OnBeforeEachIteration Script='E += "<" + i'
  tbuildscript Name=OnAfterEachIteration Script='E += ">"'
action.forloop ToValue=1
  action.forloop FromValue=1 ToValue=2 PMVariable=i
    tbuildscript Name=OnAfterEachIteration Script='E += i'
say %E%)",
     u"<1><2><3>1212"},
    {"ForWhoseVariableIsSet",
     uR"(
action.forloop ToValue=9 PMVariable=i
  say %i%
  set i 100)",
     u"0"},
    {"ForWithoutAVariable", u"action.forloop UseToVariable=True ToVariable=Nowhere\n  say never",
     u"The iterator could not be initialised. Variable not defined : Nowhere !"},
    {"While",
     uR"(
action.while
  tbuildscript Name=Condition Script=Go
  say a
  action.ifthen Value1=%i% Value2=x
    set Go False
  set i x
say z)",
     u"a a z"},
    {"LeftFromWithin",
     uR"(
action.forloop ToValue=1 PMVariable=i
  action.while
    action.group
      say %i%
      action.loop.exit
      say never
    say never
  say b
say z)",
     u"0 b 1 b z"},
    {"LeftByACondition",
     uR"(
action.forloop ToValue=9 PMVariable=i
  action.forloop ToValue=9 PMVariable=j
    action.ifthen Value1=%j% Operator=coGreaterThan Value2=%i%
      action.loop.exit
    say %i%%j%
  action.ifthen Value1=%i% Value2=1
    action.loop.exit)",
     u"00 10 11"},
    {"LeftThroughABlock",
     uR"(
action.forloop ToValue=9
  action.try
    action.loop.exit
  action.finally
    say f
  action.end
  say never
say z)",
     u"f z"},
    {"AnErrorOvertakesTheWayOut",
     uR"(
action.forloop ToValue=2
  action.try
    action.try
      action.loop.exit
    action.finally
      fail f
    action.end
  action.catch
    say c
  action.end
  say a
say z)",
     u"f c a z"},
    {"GroupsWithVariables",
     uR"(
action.forloop ToValue=1
  action.group
    variable Name=i DefaultValue=%Three%a
    set i %i%b
    say %i%
    action.group
      say %i%
say [%i%])",
     u"3ab 3ab 3ab 3ab []"},
    {"NoLoopToLeave", u"action.loop.exit IgnoreFailure=True\nsay z",
     u"No loop found.. the Exit Loop action must be inside a loop or iterator. z"},
};
INSTANTIATE_TEST_SUITE_P(Loops, FlowThreads, testing::ValuesIn(LoopCases));

const TFlowCase BranchCases[] = {
    {"IfAndElse",
     uR"(
action.forloop ToValue=2 PMVariable=i
  action.ifthen Value1=%i% Value2=1
    say yes
  say %i%
  action.else
    say no)",
     u"0 no yes 1 2 no"},
    {"ElseAfterWhatWasLeftOut",
     uR"(
action.forloop ToValue=1 PMVariable=i
  action.ifthen
    tbuildscript Name=Condition Script=Go
    say yes
  set Go False
  action.else
    say no)",
     u"yes no"},
    {"ElseAlone",
     uR"(
say a
action.else
  say never
say never)",
     u"a Error : Previous Sibling Action must be an \"If Then\" Action, or the Parent Action must be a "
     u"Switch Action! !"},
    {"IfPreviousFailed",
     uR"(
action.line Line='fail a' IgnoreFailure=True
action.if.prevfailed
  say yes
action.else
  say never
action.if.prevfailed
  say never)",
     u"a yes"},
    {"Switch",
     uR"(
action.forloop ToValue=3 PMVariable=i
  action.switch SwitchValue=Number%i%
    action.case CaseValue=number0
      say zero
    action.case CaseValue='^n.*[12]$' UseRegex=True
      say %i%
    action.case CaseValue=Number2
      say never
    action.else
      say other
  say z)",
     u"zero z 1 z 2 z other z"},
    {"SwitchOnNothing",
     uR"(
action.switch SwitchValue=%E%
  action.case
    say never)",
     u"SwitchValue is empty !"},
    {"SwitchWithABlank",
     uR"(
action.switch SwitchValue=%E% AllowBlankValue=True
  action.case
    say blank)",
     u"blank"},
    {"SwitchWithAStranger",
     uR"(
action.switch SwitchValue=1
  action.comment
  say never)",
     u"Only Case or Else Actions may be child actions of the Switch Action !"},
    {"ElseBeforeACase",
     uR"(
action.switch SwitchValue=1
  action.else
    say never
  action.case CaseValue=1 Enabled=False)",
     u"Error : Else must be the last child of Switch! !"},
    {"CaseAlone", u"action.case CaseValue=1", u"Error : Parent Action not Switch Action! !"},
    {"WrongPattern", u"action.switch SwitchValue=1\n  action.case CaseValue=( UseRegex=True",
     u"Error : Error in regular expression at offset 1: missing closing parenthesis !"},
};
INSTANTIATE_TEST_SUITE_P(Branches, FlowThreads, testing::ValuesIn(BranchCases));

const TFlowCase BlockCases[] = {
    {"Caught", uR"(
action.try
  action.group
    action.raise ExceptionMessage='%Three% files lost'
    say never
action.comment
action.catch ErrorsVariableName=E ErrorActionVariableName=Where
  say %E%: %Where%
action.finally
  say f
action.end
say z)",
     u"3 files lost 3 files lost: Raise Exception [3 files lost] f z"},
    {"NothingToCatch", uR"(
action.try
  say a
action.catch
  say never
action.finally
  say f
action.end
say z)",
     u"a f z"},
    {"ErrorsAddUp", uR"(
action.forloop ToValue=1
  action.try
    action.raise
  action.catch ErrorsVariableName=E AppendErrors=True
  action.end
say %E%)",
     u"Exception raised Exception raised Exception raised\r\nException raised"},
    {"CaughtInACase", uR"(
action.try
  action.switch SwitchValue=1
    action.case CaseValue=( UseRegex=True
      say never
action.catch
  say c
action.finally
  say f
action.end)",
     u"Error : Error in regular expression at offset 1: missing closing parenthesis c f"},
    {"ACatchAlwaysGetsAReason", uR"(
action.forloop ToValue=2 PMVariable=i
  action.try
    action.switch SwitchValue=%i%
      action.case CaseValue=0
        action.raise ExceptionMessage=
      action.case CaseValue=1
        action.group
          tbuildscript Name=AfterAction Script='ActionResult = false; Continue = false'
      action.case CaseValue=2
        mute
  action.catch ErrorsVariableName=E
    say [%E%]
  action.end)",
     u"Exception raised [Exception raised] Failed by its script AfterAction. [Failed by its script AfterAction.] "
     u"Failed without giving a reason. [Failed without giving a reason.]"},
    {"Retried", uR"(
action.try MaxRetryAttempts=1
  say a
  action.raise ExceptionMessage=%E%
action.catch
  say c
action.end)",
     u"a Exception raised a Exception raised c"},
    {"RetriedInEachPass", uR"(
action.forloop ToValue=1 PMVariable=i
  action.try MaxRetryAttempts=1
    say %i%
    action.raise ExceptionMessage=%E%
  action.catch
    say c
  action.end
    tbuildscript Name=Condition Script=false
say z)",
     u"0 Exception raised 0 Exception raised c 1 Exception raised 1 Exception raised c z"},
    {"AnEndThatIsLeftOutLosesNoError", uR"(
action.try
  action.raise ExceptionMessage=a
action.finally
  say f
action.end
  tbuildscript Name=Condition Script=false
say never)",
     u"a f !"},
    {"ThroughSeveralLevels", uR"(
action.try
  action.try
    action.try
      action.raise ExceptionMessage=a
    action.finally
      say f
    action.end
    say never
  action.finally
    say g
  action.end
  say never
action.catch ErrorsVariableName=E
  say %E%
action.end
say z)",
     u"a f g a z"},
    {"NotABlock", uR"(
action.try
  say never
action.end
say never)",
     u"Next Sibling Action not Catch or Finally !"},
    {"NamesTheFailedActionAsWritten", uR"(
action.try
  set i 50%%
  fail %i%
action.catch ErrorActionVariableName=Where
  say %!Where%
action.end)",
     u"%i% fail %i%"},
    {"StopsWell", uR"(
action.try
  action.build.stop BuildResult=True
action.finally
  say f
action.end
say never)",
     u"f"},
    {"StopsBadly", u"action.build.stop\nsay never", u"Run Stopped !"},
    {"ExitsTheTarget", uR"(
action.group
  action.actionlist.exit
  say never
say never)",
     u""},
};
INSTANTIATE_TEST_SUITE_P(Blocks, FlowThreads, testing::ValuesIn(BlockCases));

}  // namespace
