#pragma once

#include "Runtime/Enumeration.h"
#include "Runtime/Exceptions.h"

#include <functional>
#include <memory>

namespace Orvane {

enum class RegExOption {
  None,
  IgnoreCase,
  MultiLine,           // "^" and "$" match at every line
  ExplicitCapture,     // only named groups are captured
  Compiled,            // at once: the constructor reports a wrong pattern, not the first search
  SingleLine,          // "." matches line breaks too
  IgnorePatternSpace,  // blanks and "#" comments in the pattern mean nothing
  EmptyMatches,        // a match may be empty
  ScriptEscapes,       // "\u00e4" is a letter, as in scripts; Perl has other uses for "\u" and "\U"
};
using RegExOptions = TSet<RegExOption>;

class ERegularExpressionError : public Exception { using Exception::Exception; };

class RegExPattern;
struct RegExSearch;

// What a match, or one pair of parentheses in it, found. It keeps the text it was found in.
class TGroup {
public:
  TGroup() = default;
  TGroup(std::shared_ptr<const RegExSearch> search, size_t index, size_t length)
      : FSearch(std::move(search)), FIndex(index), FLength(length) {}

  // False when nothing matched or there is no such group. A group that took no part in the match is there,
  // but empty.
  bool GetSuccess() const { return FSearch != nullptr; }
  size_t GetIndex() const { return FIndex; }  // its position in the text, from 1
  size_t GetLength() const { return FLength; }
  Text GetValue() const;

protected:
  std::shared_ptr<const RegExSearch> FSearch;
  size_t FIndex = 0;
  size_t FLength = 0;
};

class TMatch : public TGroup {
public:
  TMatch() = default;
  TMatch(std::shared_ptr<const RegExSearch> search, std::vector<size_t> offsets);

  // The whole match is group 0. The last one is the last that took part.
  size_t GetGroupCount() const { return FOffsets.size() / 2; }
  TGroup GetGroup(size_t number) const;
  TGroup GetGroup(TextView name) const;
  std::vector<TGroup> GetGroups() const;

  TMatch NextMatch() const;  // behind this one, in the same text

  // A replacement text with what it refers to in this match:
  //   $1 \1 ${1} ${name} \g<name>  a group
  //   \U1 \L1 \F1 \I1              a group in upper case, lower case, with one capital, with one a word
  //   $& $+ $` $' $_               the match, its last group, the text before and after it, the whole text
  //   $$ \$ \\                     the sign itself
  // "\" does for "$" in all but "${" and "$_". Other characters behind the two signs leave both as they are.
  Text Result(TextView replacement) const;

private:
  std::vector<size_t> FOffsets;  // where each group begins and ends, from 0
};

using MatchEvaluator = std::function<Text(const TMatch&)>;

// A pattern in the syntax of Perl. It is compiled once, on its first use, and copies share it. Any number of
// threads may search with one expression at the same time. A search that would take forever fails.
class TRegularExpression {
public:
  TRegularExpression() : TRegularExpression(TextView()) {}
  explicit TRegularExpression(TextView pattern, RegExOptions options = {});

  bool IsMatch(TextView input, size_t startAt = 1) const;
  TMatch Match(TextView input, size_t startAt = 1) const;
  TMatch Match(std::shared_ptr<const Text> input) const;  // which the matches share: a large one isn't copied
  TMatch Match(TextView input, size_t beginning, size_t length) const;  // as if the text ended there
  std::vector<TMatch> Matches(TextView input, size_t startAt = 1) const;

  size_t GetGroupCount() const;  // pairs of parentheses that capture

  // The first `count` matches; 0 and below mean all.
  Text Replace(TextView input, TextView replacement, int count = -1) const;
  Text Replace(TextView input, const MatchEvaluator& evaluator, int count = -1) const;

  // The pieces between the matches, each with the last group of the match behind it, if that has one. Once
  // there are `count` of them, the rest of the text is the last piece; 1 means not to split at all, 0 and
  // below to split always.
  std::vector<Text> Split(TextView input, int count = 100, size_t startAt = 1) const;

private:
  std::shared_ptr<const RegExPattern> FPattern;
};

// For a pattern that is used only once.
struct RegEx {
  static TRegularExpression NewRegularExpression(TextView pattern, RegExOptions options = {}) {
    return TRegularExpression(pattern, options);
  }
  static bool IsMatch(TextView input, TextView pattern, RegExOptions options = {}) {
    return TRegularExpression(pattern, options).IsMatch(input);
  }
  static TMatch Match(TextView input, TextView pattern, RegExOptions options = {}) {
    return TRegularExpression(pattern, options).Match(input);
  }
  static std::vector<TMatch> Matches(TextView input, TextView pattern, RegExOptions options = {}) {
    return TRegularExpression(pattern, options).Matches(input);
  }
  static Text Replace(TextView input, TextView pattern, TextView replacement, RegExOptions options = {}) {
    return TRegularExpression(pattern, options).Replace(input, replacement);
  }
  static Text Replace(TextView input, TextView pattern, const MatchEvaluator& evaluator,
                      RegExOptions options = {}) {
    return TRegularExpression(pattern, options).Replace(input, evaluator);
  }
  static std::vector<Text> Split(TextView input, TextView pattern, RegExOptions options = {}) {
    return TRegularExpression(pattern, options).Split(input);
  }

  // A pattern that matches just this text. With wildcards "*" stands for any run of characters and "?" for
  // one, and each becomes a group.
  static Text Escape(TextView text, bool useWildCards = false);
};

}  // namespace Orvane
