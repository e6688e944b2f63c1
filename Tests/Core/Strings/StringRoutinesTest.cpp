#include "Core/Utils/Dates/TimeTexts.h"
#include "Core/Utils/Strings/StringChecks.h"
#include "Core/Utils/Strings/StringEdit.h"
#include "Core/Utils/Strings/StringExtract.h"
#include "Core/Utils/Strings/StringLines.h"
#include "Core/Utils/Strings/StringQuotes.h"
#include "Core/Utils/Strings/StringReplace.h"
#include "Core/Utils/Strings/StringSearch.h"
#include "Support.h"

#include <gmock/gmock.h>

using namespace Orvane;
using testing::ElementsAre;

TEST(StringSearch, FindsForwardsAndBackwards) {
  struct { TextView find; bool caseSensitive; size_t start; bool forward; size_t expected; } cases[] = {
      {u"ab", true, 1, true, 1},   {u"ab", true, 2, true, 5},  {u"AB", true, 1, true, 3},
      {u"aB", false, 2, true, 3},  {u"ab", true, 1, false, 5}, {u"ab", true, 6, false, 0},
      {u"AB", false, 5, false, 5}, {u"ab", true, 0, false, 5}, {u"x", true, 1, false, 0},
      {u"", true, 1, false, 0},
  };
  for (auto& [find, caseSensitive, start, forward, expected] : cases)
    EXPECT_EQ(SmartPos(find, u"abABab", caseSensitive, start, forward), expected)
        << ToUtf8(find) << start << forward;
  EXPECT_EQ(FastCharPos3(u"a;b,c", u',', u';', u'x'), 2u);
  EXPECT_EQ(FastCharPos3(u"a;b,c", u',', u';', u'x', 3), 4u);
  EXPECT_EQ(FastCharPos3(u"a;b,c", u'1', u'2', u'3'), 0u);
  EXPECT_EQ(StrCountSubStr(u"aaaaa", u"aa"), 2);
  EXPECT_EQ(StrCountSubStr(u"a", u""), 0);
  EXPECT_EQ(StrPosChar(u"a.b.c", u'.', 2), 5);
  EXPECT_EQ(StrPosChar(u"a.b.c", u'.', 3), -1);
}

TEST(StringExtract, CutsAtCharacters) {
  struct { TextView s; int occurrence; TextView before, after; } cases[] = {
      {u"a.b.c", 1, u"a", u"b.c"}, {u"a.b.c", 2, u"a.b", u"c"}, {u"a.b.", 2, u"", u""}, {u"a.b", 2, u"", u""},
  };
  for (auto& [s, occurrence, before, after] : cases) {
    EXPECT_EQ(StrBeforeChar(s, u'.', occurrence), before) << ToUtf8(s);
    EXPECT_EQ(StrAfterChar(s, u'.', occurrence), after) << ToUtf8(s);
  }
  EXPECT_EQ(StrBeforeLastChar(u"a/b/", u'/'), u"a");
  EXPECT_EQ(StrAfterLastChar(u"a/b/", u'/'), u"b/");
  EXPECT_EQ(StrBeforeLastChar(u"/", u'/'), u"");
}

TEST(StringExtract, CutsBetweenDelimiters) {
  EXPECT_EQ(StrBetweenChar(u"a(b(c)d)e", u'(', 2, u')', 2), u"c)d");
  EXPECT_EQ(StrBetweenChar(u"a(b)", u'(', 0, u')', 1), u"a(b");
  EXPECT_EQ(StrBetweenChar(u"a(b)", u'(', 1, u')', 0), u"");
  EXPECT_EQ(StrBetweenChar(u"a(b)", u'(', 3, u')', 1), u"");
  EXPECT_EQ(StrBetween(u"<b>x</b><b>y</b>", u"<b>", u"</b>", 2, 1), u"y");
  EXPECT_EQ(StrBetween(u"<B>Xy</B>", u"<b>", u"</b>", true), u"Xy");
  EXPECT_EQ(StrBetween(u"<B>Xy</B>", u"<b>", u"</b>"), u"");
}

TEST(StringExtract, RefusesWhatCanNotBe) {
  EXPECT_EQ(ErrorOf([] { StrBeforeChar(u"a", 0, 0); }), u"Occurance for StrBefore can not be less than 1");
  EXPECT_EQ(ErrorOf([] { StrAfterChar(u"a", 0, 1); }), u"After for StrAfter can not be blank");
  EXPECT_EQ(ErrorOf([] { StrPosChar(u"a", 0, 1); }), u"Char for StrOccurance can not be blank");
  EXPECT_EQ(ErrorOf([] { StrBetweenChar(u"a", u'a', 1, 0, -1); }),
            u"AfterOccurance for StrBetweenChar can not be less than 0");
  EXPECT_EQ(ErrorOf([] { StrBetween(u"a", u"", u"", 1, 1); }), u"Before for StrBetween can not be blank");
}

TEST(StringExtract, LongStringsComeInPieces) {
  Text rest = u"aa;bb;cccccc";
  std::vector<Text> heads;
  while (!rest.empty()) heads.push_back(SplitLongString(rest, u';', 5));
  EXPECT_THAT(heads, ElementsAre(u"aa;", u"bb;", u"ccccc", u"c"));
}

TEST(StringEdit, SettlesBothEnds) {
  EXPECT_EQ(StrEnsureLast(u"a.TXT", u".txt"), u"a.TXT");
  EXPECT_EQ(StrEnsureFirst(u"a", u"-"), u"-a");
  EXPECT_EQ(StrEnsureLastIsnt(u"a\r\n\r\n", u"\r\n"), u"a\r\n");
  struct { void (*change)(Text&, char16_t); Text before, after; } cases[] = {
      {EnsureFirstChar, u"a", u"/a"},      {EnsureLastChar, u"a", u"a/"},
      {EnsureLastChar, u"a/", u"a/"},      {EnsureLastChar, u"", u""},
      {EnsureFirstCharNot, u"//a", u"a"},  {EnsureFirstCharNot, u"///", u"/"},
      {EnsureLastCharNot, u"/a//", u"/a"}, {EnsureLastCharNot, u"//", u""},
      {EnsureFirstCharNot, u"", u""},
  };
  for (auto& [change, text, after] : cases) {
    change(text, u'/');
    EXPECT_EQ(text, after);
  }
  EXPECT_EQ(PadString(u"7", 3, true, u'0'), u"007");
  EXPECT_EQ(PadString(u"abcd", 3, false), u"abcd");
}

TEST(StringQuotes, StripsAndAddsOnePair) {
  struct { TextView s, stripped, quotedIfSpaces; } cases[] = {
      {u"\"a\"", u"a", u"a"},
      {u"\"a'", u"\"a'", u"\"a'"},
      {u"\"\"", u"\"\"", u"\"\""},
      {u"'a b'", u"a b", u"\"a b\""},
      {u"", u"", u""},
  };
  for (auto& [s, stripped, quoted] : cases) {
    EXPECT_EQ(StripQuotes(s), stripped);
    EXPECT_EQ(DoubleQuoteString(s, true), quoted);
  }
  EXPECT_EQ(QuoteString(u"\"a\""), u"'a'");
}

TEST(StringReplace, ReplacesByCaseAndNumber) {
  using enum ReplaceFlag;
  EXPECT_EQ(SuperFastStringReplace(u"aXbx", u"x", u"yy", {ReplaceAll, IgnoreCase}), u"ayybyy");
  EXPECT_EQ(SuperFastStringReplace(u"aXbx", u"x", u"yy", {IgnoreCase}), u"ayybx");
  EXPECT_EQ(SuperFastStringReplace(u"aXbx", u"x", u"", {ReplaceAll}), u"aXb");
  EXPECT_EQ(SuperFastStringReplace(u"É1", u"é", u"e", {IgnoreCase}), u"e1");
  EXPECT_EQ(SuperFastStringReplace(u"ab", u"", u"x", {ReplaceAll}), u"ab");
  EXPECT_EQ(FastReplace(u"aXbx", u"X", u"-"), u"a-b-");
  EXPECT_EQ(FastReplace(u"aXbx", u"X", u"-", true), u"a-bx");
}

TEST(StringReplace, ReplacesTags) {
  auto upper = [](Text& tag) { tag = UpperAscii(tag); };
  struct { TextView source, expected; } cases[] = {
      {u"a<%x%>b", u"aXb"}, {u"<%x%><%y%>", u"XY"}, {u"a<%x", u"a<%x"},
      {u"<%%>", u""},       {u"%><%x%>", u"%>X"},   {u"", u""},
  };
  for (auto& [source, expected] : cases) EXPECT_EQ(FastTagReplace(source, u"<%", u"%>", upper), expected);
  EXPECT_EQ(FastTagReplace(u"a", u"", u"", upper), u"a");
  EXPECT_THROW(FastTagReplace(u"a", u"a", u"a", nullptr), EAssertionFailed);
}

TEST(StringLines, CallBackOnceALine) {
  struct { TextView s; std::vector<Text> lines; } cases[] = {
      {u"", {u""}},         {u"a\r\n", {u"a", u""}},       {u"a\n", {u"a"}},
      {u"a\r", {u"a"}},     {u"a\r\nb", {u"a", u"b"}},     {u"a\r\rb", {u"a", u"", u"b"}},
  };
  for (auto& [s, expected] : cases) {
    std::vector<Text> lines;
    int lastOnes = 0;
    SplitStr(s, [&](TextView line, bool isLast) { lines.emplace_back(line), lastOnes += isLast; });
    EXPECT_EQ(lines, expected);
    EXPECT_EQ(lastOnes, 1);
  }
  Text calls;
  auto note = [&](TextView line, int number, int total) {
    calls += Concat({line, u":", IntToText(number), u"/", IntToText(total), u" "});
  };
  SplitStr(u"x\r\ny\r\n", note);
  SplitStr(u"", note);
  EXPECT_EQ(calls, u"x:1/3 y:2/3 :3/3 :0/0 ");
}

TEST(ListInOneLine, PartsEntriesThatHaveLinesOfTheirOwn) {
  const std::pair<TextView, TextView> cases[] = {{u"a;b", u"a;b"},
                                                 {u"a\r\nb\n", u"a;b"},
                                                 {u" a ;\r\n\r\n ;b c\r\nd", u"a ;;b c;d"},
                                                 {u"a;;b;", u"a;;b;"},
                                                 {u"", u""}};
  for (auto& [list, line] : cases) EXPECT_EQ(ListInOneLine(list), line);
}

TEST(StringChecks, TellLinesAndValuesApart) {
  EXPECT_TRUE(IsStringMultiline(u"a\nb"));
  EXPECT_FALSE(IsStringMultiline(u"ab\n"));
  EXPECT_FALSE(IsStringMultiline(u"a\rb"));
  EXPECT_FALSE(IsStringMultiline(u""));
  EXPECT_TRUE(StrIsInt(u"-5") && StrIsFloat(u"1.5") && StrIsBool(u"true") &&
              DoesStringHaveWhitespace(u"a\tb"));
  EXPECT_FALSE(StrIsInt(u"1.5") || StrIsFloat(u"x") || StrIsBool(u"yes") || DoesStringHaveWhitespace(u"ab"));
}

TEST(TimeTexts, ReadFractionsAsFractions) {
  EXPECT_EQ(StrUTCTimeToTime(u"at 12:00:01.5"), 43201500);
  EXPECT_EQ(StrUTCTimeToTime(u"12:00:01.0057"), 43201005);
  EXPECT_EQ(StrUTCTimeToTime(u"12:00"), 0);
  EXPECT_EQ(StrUTCDateToDateTime(u"2026-03-07T09:05:01.25+01:00"),
            EncodeDateTime({2026, 3, 7, 9, 5, 1, 250}));
  EXPECT_EQ(StrUTCDateToDateTime(u"2026-03-07"), 0);
}
