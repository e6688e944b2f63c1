#pragma once

#include "Core/Actions/Action.h"
#include "Core/Actions/OtherLetters.h"
#include "Core/Variables/VariableReference.h"
#include "Runtime/LineBreaks.h"
#include "Runtime/Numbers.h"

// An error in a part of an action's work is logged behind a complaint, which says what was tried:
//
//   Call                                   What follows              The log has
//   TryOrFail(complaint, work)             the action fails          one line: complaint and message
//   TryOrExplain(action, complaint, work)  the action fails          two lines: complaint, then reason
//   TryOrRaise(complaint, work)            an Exception, to catch    what the caller makes of it
//   TItemIterator::TryOrEndLoop            the loop fails            one line: complaint and reason
//
// The reason lacks the path that an error of the system names, which may hold a secret. Where the complaint
// doesn't name that path, it is given behind the complaint: then the log has all of the error, but no secret.
//
// Failures that say all themselves (`Fail`) pass through.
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
template <class Work> auto TryOrFail(TextView complaint, const TExpanded& path, Work work) {
  return TryOrThrow(work, [&](auto& error) { return EFailAction(Concat({complaint, MessageOf(error, path)})); });
}

template <class Work> auto TryOrRaise(TextView complaint, Work work) {
  return TryOrThrow(work, [&](auto& error) { return Exception(Concat({complaint, ReasonOf(error)})); });
}
template <class Work> auto TryOrRaise(TextView complaint, const TExpanded& path, Work work) {
  return TryOrThrow(work, [&](auto& error) { return Exception(Concat({complaint, MessageOf(error, path)})); });
}

template <class Work> auto TryOrExplain(TPMAction& action, TextView complaint, Work work) {
  return TryOrThrow(work, [&](auto& error) {
    action.LogError(complaint);
    return EFailAction(ReasonOf(error));
  });
}
template <class Work>
auto TryOrExplain(TPMAction& action, TextView complaint, const TExpanded& path, Work work) {
  return TryOrExplain(action, complaint, [&] { return TryOrRaise({}, path, work); });
}

// For the path of what an action makes. The output of a program ends in a line break, which would become part of
// a name; those in the names of files that were found belong there.
inline void RefuseLineBreaks(TextView setting, TextView written, const TExpanded& path) {
  if (path.FileNames != TFileNames::None || !HasLineBreak(path.Value) || HasLineBreak(written)) return;
  Fail(setting, u" has a line break in it, which a variable has brought: write $(Name.Trim) in place of $(Name)");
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

// For a key that a script has set as a text, where it meant the value of a variable. It counts as it is written:
// files that were saved with it must stay readable.
inline void WarnOfReferenceAsKey(TPMAction& action, TextView setting, TextView key) {
  if (!GetReferenceOfPassword(key).empty())
    action.LogWarning(setting, u" is a reference, which counts as it is written. For the value of the variable "
                               u"Password, write Action.", setting, u" = Password; in a script.");
}

// For files of tools that know no Unicode.
inline void WarnOfLostCharacters(TPMAction& action, const TEncoding& encoding, TextView text,
                                 const TExpanded& file) {
  if (encoding.CanEncode(text)) return;
  const Text codePage = IntToText(encoding.CodePage());
  action.LogWarning(u"Characters that code page ", codePage, u" lacks become \"?\" in ", file);
}

}  // namespace Orvane
