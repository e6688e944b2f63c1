#include "Runtime/RegularExpression.h"
#include "Support.h"

#include <gmock/gmock.h>

#include <atomic>
#include <thread>

using namespace Orvane;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

std::vector<Text> ValuesOf(const std::vector<TMatch>& matches) {
  std::vector<Text> values;
  for (const TMatch& match : matches) values.push_back(match.GetValue());
  return values;
}

}  // namespace

TEST(RegularExpression, CountsPositionsInUnitsFromOne) {
  TMatch match = RegEx::Match(u"ä\U0001F600xy", u"x(?<rest>.)");
  EXPECT_EQ(match.GetIndex(), 4u);
  EXPECT_EQ(match.GetLength(), 2u);
  EXPECT_EQ(match.GetGroup(1).GetIndex(), 5u);
  EXPECT_EQ(match.GetGroup(u"rest").GetValue(), u"y");
  EXPECT_FALSE(match.GetGroup(u"other").GetSuccess());
  EXPECT_FALSE(match.GetGroup(2).GetSuccess());
}

TEST(RegularExpression, AFailedSearchIsAnEmptyMatch) {
  TMatch match = RegEx::Match(u"abc", u"x");
  EXPECT_FALSE(match.GetSuccess());
  EXPECT_EQ(match.GetValue(), u"");
  EXPECT_TRUE(match.GetGroups().empty());
  EXPECT_FALSE(match.NextMatch().GetSuccess());
  EXPECT_EQ(match.Result(u"$0"), u"");
}

TEST(RegularExpression, NeverMatchesNothing) {
  EXPECT_THAT(ValuesOf(RegEx::Matches(u"bab", u"a*")), ElementsAre(u"a"));
}

TEST(RegularExpression, OptionsDoAsTheySay) {
  using enum RegExOption;
  struct { TextView input, pattern; RegExOptions options; bool expected; } cases[] = {
      {u"ABC", u"abc", {}, false},          {u"ABC", u"abc", {IgnoreCase}, true},
      {u"É", u"é", {IgnoreCase}, true},     {u"é", u"^\\w$", {}, false},
      {u"a\r\nb", u"^b$", {}, false},       {u"a\r\nb\rc", u"^b$", {MultiLine}, true},
      {u"a\nb", u"a.b", {}, false},         {u"a\nb", u"a.b", {SingleLine}, true},
      {u"ab", u"a b # both", {}, false},    {u"ab", u"a b # both", {IgnorePatternSpace}, true},
  };
  for (auto& [input, pattern, options, expected] : cases)
    EXPECT_EQ(RegEx::IsMatch(input, pattern, options), expected) << ToUtf8(input) << " " << ToUtf8(pattern);
  EXPECT_EQ(RegEx::Match(u"ab", u"(a)(?<b>b)", {ExplicitCapture}).GetGroup(1).GetValue(), u"b");
}

TEST(RegularExpression, SearchesAPartOfTheText) {
  TRegularExpression word(u"\\b\\w+$");
  EXPECT_EQ(word.Match(u"one two", 1, 3).GetValue(), u"one");
  EXPECT_EQ(word.Match(u"one two", 2, 2).GetValue(), u"");  // what stands before is still seen
  EXPECT_EQ(word.Match(u"one two", 5, 99).GetValue(), u"two");
  TRegularExpression any(u".");
  EXPECT_FALSE(any.IsMatch(u"ab", 3));
  EXPECT_FALSE(any.IsMatch(u"ab", 99));
  EXPECT_EQ(any.Match(u"\U0001F600b", 2).GetValue(), u"b");  // never begins or ends inside a character
  EXPECT_FALSE(any.Match(u"\U0001F600b", 1, 1).GetSuccess());
}

TEST(RegularExpression, MatchesGoOnByThemselves) {
  TRegularExpression digits(u"\\d+");
  TMatch first = digits.Match(u"1 22 333");
  TMatch other = digits.Match(u"x 9");
  EXPECT_EQ(first.NextMatch().GetValue(), u"22");
  EXPECT_EQ(first.NextMatch().NextMatch().GetIndex(), 6u);
  EXPECT_FALSE(other.NextMatch().GetSuccess());
}

TEST(RegularExpression, GroupsEndWithTheLastThatTookPart) {
  TRegularExpression pattern(u"(a)|(b)|(c)");
  TMatch match = pattern.Match(u"b");
  EXPECT_EQ(match.GetGroupCount(), 3u);
  EXPECT_TRUE(match.GetGroup(1).GetSuccess());
  EXPECT_EQ(match.GetGroup(1).GetValue(), u"");
  EXPECT_EQ(match.GetGroup(2).GetValue(), u"b");
  EXPECT_EQ(RegEx::Match(u"2", u"(?J)(?<n>1)|(?<n>2)").GetGroup(u"n").GetValue(), u"2");
}

TEST(RegularExpression, HalfPairsAreOrdinaryCharacters) {
  Text text = u"a\xD83Dz\xDE00";
  TMatch match = RegEx::Match(text, u"a(.)z(.)");
  EXPECT_EQ(match.GetGroup(1).GetValue(), text.substr(1, 1));
  EXPECT_EQ(RegEx::Replace(text, u"z", u"-"), u"a\xD83D-\xDE00");
  EXPECT_THROW(TRegularExpression(text).IsMatch(u"a"), ERegularExpressionError);
}

TEST(RegularExpression, ExpandsReplacements) {
  TRegularExpression swap(u"(?<first>\\w+) (\\w+)");
  struct { TextView replacement, expected; } expansions[] = {
      {u"$2 $1", u"<bIG Old>"},
      {u"\\2\\1", u"<bIGOld>"},
      {u"$12", u"<Old2>"},  // there is no group 12
      {u"$02", u"<bIG>"},
      {u"${first}${2}", u"<OldbIG>"},
      {u"\\g<first>\\g<none>!", u"<Old!>"},
      {u"$&$0\\&", u"<Old bIGOld bIGOld bIG>"},
      {u"$`$'", u"<<>>"},
      {u"$+", u"<bIG>"},
      {u"$_", u"<<Old bIG>>"},
      {u"\\U2\\L2", u"<BIGbig>"},
      {u"\\F2", u"<BIG>"},
      {u"\\I0", u"<Old BIG>"},
      {u"\\\\1\\$1$$1", u"<\\1$1$1>"},
      {u"$x\\y$", u"<$x\\y$>"},
      {u"${first", u"<${first>"},
      {u"\\", u"<\\>"},
      {u"", u"<>"},
  };
  for (auto& [replacement, expected] : expansions)
    EXPECT_EQ(swap.Replace(u"<Old bIG>", replacement), expected) << ToUtf8(replacement);
}

TEST(RegularExpression, ReplacesAsManyAsAsked) {
  TRegularExpression a(u"a");
  for (auto& [count, expected] :
       {std::pair(-1, u"--b-"), {0, u"--b-"}, {1, u"-aba"}, {2, u"--ba"}, {9, u"--b-"}})
    EXPECT_EQ(a.Replace(u"aaba", u"-", count), expected) << count;
  auto doubled = [](const TMatch& match) { return IntToText(TextToInt(match.GetValue()) * 2); };
  EXPECT_EQ(RegEx::Replace(u"1, 20", u"\\d+", doubled), u"2, 40");
}

TEST(RegularExpression, Splits) {
  struct { TextView pattern; int count; size_t startAt; std::vector<Text> expected; } cases[] = {
      {u",", 100, 1, {u"a", u"b", u"c", u"d"}}, {u"(,)", 100, 1, {u"a", u",", u"b", u",", u"c", u",", u"d"}},
      {u",", 1, 1, {u"a,b,c,d"}},               {u";", 100, 1, {u"a,b,c,d"}},
      {u",", 2, 1, {u"a", u"b", u"c,d"}},       {u",", 0, 1, {u"a", u"b", u"c", u"d"}},
      {u",", 3, 3, {u"a,b", u"c", u"d"}},       {u",", 2, 3, {u"a,b", u"c,d"}},
  };
  for (auto& [pattern, count, startAt, expected] : cases)
    EXPECT_EQ(TRegularExpression(pattern).Split(u"a,b,c,d", count, startAt), expected)
        << ToUtf8(pattern) << count;
}

TEST(RegularExpression, EscapedTextMatchesItself) {
  Text text = u"\\ [x] ^$.|?*+(){} \r\n";
  EXPECT_EQ(RegEx::Match(text, RegEx::Escape(text)).GetValue(), text);
  EXPECT_EQ(RegEx::Escape(u"a.b*?\r\n", true), u"a\\.b(.*)(.)\\r\\n");
}

TEST(RegularExpression, WrongPatternsFailWhenFirstNeeded) {
  EXPECT_THAT(ToUtf8(ErrorOf<ERegularExpressionError>([] { TRegularExpression(u"a(").IsMatch(u"a"); })),
              HasSubstr("Error in regular expression at offset 2: "));
  EXPECT_EQ(ErrorOf([] { TRegularExpression().IsMatch(u""); }),
            u"A regular expression specified in RegEx is required");
  EXPECT_NO_THROW(TRegularExpression(u"a("));
  EXPECT_THROW(TRegularExpression(u"a(", {RegExOption::Compiled}), ERegularExpressionError);
}

TEST(RegularExpression, HostilePatternsEndWithAnError) {
  Text many(100'000, u'a');
  for (TextView pattern : {u"^(a+)+$", u"^(a|aa)+$"})
    EXPECT_THAT(ToUtf8(ErrorOf<ERegularExpressionError>([&] { RegEx::IsMatch(many + u"!", pattern); })),
                HasSubstr("limit"));
  EXPECT_EQ(RegEx::Match(many, u"^(a|b)+$").GetLength(), many.size());  // deep, but harmless
}

TEST(RegularExpressionThreads, ShareOneExpression) {
  TRegularExpression pair(u"(\\w+)=(\\w+)");
  std::atomic<int> wrong = 0;
  std::vector<std::thread> threads;
  for (int i = 0; i < 8; i++) {
    threads.emplace_back([&, i] {
      Text text = Concat({u"a=", IntToText(i), u" b=", IntToText(i)});
      for (int n = 0; n < 200; n++)
        if (pair.Replace(text, u"$2") != Concat({IntToText(i), u" ", IntToText(i)})) wrong++;
    });
  }
  for (std::thread& thread : threads) thread.join();
  EXPECT_EQ(wrong, 0);
}
