/*
 * Declares the conditional action and the way its terms are kept. Terms aren't objects: a TTerm is
 * put together from three lists whenever it is asked for, so changing one has no effect on the
 * action. Changes go through SetOperators, DeleteTerm and the setters of the first term. A new
 * action already has one term, which compares two empty texts with "=".
 */
#pragma once

#include "Core/BuiltInActions/DecisionAction.h"
#include "Core/BuiltInActions/FlowControl/IfComparison.h"

namespace Orvane {

enum class TPMIfTermJoiner { jwAnd, jwOr };
inline void Describe(EnumBuilder<TPMIfTermJoiner>& e) { e.Members(u"jwAnd jwOr"); }

// Runs its children if its terms hold, each of which compares two values.
class TPMIfThenAction : public TDecisionAction<TPMAction> {
public:
  static void Describe(ClassBuilder<TPMIfThenAction>& c);
  void AfterConstruction() override;
  TPMActionType GetActionType() const override { return TPMActionType::atIfThenAction; }
  Text GetFormattedDescription() const override;
  bool Execute() override;
  void TellMistakes(const TTellMistake& tell) const override;

  int32_t GetTermCount() const;
  // An operator that is missing or unknown comes back as coEqual.
  TPMIfOperator GetOperators(int32_t index) const { return GetTerm(index).Operator; }
  void SetOperators(int32_t index, TPMIfOperator value);
  void DeleteTerm(int32_t index);

  // Of the first term.
  Text GetValue1() const { return GetTerm(0).Left; }
  void SetValue1(const Text& value) { SetFirstValue(FLeftValues, value); }
  TPMIfOperator GetOperator() const { return GetOperators(0); }
  void SetOperator(TPMIfOperator value) { SetOperators(0, value); }
  Text GetValue2() const { return GetTerm(0).Right; }
  void SetValue2(const Text& value) { SetFirstValue(FRightValues, value); }

private:
  struct TTerm {
    Text Left;
    TPMIfOperator Operator;
    Text Right;
    // With the texts as written, before variables are expanded.
    Text ToText() const;
  };
  TTerm GetTerm(int32_t index) const;
  // Shared by TellMistakes, which passes every unknown operator on, and CheckOperators, which
  // fails at the first.
  void TellUnknownOperators(const TTellMistake& tell) const;
  void CheckOperators() const;
  void SetFirstValue(TStrings& values, const Text& value);

  Text GetExpression() const;
  bool EvaluateTerms();
  bool EvaluateTerm(int32_t index);
  void WarnOfLineBreaks(const TTerm& raw, const Text& left, const Text& right, bool result);
  TIfComparison Compare(const TTerm& raw, const Text& left, const Text& right) const;

  // A line a term; a list that is too short has empty ones and "=".
  TStrings FLeftValues{u""}, FOperators{u"="}, FRightValues{u""};
  // Matters only with two or more terms.
  TPMIfTermJoiner FTermJoiner = TPMIfTermJoiner::jwOr;
  bool FShortCircuitEvaluation = true, FResultInLogTitle = true;
};

}  // namespace Orvane
