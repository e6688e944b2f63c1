#include "../OutlinedProject.h"

#include "Core/Actions/ValidateErrorList.h"
#include "Core/BuiltInActions/FlowControl/GroupAction.h"
#include "Core/BuiltInActions/FlowControl/IfThenAction.h"
#include "Core/Project/DSLWriter.h"

using namespace Orvane;
using testing::ElementsAre;

namespace {

class FlowProject : public TOutlineTest {
protected:
  Ref<TPMAction> First() {
    return Project->GetActionLists()->GetStartActionList()->GetRootAction()->GetChildAction(0);
  }
  template <class T> Ref<T> Load(TextView outline) {
    TOutlineTest::Load(outline);
    return Cast<T>(First());
  }
};

TEST_F(FlowProject, IsWrittenAsItWasRead) {
  const Text text = FromUtf8(FileSystem::ReadFile(FromUtf8(TEST_FILES_DIR "/AsWritten.pmp8")));
  auto stream = Make<TStringStream>(u"\uFEFF" + text);
  Project = Cast<TPMProject>(TDSLProjectReader(cCurrentProjectFileVersion).LoadFromStream(*stream));
  EXPECT_EQ(ReplaceAll(TDSLWriter::Write(Project), CrLf, u"\n") + u"\n", text);

  auto condition = Cast<TPMIfThenAction>(First()->GetChildAction(0));
  EXPECT_EQ(condition->GetTermCount(), 1);  // though a value has two lines
  EXPECT_EQ(condition->GetDescription(), u"If [a\r\nb] starts with [c]");
}

TEST_F(FlowProject, TellsOfBlocksThatArentWhole) {
  const std::pair<TextView, TextView> cases[] = {
      {u"try catch finally end", u""},
      {u"try comment catch/Enabled=False finally end", u""},
      {u"try finally catch end", u"Catch Action must be before Finally Action"},
      {u"try catch catch end", u"No Matching End Action Found"},
      {u"try catch", u"No Matching End Action Found"},
      {u"catch", u"Previous Sibling not Try Action"},
      {u"finally", u"Previous Sibling not Try or Except Action"},
      {u"end", u"Previous Sibling not Catch or Finally Action"},
  };
  for (auto& [parts, fault] : cases) {
    auto action = Load<TPMAction>(ReplaceAll(u"action." + ReplaceAll(parts, u" ", u"\naction."), u"/", u" "));
    TPMActionValidateErrorList errors;
    EXPECT_EQ(action->InternalValidate(nullptr, errors, false), fault.empty()) << ToUtf8(parts);
    if (fault.empty()) continue;
    EXPECT_EQ(errors.GetValidationErrors(0)->GetErrors()[0], Concat({u"Project Structure=", fault}));
  }
}

TEST_F(FlowProject, TellsWhoseFailuresCantBeIgnored) {
  std::vector<Text> warnings;
  AssignProjectWarningProc([&](const Text& warning) { warnings.push_back(warning); });
  Load<TPMAction>(u"action.group IgnoreFailure=True\naction.raise IgnoreFailure=False\n"
                  u"action.actionlist.run IgnoreFailure=True");
  AssignProjectWarningProc(nullptr);
  EXPECT_THAT(warnings, ElementsAre(u"line 24: ignorefailure of action.actionlist.run does nothing: its "
                                    u"failures always count"));
}

TEST_F(FlowProject, TellsWhatWouldCountForNothing) {
  const std::pair<TextView, TextView> cases[] = {
      {u"action.forloop UseToVariable=True ToVariable=N", u""},
      {u"action.forloop ToValue=3 ToVariable=N", u""},  // designers leave the variable behind
      {u"action.forloop ToVariable=N", u"ToVariable counts only with UseToVariable = True: now To is 0"},
      {u"action.forloop ID=1 ToVariable=N", u""},  // written by a designer
      {u"action.variable.set VariableName=V Modifier=smTrim", u"Modifier changes NewValue, which is empty"},
      {u"action.variable.set VariableName=V Modifier=smTrim NewValue=a", u""},
      {u"action.variable.set VariableName=V Modifier=smTrim NewValue=a ApplyToExisting=True", u""},
      {u"action.variable.set VariableName=V NewValue=a ApplyToExisting=True", u"NewValue does nothing while"},
      {u"action.ifthen OperatorsStorageString='='", u""},
      {u"action.ifthen OperatorsStorageString=!=", u"There is no operator \"!=\", but there are: =, <>"},
      {u"action.group SuppressStatusMessages=True\n  tpmactionoutputmonitor",
       u"With SuppressStatusMessages, the output monitors see nothing"},
      {u"action.ifthen LHSStorageString=a¶b", u""},
      {u"action.ifthen LHSStorageString=a¶b Operator=coNotEqual", u"There are fewer operators than comparisons"},
      {u"action.group SuppressStatusMessages=True LogToVariable=V",
       u"With SuppressStatusMessages, LogToVariable gets nothing"},
      {u"action.group LogToVariable=V\n  action.comment", u"LogToVariable doesn't get what the actions say"},
      {u"action.actionlist.run\n  tpmactionoutputmonitor", u"The output monitors don't see what the actions say"},
  };
  for (auto& [outline, mistake] : cases) {
    std::vector<Text> mistakes;
    Load<TPMAction>(outline)->TellMistakes([&](const Text& text) { mistakes.push_back(text); });
    EXPECT_EQ(mistakes.size(), mistake.empty() ? 0u : 1u) << ToUtf8(outline);
    if (mistakes.empty()) continue;
    EXPECT_TRUE(mistakes[0].starts_with(mistake)) << ToUtf8(mistakes[0]);
  }
}

TEST_F(FlowProject, DescribesItself) {
  const std::pair<TextView, TextView> cases[] = {
      {u"action.ifthen OperatorsStorageString=<>", u"If [] <> []"},
      {u"action.forloop PMVariable=i ToValue=3 UseStepVariable=True StepVariable=S",
       u"For [ i ] = [ 0 ] To [ 3 ] Step [ S ]"},
      {u"action.while\n  tbuildscript Name=Condition Script=%Go%", u"While Loop [ %Go% ]"},
      {u"action.while", u"While Loop []"},
      {u"action.switch SwitchValue=%A%", u"Switch [%A%]"},
      {u"action.build.stop", u"Stop Run [Failure]"},
      {u"action.actionlist.run ActionListID=Default", u"Run Target [ Default ]"},
  };
  for (auto& [outline, description] : cases)
    EXPECT_EQ(Load<TPMAction>(outline)->GetDescription(), description);

  auto several = Load<TPMIfThenAction>(u"action.ifthen Value1=a Value2=b TermJoiner=jwAnd");
  several->SetOperators(1, TPMIfOperator::coIsSubstring);
  EXPECT_EQ(several->GetDescription(), u"If [a] = [b]  and  [] is in []");
  several->DeleteTerm(0);
  EXPECT_EQ(several->GetDescription(), u"If [] is in []");
}

TEST_F(FlowProject, GroupsLetEditorsSearchTheirVariables) {
  auto group = Load<TGroupAction>(uR"(
action.group
  variable Name=Ab DefaultValue=1
  variable Name=Secret DefaultValue=1 VariableType=btPassword)");
  std::vector<Text> found;
  auto keep = [&](const Text& path, const Text& value) { found.push_back(Concat({path, u"=", value})); };
  group->DoInternalSearch([](const Text& text) { return text == u"Ab" || text == u"1"; }, keep);
  EXPECT_THAT(found, ElementsAre(u"Variable.Name=Ab", u"Variable: Ab.DefaultValue=1"));
  group->DoInternalReplace(u"localvariable.defaultvalue", u"1", u"2", false);
  EXPECT_EQ(group->GetVariableDefaultValue(u"Ab"), u"2");
  EXPECT_THAT(group->GetDefinedVariables(), ElementsAre(u"Ab", u"Secret"));
}

}  // namespace
