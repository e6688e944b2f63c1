/*
 * Wraps PCRE2 for UTF-16 texts. An expression holds a shared RegExPattern, which compiles on first
 * need; a search puts pattern and text into a RegExSearch, and the matches it yields share that
 * object, so they can outlive both the expression and the caller's text. NextMatch continues from
 * there, and Matches, Replace and Split are loops over it. Inside, offsets count from 0 and come
 * in pairs of begin and end, while callers see positions from 1. Errors of the library come out as
 * ERegularExpressionError.
 */
#include "Runtime/RegularExpression.h"

#include "Runtime/Numbers.h"

// Must stand before the include: it makes the plain pcre2_ names mean the functions for 16-bit
// units, the size of char16_t.
#define PCRE2_CODE_UNIT_WIDTH 16
#include <pcre2.h>

#include <algorithm>
#include <atomic>
#include <mutex>

namespace Orvane {
namespace {

// Patterns come from projects. One that tries too many ways or takes too much memory fails instead of taking
// the build down with it.
constexpr uint32_t MostBacktracks = 10'000'000;
// The library counts this limit in KiB, so it comes to 256 MiB.
constexpr uint32_t MostMemoryInKiB = 256 * 1024;

PCRE2_SPTR UnitsOf(TextView text) { return reinterpret_cast<PCRE2_SPTR>(text.data()); }

Text PatternErrorText(int code) {
  char16_t buffer[256];
  int length = pcre2_get_error_message(code, reinterpret_cast<PCRE2_UCHAR*>(buffer), std::size(buffer));
  // A negative length reports a failure, and the text is then empty.
  return Text(buffer, length > 0 ? size_t(length) : 0);
}

// Compiled and EmptyMatches have no flag here: the constructor of TRegularExpression and
// RegExPattern::Find see to them.
uint32_t PatternFlags(RegExOptions options) {
  static constexpr std::pair<RegExOption, uint32_t> flags[] = {
      {RegExOption::IgnoreCase, PCRE2_CASELESS},
      {RegExOption::MultiLine, PCRE2_MULTILINE},
      {RegExOption::ExplicitCapture, PCRE2_NO_AUTO_CAPTURE},
      {RegExOption::SingleLine, PCRE2_DOTALL},
      {RegExOption::IgnorePatternSpace, PCRE2_EXTENDED},
      {RegExOption::ScriptEscapes, PCRE2_ALT_BSUX},
  };
  // With this flag a surrogate pair counts as one character, for "." as well.
  uint32_t set = PCRE2_UTF;
  for (auto [option, flag] : flags)
    if (options.Contains(option)) set |= flag;
  return set;
}

// Made once, on the first call, and then shared by all threads, which only read it. Any Unicode
// line break, and CR LF as one, ends a line for "^", "$" and ".".
pcre2_compile_context* CompileSettings() {
  static pcre2_compile_context* settings = [] {
    auto made = pcre2_compile_context_create(nullptr);
    pcre2_set_newline(made, PCRE2_NEWLINE_ANY);
    return made;
  }();
  return settings;
}

// Shared in the same way. A search that goes over a limit gets a negative code, from which Find
// makes an exception.
pcre2_match_context* MatchLimits() {
  static pcre2_match_context* limits = [] {
    auto made = pcre2_match_context_create(nullptr);
    pcre2_set_match_limit(made, MostBacktracks);
    pcre2_set_heap_limit(made, MostMemoryInKiB);
    return made;
  }();
  return limits;
}

bool IsInsidePair(TextView text, size_t at) {
  return at > 0 && at < text.size() && IsLowSurrogate(text[at]) && IsHighSurrogate(text[at - 1]);
}

// The library must never see half of a surrogate pair. Returns a copy with U+FFFD for each half, which keeps
// all positions; for a sound text, an empty text.
Text WithoutHalfPairs(TextView text) {
  Text copy;
  for (size_t i = 0; i < text.size(); i++) {
    if (!IsLoneSurrogate(text, i)) continue;
    // Copies at the first half found, so a sound text costs no more than the scan.
    if (copy.empty()) copy = text;
    copy[i] = 0xFFFD;
  }
  return copy;
}

}  // namespace

// One pattern with its compiled code, shared by copies of an expression and by their matches. The
// code doesn't change once it is made, so searches need no lock.
class RegExPattern {
public:
  RegExPattern(TextView pattern, RegExOptions options) : FPattern(pattern), FOptions(options) {}
  // The code is still null when the pattern was never used; the library accepts that.
  ~RegExPattern() { pcre2_code_free(FCode); }
  RegExPattern(const RegExPattern&) = delete;

  const pcre2_code* Code() const {
    if (const pcre2_code* code = FCode.load(std::memory_order_acquire)) return code;
    std::lock_guard guard(FCompiling);
    // Looks again under the lock, as another thread may have compiled meanwhile. When Compile
    // raises, the code stays null, and the next use tries again and raises again.
    if (!FCode) FCode = Compile();
    return FCode;
  }

  // Where the first match from `from` on and its groups begin and end; nothing when there is none. Behind an
  // empty match, the next match must not be empty at the same place.
  std::vector<size_t> Find(TextView text, size_t from, bool isBehindEmpty = false) const;

  // Compiles the pattern if need be, and so can raise. Group 0, the whole match, isn't counted.
  size_t GroupCount() const {
    uint32_t count = 0;
    pcre2_pattern_info(Code(), PCRE2_INFO_CAPTURECOUNT, &count);
    return count;
  }

private:
  pcre2_code* Compile() const;

  const Text FPattern;
  const RegExOptions FOptions;
  mutable std::mutex FCompiling;
  mutable std::atomic<pcre2_code*> FCode{nullptr};
};

pcre2_code* RegExPattern::Compile() const {
  // Raised on first use and not on construction, so a default TRegularExpression can exist without
  // a pattern.
  if (FPattern.empty()) throw ERegularExpressionError(u"A regular expression specified in RegEx is required");
  int error = 0;
  size_t offset = 0;
  pcre2_code* code = pcre2_compile(UnitsOf(FPattern), FPattern.size(), PatternFlags(FOptions), &error,
                                   &offset, CompileSettings());
  if (!code) {
    throw ERegularExpressionError(Concat(
        {u"Error in regular expression at offset ", UIntToText(offset), u": ", PatternErrorText(error)}));
  }
  pcre2_jit_compile(code, PCRE2_JIT_COMPLETE);  // where it can't, searches are just slower
  return code;
}

std::vector<size_t> RegExPattern::Find(TextView text, size_t from, bool isBehindEmpty) const {
  const pcre2_code* code = Code();
  // Searching from the middle of a pair would break the promise made by PCRE2_NO_UTF_CHECK below.
  if (IsInsidePair(text, from)) from++;
  // A start right at the end is still searched, since an empty match may be there.
  if (from > text.size()) return {};
  std::unique_ptr<pcre2_match_data, decltype(&pcre2_match_data_free)> found(
      pcre2_match_data_create_from_pattern(code, nullptr), pcre2_match_data_free);
  // Without EmptyMatches, "a*" finds nothing in "b". With it, just the place of the previous empty
  // match is barred.
  const uint32_t notEmpty = !FOptions.Contains(RegExOption::EmptyMatches) ? PCRE2_NOTEMPTY
                            : isBehindEmpty                               ? PCRE2_NOTEMPTY_ATSTART
                                                                          : 0;
  auto search = [&](uint32_t flags) {
    // The check for sound UTF-16 is left out, so callers must pass texts through WithoutHalfPairs
    // first.
    return pcre2_match(code, UnitsOf(text), text.size(), from, notEmpty | PCRE2_NO_UTF_CHECK | flags,
                       found.get(), MatchLimits());
  };
  int count = search(0);
  // Machine code has a small stack; the interpreter has the whole heap.
  if (count == PCRE2_ERROR_JIT_STACKLIMIT) count = search(PCRE2_NO_JIT);
  if (count == PCRE2_ERROR_NOMATCH) return {};
  if (count < 0)
    throw ERegularExpressionError(Concat({u"Error in regular expression: ", PatternErrorText(count)}));
  const size_t* offsets = pcre2_get_ovector_pointer(found.get());
  // The count is one more than the highest group that took part. For "(a)|(b)|(c)" in "b" it is 3:
  // the match, group 1 unset, group 2. Group 3 has no entry.
  return std::vector<size_t>(offsets, offsets + 2 * count);
}

// What all matches of one search share.
struct RegExSearch {
  RegExSearch(std::shared_ptr<const RegExPattern> pattern, std::shared_ptr<const Text> text,
              size_t end = TextView::npos)
      : Pattern(std::move(pattern)), FSubject(std::move(text)), FSound(WithoutHalfPairs(*FSubject)), FEnd(end) {}

  // Values and replacements come from the original text, in which half pairs are still as they
  // were.
  const Text& Subject() const { return *FSubject; }
  // Cuts the text at FEnd, so that "$" and lookaheads see its end there. Offsets fit the subject
  // too, as both texts have the same length.
  TextView Searched() const { return TextView(FSound.empty() ? *FSubject : FSound).substr(0, FEnd); }

  const std::shared_ptr<const RegExPattern> Pattern;

private:
  const std::shared_ptr<const Text> FSubject;
  // Made from FSubject and therefore declared behind it: members are initialized in this order.
  const Text FSound;  // empty when the subject itself is sound
  const size_t FEnd;
};

namespace {

TMatch FindFrom(std::shared_ptr<const RegExSearch> search, size_t from, bool isBehindEmpty = false) {
  std::vector<size_t> offsets = search->Pattern->Find(search->Searched(), from, isBehindEmpty);
  return offsets.empty() ? TMatch() : TMatch(std::move(search), std::move(offsets));
}

// Turns a position from 1 into an offset from 0. Position 0 is taken as 1.
size_t OffsetOf(size_t position) { return position > 0 ? position - 1 : 0; }

}  // namespace

// ---- Matches ----

Text TGroup::GetValue() const { return FSearch ? Copy(FSearch->Subject(), FIndex, FLength) : Text(); }

// The base is initialized before FOffsets, so the offsets are read before they are moved away.
// Offsets 4 and 7 give index 5 and length 3.
TMatch::TMatch(std::shared_ptr<const RegExSearch> search, std::vector<size_t> offsets)
    : TGroup(std::move(search), offsets[0] + 1, offsets[1] - offsets[0]), FOffsets(std::move(offsets)) {}

TGroup TMatch::GetGroup(size_t number) const {
  // Groups behind the last one that took part end up here and report no success, unlike the unset
  // ones before it.
  if (number >= GetGroupCount()) return {};
  size_t begin = FOffsets[2 * number], end = FOffsets[2 * number + 1];
  if (begin == PCRE2_UNSET) return TGroup(FSearch, 0, 0);
  return TGroup(FSearch, begin + 1, end - begin);
}

TGroup TMatch::GetGroup(TextView name) const {
  if (!FSearch) return {};
  PCRE2_SPTR first, last;
  // The library needs a name that ends in a zero, which a view needn't have; the temporary copy
  // lives until the call is over.
  int size = pcre2_substring_nametable_scan(FSearch->Pattern->Code(), UnitsOf(Text(name)), &first, &last);
  if (size < 0) return {};
  // Several groups of a pattern may have one name: it stands for the group that took part in the match.
  TGroup group = GetGroup(*first);
  // In the 16-bit library each entry of the name table begins with the number of its group. Index
  // 0 marks a group that took no part, so the loop goes on to the next of that name.
  for (PCRE2_SPTR entry = first + size; group.GetIndex() == 0 && entry <= last; entry += size)
    group = GetGroup(*entry);
  return group;
}

std::vector<TGroup> TMatch::GetGroups() const {
  std::vector<TGroup> groups;
  for (size_t i = 0; i < GetGroupCount(); i++) groups.push_back(GetGroup(i));
  return groups;
}

// Goes on where this match ended. With EmptyMatches, "a*" in "ba" finds an empty match at offset
// 0, then "a" at 1, then an empty one at 2; without the hint about empty matches the first would
// come again forever.
TMatch TMatch::NextMatch() const {
  return FSearch ? FindFrom(FSearch, FOffsets[1], FOffsets[0] == FOffsets[1]) : TMatch();
}

// ---- Replacement texts ----

namespace {

// Leaves the other letters alone: "hELLO" becomes "HELLO".
Text CapitalAtStart(Text text) {
  if (!text.empty()) text[0] = UpperCase(text.substr(0, 1))[0];
  return text;
}

// A word begins at the start and behind a blank or control character: "new york-city" becomes "New
// York-city".
Text CapitalAtEveryWord(Text text) {
  for (size_t i = 0; i < text.size(); i++)
    if (i == 0 || text[i - 1] <= u' ') text[i] = UpperCase(text.substr(i, 1))[0];
  return text;
}

// Expands the sequence that begins at the front of a replacement text, and takes it off there.
class ReplacementReader {
public:
  ReplacementReader(const TMatch& match, const RegExSearch& search) : FMatch(match), FSearch(search) {}

  // Needs a sign and at least one character behind it, which Result makes sure of. Each way
  // through takes at least these two off, so the loop there ends.
  void Expand(TextView& rest, Text& out) const {
    bool dollar = rest[0] == u'$';
    char16_t kind = rest[1];
    if (IsDigit(kind)) return AppendNumbered(rest, 1, out);
    // When the closing sign is missing, AppendNamed changes nothing, and the two characters go out
    // as plain text at the end.
    if (dollar ? kind == u'{' : rest.substr(1, 2) == u"g<")
      if (AppendNamed(rest, dollar ? 2 : 3, dollar ? u'}' : u'>', out)) return;
    // Without a digit behind it, such as in "\Ux", the letter has no special meaning and "\U"
    // stays.
    if (!dollar && TextView(u"ULFI").find(kind) != TextView::npos && rest.size() > 2 && IsDigit(rest[2])) {
      Text group;
      AppendNumbered(rest, 2, group);
      out += InCase(kind, std::move(group));
      return;
    }
    TextView subject = FSearch.Subject();
    size_t begin = FMatch.GetIndex() - 1, end = begin + FMatch.GetLength();
    // These work behind both signs. "+" gives the last group that took part, or the whole match
    // when there is none.
    if (kind == u'&') out += subject.substr(begin, end - begin);
    else if (kind == u'`') out += subject.substr(0, begin);
    else if (kind == u'\'') out += subject.substr(end);
    else if (kind == u'+') out += FMatch.GetGroup(FMatch.GetGroupCount() - 1).GetValue();
    else if (kind == u'_' && dollar) out += subject;
    else if (kind == u'$' || (kind == u'\\' && !dollar)) out += kind;
    else out += rest.substr(0, 2);
    rest.remove_prefix(2);
  }

private:
  // One digit, or two where there is such a group.
  void AppendNumbered(TextView& rest, size_t at, Text& out) const {
    size_t number = rest[at++] - u'0';
    if (at < rest.size() && IsDigit(rest[at])) {
      size_t longer = 10 * number + (rest[at] - u'0');
      // Asks the pattern and not the match, as a group that took no part still counts. With 12
      // groups "$12" is group 12; with 3 it is group 1 and then the character "2".
      if (longer <= FSearch.Pattern->GroupCount()) number = longer, at++;
    }
    out += FMatch.GetGroup(number).GetValue();
    rest.remove_prefix(at);
  }

  bool AppendNamed(TextView& rest, size_t at, char16_t close, Text& out) const {
    size_t end = rest.find(close, at);
    if (end == TextView::npos) return false;
    TextView name = rest.substr(at, end - at);
    std::optional<int64_t> number = TryInt(name);
    // A number in braces is taken whole, so "${1}2" is group 1 before a "2". An unknown group adds
    // nothing, but its sequence is still taken off.
    out += (number ? FMatch.GetGroup(size_t(*number)) : FMatch.GetGroup(name)).GetValue();
    rest.remove_prefix(end + 1);
    return true;
  }

  static Text InCase(char16_t kind, Text text) {
    switch (kind) {
      case u'U': return UpperCase(text);
      case u'L': return LowerCase(text);
      case u'F': return CapitalAtStart(std::move(text));
      // This is "I", the one letter left of those that Expand lets through.
      default: return CapitalAtEveryWord(std::move(text));
    }
  }

  const TMatch& FMatch;
  const RegExSearch& FSearch;
};

}  // namespace

// Expanded text goes straight to the output and isn't read again, so a "$" in a matched group
// stays a "$". "[$1]$" with "ab" as group 1 gives "[ab]$".
Text TMatch::Result(TextView replacement) const {
  Text out;
  if (!FSearch) return out;
  ReplacementReader reader(*this, *FSearch);
  size_t sign;  // at the very end it stands for itself
  while ((sign = replacement.find_first_of(u"$\\")) != TextView::npos && sign + 1 < replacement.size()) {
    out += replacement.substr(0, sign);
    replacement.remove_prefix(sign);
    reader.Expand(replacement, out);
  }
  out.append(replacement);
  return out;
}

// ---- Expressions ----

TRegularExpression::TRegularExpression(TextView pattern, RegExOptions options)
    : FPattern(std::make_shared<RegExPattern>(pattern, options)) {
  // Called for its error alone; the code stays in the pattern for later.
  if (options.Contains(RegExOption::Compiled)) FPattern->Code();
}

// Makes no RegExSearch, so a sound input is searched without a copy.
bool TRegularExpression::IsMatch(TextView input, size_t startAt) const {
  Text sound = WithoutHalfPairs(input);
  return !FPattern->Find(sound.empty() ? input : sound, OffsetOf(startAt)).empty();
}

TMatch TRegularExpression::Match(TextView input, size_t startAt) const {
  // The text is copied because the match may outlive the caller's.
  return FindFrom(std::make_shared<RegExSearch>(FPattern, std::make_shared<Text>(input)), OffsetOf(startAt));
}

// The pointer must not be null, and the text must not change while a match still holds it.
TMatch TRegularExpression::Match(std::shared_ptr<const Text> input) const {
  return FindFrom(std::make_shared<RegExSearch>(FPattern, std::move(input)), 0);
}

TMatch TRegularExpression::Match(TextView input, size_t beginning, size_t length) const {
  size_t from = std::min(OffsetOf(beginning), input.size());
  // Compares with what is left of the text, so a huge length can't overflow. In "abcdef",
  // beginning 3 and length 2 search from offset 2 to 4.
  size_t end = from + std::min(length, input.size() - from);
  // An end within a pair moves before it, or the search would see half of it. The limit belongs to
  // the search, so NextMatch keeps to it.
  if (IsInsidePair(input, end)) end--;
  return FindFrom(std::make_shared<RegExSearch>(FPattern, std::make_shared<Text>(input), end), from);
}

std::vector<TMatch> TRegularExpression::Matches(TextView input, size_t startAt) const {
  std::vector<TMatch> matches;
  for (TMatch match = Match(input, startAt); match.GetSuccess(); match = match.NextMatch())
    matches.push_back(match);
  return matches;
}

size_t TRegularExpression::GetGroupCount() const { return FPattern->GroupCount(); }

Text TRegularExpression::Replace(TextView input, TextView replacement, int count) const {
  auto expand = [&](const TMatch& match) { return match.Result(replacement); };
  return Replace(input, expand, count);
}

// Copies the text between matches as it is and puts what the evaluator returns in place of each
// match. Searches go on in the input, not in the result.
Text TRegularExpression::Replace(TextView input, const MatchEvaluator& evaluator, int count) const {
  Text out;
  size_t copied = 0;
  for (TMatch match = Match(input); match.GetSuccess(); match = match.NextMatch()) {
    size_t begin = match.GetIndex() - 1;
    out.append(input, copied, begin - copied).append(evaluator(match));
    copied = begin + match.GetLength();
    // A count of 0 or below fails the first test and so never ends the loop.
    if (count > 0 && --count == 0) break;
  }
  out.append(input, copied);
  return out;
}

std::vector<Text> TRegularExpression::Split(TextView input, int count, size_t startAt) const {
  std::vector<Text> pieces;
  // Pieces are counted before the rest is added: "a,b,c,d" split at "," with count 2 gives "a",
  // "b" and "c,d". With a start behind the first position the rest counts too, which gives "a" and
  // "b,c,d" for start 2.
  size_t most = count <= 0 ? SIZE_MAX : startAt > 1 ? size_t(count) - 1 : size_t(count);
  size_t copied = 0;
  if (count != 1) {
    for (TMatch match = Match(input, startAt); match.GetSuccess() && pieces.size() < most;
         match = match.NextMatch()) {
      size_t begin = match.GetIndex() - 1;
      pieces.emplace_back(input.substr(copied, begin - copied));
      // Groups become pieces of their own and count towards the limit.
      if (size_t groups = match.GetGroupCount(); groups > 1)
        pieces.push_back(match.GetGroup(groups - 1).GetValue());
      copied = begin + match.GetLength();
    }
  }
  // Added even when it is empty, so the result has at least one piece. Without a match it is the
  // whole input.
  pieces.emplace_back(input.substr(copied));
  return pieces;
}

Text RegEx::Escape(TextView text, bool useWildCards) {
  Text out;
  for (size_t i = 0; i < text.size(); i++) {
    char16_t c = text[i];
    // Tested before the escaping below, which would make plain characters of both. "a.b*" gives
    // "a\.b(.*)" with wildcards and "a\.b\*" without.
    if (useWildCards && (c == u'*' || c == u'?')) {
      out += c == u'*' ? u"(.*)" : u"(.)";
    } else if (text.substr(i, 2) == CrLf) {
      out += u"\\r\\n";
      i++;
    } else {
      if (TextView(u"\\[]^$.|?*+(){}").find(c) != TextView::npos) out += u'\\';
      out += c;
    }
  }
  return out;
}

}  // namespace Orvane
