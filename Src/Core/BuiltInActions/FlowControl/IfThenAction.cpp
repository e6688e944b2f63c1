#include "Core/BuiltInActions/FlowControl/IfThenAction.h"

#include "Core/Actions/Complaints.h"
#include "Core/Variables/VariableReference.h"
#include "Runtime/Format.h"
#include "Runtime/LineBreaks.h"
#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane {
namespace {

constexpr TextView IfIndent = u"     ";

// As much of a value as belongs into one line of the log.
Text ShortIfValue(const TExpanded& value) {
  // Secrets are hidden before the text is cut, since a secret cut in two might no longer be
  // recognised. Up to 33 characters stay whole; 34 become 30 and three dots, so the result never
  // exceeds 33.
  const Text shown = TSecretsInSight::Hide(value.Shown());
  return shown.size() > 33 ? shown.substr(0, 30) + u"..." : shown;
}

}  // namespace

void TPMIfThenAction::Describe(ClassBuilder<TPMIfThenAction>& c) {
  c.Base<TPMAction>().StoredAs(u"action.ifthen").Title(u"If .. Then").HelpPage(2900, u"IfThenAction.html");
  // Each list is stored as a single text with a line for each term.
  auto storeLines = [&](TextView name, TStrings TPMIfThenAction::*lines) {
    c.Computed<Text>(
        name, [lines](const TPMIfThenAction& action) { return (action.*lines).GetText(); },
        [lines](TPMIfThenAction& action, const Text& text) { (action.*lines).SetText(text); });
    c.Hide({name});
  };
  storeLines(u"LHSStorageString", &TPMIfThenAction::FLeftValues);
  storeLines(u"RHSStorageString", &TPMIfThenAction::FRightValues);
  storeLines(u"OperatorsStorageString", &TPMIfThenAction::FOperators);
  // The same lists once more, as lists. They aren't stored, because the storage strings above hold
  // their lines already.
  c.Published(u"LHSValues", &TPMIfThenAction::FLeftValues).NotStored();
  c.Published(u"RHSValues", &TPMIfThenAction::FRightValues).NotStored();
  c.Published(u"Operator", &TPMIfThenAction::GetOperator, &TPMIfThenAction::SetOperator).Default();
  c.Published(u"Value1", &TPMIfThenAction::GetValue1, &TPMIfThenAction::SetValue1);
  c.Published(u"Value2", &TPMIfThenAction::GetValue2, &TPMIfThenAction::SetValue2);
  c.Published(u"TermJoiner", &TPMIfThenAction::FTermJoiner).Default();
  c.Published(u"ShortCircuitEvaluation", &TPMIfThenAction::FShortCircuitEvaluation).Default();
  c.Published(u"ResultInLogTitle", &TPMIfThenAction::FResultInLogTitle).Default();
  c.Help({u"Operator=How the two are compared. coIsSubstring: Value1 is in Value2; only there letter case "
          u"counts. coIsCSVMember: Value1 is one of the texts between the commas of Value2, where blanks count",
          u"Value1=The left side",
          u"Value2=The right side",
          u"LHSStorageString=For several comparisons, in place of Value1: the left sides, one a line",
          u"RHSStorageString=In place of Value2: the right sides, one a line",
          u"OperatorsStorageString=In place of Operator, one a line: =, <>, <, <=, >, >=, is in, is not in, "
          u"is in CSV, is not in CSV, starts with, does not start with, ends with, does not end with, "
          u"matches Regular Expression, does not match Regular Expression",
          u"TermJoiner=Whether all comparisons must hold or one",
          u"ShortCircuitEvaluation=Stops comparing as soon as the result is known",
          u"ResultInLogTitle=The title in the log has the result"});
}

void TPMIfThenAction::AfterConstruction() {
  TPMAction::AfterConstruction();
  SetExpandActionLogTitle(false);
}

// ---- Terms ----

int32_t TPMIfThenAction::GetTermCount() const {
  // The longest list counts, so no part that was written is ignored. Two left values with one
  // operator and one right value make two terms, the second of which compares with an empty text.
  return std::max({FLeftValues.GetCount(), FOperators.GetCount(), FRightValues.GetCount()});
}

TPMIfThenAction::TTerm TPMIfThenAction::GetTerm(int32_t index) const {
  auto lineOf = [index](const TStrings& lines) { return index < lines.GetCount() ? lines[index] : Text(); };
  // A line that is missing reads as an empty text, which TryGetOperator takes for coEqual. An
  // unknown operator also becomes coEqual here, which is why Execute calls CheckOperators before
  // it evaluates anything.
  return {lineOf(FLeftValues), TryGetOperator(lineOf(FOperators)).value_or(TPMIfOperator::coEqual),
          lineOf(FRightValues)};
}

void TPMIfThenAction::TellMistakes(const TTellMistake& tell) const {
  TDecisionAction::TellMistakes(tell);
  TellUnknownOperators(tell);
  // Operators that are left out matter only if another one was written. With three left values,
  // the single operator "<>" is told of, as terms 2 and 3 would use "="; a single "=" is not, as
  // the rest would be the same.
  const bool areAllEqual = std::ranges::all_of(
      FOperators.Texts(), [](const Text& text) { return TryGetOperator(text) == TPMIfOperator::coEqual; });
  if (FOperators.GetCount() < GetTermCount() && !areAllEqual)
    tell(u"There are fewer operators than comparisons: = counts for the rest. Write OperatorsStorageString with "
         u"one a line");
}

void TPMIfThenAction::TellUnknownOperators(const TTellMistake& tell) const {
  for (int32_t i = 0; i < FOperators.GetCount(); i++)
    if (!TryGetOperator(FOperators[i])) tell(NoSuchOperator(FOperators[i]));
}

// To compare in another way than was asked could do the opposite of it.
void TPMIfThenAction::CheckOperators() const {
  // Fail doesn't return, so the first unknown operator ends the check.
  TellUnknownOperators([](const Text& mistake) { Fail(mistake); });
  // A text that was given for the Operator property but not used doesn't show in the lines of
  // FOperators, so it is looked up separately.
  const Property& property = GetClass().PropertyNamed(u"Operator");
  if (const Text* unread = FindUnusedText(property.Name(), property.GetText(*this)))
    Fail(u"Operator can't be \"", *unread, u"\": write its name, such as coNotEqual");
}

Text TPMIfThenAction::TTerm::ToText() const {
  return Concat({Left, u" ", GetOperatorString(Operator), u" ", Right});
}

// Fills up with "=" until the line exists, which keeps the meaning of the terms between. With one
// operator, setting index 2 adds two lines and then replaces the last.
void TPMIfThenAction::SetOperators(int32_t index, TPMIfOperator value) {
  while (FOperators.GetCount() <= index) FOperators.Add(u"=");
  FOperators.Set(index, Text(GetOperatorString(value)));
}

// Each list is checked by itself because their lengths can differ. Later terms move down by one
// index.
void TPMIfThenAction::DeleteTerm(int32_t index) {
  for (TStrings* lines : {&FLeftValues, &FOperators, &FRightValues})
    if (index < lines->GetCount()) lines->Delete(index);
}

void TPMIfThenAction::SetFirstValue(TStrings& values, const Text& value) {
  if (GetObjectStates().Contains(TObjectState::osReading)) {
    // Files hold a value of several lines twice: first as if its lines were the values of several terms.
    TStrings lines;
    // The added line break makes an empty last line count: "a" gives one line, but "a" with a line
    // break behind it gives two.
    lines.SetText(value + Text(CrLf));
    for (int i = 1; i < lines.GetCount() && values.GetCount() > 1; i++) values.Delete(1);
  }
  if (values.IsEmpty()) values.Add(value);
  else values.Set(0, value);
}

Text TPMIfThenAction::GetFormattedDescription() const {
  const bool isAnd = FTermJoiner == TPMIfTermJoiner::jwAnd;
  Text description = u"If";
  for (int32_t i = 0; i < GetTermCount(); i++) {
    TTerm term = GetTerm(i);
    if (i > 0) description += isAnd ? u"  and " : u"  or ";
    description += Format(u" [%s] %s [%s]", {term.Left, GetOperatorString(term.Operator), term.Right});
  }
  return description;
}

Text TPMIfThenAction::GetExpression() const {
  const bool isAnd = FTermJoiner == TPMIfTermJoiner::jwAnd;
  Text expression = u"If ";
  for (int32_t i = 0; i < GetTermCount(); i++) {
    if (i > 0) expression += isAnd ? u"and " : u"or ";
    expression += Concat({u"( ", GetTerm(i).ToText(), u" ) "});
  }
  return expression;
}

// ---- The decision ----

bool TPMIfThenAction::Execute() {
  // Happens only if all three lists are empty; one line in any of them makes a term.
  if (GetTermCount() == 0) Fail(u"Error : No terms specified for evaluation.");
  CheckOperators();
  LogInfo(u"Expression:");
  LogInfo(IfIndent, GetExpression());
  LogInfo(u"Expanded Values:");
  // An exception from expanding or comparing becomes a failure of this action rather than a false
  // condition.
  const bool result = TryOrFail(u"Error : ", [&] { return EvaluateTerms(); });
  if (FResultInLogTitle) AddToLogTitle(BoolToText(result));
  // A false condition is no error, so both outcomes are logged as success.
  LogSuccess(result ? u"Expression evaluated True - child actions will be run"
                    : u"Expression evaluated False - child actions will be skipped");
  return Decide(result);
}

bool TPMIfThenAction::EvaluateTerms() {
  const bool isAnd = FTermJoiner == TPMIfTermJoiner::jwAnd;
  // Starts with the result that holds if no term objects: true for "and", false for "or". A term
  // equal to isAnd changes nothing, and any other one settles it. With "or" and the terms false,
  // true, false, the second makes the result true.
  bool result = isAnd;
  for (int32_t i = 0; i < GetTermCount(); i++) {
    if (EvaluateTerm(i) == isAnd) continue;
    result = !isAnd;  // for good
    // Without short circuit, the remaining terms are still expanded and logged, and can still
    // fail, but they can't turn the result back.
    if (FShortCircuitEvaluation) break;
  }
  return result;
}

bool TPMIfThenAction::EvaluateTerm(int32_t index) {
  const TTerm raw = GetTerm(index);
  const Text name = u"Term " + IntToText(index + 1);
  const TExpanded left = Expand(name + u" left hand value", raw.Left);
  const TExpanded right = Expand(name + u" rigth and value", raw.Right);
  // For the log only. The comparisons below use the full values.
  const Text shownLeft = ShortIfValue(left), shownRight = ShortIfValue(right);
  const TextView symbol = GetOperatorString(raw.Operator);

  if (!ComparesOrder(raw.Operator)) {
    // The message shows the right side because that is where the pattern of a regular expression
    // stands.
    const bool result = TryOrFail(Concat({u"Error : Could not evaluate expression \"", shownRight, u"\" : "}),
                                  [&] { return IsTextAsAsked(raw.Operator, left.Value, right.Value); });
    LogInfo(IfIndent, u"\"", shownLeft, u"\" ", symbol, u" \"", shownRight, u"\"");
    WarnOfLineBreaks(raw, left.Value, right.Value, result);
    return result;
  }
  // The unexpanded term goes along, since Compare needs the names of the variables, which the
  // expanded values no longer have.
  const auto [typeName, order] = Compare(raw, left.Value, right.Value);
  const bool result = IsOrderAsAsked(raw.Operator, order);
  LogInfo(IfIndent, shownLeft, u" ", symbol, u" ", shownRight, u"  [", typeName, u" comparison evaluates ",
          result ? u"true" : u"false", u"]");
  WarnOfLineBreaks(raw, left.Value, right.Value, result);
  return result;
}

// Evaluates the term a second time without the line breaks at the ends, and warns only if that
// changes the outcome. The result itself stays as it was. If the left value is "yes" with a line
// break and the right one "yes", "=" is false but would be true without the break, so a warning is
// logged.
void TPMIfThenAction::WarnOfLineBreaks(const TTerm& raw, const Text& left, const Text& right, bool result) {
  const Text a(WithoutLastLineBreaks(left)), b(WithoutLastLineBreaks(right));
  if (a == left && b == right) return;
  // For two date variables, Compare doesn't look at these texts, so both outcomes agree and there
  // is no warning.
  const bool expected = ComparesOrder(raw.Operator) ? IsOrderAsAsked(raw.Operator, Compare(raw, a, b).Order)
                                                    : IsTextAsAsked(raw.Operator, a, b);
  if (result != expected)
    LogWarning(u"Without the line break at the end of a value, this would be ", expected ? u"true" : u"false",
               u": write $(Name.Trim)");
}

// As texts, dates would depend on how they are formatted.
TIfComparison TPMIfThenAction::Compare(const TTerm& raw, const Text& left, const Text& right) const {
  const Text a = GetReferredVariable(raw.Left), b = GetReferredVariable(raw.Right);
  auto isDate = [&](const Text& name) { return GetVariableType(name) == TVariableType::btDateTime; };
  // Both sides must refer to date variables. A date against a literal text is compared by content,
  // as expanded.
  if (!isDate(a) || !isDate(b)) return CompareByContent(left, right);
  // Reads the variables themselves instead of the expanded texts.
  return {u"datetime", GetVariableValue(a).ToDateTime().Value <=> GetVariableValue(b).ToDateTime().Value};
}

}  // namespace Orvane
