#include "Core/Actions/BaseIterator.h"

#include "Core/Actions/ActionScript.h"
#include "Core/Actions/Complaints.h"
#include "Core/Variables/VariableNamespace.h"
#include "Runtime/Numbers.h"

namespace Orvane {

void TPMBaseIterator::Describe(ClassBuilder<TPMBaseIterator>& c) {
  c.Base<TPMAction>();
  c.Published(u"PMVariable", &TPMBaseIterator::GetPMVariable, &TPMBaseIterator::SetPMVariable);
  c.Published(u"IterationCount", &TPMBaseIterator::GetIterationCount, &TPMBaseIterator::SetIterationCount)
      .NotStored();
  c.Published(u"CurrentIteration", &TPMBaseIterator::GetCurrentIteration);
  c.Published(u"VariableNotCompulsory", &TPMBaseIterator::FVariableNotCompulsory).NotStored();
  c.Published(u"FailIfNoIterations", &TPMBaseIterator::FFailIfNoIterations);
  c.Event(u"OnFirstRun");
  c.Event(u"OnAfterInitialisation", {{u"IterationCount"}});
  c.Event(u"OnAfterEachIteration", {{u"Iteration"}});
  c.Event(u"OnBeforeEachIteration", {{u"Iteration"}});
  c.Captions({u"PMVariable=Loop Value Variable", u"FailIfNoIterations=Fail if no iterations"});
  c.Help({u"PMVariable=The name of the variable that is set to the loop value for each iteration",
          u"FailIfNoIterations=Fail the action if no iterations will be performed"});
  c.Hide({u"IterationCount", u"CurrentIteration", u"VariableNotCompulsory"});
}

// ---- State ----

template <class T> void TPMBaseIterator::Set(std::atomic<T> TPMBaseIterator::*field, T value) {
  this->*field = value;
  if (auto shown = Cast<TPMBaseIterator>(GetInjected())) shown->Set(field, value);
}

void TPMBaseIterator::SetIterationCount(int32_t value) {
  Set(&TPMBaseIterator::FIterationCount, value);
  Set(&TPMBaseIterator::FIsCountKnown, true);
}

void TPMBaseIterator::Reset() {
  if (!FInitialised) return;
  for (auto flag : {&TPMBaseIterator::FIsCountKnown, &TPMBaseIterator::FInitialised,
                    &TPMBaseIterator::FLoopFinished, &TPMBaseIterator::FExitLoopCalled})
    Set(flag, false);
}

bool TPMBaseIterator::NoMoreIterations() {
  if (FExitLoopCalled) return true;
  return FInitialised && !(FIsCountKnown && FIterationCount >= FCurrentIteration);
}

Text TPMBaseIterator::GetStatusText() const {
  Text text = TPMAction::GetStatusText();
  if (!text.starts_with(u"Completed")) return text;
  return GetIteratorStatusText(!FInitialised || FLoopFinished, FPassCount,
                               FIsCountKnown ? FIterationCount.load() : -1);
}

// ---- Passes ----

bool TPMBaseIterator::Execute() {
  if (FLoopFinished) ResetChildrenAtRuntime(true);  // it is entered again
  bool result = FInitialised ? TryAdvance() : TryInitialise();
  if (result && NoMoreIterations()) result = TryCleanUp();
  if (!result && FInitialised) Set(&TPMBaseIterator::FLoopFinished, true);
  return result;
}

bool TPMBaseIterator::TryInitialise() {
  try {
    Initialise();
    return true;
  } catch (const std::exception& error) {
    Set(&TPMBaseIterator::FInitialised, false);  // or another try would go on with the next item
    if (!dynamic_cast<const EIteratorException*>(&error)) LogError(u"The iterator could not be initialised.");
    if (Text message = MessageOf(error); !message.empty()) LogError(message);
    return false;
  }
}

void TPMBaseIterator::Initialise() {
  Set(&TPMBaseIterator::FExitLoopCalled, false);
  Set(&TPMBaseIterator::FPassCount, 0);
  FWalkError = std::nullopt;
  CallOnFirstRunScriptEvent(*this);
  if (!BeforeFirstIteration()) throw Exception({});
  Set(&TPMBaseIterator::FCurrentIteration, 1);
  Set(&TPMBaseIterator::FInitialised, true);
  bool hasItem = !NoMoreIterations();
  if (FFailIfNoIterations && !hasItem)
    throw EIteratorException(u"Failing because there are no iterations to perform.");
  CheckVariable();
  if (hasItem) TakeValue();
  CallOnAfterInitialisationEvent(*this, FIterationCount);
}

void TPMBaseIterator::CheckVariable() {
  if (FPMVariable.empty()) {
    if (!FVariableNotCompulsory) throw EIteratorException(u"No variable has been set for the iterator.");
  } else {
    CheckLoopVariable(*this, FPMVariable);
  }
}

bool TPMBaseIterator::TryAdvance() {
  try {
    if (FWalkError) throw EIteratorException(*std::exchange(FWalkError, std::nullopt));
    Advance();
    return true;
  } catch (const EIteratorException& error) {
    if (!error.Message().empty()) LogError(error.Message());
  } catch (const std::exception& error) {
    LogError(u"Error updating iterator status after iteration #", IntToText(FCurrentIteration), u" : ");
    LogError(MessageOf(error));
  }
  return false;
}

void TPMBaseIterator::Advance() {
  CallOnAfterEachIterationScript(*this, FCurrentIteration);
  AfterEachIteration();
  Set(&TPMBaseIterator::FCurrentIteration, FCurrentIteration + 1);
  if (NoMoreIterations()) {
    LogSuccess(u"No more items found - iteration ended");
    ExitLoop();
    return;
  }
  try {
    TakeValue();
  } catch (const EIteratorException&) {
    throw;
  } catch (const std::exception& error) {
    throw Exception(u"Error Setting Variable: " + MessageOf(error));
  }
}

void TPMBaseIterator::TakeValue() {
  Variant value = GetCurrentValue();
  Set(&TPMBaseIterator::FPassCount, FPassCount + 1);
  if (FPMVariable.empty()) return;
  SetVariable(FPMVariable, value, GetValueTraits());
  const Text shown = value.CanConvertToText() ? value.ToText() : Text();
  LogInfo(u"Variable ", FPMVariable, u" set to ", IsVariableSecret(FPMVariable) ? cHiddenSecret : shown);
}

bool TPMBaseIterator::TryCleanUp() {
  try {
    AfterLastIteration();
    return true;
  } catch (const EIteratorException& error) {
    LogError(error.Message());
  } catch (const std::exception& error) {
    LogError(u"Error cleaning up after iterator : ", MessageOf(error));
  }
  return false;
}

// ---- The way through the children ----

TPMNextAction TPMBaseIterator::GetNextActionSource(TPMNextActionSourceState state,
                                                   TPMNextAction /*proposed*/) {
  if (!FInitialised) return TPMNextAction::naDelegateToParent;
  TPMNextAction next = TPMNextAction::naSelf;
  bool isFinished = FLoopFinished;
  try {
    next = GetNextActionSourceEx(*this, state, {FInitialised, NoMoreIterations(), FCurrentIteration},
                                 isFinished);
  } catch (const std::exception& error) {
    FWalkError = MessageOf(error);
  }
  // Without children the walk doesn't come back by itself: only scripts need further passes then.
  if (next == TPMNextAction::naFirstChild && !GetFirstExcutableChildAction()) {
    if (HasScriptsOfPasses()) next = TPMNextAction::naSelf;
    else isFinished = true;
  }
  Set(&TPMBaseIterator::FLoopFinished, isFinished);
  if (state == TPMNextActionSourceState::nsAfterChildren) Set(&TPMBaseIterator::FExitLoopCalled, false);
  return next;
}

bool TPMBaseIterator::HasScriptsOfPasses() const {
  return GetFilledScript(u"OnBeforeEachIteration") || GetFilledScript(u"OnAfterEachIteration");
}

TPMNextAction GetNextActionSourceEx(TPMAction& action, TPMNextActionSourceState state,
                                    const TIteratorProgress& progress, bool& loopFinished) {
  using enum TPMNextAction;
  if (!progress.IsInitialised) return naDelegateToParent;
  bool isBefore = state == TPMNextActionSourceState::nsBeforeChildren;
  if (progress.NoMoreIterations) {
    if (!isBefore) action.SetActionStatus(TPMActionStatus::bsCompleted);
    loopFinished = true;
    return naDelegateToParent;
  }
  if (!isBefore) return naSelf;
  CallOnBeforeEachIterationScript(action, progress.Iteration);
  return naFirstChild;
}

Text GetIteratorStatusText(bool isFinished, int32_t iteration, int32_t iterationCount) {
  bool isCountKnown = iterationCount >= 0;
  if (isFinished)
    return u"Completed x " + IntToText(isCountKnown ? std::min(iteration, iterationCount) : iteration);
  Text number = IntToText(iteration), count = IntToText(iterationCount);
  Text text = Concat({u"Iteration ", number, isCountKnown ? u" of " + count : Text()});
  constexpr size_t widest = 17;
  return text.size() <= widest ? text : Concat({number, isCountKnown ? u"/" + count : Text()});
}

// ---- Scripts ----

namespace {

void CallIteratorScript(TPMAction& action, TextView name, TextView parameter = {}, int32_t value = 0) {
  TScriptCall call(action, name);
  if (!call) return;
  if (!parameter.empty()) call[parameter] = value;
  try {
    call.Run();
  } catch (const std::exception& error) {
    LogFramed(action, TStatusTag::Error, [&] {
      action.LogError(u"Error in ", name, u" : ", MessageOf(error));
      if (parameter == u"Iteration")
        action.LogError(u"Iterator stopped after ", IntToText(value), u" iterations");
    });
    throw Exception(u"Script error : ");
  }
}

}  // namespace

void CheckLoopVariable(TPMAction& action, TextView name) {
  const auto variables = action.GetVariableNameSpace();
  const auto variable = variables ? variables->ResolveVariable(name) : nullptr;
  if (!variable) throw EIteratorException(Concat({u"Iterator variable ", name, u" has not been defined."}));
  if (variable->GetVariableScope() == TVariableScope::vtEnvironment)
    action.LogWarning(u"The loop changes the environment variable ", variable->GetName(),
                      u" for all programs: define a variable of this name in the project");
}

void CallOnFirstRunScriptEvent(TPMAction& action) { CallIteratorScript(action, u"OnFirstRun"); }
void CallOnAfterInitialisationEvent(TPMAction& action, int32_t iterationCount) {
  CallIteratorScript(action, u"OnAfterInitialisation", u"IterationCount", iterationCount);
}
void CallOnBeforeEachIterationScript(TPMAction& action, int32_t iteration) {
  CallIteratorScript(action, u"OnBeforeEachIteration", u"Iteration", iteration);
}
void CallOnAfterEachIterationScript(TPMAction& action, int32_t iteration) {
  CallIteratorScript(action, u"OnAfterEachIteration", u"Iteration", iteration);
}

}  // namespace Orvane
