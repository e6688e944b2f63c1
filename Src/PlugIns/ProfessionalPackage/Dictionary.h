#pragma once

#include "Modules/Spelling/SpellingModule.h"
#include "Runtime/Strings.h"

namespace Orvane::Professional {

// Words, each once whatever its case.
class TWordList : public TStrings {
public:
  TWordList();
  void AddLinesOf(const Text& text);  // those that it lacks

protected:
  int CompareStrings(TextView a, TextView b) const override;
};

// The words that are right. Each file is a list with a word a line, or, when a file of the same name that ends in
// ".aff" lies beside it, a dictionary with the forms of its words.
class TDictionary {
public:
  void Load(const Text& file);
  bool Knows(const Text& word) const;

private:
  TWordList FWords;
  std::vector<std::unique_ptr<ISpellingDictionary>> FLanguages;
};

struct TWordRules {
  bool IgnoreHTML = true, IgnoreURL = true, IgnoreNumbers = true, IgnoreUppercase = false;
};
std::vector<Text> WordsToCheck(const Text& text, const TWordRules& rules);

}  // namespace Orvane::Professional
