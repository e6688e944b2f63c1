#include "Core/Parsing/BaseParser.h"
#include "Core/Utils/SecretsInSight.h"
#include "Core/VarLens/Lexer.h"
#include "Runtime/Streams.h"

#include <gmock/gmock.h>

using namespace Orvane;
using Kind = TTokenKind;

namespace {

// Runs a test as the work of a parser.
class ParserAtWork : public TBaseParser<TVarLensLexer, Text, int> {
public:
  explicit ParserAtWork(void (*work)(ParserAtWork&)) : FWork(work) {}
  using TBaseParser::AdvanceToNext;
  using TBaseParser::AdvanceToNextIf;
  using TBaseParser::CurrentToken;
  using TBaseParser::Drop;
  using TBaseParser::GetPrevTokenKind;
  using TBaseParser::Pop;
  using TBaseParser::Push;
  using TBaseParser::ReportError;

protected:
  void DoParse(ParseResult&) override { FWork(*this); }
  Text GetErrorString(int, TextView text, TextView extra) const override { return Concat({text, u"/", extra}); }

private:
  void (*FWork)(ParserAtWork&);
};

}  // namespace

TEST(TextReader, CountsLinesForthAndBack) {
  TTextReader reader(u"a\r\nb");
  for (char16_t c : Text(u"a\r\nb")) EXPECT_EQ(reader.Read(), c);
  EXPECT_EQ(reader.Read(), u'\0');
  EXPECT_TRUE(reader.GetIsAtEnd());
  EXPECT_EQ(reader.GetLine(), 2);
  reader.SetOffset(4);
  for (char16_t c : Text(u"b\n\ra")) EXPECT_EQ(reader.ReadReverse(), c);
  EXPECT_EQ(reader.ReadReverse(), u'\0');
  EXPECT_EQ(reader.GetLine(), 1);
}

TEST(TextReader, LooksAroundWithoutMoving) {
  TTextReader reader(u"abc");
  EXPECT_EQ(reader.Peek(3), u'c');
  EXPECT_EQ(reader.Peek(4), u'\0');
  EXPECT_EQ(reader.GetOffset(), 1);
  EXPECT_TRUE(reader.ReadTo(u'b'));
  EXPECT_EQ(reader.PeekReverse(), u'a');
  EXPECT_EQ(reader.PeekReverse(2), u'\0');
  EXPECT_EQ(reader.SubString(2, 9), u"bc");
  EXPECT_EQ(reader.SubString(0, 2), u"");
  EXPECT_FALSE(reader.ReadTo(u'x'));
}

TEST(TextReader, AnEmptyTextHasNoPlace) {
  TTextReader reader(u"");
  EXPECT_EQ(reader.GetOffset(), -1);
  EXPECT_EQ(reader.Read(), u'\0');
  EXPECT_EQ(reader.Peek(), u'\0');
  EXPECT_EQ(reader.GetOffset(), -1);
}

TEST(TextReader, ComesBackToSavedPlaces) {
  TTextReader reader(u"a\rbc");
  for (int i = 0; i < 3; i++) reader.Push(), reader.Read();
  EXPECT_TRUE(reader.Pop());
  EXPECT_EQ(reader.Read(), u'b');
  EXPECT_TRUE(reader.PopAll());
  EXPECT_EQ(reader.GetLine(), 1);
  EXPECT_EQ(reader.Read(), u'a');
  EXPECT_FALSE(reader.Pop());
}

TEST(TextReader, ReadsStreamsInTheirEncoding) {
  const TEncoding* encodings[] = {&TEncoding::Utf8(), &TEncoding::Unicode(), &TEncoding::BigEndianUnicode()};
  for (const TEncoding* encoding : encodings) {
    auto stream = Make<TMemoryStream>(Bytes(encoding->Preamble()) + encoding->GetBytes(u"é%A%"));
    EXPECT_EQ(TTextReader(*stream).GetContent(), u"é%A%");
  }
  EXPECT_EQ(TTextReader(*Make<TMemoryStream>("\xE9")).GetContent(), u"é");
}

TEST(TextRange, ReversedAndOpenRanges) {
  EXPECT_TRUE((TTextRange{9, 3}.Contains(9)));
  EXPECT_EQ((TTextRange{9, 3}.NormalisedTextRange().ToString()), u"(3,9)");
  EXPECT_TRUE((TTextRange{3}.Contains(3)));
  EXPECT_FALSE((TTextRange{3}.Contains(4)));
  EXPECT_EQ((TTextRange{3}.GetLength()), 0);
  EXPECT_EQ((TTextRange{3, 5}.CompareTo({9, 4})), 1);
  EXPECT_EQ(TTextRange::Union({5, 7}, {6, 2}).ToString(), u"(2,7)");
}

TEST(TextPosition, OrdersByLineAndCharacter) {
  TTextPosition early{9, 1, 4}, late{2, 2, 1}, twin{5, 1, 4};
  EXPECT_EQ(early.CompareTo(late), 1);
  EXPECT_EQ(TTextPosition::First(late, early).Offset, 9);
  EXPECT_EQ(TTextPosition::First(early, twin).Offset, 9);
  EXPECT_EQ(TTextPosition::Last(early, twin).Offset, 9);
  EXPECT_EQ((TTextPositionRange{early, early}.ToString()),
            u"[( Char :4, Line:1, Offset:9) ,( Char :4, Line:1, Offset:9) )");
}

TEST(Lexer, TokensKnowTheirPlace) {
  TTextReader reader(u"ab\r\nc");
  TVarLensLexer lexer(reader);
  struct { Kind kind; TextView text; TTextPosition start, end; } expected[] = {
      {Kind::tkText, u"ab", {1, 1, 1}, {3, 1, 2}},
      {Kind::tkLineEnd, u"\r\n", {3, 1, 3}, {5, 2, 1}},
      {Kind::tkText, u"c", {5, 2, 1}, {6, 2, 1}},
      {Kind::tkEOF, u"", {6, 2, 2}, {6, 2, 1}},
  };
  int index = 0;
  for (auto& [kind, text, start, end] : expected) {
    EXPECT_EQ(lexer.PeekNextID(), kind);
    auto token = lexer.Next();
    EXPECT_EQ(token.GetTokenKind(), kind);
    EXPECT_EQ(token.GetTokenIndex(), ++index);
    EXPECT_EQ(token.GetText(), text);
    EXPECT_EQ(token.GetTextPositionRange().ToString(), (TTextPositionRange{start, end}.ToString()));
  }
  lexer.Reset();
  auto first = lexer.Next();
  EXPECT_EQ(first.GetTokenIndex(), 1);
  EXPECT_EQ(first.GetStartPosition().ToString(), (TTextPosition{1, 1, 1}.ToString()));
}

TEST(Lexer, ComesBackToSavedPlaces) {
  TTextReader reader(u"a\nb\nc");
  TVarLensLexer lexer(reader);
  lexer.Pop();  // nothing to come back to
  lexer.Next();
  lexer.Push();
  lexer.Next();
  lexer.Push();
  lexer.Next();
  lexer.Drop();
  lexer.Pop();
  auto token = lexer.Next();
  EXPECT_EQ(token.GetTokenIndex(), 2);
  EXPECT_EQ(token.GetTokenKind(), Kind::tkLineEnd);
  EXPECT_EQ(token.GetStartLine(), 1);
}

TEST(ParseError, ShowsTheTextAroundThePlace) {
  Text longText(60, u'x'), half(24, u'x');
  struct { Text content; TTextRange previous, current; Text snippet; } cases[] = {
      {u"ab %x y% cd", {5, 6}, {6, 7}, u"[ab %x‸ y% cd]"},
      {u"%x", {}, {1, 2}, u"[‸%x]"},
      {u"a" + longText + u"b", {1, 2}, {2, 62}, u"[a‸" + longText + u"]"},
      {longText + u"ab" + longText, {61, 62}, {62, 63}, u"[" + half + u"a‸b" + half + u"]"},
  };
  for (auto& [content, previous, current, snippet] : cases)
    EXPECT_EQ(DescribeParseError(u"No.", content, previous, current), u"[Expression Error]: No. " + snippet);
}

// The mark in the middle of a secret, and both ends, would leave halves of it that nobody finds.
TEST(ParseError, ShowsNoPieceOfASecret) {
  const TSecretsInSight secrets;
  TSecretsInSight::Add(u"me%in.2026");
  const Text far(20, u'x'), content = Concat({u"me%in.2026", far, u"me%in.2026 and me%in.2026"});
  EXPECT_EQ(DescribeParseError(u"No.", content, {31, 33}, {33, 34}),
            Concat({u"[Expression Error]: No. [*****", far, u"*****\u2038***** and *****]"}));
  auto result = ParserAtWork([](ParserAtWork& parser) {
    parser.AdvanceToNext();
    parser.ReportError(1, u"first");
  }).Parse(u"me%in.2026");
  ASSERT_EQ(result.Errors.size(), 1u);
  EXPECT_EQ(result.Errors[0].ErrorDescription, u"[Expression Error]: *****/first [\u2038*****]");
}

TEST(Parser, MovesAndComesBack) {
  auto work = [](ParserAtWork& parser) {
    EXPECT_EQ(parser.GetPrevTokenKind(), Kind::tkEOF);
    EXPECT_EQ(parser.AdvanceToNext().GetText(), u"a");
    EXPECT_FALSE(parser.AdvanceToNextIf(Kind::tkDot));
    parser.Push();
    EXPECT_TRUE(parser.AdvanceToNextIf(Kind::tkText));
    parser.Push();
    EXPECT_TRUE(parser.AdvanceToNext(Kind::tkPercent));
    EXPECT_EQ(parser.CurrentToken().GetText(), u"b");
    parser.Drop();
    parser.Pop();
    EXPECT_EQ(parser.CurrentToken().GetText(), u"a");
    EXPECT_FALSE(parser.AdvanceToNextIf([](Kind next) { return next != Kind::tkDot; }));
    EXPECT_EQ(parser.AdvanceToNext().GetText(), u".");
    EXPECT_EQ(parser.GetPrevTokenKind(), Kind::tkText);
    EXPECT_FALSE(parser.AdvanceToNext(Kind::tkDot));
  };
  auto result = ParserAtWork(work).Parse(u"a.b%c");
  EXPECT_EQ(result.Range.ToString(), u"(1,6)");
}

TEST(Parser, LeavesOutWhatFollowsFromAnError) {
  auto result = ParserAtWork([](ParserAtWork& parser) {
    parser.AdvanceToNext();
    parser.ReportError(1, u"first");
    parser.ReportError(2, u"again");
    parser.AdvanceToNext();
    parser.ReportError(3, u"second");
  }).Parse(u"a.b");
  ASSERT_EQ(result.Errors.size(), 2u);
  EXPECT_EQ(result.Errors[0].ErrorDescription, u"[Expression Error]: a/first [‸a.b]");
  EXPECT_EQ(result.Errors[1].ErrorDescription, u"[Expression Error]: ./second [a‸.b]");
}
