#include "Core/Project/DSLLexer.h"

namespace Orvane {
namespace {

size_t FindEscaped(TextView text) { return FindFirstOf<u'\\', u'"', u'+', u'=', u'>'>(text); }

// Lambdas, which compilers put into ReadWhile: a call for each character would take long.
constexpr auto IsDSLBlank = [](char16_t c) { return c == u' ' || c == u'\t'; };
constexpr auto IsDSLLineEnd = [](char16_t c) { return c == u'\r' || c == u'\n' || c == u'\0'; };
constexpr auto IsInWord = [](char16_t c) { return c > u' ' || !(IsDSLBlank(c) || IsDSLLineEnd(c)); };

// What messages show in place of the text; empty where the text itself can be shown.
constexpr TextView DisplayNameOf(TDSLTokenKind kind) {
  constexpr TextView ofWhiteSpace = u"White Space", ofLineEnd = u"CRLF";
  return kind == TDSLTokenKind::tkWhiteSpace ? ofWhiteSpace
         : kind == TDSLTokenKind::tkLineEnd  ? ofLineEnd
                                             : TextView();
}

}  // namespace

TDSLTokenKind GetKeyword(TextView word, bool allowProject) {
  using enum TDSLTokenKind;
  static constexpr std::pair<TextView, TDSLTokenKind> keywords[] = {
      {u"begin", tkBegin}, {u"end", tkEnd}, {u"beginscript", tkBeginScript}, {u"endscript", tkEndScript}};
  for (auto& [keyword, kind] : keywords)
    if (SameText(word, keyword)) return kind;
  return allowProject && SameText(word, u"project") ? tkProject : tkText;
}

Text EscapeString(TextView value) {
  Text text;
  text.reserve(value.size());
  for (size_t special; (special = FindEscaped(value)) != TextView::npos;) {
    text.append(value, 0, special) += u'\\';
    text += value[special];
    value.remove_prefix(special + 1);
  }
  text.append(value);
  return text;
}

Text UnEscapeString(TextView text) {
  size_t slash = text.find(u'\\');
  if (slash == TextView::npos) return Text(text);
  Text value;
  value.reserve(text.size());
  for (; slash != TextView::npos; slash = text.find(u'\\')) {
    value.append(text, 0, slash);
    text.remove_prefix(slash);
    size_t slashes = std::min(text.find_first_not_of(u'\\'), text.size());
    text.remove_prefix(slashes);
    // Two backslashes are one. A single one stays, unless it escapes the next character.
    bool escapes = FindEscaped(text.substr(0, 1)) == 0;
    value.append((slashes + 1) / 2 - escapes, u'\\');
  }
  value.append(text);
  return value;
}

TToken<TDSLTokenKind> TDSLLexer::Next() {
  const TDSLTokenKind kind = Read();
  const TToken<TDSLTokenKind> token = CreateToken(kind, DisplayNameOf(kind));
  if (kind == TDSLTokenKind::tkQuotedText && Reader().Peek() == u'"') SkipQuote();
  return token;
}

TToken<TDSLTokenKind> TDSLLexer::PeekNext() {
  bool readingScript = FReadingScript;
  TToken<TDSLTokenKind> token = TBaseLexer::PeekNext();
  FReadingScript = readingScript;
  return token;
}

Text TDSLLexer::ReadScript(int indent) {
  Text script;
  const Text margin(size_t(std::max(indent - 1, 0)), u' ');
  while (Reader().Peek() != u'\0') {
    int start = GetOffset();
    TextView line = ReadWhile([](char16_t c) { return !IsDSLLineEnd(c); });
    if (StartsText(TrimLeft(line), u"endscript")) {
      Reader().SetOffset(start);
      break;
    }
    if (line.starts_with(margin)) line.remove_prefix(margin.size());
    if (!script.empty()) script += CrLf;
    script += line;
    CreateToken(TDSLTokenKind::tkText);  // what is read counts for the places of later tokens
    if (Reader().Peek() != u'\0') CreateToken(ReadLineEnd());
  }
  return script;
}

// Reads on as long as the characters pass the test.
template <class Test>
TextView TDSLLexer::ReadWhile(Test test) {
  TextView text = Reader().GetContent();
  size_t start = size_t(GetOffset()) - 1, end = start;
  while (end < text.size() && test(text[end])) end++;
  Reader().SetOffset(int(end) + 1);
  return text.substr(start, end - start);
}

TDSLTokenKind TDSLLexer::Read() {
  using enum TDSLTokenKind;
  switch (Reader().Peek()) {
    case u'\0': return tkEOF;
    case u' ':
    case u'\t': return ReadWhile(IsDSLBlank), tkWhiteSpace;
    case u'\r':
    case u'\n': return ReadLineEnd();
    case u'+': return Reader().Read(), tkPlus;
    case u'=': return Reader().Read(), tkEquals;
    case u'>': return Reader().Read(), tkGreaterThan;
    case u'"': return FReadingScript ? ReadWord() : ReadQuotedText();
    default: return ReadWord();
  }
}

TDSLTokenKind TDSLLexer::ReadLineEnd() {
  if (Reader().Read() == u'\r' && Reader().Peek() == u'\n') Reader().Read();
  return TDSLTokenKind::tkLineEnd;
}

TDSLTokenKind TDSLLexer::ReadWord() {
  TextView word = ReadWhile(IsInWord);
  constexpr int behindFirstProject = 8;
  TDSLTokenKind kind = GetKeyword(word, GetOffset() <= behindFirstProject);
  if (kind == TDSLTokenKind::tkBeginScript) FReadingScript = true;
  if (kind == TDSLTokenKind::tkEndScript) FReadingScript = false;
  return kind;
}

TDSLTokenKind TDSLLexer::ReadQuotedText() {
  SkipQuote();
  bool isEscaped = false;
  ReadWhile([&](char16_t c) {
    if (c == u'\0' || (c == u'"' && !isEscaped)) return false;
    isEscaped = c == u'\\' && !isEscaped;
    return true;
  });
  return TDSLTokenKind::tkQuotedText;
}

void TDSLLexer::SkipQuote() {
  Reader().Read();
  IncTokenStart();
}

}  // namespace Orvane
