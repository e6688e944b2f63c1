#include "Libraries/Yaml/Quoting.h"

#include "Libraries/Yaml/CharUtils.h"
#include "Libraries/Yaml/Scalars.h"
#include "Runtime/Numbers.h"

#include <algorithm>
#include <utility>

namespace Orvane {
namespace {

// Characters beyond ASCII that can't be seen, or that some reader takes for line breaks.
bool NeedsEscapeBeyondAscii(TextView text, size_t at) {
  char16_t c = text[at];
  return c <= 0xA0 || c == 0x2028 || c == 0x2029 || c == 0xFEFF || c >= 0xFFFE || IsLoneSurrogate(text, at);
}

// What is in a text, as classes of characters.
int ClassesOfText(TextView text) {
  int classes = 0;
  for (size_t i = 0; i < text.size(); i++) {
    if (text[i] < 128)
      classes |= CharClassTable[text[i]];
    else if (NeedsEscapeBeyondAscii(text, i))
      classes |= ccNeedsQuotes | ccNeedsEscape;
  }
  return classes;
}

// Words that this or another reader takes for more than a text.
bool IsSpecialWord(TextView text) {
  if (text.size() > 5) return false;
  for (TextView word : {u"true", u"false", u"null", u"yes", u"no", u"on", u"off"})
    if (SameText(text, word)) return true;
  return text == u"<<" || text == u"=";
}

// Other readers take more for numbers, such as "0_0" and "1_2.5".
bool IsNumberElsewhere(TextView text) {
  if (IsOfClass(text[0], ccAlpha) || text[0] == u'_') return false;
  const Text digits = ReplaceAll(text, u"_", u"");
  return TryDouble(digits) || TYAMLScalars::KindOf(digits) != TYAMLValueType::vtString;
}

bool BeginsLikeStructure(TextView text) {
  if ((text[0] == u'-' || text[0] == u'?') && (text.size() == 1 || text[1] == u' ')) return true;
  return text.substr(0, 3) == u"---" || text.substr(0, 3) == u"...";
}

bool NeedsQuotes(TextView text, int classes) {
  if (text.empty() || (classes & ccNeedsQuotes) || text.front() == u' ' || text.back() == u' ') return true;
  if (TYAMLScalars::KindOf(text) != TYAMLValueType::vtString || BeginsLikeStructure(text) || IsSpecialWord(text))
    return true;
  return !TYAMLScalars::IsPlainText(text) || IsNumberElsewhere(text);
}

void AppendYAMLEscape(char16_t c, Text& out) {
  using namespace std::string_view_literals;
  constexpr TextView characters = u"\0\a\b\t\n\v\f\r\x1B\"\\\x85\xA0\u2028\u2029"sv,
                     letters = u"0abtnvfre\"\\N_LP";
  static_assert(characters.size() == letters.size());
  out += u'\\';
  if (size_t at = characters.find(c); at != TextView::npos)
    out += letters[at];
  else if (c < 0x100)
    out += u'x' + HexText(c, 2);
  else
    out += u'u' + HexText(c, 4);
}

void AppendDoubleQuoted(TextView text, Text& out) {
  out += u'"';
  for (size_t i = 0; i < text.size(); i++) {
    bool escape =
        text[i] < 128 ? IsOfClass(text[i], ccJSONEscape | ccNeedsEscape) : NeedsEscapeBeyondAscii(text, i);
    escape ? AppendYAMLEscape(text[i], out) : out.push_back(text[i]);
  }
  out += u'"';
}

void AppendSingleQuoted(TextView text, Text& out) {
  out += u'\'';
  for (char16_t c : text) out.append(c == u'\'' ? 2 : 1, c);
  out += u'\'';
}

}  // namespace

bool TYAMLQuoting::NeedsQuoting(TextView text) { return NeedsQuotes(text, ClassesOfText(text)); }

void TYAMLQuoting::Append(TextView text, bool always, Text& out) {
  const int classes = ClassesOfText(text);
  if (!always && !NeedsQuotes(text, classes))
    out += text;
  else if (classes & ccNeedsEscape)
    AppendDoubleQuoted(text, out);
  else
    AppendSingleQuoted(text, out);
}

// Blocks have no escapes, and their line breaks are read as line feeds.
bool TYAMLBlockLines::IsPossible() const {
  if (FText.find_first_not_of(u'\n') == TextView::npos) return false;
  for (size_t i = 0; i < FText.size(); i++) {
    char16_t c = FText[i];
    if (c < 32 ? c != u'\n' && c != u'\t' : c >= 127 && NeedsEscapeBeyondAscii(FText, i)) return false;
  }
  return true;
}

// By itself, a reader would take a blank for indentation, and some refuse a tab there.
bool TYAMLBlockLines::NeedsIndentation() const {
  return IsOfClass(FText[FText.find_first_not_of(u'\n')], ccWhitespace);
}

char16_t TYAMLBlockLines::Chomping() const {
  size_t breaks = FText.size() - FText.find_last_not_of(u'\n') - 1;
  return breaks == 0 ? u'-' : breaks == 1 ? u'\0' : u'+';
}

// Folding takes one line break away between lines that begin with no blank: there, an empty line makes up for it.
bool TYAMLBlockLines::Next(TextView& line) {
  if (FText.empty()) return false;
  line = FText.substr(0, FText.find(u'\n'));
  const bool isPlain = !line.empty() && !IsOfClass(line[0], ccWhitespace);
  if (FFolded && isPlain && FAfterText && !std::exchange(FHasExtraLine, true)) {
    line = {};
    return true;
  }
  FHasExtraLine = false;
  if (!line.empty()) FAfterText = isPlain;
  FText.remove_prefix(std::min(line.size() + 1, FText.size()));
  return true;
}

}  // namespace Orvane
