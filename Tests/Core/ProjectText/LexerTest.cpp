#include "Core/Project/DSLLexer.h"

#include <gmock/gmock.h>

#include <random>

using namespace Orvane;
using Kind = TDSLTokenKind;
using testing::ElementsAre;

namespace {

using Tokens = std::vector<std::pair<Kind, Text>>;
const Tokens::value_type Blank{Kind::tkWhiteSpace, u"White Space"};

Tokens TokensOf(TextView text) {
  TTextReader reader(text);
  TDSLLexer lexer(reader);
  Tokens tokens;
  do {
    auto token = lexer.Next();
    tokens.emplace_back(token.GetTokenKind(), token.ToDisplayString());
  } while (tokens.back().first != Kind::tkEOF);
  tokens.pop_back();
  return tokens;
}

}  // namespace

TEST(DSLLexer, CutsWordsAndQuotedTexts) {
  struct { TextView text; Tokens tokens; } cases[] = {
      {u"", {}},
      {u"PROJECT", {{Kind::tkProject, u"PROJECT"}}},
      {u" project", {Blank, {Kind::tkText, u"project"}}},
      {u"BEGIN beginx", {{Kind::tkBegin, u"BEGIN"}, Blank, {Kind::tkText, u"beginx"}}},
      {u"\n\r\n", {{Kind::tkLineEnd, u"CRLF"}, {Kind::tkLineEnd, u"CRLF"}}},
      {u"a=b+\">", {{Kind::tkText, u"a=b+\">"}}},
      {u"=a", {{Kind::tkEquals, u"="}, {Kind::tkText, u"a"}}},
      {u"\"a\\\"b\"+", {{Kind::tkQuotedText, u"a\\\"b"}, {Kind::tkPlus, u"+"}}},
      {u"\"a\\\\\">", {{Kind::tkQuotedText, u"a\\\\"}, {Kind::tkGreaterThan, u">"}}},
      {u"\"\"\"a\nb", {{Kind::tkQuotedText, u""}, {Kind::tkQuotedText, u"a\nb"}}},
      {TextView(u"\"a\0b", 4), {{Kind::tkQuotedText, u"a"}}},
      {u"beginscript \"a endscript \"a",
       {{Kind::tkBeginScript, u"beginscript"}, Blank, {Kind::tkText, u"\"a"}, Blank,
        {Kind::tkEndScript, u"endscript"}, Blank, {Kind::tkQuotedText, u"a"}}},
  };
  for (auto& [text, tokens] : cases) EXPECT_EQ(TokensOf(text), tokens) << ToUtf8(text);
}

TEST(DSLLexer, LookingAheadDoesNotBeginAScript) {
  TTextReader reader(u"beginscript");
  TDSLLexer lexer(reader);
  EXPECT_EQ(lexer.PeekNextID(), Kind::tkBeginScript);
  TTextReader quoted(u"\"a b\"");
  EXPECT_EQ(TDSLLexer(quoted).PeekNext().GetText(), u"a b");
}

TEST(DSLLexer, ReadsScriptsAsLines) {
  TTextReader reader(u"\n    a\r\n   b\n  \n  EndScriptNow");
  TDSLLexer lexer(reader);
  EXPECT_EQ(lexer.ReadScript(4), u" a\r\nb\r\n  ");
  auto next = lexer.Next();
  EXPECT_EQ(next.GetTokenKind(), Kind::tkWhiteSpace);
  EXPECT_EQ(next.GetStartLine(), 5);
}

// Escaping is defined as these replacements, in this order.
TEST(DSLLexer, EscapesAreReplacedInOrder) {
  constexpr std::pair<TextView, TextView> steps[] = {
      {u"\\", u"\\\\"}, {u"\"", u"\\\""}, {u"+", u"\\+"}, {u"=", u"\\="}, {u">", u"\\>"}};
  std::mt19937 random(1);
  for (int i = 0; i < 20000; i++) {
    Text text;
    while (random() % 9) text += u"\\\\\\\"+=>a "[random() % 9];
    Text escaped = text, plain = text;
    for (auto& [character, escape] : steps) {
      escaped = ReplaceAll(escaped, character, escape);
      plain = ReplaceAll(plain, escape, character);
    }
    ASSERT_EQ(EscapeString(text), escaped);
    ASSERT_EQ(UnEscapeString(text), plain) << ToUtf8(text);
    ASSERT_EQ(UnEscapeString(escaped), text);
  }
}
