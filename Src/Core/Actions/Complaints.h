#pragma once

#include "Core/Actions/FolderTree.h"
#include "Runtime/Numbers.h"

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

// For files of tools that know no Unicode.
inline void WarnOfLostCharacters(TPMAction& action, const TEncoding& encoding, TextView text,
                                 const TExpanded& file) {
  if (encoding.CanEncode(text)) return;
  const Text codePage = IntToText(encoding.CodePage());
  action.LogWarning(u"Characters that code page ", codePage, u" lacks become \"?\" in ", file);
}

}  // namespace Orvane
