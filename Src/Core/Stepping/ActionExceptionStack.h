#pragma once

#include "Core/Actions/Forward.h"
#include "Runtime/Object.h"
#include "Runtime/Text.h"

#include <optional>
#include <vector>

namespace Orvane {

// Why a walk leaves the order of the tree. On its way out it passes through the Finally and the End of each
// Try block that it leaves.
struct TWalkExit {
  // While the walk leaves, a reason further down this list isn't replaced by one further up.
  enum class TReason { ExitLoop, ExitTarget, Failure, StopBuild };

  TReason Reason;
  bool Result = false;  // that a stop action asks for
  // The action that has led to it.
  Text ActionID;
  int32_t ActionInstance = 0;
  Text ActionDescription, Errors;
  Ref<TPMAction> Loop;  // which the run leaves
};

enum class TPMExceptionBlockType { ebTry, ebCatch, ebFinally };

// A Try action with the other parts of its block, some of which may be missing. Disabled actions and comments
// between them don't count.
struct TPMExceptionFrame {
  explicit TPMExceptionFrame(TPMAction& tryAction);

  Ref<TPMAction> TryAction, CatchAction, FinallyAction, EndAction;
  TPMExceptionBlockType CurrentBlock = TPMExceptionBlockType::ebTry;
  std::optional<TWalkExit> Pending;  // goes on after the End
};

// The Try blocks that a walk is in.
class TPMActionExceptionBlockStack {
public:
  bool IsFailurePending() const;

  // Must be called for each action before it runs: the action may begin a block, or a part of one.
  void StartBlock(TPMAction& action);
  // Called after an End action. Returns the exit that the block has held up, if any, which now goes on.
  std::optional<TWalkExit> EndBlock(const TPMAction& endAction);
  // Where the walk goes first: to a Catch, a Finally, an End, or to the Try once more. Null when no block is
  // left that it has to pass.
  Ref<TPMAction> Leave(const TWalkExit& exit);

private:
  std::vector<TPMExceptionFrame> FStack;  // the innermost one last
};

}  // namespace Orvane
