#include "Core/BuiltInActions/FlowControl/ExitLoopAction.h"

#include "Core/Actions/BaseIterator.h"

namespace Orvane {

void TExitLoopAction::Describe(ClassBuilder<TExitLoopAction>& c) {
  c.Base<TPMAction>().StoredAs(u"action.loop.exit").Title(u"Exit Loop");
}

Ref<TPMAction> TExitLoopAction::GetLoopAction() const {
  auto isLoop = [](const Ref<TPMAction>& action) {
    auto loop = Cast<IPMIteratorAction>(action);
    return loop && loop->IsLoopAction();
  };
  auto beginsBranches = [](const Ref<TPMAction>& action) {
    auto group = Cast<IPMAsyncGroupAction>(action);
    return group && group->RunsBranches();
  };
  for (auto action = GetParent(); action && !beginsBranches(action); action = action->GetParent())
    if (isLoop(action)) return action;
  return nullptr;
}

bool TExitLoopAction::Execute() {
  auto loop = GetLoopAction();
  if (!loop) Fail(u"No loop found.. the Exit Loop action must be inside a loop or iterator.");
  Cast<IPMIteratorAction>(loop)->ExitLoop();
  return true;
}

}  // namespace Orvane
