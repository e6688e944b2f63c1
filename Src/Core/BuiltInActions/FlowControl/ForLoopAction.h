#pragma once

#include "Core/Actions/BaseIterator.h"

namespace Orvane {

// Counts from one number to another. Start, end and step are given, or come from variables, which are read
// again after every pass.
class TPMForLoop : public TPMBaseIterator {
public:
  static void Describe(ClassBuilder<TPMForLoop>& c);
  TPMForLoop() { SetVariableNotCompulsory(true); }
  Text GetFormattedDescription() const override;
  void TellMistakes(const TTellMistake& tell) const override;

  int64_t GetFrom() const { return FFrom.GetValue(*this); }
  int64_t GetTo() const;
  int64_t GetStep() const { return FStep.GetValue(*this); }
  int64_t GetLoopValue() const;  // what the loop variable has been made since the pass began
  void SetLoopValue(int64_t value);

protected:
  bool BeforeFirstIteration() override;
  bool NoMoreIterations() override { return GetExitLoopCalled() || IsPastEnd(); }
  Variant GetCurrentValue() override;
  void AfterEachIteration() override;

private:
  struct TNumber {
    int64_t GetValue(const TPMAction& action) const;
    Text ToText() const;  // as it is given
    // Whether a variable is named in vain: the number counts, which nobody has written.
    bool PassesOverVariable(int32_t initial) const {
      return !UseVariable && !Variable.empty() && Fixed == initial;
    }

    int32_t Fixed;
    bool UseVariable = false;
    TVariableName Variable = {};
  };
  void TakeLimits();
  bool IsPastEnd() const { return FStepInUse < 0 ? FLoopValue < FToInUse : FLoopValue > FToInUse; }

  TNumber FFrom{0}, FTo{0}, FStep{1};
  bool FSubtractOneFromVar = false, FLoopValueInLogTitle = true;

  int64_t FToInUse = 0, FStepInUse = 1, FLoopValue = 0;
};

}  // namespace Orvane
