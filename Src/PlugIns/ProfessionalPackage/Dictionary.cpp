#include "PlugIns/ProfessionalPackage/Dictionary.h"

#include "Core/Utils/Files/FileReader.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Module.h"
#include "Runtime/Path.h"
#include "Runtime/RegularExpression.h"

#include <algorithm>

namespace Orvane::Professional {

TWordList::TWordList() {
  SetSorted(true);
  SetDuplicates(Duplicates::Ignore);
}

void TWordList::AddLinesOf(const Text& text) {
  for (TextView line : SplitLines(text))
    if (const TextView word = Trim(line); !word.empty()) Add(Text(word));
}

// The case of all letters: a sentence may begin with any of them.
int TWordList::CompareStrings(TextView a, TextView b) const { return LowerCase(a).compare(LowerCase(b)); }

void TDictionary::Load(const Text& file) {
  const Text affixes = Path::ChangeExtension(file, u".aff");
  if (FileSystem::FileExists(affixes))
    FLanguages.push_back(FunctionsOfModule<SpellingFunctions>("Spelling").Open(affixes, file));
  else FWords.AddLinesOf(TFileReader::LoadFromFile(file));
}

bool TDictionary::Knows(const Text& word) const {
  return FWords.Contains(word) || std::ranges::any_of(FLanguages, [&](auto& each) { return each->Knows(word); });
}

std::vector<Text> WordsToCheck(const Text& text, const TWordRules& rules) {
  static const TRegularExpression markup(u"</?[a-z!?][^<>]*>|&#?\\w+;", {RegExOption::IgnoreCase}),
      addresses(u"\\b(?:[a-z][a-z0-9+.-]*://|www\\.|mailto:)[^\\s<>]+|[^\\s<>]+@[^\\s<>]+\\.\\w+",
                {RegExOption::IgnoreCase}),
      wordsAndNumbers(u"[\\p{L}\\p{M}\\p{N}]+(?:['\u2019][\\p{L}\\p{M}\\p{N}]+)*"),
      letter(u"\\p{L}"), digit(u"\\p{N}");
  Text rest = text;
  if (rules.IgnoreURL) rest = addresses.Replace(rest, u" ");
  if (rules.IgnoreHTML) rest = markup.Replace(rest, u" ");
  std::vector<Text> words;
  for (const TMatch& match : wordsAndNumbers.Matches(rest)) {
    Text word = match.GetValue();
    if (!letter.IsMatch(word) || (rules.IgnoreNumbers && digit.IsMatch(word))) continue;
    if (rules.IgnoreUppercase && word == UpperCase(word) && word != LowerCase(word)) continue;
    words.push_back(ReplaceAll(word, u"\u2019", u"'"));
  }
  return words;
}

}  // namespace Orvane::Professional
