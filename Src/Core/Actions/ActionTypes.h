#pragma once

#include "Core/Utils/Types.h"

namespace Orvane {

enum class TPMActionStatus {
  bsReady,
  bsBreak,
  bsDoNotUseRemoved_CheckCondition,
  bsRunning,
  bsSkipped,  // passed over by the runner
  bsCompleted,
  bsError,
  bsErrorIgnored,
  bsDoNotUseRemoved_SwitchingList,
  bsCompletedSkipped  // ran, and decided that its children don't
};

// What the runner and the walk through the tree tell actions apart by.
enum class TPMActionType {
  atStandardAction, atCommentAction, atTryAction, atCatchAction, atFinallyAction, atEndAction, atIfThenAction,
  atSwitchAction, atCaseAction, atElseAction, atAsyncAction, atStopAction, atExitActionListAction,
  atRunActionListAction, atIteratorAction, atCheckIfAction, atCustomAction, atExitLoop, atIncludeProjectAction
};

// Where the walk goes on.
enum class TPMNextAction { naNone, naFirstChild, naSelf, naDelegateToParent, naParentNextSibling };
enum class TPMNextActionSourceState { nsBeforeChildren, nsAfterChildren };

enum class TMessageGroupType {
  gtMessages, gtConsole, gtActionProperties, gtTestResults, gtExecuteCondition, gtOther
};

// Holds the name of a variable; editors offer those that there are.
struct TVariableName : Text {
  using Text::Text;
};

}  // namespace Orvane
