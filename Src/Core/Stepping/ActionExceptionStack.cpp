/*
 * Decides where a walk goes when it leaves the normal order inside Try blocks. StartBlock pushes a
 * frame for a Try and notes which part is running; Leave then picks the next part and holds the
 * exit in the frame. EndBlock removes the frame and hands that exit back, so that the walk can
 * carry it on to the outer blocks. Retry counts and caught errors are kept in the actions, not in
 * the frames.
 */
#include "Core/Stepping/ActionExceptionStack.h"

#include "Core/Actions/Action.h"
#include "Core/Actions/BlockActions.h"

#include <algorithm>

namespace Orvane {
namespace {

// Looks at the next enabled sibling only: if that has another type, the part counts as missing.
Ref<TPMAction> NextPart(const TPMAction& action, TPMActionType type) {
  auto next = action.GetNextEnabledSibling();
  return next && next->GetActionType() == type ? next : nullptr;
}

// The actions outlive the frame. Without this, a block entered again, as in a loop, would start
// with its retries used up and old errors in place.
void BeginBlock(const TPMExceptionFrame& frame) {
  frame.TryAction->SetRetryCount(0);
  if (auto handler = Cast<IPMCatchAction>(frame.CatchAction)) handler->SetException(false);
  if (auto end = Cast<IPMEndAction>(frame.EndAction)) end->StoreErrors({}, {});
}

TPMAction& CurrentPart(const TPMExceptionFrame& frame) {
  switch (frame.CurrentBlock) {
    case TPMExceptionBlockType::ebCatch: return *frame.CatchAction;
    case TPMExceptionBlockType::ebFinally: return *frame.FinallyAction;
    default: return *frame.TryAction;
  }
}

// Once more, if the Try has attempts left; or to the Catch.
Ref<TPMAction> HandleFailure(const TPMExceptionFrame& frame, const TWalkExit& exit) {
  // With 2 retries allowed, the count goes from 0 to 1 to 2, and the third failure leads to the
  // Catch: three passes in all.
  TPMAction& tryAction = *frame.TryAction;
  if (tryAction.GetRetryCount() < tryAction.GetMaxRetryAttempts()) {
    tryAction.SetRetryCount(tryAction.GetRetryCount() + 1);
    return frame.TryAction;
  }
  if (auto handler = Cast<IPMCatchAction>(frame.CatchAction)) {
    handler->SetErrors(exit.ActionDescription, exit.Errors);
    handler->SetException(true);
  }
  return frame.CatchAction;
}

// An exit out of a Finally may replace the one that has led there. A failure doesn't undo a stop, but makes
// its result a failure.
void Hold(TPMExceptionFrame& frame, const TWalkExit& exit) {
  auto& pending = frame.Pending;
  const bool isFailure = exit.Reason == TWalkExit::TReason::Failure;
  // Relies on the order of TReason. A StopBuild replaces a pending Failure, but a Failure after a
  // StopBuild only sets its result to false. Of two equal reasons, the later one stays.
  if (!pending || exit.Reason >= pending->Reason) pending = exit;
  else if (isFailure) pending->Result = false;
  if (auto end = Cast<IPMEndAction>(frame.EndAction); end && isFailure)
    end->StoreErrors(exit.ActionDescription, exit.Errors);
}

Ref<TPMAction> LeavePart(TPMExceptionFrame& frame, const TWalkExit& exit) {
  using enum TPMExceptionBlockType;
  if (exit.Reason == TWalkExit::TReason::Failure) {
    CurrentPart(frame).ResetChildrenAtRuntime(false);  // loops in it are left in the middle
    // Only a failure in the Try is retried or caught. One in the Catch or the Finally is held like
    // any other exit, as is one in a Try without a Catch.
    if (frame.CurrentBlock == ebTry)
      if (auto next = HandleFailure(frame, exit)) return next;
  }
  Hold(frame, exit);
  // Null if the block has no such part; Leave then drops the frame and asks the next outer one.
  return frame.FinallyAction && frame.CurrentBlock != ebFinally ? frame.FinallyAction : frame.EndAction;
}

}  // namespace

TPMExceptionFrame::TPMExceptionFrame(TPMAction& tryAction) : TryAction(&tryAction) {
  CatchAction = NextPart(tryAction, TPMActionType::atCatchAction);
  // The search goes on from the Try if there is no Catch, so a Try with only a Finally works too.
  FinallyAction = NextPart(CatchAction ? *CatchAction : tryAction, TPMActionType::atFinallyAction);
  const Ref<TPMAction>& last = FinallyAction ? FinallyAction : CatchAction;
  if (last) EndAction = NextPart(*last, TPMActionType::atEndAction);
}

bool TPMActionExceptionBlockStack::IsFailurePending() const {
  return std::ranges::any_of(FStack, [](auto& frame) {
    return frame.Pending && frame.Pending->Reason == TWalkExit::TReason::Failure;
  });
}

void TPMActionExceptionBlockStack::StartBlock(TPMAction& action) {
  TPMExceptionFrame* top = FStack.empty() ? nullptr : &FStack.back();
  switch (action.GetActionType()) {
    case TPMActionType::atTryAction:
      // A retry comes back to the Try whose frame is still on top. A new frame would set the retry
      // count to 0 again, and a Try that keeps failing would have no end.
      if (top && top->TryAction == &action) return;  // once more
      BeginBlock(FStack.emplace_back(action));
      return;
    case TPMActionType::atCatchAction:
      if (top && top->CatchAction == &action) top->CurrentBlock = TPMExceptionBlockType::ebCatch;
      return;
    case TPMActionType::atFinallyAction:
      if (top && top->FinallyAction == &action) top->CurrentBlock = TPMExceptionBlockType::ebFinally;
      return;
    default: return;
  }
}

std::optional<TWalkExit> TPMActionExceptionBlockStack::EndBlock(const TPMAction& endAction) {
  if (FStack.empty() || FStack.back().EndAction != &endAction) return std::nullopt;
  // Must be taken out before pop_back destroys the frame.
  auto pending = std::move(FStack.back().Pending);
  FStack.pop_back();
  return pending;
}

Ref<TPMAction> TPMActionExceptionBlockStack::Leave(const TWalkExit& exit) {
  while (!FStack.empty()) {
    TPMExceptionFrame& frame = FStack.back();
    if (exit.Loop && !frame.TryAction->IsUnder(*exit.Loop)) return nullptr;  // the loop is inside the block
    // The frame stays on the stack while its next part runs; EndBlock removes it later.
    if (auto next = LeavePart(frame, exit)) return next;
    FStack.pop_back();
  }
  return nullptr;
}

}  // namespace Orvane
