#pragma once

#include "Runtime/Text.h"

#include <algorithm>

namespace Orvane {

// Whether names of files that were found are in a value. Others have chosen them: even line breaks may belong there.
enum class TFileNames {
  None,
  One,  // the value is a name, maybe with plain words around it, as "out/a b.o": one argument of a command
  Some  // names stand in it among other things, as in "-c a b.c"
};
// The same for a value that gets more than a plain word beside what it has.
constexpr TFileNames AmongMore(TFileNames names) { return names == TFileNames::One ? TFileNames::Some : names; }

// What is known of a value beside the value itself. It goes on to all that is made of it.
struct TValueTraits {
  bool IsSecret = false;  // it mustn't be shown
  // No "%" or "$" in it begins a reference: the engine supplied it, such as the path of a file. What a user has
  // written may well hold references, which are expanded wherever the value is used.
  bool IsLiteral = false;
  TFileNames FileNames = TFileNames::None;
  // It was there before variables were reset, or was made of such a value: the last run has kept it, or the caller has
  // given it, maybe for this run alone.
  bool IsKept = false, IsGiven = false, IsOfOneRun = false;
  // Such a value holds "%%" or "$$": in what is made of it, a plain sign stands there.
  bool HasEscapes = false;

  TValueTraits operator|(const TValueTraits& other) const {
    return {IsSecret || other.IsSecret,     IsLiteral || other.IsLiteral,
            std::max(FileNames, other.FileNames), IsKept || other.IsKept,
            IsGiven || other.IsGiven,       IsOfOneRun || other.IsOfOneRun,
            HasEscapes || other.HasEscapes};
  }
};

// Whether there is anything to expand; a text without is its own value.
inline bool MayHoldReferences(TextView text) {
  return std::ranges::any_of(text, [](char16_t c) { return c == u'%' || c == u'$'; });
}
inline bool HoldsEscapes(TextView text) {
  return text.find(u"%%") != TextView::npos || text.find(u"$$") != TextView::npos;
}

}  // namespace Orvane
