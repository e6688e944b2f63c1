#include "PlugIns/FileAndMiscPackage/Programs/ShellWords.h"

#include "Runtime/FileSystem.h"
#include "Runtime/Path.h"

#include <algorithm>
#include <utility>

namespace Orvane::Files {
namespace {

bool IsOneOf(char16_t c, TextView characters) { return characters.find(c) != TextView::npos; }

bool IsNamePart(char16_t c) {
  const bool isLetter = (LowerAscii(c) >= u'a' && LowerAscii(c) <= u'z') || c >= 0x80;
  return isLetter || IsDigit(c) || c == u'_';
}

class TShellReader {
public:
  TShellReader(TextView command, TShellWords& result) : FText(command), FResult(result) {}

  void Read() {
    while (FAt < FText.size() && ReadNext()) {
    }
    EndWord();
  }

private:
  char16_t Peek(size_t ahead = 0) const { return FAt + ahead < FText.size() ? FText[FAt + ahead] : u'\0'; }

  // False where the search ends.
  bool ReadNext() {
    const char16_t c = Peek();
    if (c == u'`' || FText.substr(FAt).starts_with(u"<<") || FText.substr(FAt).starts_with(u"$'")) return false;
    if (c == u'"') return ReadDoubleQuoted();
    if (c == u'\'') return ReadSingleQuoted();
    if (c == u'\\') ReadEscaped();
    else if (c == u'#' && !FIsInWord) FAt = std::min(FText.find(u'\n', FAt), FText.size());
    else if (IsOneOf(c, u" \t\r\n;&|()<>")) ReadSeparator(c);
    else Take(c);
    return true;
  }

  void ReadSeparator(char16_t c) {
    EndWord();
    const std::vector<Text>& words = FResult.Words;
    const bool isPartOfSign = FAt > 0 && IsOneOf(FText[FAt - 1], u"<>&");  // such as "2>&1"
    const bool isInBackground = c == u'&' && !isPartOfSign && !IsOneOf(Peek(1), u"&>");
    const bool entersFolder = FCommand < words.size() && words[FCommand] == u"cd";
    FResult.EntersFolderInBackground |= isInBackground && entersFolder;
    if (IsOneOf(c, u"\n;&|()") && !isPartOfSign) FCommand = words.size();
    FAt++;
  }

  bool ReadSingleQuoted() {
    FIsInWord = true;
    const size_t end = FText.find(u'\'', ++FAt);
    if (end == TextView::npos) return false;
    FWord += FText.substr(FAt, end - FAt);
    FAt = end + 1;
    return true;
  }

  bool ReadDoubleQuoted() {
    FIsInWord = true;
    for (FAt++; FAt < FText.size() && Peek() != u'"';) {
      if (Peek() == u'`' || (Peek() == u'$' && Peek(1) == u'(')) return false;
      if (Peek() == u'\\' && IsOneOf(Peek(1), u"$`\"\\\n")) FAt++;
      Take(Peek());
    }
    return FAt++ < FText.size();
  }

  void ReadEscaped() {
    const char16_t before = FAt > 0 ? FText[FAt - 1] : u' ', escaped = Peek(1);
    const bool endsName = IsNamePart(before) || IsOneOf(before, u".:}\"'");
    const bool isWithinName = FIsInWord && endsName && IsNamePart(escaped);
    if (isWithinName && FResult.WordWithLostBackslash.empty()) FResult.WordWithLostBackslash = WordAround();
    FAt++;
    if (escaped == u'\n') FAt++;
    else if (FAt < FText.size()) Take(escaped);
  }

  Text WordAround() const {
    constexpr TextView blanks = u" \t\r\n";
    const size_t begin = FText.find_last_of(blanks, FAt) + 1, end = FText.find_first_of(blanks, FAt);
    return Text(FText.substr(begin, std::min(end, FText.size()) - begin));
  }

  void Take(char16_t c) {
    FIsInWord = true;
    FWord += c;
    FAt++;
  }

  void EndWord() {
    if (std::exchange(FIsInWord, false)) FResult.Words.push_back(std::exchange(FWord, {}));
  }

  const TextView FText;
  TShellWords& FResult;
  size_t FAt = 0;
  Text FWord;
  bool FIsInWord = false;
  size_t FCommand = 0;  // the number of its first word
};

}  // namespace

TShellWords::TShellWords(TextView command) { TShellReader(command, *this).Read(); }

Text FindPathWithBackslash(const std::vector<Text>& words, TextView folder) {
  const auto isMisread = [&](const Text& word) {
    const size_t sign = word.find(u'\\');
    if (sign == Text::npos) return false;
    const size_t start = word.rfind(u'=', sign) + 1;  // "--file=/proj\a.tgz"
    const TextView parent = TextView(word).substr(start, sign - start), name = TextView(word).substr(sign + 1);
    // "\b" and the like stand in patterns, "\n" at the end of texts that are printed.
    const bool endsInLetter = name.size() == 1 || (name.size() > 1 && name[name.size() - 2] == u'\\');
    const bool isName = !name.empty() && !endsInLetter && IsNamePart(name[0]) &&
                        name.find_first_of(u"*+?[](){}^$|") == Text::npos;
    return isName && parent.find_first_not_of(u'/') != Text::npos &&
           FileSystem::DirectoryExists(Path::Absolute(parent, folder));
  };
  const auto found = std::ranges::find_if(words, isMisread);
  return found == words.end() ? Text() : *found;
}

}  // namespace Orvane::Files
