#include "../OutlinedProject.h"

using namespace Orvane;
using testing::Contains;
using testing::ElementsAre;

namespace {

class IfThreads : public TOutlineTest {};

struct TIfCase {
  TextView Left, Operator, Right, Line;
};

TEST_F(IfThreads, CompareByWhatTheValuesAre) {
  Define(u"A", u"2026-03-07", TVariableType::btDateTime);
  Define(u"B", u"2026-12-01", TVariableType::btDateTime);
  Define(u"Pin", u"7391", TVariableType::btPassword);
  const TIfCase cases[] = {
      {u"", u"=", u"", u" =   [string comparison evaluates true]"},
      {u"10", u"<", u"9", u"10 < 9  [integer comparison evaluates false]"},
      {u"a10", u"<", u"A9", u"a10 < A9  [string comparison evaluates true]"},
      {u"1.5", u"=", u"1.50", u"1.5 = 1.50  [floating point comparison evaluates true]"},
      {u"TRUE", u"=", u"true", u"TRUE = true  [boolean comparison evaluates true]"},
      {u"1", u"<>", u"true", u"1 <> true  [string comparison evaluates true]"},
      {u"%A%", u"<=", u"$(B)", u"2026-03-07 <= 2026-12-01  [datetime comparison evaluates true]"},
      {u"%Pin%", u">=", u"1234", u"***** >= 1234  [integer comparison evaluates true]"},
      {u"a", u"==", u"b", u"a = b  [string comparison evaluates false]"},
      {u"123456789012345678901234567890123", u"=", u"1234567890123456789012345678901234",
       u"123456789012345678901234567890123 = 123456789012345678901234567890...  [floating point comparison "
       u"evaluates "
       u"false]"},
  };
  for (auto& [left, op, right, line] : cases)
    EXPECT_THAT(Messages(Concat({u"action.ifthen LHSStorageString='", left, u"' RHSStorageString='", right,
                                 u"' OperatorsStorageString='", op, u"'"})),
                Contains(Concat({u"I      ", line})));
}

TEST_F(IfThreads, ALineBreakThatDecidesIsTold) {
  Define(u"Output", u"linux\r\n");
  Define(u"Count", u"5\r\n");
  const std::pair<TextView, size_t> cases[] = {
      {u"action.ifthen Value1=%Output% Value2=linux", 1},
      {u"action.ifthen Value1=%Output% Value2=x Operator=coEndsWith", 1},
      {u"action.ifthen Value1=%Output% Value2=linux Operator=coStartsWith", 0},
      {u"action.ifthen Value1=%Count% Value2=10 Operator=coLessThan", 0},
  };
  for (auto& [outline, count] : cases) {
    const auto warnings = Messages(outline, u"W");
    EXPECT_EQ(warnings.size(), count) << ToUtf8(outline);
    for (const Text& warning : warnings) EXPECT_TRUE(warning.ends_with(u": write $(Name.Trim)"));
  }
  for (TextView value : {u"linux", u"%Output%"})
    EXPECT_EQ(Said(Concat({u"action.switch SwitchValue=%Output%\n  action.case CaseValue=", value, u"\n    say yes"})),
              u"yes");
}

TEST_F(IfThreads, LookIntoTexts) {
  const std::tuple<TextView, TextView, TextView, bool> cases[] = {
      {u"Build 7", u"matches Regular Expression", u"^build [0-9]$", true},
      {u"Build 7", u"does not match RegExp", u"^build", false},
      {u"b", u"is in", u"abc", true},
      {u"B", u"is not in", u"abc", true},
      {u"A", u"is in CSV", u"a, b", true},
      {u"b", u"is in CSV", u"a, b", false},
      {u"Main.cpp", u"starts with", u"main", true},
      {u"Main.cpp", u"does not end with", u".CPP", false},
  };
  for (auto& [left, op, right, result] : cases)
    EXPECT_EQ(Said(Concat({u"action.ifthen Value1='", left, u"' Value2='", right,
                           u"' OperatorsStorageString='", op, u"'\n  say yes"})),
              result ? u"yes" : u"")
        << ToUtf8(Concat({left, u" ", op, u" ", right}));
  EXPECT_EQ(
      Said(u"action.ifthen Value1=a Value2=( Operator=coRegExpMatch"),
      u"Error : Could not evaluate expression \"(\" : Error in regular expression at offset 1: missing closing "
      u"parenthesis !");
}

// To compare by "=" instead would do the opposite of what was asked.
TEST_F(IfThreads, FailByAnOperatorThatThereIsNot) {
  for (TextView op : {u"!=", u"=>", u"contains", u"Starts with", u"=¶!="}) {
    const Text said =
        Said(Concat({u"action.ifthen Value1=a Value2=b OperatorsStorageString='", op, u"'\n  say never"}));
    EXPECT_TRUE(said.starts_with(u"There is no operator \"") && said.ends_with(u"does not end with !"))
        << ToUtf8(said);
  }
  EXPECT_EQ(Said(u"action.ifthen Value1=a Value2=b Operator=!=\n  say never"),
            u"Operator can't be \"!=\": write its name, such as coNotEqual !");
}

TEST_F(IfThreads, StopAtTheTermThatDecides) {
  const Text terms =
      u"action.ifthen LHSStorageString=a¶%Name% RHSStorageString=a¶b OperatorsStorageString='=¶starts with'";
  Define(u"Name", u"bc");
  EXPECT_THAT(Messages(terms),
              ElementsAre(u"I Expression:", u"I      If ( a = a ) or ( %Name% starts with b ) ",
                          u"I Expanded Values:", u"I      a = a  [string comparison evaluates true]",
                          u"S Expression evaluated True - child actions will be run"));
  const Text second = u"I      \"bc\" starts with \"b\"";
  EXPECT_THAT(Messages(terms + u" ShortCircuitEvaluation=False"), Contains(second));
  EXPECT_THAT(Messages(terms + u" TermJoiner=jwAnd"), Contains(second));
  EXPECT_EQ(Said(u"action.ifthen LHSStorageString=a¶%Lost RHSStorageString=b¶ OperatorsStorageString=<>¶="),
            u"");
}

}  // namespace
