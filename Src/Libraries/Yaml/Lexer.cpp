/*
 * Cuts the input into tokens, one per call of NextToken. Each call first passes blanks, comments
 * and line breaks, notes where the token starts, then chooses a reading method by the first
 * character. FAt moves through the text, and FLineStart and FLine must move with it, since columns
 * and errors are worked out from them. A token's value is a view of the input where the text
 * stands there as it is, otherwise of FText, which later tokens use again. Tokens that can be keys
 * look ahead for their colon, which the caller then passes with SkipColon.
 */
#include "Libraries/Yaml/Lexer.h"

#include "Libraries/Yaml/CharUtils.h"
#include "Libraries/Yaml/Exceptions.h"
#include "Libraries/Yaml/InputReader.h"

namespace Orvane {

using enum TYAMLTokenKind;

TYAMLLexer::TYAMLLexer(Ref<TInputReader> reader, bool jsonMode)
    : FReader(std::move(reader)), FJSONMode(jsonMode), FBegin(FReader->Input().data()),
      FEnd(FBegin + FReader->Input().size()), FAt(FBegin), FLineStart(FBegin) {
  constexpr char16_t byteOrderMark = 0xFEFF;
  // The line start moves along, so the first character behind the mark has column 0 and a "---"
  // there is still a marker.
  if (*FAt == byteOrderMark) FLineStart = ++FAt;
  BeginLine();
}

// The place is where reading has got to, not where the token began; the column is given from 1.
void TYAMLLexer::RaiseError(TextView message) const { throw EYAMLParseException(message, FLine, Column() + 1); }

// "---" or "..." at the start of a line
bool TYAMLLexer::IsDocumentMarker() const {
  return FAt == FLineStart && FEnd - FAt >= 3 && (*FAt == u'-' || *FAt == u'.') && FAt[1] == *FAt &&
         FAt[2] == *FAt && EndsWord(FAt + 3);
}

bool TYAMLLexer::SkipLineBreak() {
  if (!IsOfClass(*FAt, ccLineBreak)) return false;
  if (*FAt++ == u'\r' && *FAt == u'\n') FAt++;
  FLineStart = FAt;
  FLine++;
  return true;
}

// Lines of blanks alone count too. Afterwards FAt is at the first character of the next line that
// is no blank.
int TYAMLLexer::SkipBlankLines() {
  int breaks = 0;
  for (; SkipLineBreak(); breaks++) SkipBlanks();
  return breaks;
}

void TYAMLLexer::BeginLine() {
  while (*FAt == u' ') FAt++;
  // Seen after the spaces, so a tab behind some spaces counts as well. It is allowed in JSON,
  // within brackets and on lines that are empty or hold just a comment.
  bool indentedByTab = *FAt == u'\t';
  SkipBlanks();
  if (indentedByTab && !FJSONMode && FFlowDepth == 0 && !IsBreakOrEnd(FAt) && *FAt != u'#')
    RaiseError(u"Tabs are not allowed for indentation in YAML");
  FContent = FAt;
}

void TYAMLLexer::SkipComment() {
  do FAt++;
  while (IsOfClass(*FAt, ccWhitespace));
  const char16_t* start = FAt;
  while (!IsBreakOrEnd(FAt)) FAt++;
  // A "#" with nothing behind it leaves no entry.
  if (FAt > start) FComments.push_back({{start, FAt}, FLine});
}

void TYAMLLexer::SkipToToken() {
  while (true) {
    SkipBlanks();
    // A "#" right behind a token, as in "a"#b with its quotes, isn't skipped here, and ReadToken
    // rejects it.
    if (*FAt == u'#' && (FAt == FContent || IsOfClass(FAt[-1], ccWhitespace))) SkipComment();
    if (!SkipLineBreak()) return;
    BeginLine();
  }
}

// A token that begins its line no deeper than `indent` is read with OnlyKeys: with indent 2, a
// plain text at column 2 isn't continued on the next line. With indent -1, column 0 is deep
// enough.
const TYAMLToken& TYAMLLexer::NextToken(int indent) {
  // Must be asked before FToken is overwritten below. Within brackets, a ":" behind quotes or a
  // closing bracket separates even without a blank, as in {"a":1}.
  const bool afterQuotes = FToken.Kind == tkQuotedString || FToken.Kind == tkRBracket || FToken.Kind == tkRBrace;
  SkipToToken();
  FToken = {tkEOF, {}, FLine, Column(), FAt == FContent, false};
  if (FAt == FEnd) return FToken;
  if (FFlowDepth > 0 && afterQuotes && *FAt == u':')
    FToken.Kind = Indicator(tkColon);
  else
    FToken.Kind = ReadToken(FToken.IsFirstOnLine && FToken.Column <= indent ? OnlyKeys : indent);
  return FToken;
}

TYAMLTokenKind TYAMLLexer::ReadToken(int indent) {
  // Comes before the switch, where the "-" of "---" has no blank behind it and would begin a plain
  // text.
  if (IsDocumentMarker()) return Indicator(*FAt == u'-' ? tkDocStart : tkDocEnd, 3);
  switch (*FAt) {
    case u'"': return ReadDoubleQuoted();
    case u'\'': return ReadSingleQuoted();
    case u',': return Indicator(tkComma);
    case u'[': return FFlowDepth++, Indicator(tkLBracket);
    case u'{': return FFlowDepth++, Indicator(tkLBrace);
    case u']': return CloseFlow(tkRBracket);
    case u'}': return CloseFlow(tkRBrace);
    // "- 1" is an item, "-1" a plain text.
    case u'-': return IsIndicator(FAt) ? Indicator(tkSequenceItem) : ReadPlain(indent);
    case u'?': return IsIndicator(FAt) ? Indicator(tkSetItem) : ReadPlain(indent);
    case u':': return IsIndicator(FAt) ? Indicator(tkColon) : ReadPlain(indent);
    case u'#': RaiseError(u"A comment must stand behind a blank");
    case u'&': return ReadName(tkAnchor, u"Invalid anchor name");
    case u'*': return ReadName(tkAlias, u"Invalid alias name");
    case u'!': return ReadTag();
    case u'|':
    case u'>': return ReadBlockScalar(indent, *FAt == u'>');
    case u'%': return FAt == FLineStart && FFlowDepth == 0 ? ReadDirective() : ReadPlain(indent);
    default: return ReadPlain(indent);
  }
}

TYAMLTokenKind TYAMLLexer::Indicator(TYAMLTokenKind kind, int length) {
  FAt += length;
  return kind;
}

TYAMLTokenKind TYAMLLexer::CloseFlow(TYAMLTokenKind kind) {
  // Lowered before FindColon, because the colon belongs to what surrounds the brackets. A closing
  // bracket without an opening one leaves the depth at 0.
  if (FFlowDepth > 0) FFlowDepth--;
  FAt++;
  FindColon(true);
  return kind;
}

// Looks ahead without moving FAt, and keeps the colon's place for SkipColon. Outside of brackets
// the colon needs a blank or the line's end behind it and must be on the line where the token
// began, so a quoted text of several lines is no key there.
void TYAMLLexer::FindColon(bool quoted) {
  const char16_t* at = FAt;
  while (IsOfClass(*at, ccWhitespace)) at++;
  const bool isInFlow = FFlowDepth > 0;
  FToken.IsKey = *at == u':' && (IsIndicator(at) || (quoted && isInFlow)) && (isInFlow || FLine == FToken.Line);
  FColon = at;
}

// To be called only while the current token has IsKey set, as FColon is its colon. The new kind
// also keeps NextToken from taking another ":" as one behind quotes.
void TYAMLLexer::SkipColon() {
  FAt = FColon + 1;
  FToken.Kind = tkColon;
}

// A ":" is part of the name, so an alias that serves as a key needs a blank before it: "*a : 1".
// For an anchor no colon is looked for.
TYAMLTokenKind TYAMLLexer::ReadName(TYAMLTokenKind kind, const char16_t* complaint) {
  const char16_t* start = ++FAt;
  while (!EndsWord(FAt) && !IsOfClass(*FAt, ccFlowIndicator)) FAt++;
  if (FAt == start) RaiseError(complaint);
  FToken.Value = {start, FAt};
  if (kind == tkAlias) FindColon(false);
  return kind;
}

TYAMLTokenKind TYAMLLexer::ReadTag() {
  const char16_t* start = FAt++;
  // Within "<" and ">" commas and brackets belong to the tag; behind them they end it.
  if (*FAt == u'<') {
    while (!EndsWord(FAt) && *FAt != u'>') FAt++;
    if (*FAt != u'>') RaiseError(u"Invalid tag name");
    FAt++;
  }
  while (!EndsWord(FAt) && !IsOfClass(*FAt, ccFlowIndicator)) FAt++;
  FToken.Value = {start, FAt};
  // A lone "!" is a tag, but a handle with nothing behind it, such as "!e!", is not.
  if (FToken.Value.size() > 1 && FToken.Value.back() == u'!') RaiseError(u"Invalid tag name");
  return tkTag;
}

TYAMLTokenKind TYAMLLexer::ReadDirective() {
  const char16_t* start = FAt;
  while (!IsBreakOrEnd(FAt)) FAt++;
  FToken.Value = {start, FAt};
  return tkDirective;
}

// Expects FAt at a character of class ccPlainStop and decides whether it really ends the text.
// "a:b" and "a#b" go on, "a: b" and "a #b" end after the "a". A 0 ends it only at the end of the
// input.
bool TYAMLLexer::EndsPlain(const char16_t* start) const {
  switch (*FAt) {
    case u':': return IsIndicator(FAt);
    case u'#': return FAt > start && IsOfClass(FAt[-1], ccWhitespace);
    case u'\r':
    case u'\n': return true;
    case u'\0': return FAt == FEnd;
    default: return FFlowDepth > 0;  // one of ,[]{}
  }
}

// Without the blanks at its end.
TextView TYAMLLexer::ReadPlainLine() {
  const char16_t* start = FAt;
  while (!IsOfClass(*FAt, ccPlainStop) || !EndsPlain(start)) FAt++;
  const char16_t* end = FAt;
  while (end > start && IsOfClass(end[-1], ccWhitespace)) end--;
  return {start, end};
}

bool TYAMLLexer::ContinuesPlain(int indent) const {
  if (FAt == FEnd || *FAt == u'#' || IsDocumentMarker() || (*FAt == u':' && IsIndicator(FAt))) return false;
  if (FFlowDepth > 0) return !IsOfClass(*FAt, ccFlowIndicator);
  // The columns from 0 to `indent` must all be spaces: with indent 2, the line needs at least 3. A
  // tab among them ends the text.
  for (int column = 0; column <= indent; column++)
    if (FLineStart[column] != u' ') return false;
  return true;
}

TYAMLTokenKind TYAMLLexer::ReadPlain(int indent) {
  FToken.Value = ReadPlainLine();
  FindColon(false);
  // A key ends on its line, and so does a text in JSON.
  if (FToken.IsKey || FJSONMode || indent == OnlyKeys) return tkValue;
  while (IsOfClass(*FAt, ccLineBreak)) {
    // Whether the text goes on shows only behind the breaks. If it doesn't, all three are set
    // back, so that the next call passes the breaks itself and finds the new line's first token.
    const TPlace end{FAt, FLineStart, FLine};
    int breaks = SkipBlankLines();
    if (!ContinuesPlain(indent)) {
      FAt = end.At, FLineStart = end.LineStart, FLine = end.Line;
      break;
    }
    // The first line is copied only once a second one follows; after that the value is already in
    // FText.
    if (FToken.Value.data() != FText.data()) FText = FToken.Value;
    breaks == 1 ? FText.append(1, u' ') : FText.append(size_t(breaks - 1), u'\n');
    FText += ReadPlainLine();
    // Set again after each line, as appending can move the buffer of FText.
    FToken.Value = FText;
  }
  return tkValue;
}

// Line breaks in quotes are folded: a single one becomes a blank, several become one fewer. The blanks before
// `kept` stay.
void TYAMLLexer::FoldQuoted(size_t kept) {
  if (FJSONMode) RaiseError(u"Literal line breaks are not allowed in JSON strings. Use \\n for newlines.");
  while (FText.size() > kept && IsOfClass(FText.back(), ccWhitespace)) FText.pop_back();
  int breaks = 0;
  while (SkipLineBreak()) {
    // A marker at the start of a line ends the document even within quotes.
    if (IsDocumentMarker()) RaiseError(u"Unterminated quoted string");
    SkipBlanks();
    breaks++;
  }
  breaks == 1 ? FText.append(1, u' ') : FText.append(size_t(breaks - 1), u'\n');
}

TYAMLTokenKind TYAMLLexer::ReadSingleQuoted() {
  if (FJSONMode) RaiseError(u"Single-quoted strings are not valid in JSON");
  const char16_t* start = ++FAt;
  auto skipText = [&] {
    while (*FAt != u'\'' && !IsBreakOrEnd(FAt)) FAt++;
  };
  skipText();
  FToken.Value = {start, FAt};
  // A copy is needed only for a doubled quote or a line break. In 'it''s', "it" is copied first,
  // then one quote for the two, then "s".
  if (*FAt != u'\'' || FAt[1] == u'\'') {
    FText = FToken.Value;
    while (*FAt != u'\'' || FAt[1] == u'\'') {
      if (FAt == FEnd) RaiseError(u"Unterminated quoted string");
      if (*FAt == u'\'')
        FText += *FAt, FAt += 2;
      else
        FoldQuoted(0);
      start = FAt;
      skipText();
      FText.append(start, FAt);
    }
    FToken.Value = FText;
  }
  FAt++;
  FindColon(true);
  return tkQuotedString;
}

TYAMLTokenKind TYAMLLexer::ReadDoubleQuoted() {
  const char16_t* start = ++FAt;
  while (!IsOfClass(*FAt, ccJSONEscape)) FAt++;
  FToken.Value = {start, FAt};
  // Without anything to decode, the value remains a view of the input.
  if (*FAt != u'"') {
    FText = FToken.Value;
    ReadEscapedText();
    FToken.Value = FText;
  }
  FAt++;
  FindColon(true);
  return tkQuotedString;
}

// The rest of a text in double quotes, from its first escape, line break or control character on.
void TYAMLLexer::ReadEscapedText() {
  // Each turn handles one special character and then copies the plain run behind it. `kept` moves
  // on after an escape, which protects what the escape gave from FoldQuoted.
  for (size_t kept = 0; *FAt != u'"';) {
    if (FAt == FEnd) RaiseError(u"Unterminated quoted string");
    if (*FAt == u'\\')
      ReadEscape(), kept = FText.size();
    else if (IsOfClass(*FAt, ccLineBreak))
      FoldQuoted(kept);
    else if (FJSONMode)
      RaiseError(u"Control characters are not allowed in JSON strings");
    else
      FText += *FAt++;
    const char16_t* start = FAt;
    while (!IsOfClass(*FAt, ccJSONEscape)) FAt++;
    FText.append(start, FAt);
  }
}

char32_t TYAMLLexer::ReadHexEscape(size_t digits) {
  TextView text(FAt, size_t(FEnd - FAt));
  // Near the end of the input the piece is shorter than `digits`, so the count is too small and
  // the same error comes up.
  if (CountOfClass(text.substr(0, digits), ccHexDigit) < digits)
    RaiseError(digits == 2   ? u"Invalid hex escape sequence: \\x requires 2 hex digits"
               : digits == 4 ? u"Invalid Unicode escape sequence: \\u requires 4 hex digits"
                             : u"Invalid Unicode escape sequence: \\U requires 8 hex digits");
  char32_t value = 0;
  // Each digit adds 4 bits: "41" gives 4, then 4 * 16 + 1 = 65, the letter "A".
  for (char16_t c : text.substr(0, digits))
    value = value << 4 | (IsDigit(c) ? c - u'0' : LowerAscii(c) - u'a' + 10u);
  FAt += digits;
  return value;
}

// A line break behind a "\" goes, and so do the blanks around the next line's beginning.
void TYAMLLexer::FoldEscapedBreak() {
  if (FJSONMode) RaiseError(u"Line continuation (backslash followed by newline) is not valid in JSON");
  // The first break vanishes and each further one gives a "\n": three breaks give two.
  FText.append(size_t(SkipBlankLines() - 1), u'\n');
}

void TYAMLLexer::ReadEscape() {
  using namespace std::string_view_literals;
  constexpr TextView letters = u"btnfr\"\\/0ave N_LP";
  // Matches `letters` place by place, so both must be changed together. The "sv" keeps the length,
  // which would otherwise end at the "\0".
  constexpr TextView characters = u"\b\t\n\f\r\"\\/\0\a\v\x1B \x85\xA0\u2028\u2029"sv;
  static_assert(letters.size() == characters.size());
  constexpr size_t inJSON = 8;
  char16_t c = *++FAt;
  if (IsOfClass(c, ccLineBreak)) return FoldEscapedBreak();
  if (FAt == FEnd) RaiseError(u"Unterminated quoted string");
  size_t at = letters.find(c);
  bool isHex = c == u'u' || c == u'U' || c == u'x';
  if (at == TextView::npos && !isHex) RaiseError(Concat({u"Invalid escape sequence: \\", {&c, 1}}));
  if (FJSONMode && (isHex ? c != u'u' : at >= inJSON))
    RaiseError(Concat({u"Invalid escape sequence in JSON: \\", {&c, 1}, u" is not supported"}));
  FAt++;
  if (!isHex) return void(FText += characters[at]);
  char32_t value = ReadHexEscape(c == u'x' ? 2 : c == u'u' ? 4 : 8);
  // A number beyond the last Unicode character, such as \U00110000, becomes "?".
  AppendCharacter(FText, value <= 0x10FFFF ? value : U'?');
}

}  // namespace Orvane
