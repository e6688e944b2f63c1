#include "Core/BuiltInActions/FlowControl/ForLoopAction.h"

#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane {

void TPMForLoop::Describe(ClassBuilder<TPMForLoop>& c) {
  c.Base<TPMBaseIterator>().StoredAs(u"action.forloop").Title(u"For Loop").HelpPage(5020, u"ForLoop.html");
  auto publish = [&](TextView name, TNumber TPMForLoop::*number) {
    c.Computed<int32_t>(
         Concat({name, u"Value"}), [number](const TPMForLoop& loop) { return (loop.*number).Fixed; },
         [number](TPMForLoop& loop, int32_t value) { (loop.*number).Fixed = value; })
        .Default();
    c.Computed<bool>(
         Concat({u"Use", name, u"Variable"}),
         [number](const TPMForLoop& loop) { return (loop.*number).UseVariable; },
         [number](TPMForLoop& loop, bool value) { (loop.*number).UseVariable = value; })
        .Default();
    c.Computed<TVariableName>(
        Concat({name, u"Variable"}), [number](const TPMForLoop& loop) { return (loop.*number).Variable; },
        [number](TPMForLoop& loop, const TVariableName& value) { (loop.*number).Variable = value; });
  };
  publish(u"From", &TPMForLoop::FFrom);
  publish(u"To", &TPMForLoop::FTo);
  publish(u"Step", &TPMForLoop::FStep);
  c.Published(u"SubtractOneFromVar", &TPMForLoop::FSubtractOneFromVar).Default();
  c.Published(u"LoopValueInLogTitle", &TPMForLoop::FLoopValueInLogTitle).Default();

  c.Captions({u"[For Loop]", u"FromValue=From Value", u"ToValue=To Value", u"StepValue=Step Value",
              u"UseFromVariable=Use From Variable", u"UseToVariable=Use To Variable",
              u"UseStepVariable=Use Step Variable", u"FromVariable=From Variable", u"ToVariable=To Variable",
              u"StepVariable=Step Variable", u"SubtractOneFromVar=Subtract One From To Variable"});
  c.Help({u"LoopValueInLogTitle=The title in the log has the number",
          u"FromValue=From Value (integer)", u"ToValue=To Value (integer)", u"StepValue=Step Value (integer)",
          u"UseFromVariable=Use From Variable (instead of the From value)",
          u"UseToVariable=Use To Variable (instead of the To value)",
          u"UseStepVariable=Use Step Variable (instead of the Step value)",
          u"FromVariable=Variable representing the From value. Counts only with UseFromVariable",
          u"ToVariable=Variable representing the To value. Counts only with UseToVariable",
          u"StepVariable=Variable representing the Step value. Counts only with UseStepVariable",
          u"SubtractOneFromVar=Subtracts 1 From the value of the To variable"});
}

Text TPMForLoop::GetFormattedDescription() const {
  const Text limits =
      Concat({u"For [ ", GetPMVariable(), u" ] = [ ", FFrom.ToText(), u" ] To [ ", FTo.ToText(), u" ]"});
  const bool isByOne = !FStep.UseVariable && FStep.Fixed == 1;
  return isByOne ? limits : Concat({limits, u" Step [ ", FStep.ToText(), u" ]"});
}

void TPMForLoop::TellMistakes(const TTellMistake& tell) const {
  TPMBaseIterator::TellMistakes(tell);
  if (MayHoldLeftovers()) return;
  const auto check = [&](TextView name, const TNumber& number, int32_t initial) {
    if (!number.PassesOverVariable(initial)) return;
    tell(Concat({name, u"Variable counts only with Use", name, u"Variable = True: now ", name, u" is ",
                 IntToText(initial)}));
  };
  check(u"From", FFrom, 0);
  check(u"To", FTo, 0);
  check(u"Step", FStep, 1);
}

// ---- Numbers ----

int64_t TPMForLoop::TNumber::GetValue(const TPMAction& action) const {
  if (!UseVariable) return Fixed;
  if (!action.IsVariableDefined(Variable)) throw Exception(u"Variable not defined : " + Variable);
  try {
    return action.GetVariableValue(Variable).ToInt();
  } catch (const Exception& error) {
    throw Exception(Concat({Variable, u" : ", MessageOf(error, action.IsVariableSecret(Variable))}));
  }
}

Text TPMForLoop::TNumber::ToText() const { return UseVariable ? Text(Variable) : IntToText(Fixed); }

int64_t TPMForLoop::GetTo() const { return FTo.GetValue(*this) - (FTo.UseVariable && FSubtractOneFromVar); }

int64_t TPMForLoop::GetLoopValue() const {
  const Text& name = GetPMVariable();
  return (name.empty() ? std::nullopt : TryInt(GetVariableAsString(name))).value_or(FLoopValue);
}

void TPMForLoop::SetLoopValue(int64_t value) {
  FLoopValue = value;
  if (!GetPMVariable().empty()) SetVariable(GetPMVariable(), value);
}

// ---- Passes ----

void TPMForLoop::TakeLimits() {
  FToInUse = GetTo();
  FStepInUse = GetStep();
}

bool TPMForLoop::BeforeFirstIteration() {
  TakeLimits();
  SetLoopValue(GetFrom());
  if (FStepInUse == 0) return true;
  const int64_t count = IsPastEnd() ? 0 : (FToInUse - FLoopValue) / FStepInUse + 1;
  SetIterationCount(int32_t(std::min<int64_t>(count, INT32_MAX)));
  return true;
}

Variant TPMForLoop::GetCurrentValue() {
  const Text &name = GetPMVariable(), value = IntToText(FLoopValue);
  LogSuccess(u"Looping with ", name, u" set to ", value);
  if (FLoopValueInLogTitle) AddToLogTitle(Concat({name, u" = ", value}));
  return FLoopValue;
}

void TPMForLoop::AfterEachIteration() {
  TakeLimits();
  SetLoopValue(GetLoopValue() + FStepInUse);
}

}  // namespace Orvane
