#pragma once

#include "Core/Actions/FolderTree.h"

// What goes wrong in a part of an action's work, with a complaint in front of the reason. Failures that say all
// themselves pass through.
namespace Orvane {

// The action fails, and the log has a line for each of the two.
template <class Work> auto TryOrExplain(TPMAction& action, TextView complaint, Work work) {
  try {
    return work();
  } catch (const EFailAction&) {
    throw;
  } catch (const Exception& error) {
    action.LogError(complaint);
    Fail(ReasonOf(error));
  }
}

// It is raised again, as one message.
template <class Work> auto TryOrRaise(TextView complaint, Work work) {
  try {
    return work();
  } catch (const EFailAction&) {
    throw;
  } catch (const Exception& error) {
    throw Exception(Concat({complaint, ReasonOf(error)}));
  }
}

}  // namespace Orvane
