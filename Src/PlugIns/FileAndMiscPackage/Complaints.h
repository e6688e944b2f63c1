#pragma once

#include "Core/Actions/Action.h"

// What goes wrong in a part of an action's work, with a complaint in front of the reason. Failures that say all
// themselves pass through.
namespace Orvane::Files {

// The message of an error of the system names the path, which may hold a secret.
inline Text ReasonFor(const std::exception& error) {
  const auto* system = dynamic_cast<const EOSError*>(&error);
  return system ? SystemMessage(system->Code()) : FromUtf8(error.what());
}

// The action fails, and the log has a line for each of the two.
template <class Work> auto TryOrExplain(TPMAction& action, TextView complaint, Work work) {
  try {
    return work();
  } catch (const EFailAction&) {
    throw;
  } catch (const std::exception& error) {
    action.LogError(complaint);
    Fail(ReasonFor(error));
  }
}

// It is raised again, as one message.
template <class Error = Exception, class Work> auto TryOrRaise(TextView complaint, Work work) {
  try {
    return work();
  } catch (const EFailAction&) {
    throw;
  } catch (const std::exception& error) {
    throw Error(Concat({complaint, ReasonFor(error)}));
  }
}

}  // namespace Orvane::Files
