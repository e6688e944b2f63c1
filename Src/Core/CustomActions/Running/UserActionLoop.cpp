#include "Core/CustomActions/Running/UserActionLoop.h"

#include "Core/CustomActions/Running/UserAction.h"
#include "Runtime/Numbers.h"

namespace Orvane {
namespace {

template <class Question>
auto Ask(TextView complaint, Question question) {
  try {
    return question();
  } catch (const EIteratorException&) {
    throw;
  } catch (const std::exception& error) {
    throw Exception(Concat({complaint, MessageOf(error)}));
  }
}

}  // namespace

void TUserActionLoop::Reset() {
  FInitialised = FFinished = FExitLoop = false;
  FWalkError = std::nullopt;
}

bool TUserActionLoop::NoMoreIterations() const {
  return FExitLoop || (FInitialised && FIterationCount < FCurrentIteration);
}

Variant TUserActionLoop::GetSetting(TextView name) const {
  const TStoreProperty* property = FAction.GetPropertyStore()->Find(name);
  if (!property)
    throw EIteratorException(Concat({u"Iterator action invalid. ", name, u" Property not found."}));
  return property->GetValue();
}

bool TUserActionLoop::Execute(const TUserActionItems& items) {
  if (FFinished) FAction.ResetChildrenAtRuntime(true);  // it is entered again
  const bool isFirst = !FInitialised;
  try {
    if (FWalkError) throw EIteratorException(*std::exchange(FWalkError, std::nullopt));
    if (isFirst)
      Initialise(items);
    else
      Advance(items);
    return true;
  } catch (const EIteratorException& error) {
    if (!error.Message().empty()) FAction.LogError(error.Message());
  } catch (const std::exception& error) {
    if (isFirst)
      FAction.LogError(u"The iterator could not be initialised.");
    else
      FAction.LogError(u"Error updating iterator status after iteration #", IntToText(FCurrentIteration),
                       u" : ");
    if (const Text message = MessageOf(error); !message.empty()) FAction.LogError(message);
  }
  FInitialised = false;  // another try begins anew
  return false;
}

void TUserActionLoop::Initialise(const TUserActionItems& items) {
  FExitLoop = false;
  GetSetting(u"Variable");
  const bool failIfNoIterations = GetSetting(u"FailIfNoIterations").ToBool();
  CallOnFirstRunScriptEvent(FAction);
  FItems = Make<TStrings>();
  const bool isReady = Ask(u"Error occurred in OnInitialiseIterator: ",
                           [&] { return items.Code.InitialiseIterator(items.Context, FItems); });
  if (!isReady) throw Exception({});
  FIterationCount = FItems->GetCount();
  FAction.LogInfo(u"Iterator initialised with ", IntToText(FIterationCount), u" items");
  FCurrentIteration = 1;
  FInitialised = true;
  if (failIfNoIterations && NoMoreIterations())
    throw EIteratorException(u"Failing because there are no iterations to perform.");
  CheckVariable(items);
  if (!NoMoreIterations()) TakeValue(items);
  CallOnAfterInitialisationEvent(FAction, FIterationCount);
}

void TUserActionLoop::CheckVariable(const TUserActionItems& items) const {
  const Text variable = GetSetting(u"Variable").ToText();
  if (variable.empty()) {
    if (items.Code.IsVariableCompulsory(items.Context))
      throw EIteratorException(u"No variable has been set for the iterator.");
  } else {
    CheckLoopVariable(FAction, variable);
  }
}

void TUserActionLoop::Advance(const TUserActionItems& items) {
  CallOnAfterEachIterationScript(FAction, FCurrentIteration);
  FCurrentIteration++;
  if (NoMoreIterations()) return;
  try {
    TakeValue(items);
  } catch (const EIteratorException&) {
    throw;
  } catch (const std::exception& error) {
    throw Exception(u"Error Setting Variable: " + MessageOf(error));
  }
}

void TUserActionLoop::TakeValue(const TUserActionItems& items) {
  const Variant value = Ask(u"Error calling OnGetCurrentValue: ", [&] {
    return items.Code.GetCurrentValue(items.Context, FItems, FCurrentIteration);
  });
  const Text variable = GetSetting(u"Variable").ToText();
  if (variable.empty()) return;
  if (value.IsEmptyOrNull()) throw EIteratorException(u"OnGetCurrentValue has returned nothing.");
  FAction.SetVariable(variable, value);
}

TPMNextAction TUserActionLoop::GetNextActionSource(TPMNextActionSourceState state) {
  TPMNextAction next = TPMNextAction::naSelf;
  bool isFinished = FFinished;
  try {
    next = GetNextActionSourceEx(FAction, state, {FInitialised, NoMoreIterations(), FCurrentIteration},
                                 isFinished);
  } catch (const std::exception& error) {
    FWalkError = MessageOf(error);
  }
  FFinished = isFinished;
  if (state == TPMNextActionSourceState::nsAfterChildren) FExitLoop = false;
  // A loop without children makes all its passes here.
  const bool isAlone = next == TPMNextAction::naFirstChild && !FAction.GetFirstExcutableChildAction();
  return isAlone ? TPMNextAction::naSelf : next;
}

Text TUserActionLoop::GetStatusText(const Text& usual) const {
  if (!usual.starts_with(u"Completed")) return usual;
  return GetIteratorStatusText(!FInitialised || FFinished, FCurrentIteration, FIterationCount);
}

void TUserActionLoop::CopyStatus(const TUserActionLoop& other) {
  FCurrentIteration = other.FCurrentIteration.load();
  FIterationCount = other.FIterationCount.load();
  FInitialised = other.FInitialised.load();
  FFinished = other.FFinished.load();
}

}  // namespace Orvane
