#include "Core/BuiltInActions/Lists/ListIterator.h"

#include "Core/Actions/ProjectObjectInUse.h"
#include "Core/ProjectObjects/ListObject.h"

namespace Orvane {

void TStackQueueIteratorAction::Describe(ClassBuilder<TStackQueueIteratorAction>& c) {
  using T = TStackQueueIteratorAction;
  c.Base<TPMAction>().StoredAs(u"action.stack-queue.iterator").Title(u"Stack/Queue Iterator");
  c.HelpPage(7080, u"Plugins\\StackAndQueues.html").OldClassName(u"TListIteratorAction");
  c.Published(u"ListName", &T::FListName);
  c.Published(u"ExpandVariables", &T::FExpandVariables).Default();
  c.Published(u"PMVariable", &T::FPMVariable);
  c.Published(u"VariableNotCompulsory", &T::FVariableNotCompulsory).NotStored();
  c.Published(u"FailIfNoIterations", &T::FFailIfNoIterations).Default();
  c.Help({u"ListName=The name of the stack or queue",
          u"ExpandVariables=References in the items count",
          u"PMVariable=The variable that gets the item of each pass",
          u"FailIfNoIterations=Fail if there was no item"});
}

Text TStackQueueIteratorAction::GetFormattedDescription() const {
  auto service = GetProjectObjectService();
  auto list =
      service ? Cast<TPMListObject>(service->GetRegisteredObject(FListName, Text(cListCategory))) : nullptr;
  return list ? Concat({u"Iterate ", list->GetListTypeText(), u" [", FListName, u"]"}) : GetActionName();
}

std::optional<TExpanded> TStackQueueIteratorAction::TakeItem() const {
  const TProjectObjectInUse<TPMListObject> list(*this, FListName, cListCategory);
  return list->TryPop();
}

bool TStackQueueIteratorAction::Execute() {
  if (FListName.empty()) Fail(u"The Stack/Queue name hasn't been set.");
  if (FPMVariable.empty() && !FVariableNotCompulsory) Fail(u"The Variable name hasn't been set.");
  const auto item = TakeItem();
  if (!item) {
    FIsDone = true;
    LogInfo(u"Stack/Queue is empty.");
    if (FFailIfNoIterations && FPasses == 0) Fail(u"No iterations done and Fail if no Iterations is set.");
    return true;
  }
  FPasses++;
  if (FPMVariable.empty()) return true;
  const bool expands = FExpandVariables && !item->IsLiteral;
  const TExpanded value = expands ? ExpandText(item->Value, false) : *item;
  SetVariable(FPMVariable, value.Value, item->Traits() | value.Traits());
  return true;
}

void TStackQueueIteratorAction::Reset() {
  FIsDone = false;
  FPasses = 0;
}

TPMNextAction TStackQueueIteratorAction::GetNextActionSource(TPMNextActionSourceState state,
                                                             TPMNextAction proposed) {
  if (!FIsDone) return state == TPMNextActionSourceState::nsAfterChildren ? TPMNextAction::naSelf : proposed;
  Reset();
  return TPMNextAction::naDelegateToParent;
}

}  // namespace Orvane
