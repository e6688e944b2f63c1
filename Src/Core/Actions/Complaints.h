#pragma once

#include "Core/Actions/Action.h"
#include "Core/Actions/OtherLetters.h"
#include "Runtime/Numbers.h"

// An error in a part of an action's work is logged behind a complaint, which says what was tried:
//
//   Call                                   What follows              The log has
//   TryOrFail(complaint, work)             the action fails          one line: complaint and message
//   TryOrExplain(action, complaint, work)  the action fails          two lines: complaint, then reason
//   TryOrRaise(complaint, work)            an Exception, to catch    what the caller makes of it
//   TItemIterator::TryOrEndLoop            the loop fails            one line: complaint and reason
//
// Failures that say all themselves (`Fail`) pass through. `MessageOf(error)` is all that an error says; given the
// value that was worked on, it hides a secret. `ReasonOf(error)` lacks the path that the complaint has named.
namespace Orvane {

// Raises what `explain` makes of an error.
template <class Work, class Explain> auto TryOrThrow(Work work, Explain explain) {
  try {
    return work();
  } catch (const EFailAction&) {
    throw;
  } catch (const std::exception& error) {
    throw explain(error);
  }
}

template <class Work> auto TryOrFail(TextView complaint, Work work) {
  return TryOrThrow(work, [&](auto& error) { return EFailAction(Concat({complaint, MessageOf(error)})); });
}
// For work with a value, such as a path, that the error may quote.
template <class Work> auto TryOrFail(TextView complaint, const TExpanded& value, Work work) {
  return TryOrThrow(work,
                    [&](auto& error) { return EFailAction(Concat({complaint, MessageOf(error, value)})); });
}

template <class Work> auto TryOrExplain(TPMAction& action, TextView complaint, Work work) {
  return TryOrThrow(work, [&](auto& error) {
    action.LogError(complaint);
    return EFailAction(ReasonOf(error));
  });
}

template <class Work> auto TryOrRaise(TextView complaint, Work work) {
  return TryOrThrow(work, [&](auto& error) { return Exception(Concat({complaint, ReasonOf(error)})); });
}

// Puts what `tell` logs between two lines of dashes, as errors in scripts are told.
template <class Tell> void LogFramed(TPMAction& action, TStatusTag tag, Tell tell) {
  const Text line(54, u'-');
  action.SendMessage(line, tag);
  tell();
  action.SendMessage(line, tag);
}
// For a script that runs when the action has done its work.
inline void LogErrorOfLateScript(TPMAction& action, TextView script, TextView complaint, bool hasSucceeded) {
  LogFramed(action, TStatusTag::Information, [&] {
    action.LogError(complaint);
    if (hasSucceeded)
      action.LogInfo(u"This Action did execute successfully however an error occurred in the ", script,
                     u" script.");
    else
      action.LogInfo(u"This Action did execute but failed, and an error occurred in the ", script,
                     u" Script.");
  });
}

// For files of tools that know no Unicode.
inline void WarnOfLostCharacters(TPMAction& action, const TEncoding& encoding, TextView text,
                                 const TExpanded& file) {
  if (encoding.CanEncode(text)) return;
  const Text codePage = IntToText(encoding.CodePage());
  action.LogWarning(u"Characters that code page ", codePage, u" lacks become \"?\" in ", file);
}

}  // namespace Orvane
