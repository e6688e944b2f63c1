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

const TFlowCase LoopCases[] = {
    {"For", u"action.forloop FromValue=1 ToValue=10 StepValue=3 PMVariable=i\n  say %i%", u"1 4 7 10"},
    {"ForDown", u"action.forloop FromValue=5 ToValue=1 StepValue=-2 PMVariable=i\n  say %i%", u"5 3 1"},
    {"ForNothing", u"action.forloop FromValue=1 PMVariable=i\n  say never\nsay %i%", u"1"},
    {"ForToTheLastNumber", u"action.forloop FromValue=2147483646 ToValue=2147483647\n  say a", u"a a"},
    {"ForByVariables",
     u"action.forloop UseFromVariable=True FromVariable=Three UseToVariable=True ToVariable=Three "
     u"SubtractOneFromVar=True UseStepVariable=True StepVariable=Three PMVariable=i\n  say never\n"
     u"action.forloop ToValue=9 UseStepVariable=True StepVariable=Three PMVariable=i\n  say %i%\n  set Three 5",
     u"0 5"},
    {"ForWhoseVariableIsSet", u"action.forloop ToValue=9 PMVariable=i\n  say %i%\n  set i 100", u"0"},
    {"ForWithoutAVariable", u"action.forloop UseToVariable=True ToVariable=Nowhere\n  say never",
     u"The iterator could not be initialised. Variable not defined : Nowhere !"},
    {"While",
     u"action.while\n  tbuildscript Name=Condition Script=%Go%\n  say a\n"
     u"  action.ifthen Value1=%i% Value2=x\n    set Go False\n  set i x\nsay z",
     u"a a z"},
    {"LeftFromWithin",
     u"action.forloop ToValue=1 PMVariable=i\n  action.while\n    action.group\n      say %i%\n      action.loop.exit\n"
     u"      say never\n    say never\n  say b\nsay z",
     u"0 b 1 b z"},
    {"LeftByACondition",
     u"action.forloop ToValue=9 PMVariable=i\n  action.forloop ToValue=9 PMVariable=j\n"
     u"    action.ifthen Value1=%j% Operator=coGreaterThan Value2=%i%\n      action.loop.exit\n"
     u"    say %i%%j%\n  action.ifthen Value1=%i% Value2=1\n    action.loop.exit",
     u"00 10 11"},
    {"GroupsWithVariables",
     u"action.forloop ToValue=1\n  action.group\n    variable Name=i DefaultValue=%Three%a\n    set i %i%b\n    say %i%\n"
     u"    action.group\n      say %i%\nsay [%i%]",
     u"3ab 3ab 3ab 3ab []"},
    {"NoLoopToLeave", u"action.loop.exit IgnoreFailure=True\nsay z",
     u"No loop found.. the Exit Loop action must be inside a loop or iterator. z"},
};
INSTANTIATE_TEST_SUITE_P(Loops, FlowThreads, testing::ValuesIn(LoopCases));

const TFlowCase BranchCases[] = {
    {"IfAndElse",
     u"action.forloop ToValue=2 PMVariable=i\n  action.ifthen Value1=%i% Value2=1\n    say yes\n  say %i%\n"
     u"  action.else\n    say no",
     u"0 no yes 1 2 no"},
    {"ElseAfterWhatWasLeftOut",
     u"action.forloop ToValue=1 PMVariable=i\n  action.ifthen\n    tbuildscript Name=Condition Script=%Go%\n    say yes\n"
     u"  set Go False\n  action.else\n    say no",
     u"yes no"},
    {"ElseAlone", u"say a\naction.else\n  say never\nsay never",
     u"a Error : Previous Sibling Action must be an \"If Then\" Action, or the Parent Action must be a Switch Action! !"},
    {"IfPreviousFailed",
     u"action.line Line='fail a' IgnoreFailure=True\naction.if.prevfailed\n  say yes\naction.else\n  say never\n"
     u"action.if.prevfailed\n  say never",
     u"a yes"},
    {"Switch",
     u"action.forloop ToValue=3 PMVariable=i\n  action.switch SwitchValue=Number%i%\n"
     u"    action.case CaseValue=number0\n      say zero\n    action.case CaseValue='^n.*[12]$' UseRegex=True\n      say %i%\n"
     u"    action.case CaseValue=Number2\n      say never\n    action.else\n      say other\n  say z",
     u"zero z 1 z 2 z other z"},
    {"SwitchOnNothing", u"action.switch SwitchValue=%E%\n  action.case\n    say never", u"SwitchValue is empty !"},
    {"SwitchWithABlank", u"action.switch SwitchValue=%E% AllowBlankValue=True\n  action.case\n    say blank", u"blank"},
    {"SwitchWithAStranger", u"action.switch SwitchValue=1\n  action.comment\n  say never",
     u"Only Case or Else Actions may be child actions of the Switch Action !"},
    {"ElseBeforeACase",
     u"action.switch SwitchValue=1\n  action.else\n    say never\n  action.case CaseValue=1 Enabled=False",
     u"Error : Else must be the last child of Switch! !"},
    {"CaseAlone", u"action.case CaseValue=1", u"Error : Parent Action not Switch Action! !"},
    {"WrongPattern", u"action.switch SwitchValue=1\n  action.case CaseValue=( UseRegex=True",
     u"Error : Error in regular expression at offset 1: missing closing parenthesis !"},
};
INSTANTIATE_TEST_SUITE_P(Branches, FlowThreads, testing::ValuesIn(BranchCases));

const TFlowCase BlockCases[] = {
    {"Caught",
     u"action.try\n  action.group\n    action.raise ExceptionMessage='%Three% files lost'\n    say never\n"
     u"action.comment\naction.catch ErrorsVariableName=E ErrorActionVariableName=Where\n  say %E%: %Where%\n"
     u"action.finally\n  say f\naction.end\nsay z",
     u"3 files lost 3 files lost: Raise Exception [3 files lost] f z"},
    {"NothingToCatch", u"action.try\n  say a\naction.catch\n  say never\naction.finally\n  say f\naction.end\nsay z",
     u"a f z"},
    {"ErrorsAddUp",
     u"action.forloop ToValue=1\n  action.try\n    action.raise\n  action.catch ErrorsVariableName=E AppendErrors=True\n"
     u"  action.end\nsay %E%",
     u"Exception raised Exception raised Exception raised\r\nException raised"},
    {"Retried",
     u"action.try MaxRetryAttempts=1\n  say a\n  action.raise ExceptionMessage=%E%\naction.catch\n  say c\naction.end",
     u"a a c"},
    {"ThroughSeveralLevels",
     u"action.try\n  action.try\n    action.try\n      action.raise ExceptionMessage=a\n    action.finally\n      say f\n"
     u"    action.end\n    say never\n  action.finally\n    say g\n  action.end\n  say never\n"
     u"action.catch ErrorsVariableName=E\n  say %E%\naction.end\nsay z",
     u"a f g a z"},
    {"NotABlock", u"action.try\n  say never\naction.end\nsay never", u"Next Sibling Action not Catch or Finally !"},
    {"StopsWell", u"action.try\n  action.build.stop BuildResult=True\naction.finally\n  say f\naction.end\nsay never",
     u"f"},
    {"StopsBadly", u"action.build.stop\nsay never", u"Run Stopped !"},
    {"ExitsTheTarget", u"action.group\n  action.actionlist.exit\n  say never\nsay never", u""},
};
INSTANTIATE_TEST_SUITE_P(Blocks, FlowThreads, testing::ValuesIn(BlockCases));

}  // namespace
