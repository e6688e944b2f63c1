#pragma once

#include "Runtime/Text.h"

#include <memory>

namespace Orvane {

// A dictionary that knows the forms of its words.
class ISpellingDictionary {
public:
  virtual ~ISpellingDictionary() = default;
  virtual bool Knows(TextView word) const = 0;
};

// The module `Orvane.Spelling`, whose function "Spelling" gives this. It is loaded only when there is something to
// check.
struct SpellingFunctions {
  // The rules of a language, and its words.
  std::unique_ptr<ISpellingDictionary> (*Open)(TextView affixFile, TextView dictionaryFile);
};

}  // namespace Orvane
