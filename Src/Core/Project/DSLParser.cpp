#include "Core/Project/DSLParser.h"

#include "Core/Project/StoredObjects.h"
#include "Core/Project/StoredProperties.h"
#include "Core/Serialization/CustomProperties.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Utils/Strings/StringLines.h"
#include "Runtime/Numbers.h"

#include <limits>

namespace Orvane {
namespace {

// Far beyond any project, and well within the stack of a thread.
constexpr int DeepestObject = 1000;

// The lines of a script without their margin, up to `indent` spaces wide.
Text WithoutMargin(TextView script, size_t indent) {
  Text text;
  text.reserve(script.size());
  SplitStr(script, [&](TextView line, bool isLast) {
    size_t margin = std::min({indent, line.find_first_not_of(u' '), line.size()});
    text += line.substr(margin);
    if (!isLast) text += CrLf;
  });
  return text;
}

}  // namespace

Text TDSLParser::GetErrorString(TDSLParserErrorType error, TextView text, TextView) const {
  auto expected = [&](TextView what) { return Concat({u"Expected ", what, u" but got \"", text, u"\"."}); };
  switch (error) {
    case ExpectedProject: return expected(u"project");
    case ExpectedBegin: return expected(u"begin");
    case ExpectedScriptBegin: return expected(u"beginscript");
    case ExpectedEnd: return expected(u"end");
    case MissingScriptEnd: return u"This script has no \"endscript\".";
    case ExpectedEquals: return expected(u"=");
    case ExpectedLineEnd: return expected(u"CRLF");
    case ExpectedEqualsOrGreaterThanOrLineEnd: return expected(u"= or > or CRLF");
    case ExpectedText: return expected(u"Text");
    case ExpectedPropertyName: return expected(u"Object Property Name");
    case ProjectClassNotFound: return u"Could not load the project seralization class.";
    case NestedTooDeeply: return u"The objects are nested too deeply.";
    case MissingEnd: return Concat({u"The object \"", text, u"\" has no \"end\"."});
    case MissingBlanks: return Concat({u"There must be blanks around the \"=\" in \"", text, u"\"."});
    case MissingQuotes:
      return Concat({u"A value with blanks needs quotes; \"", text, u"\" stands behind it."});
    case QuoteInValue: return Concat({u"A quote within a value is written \\\"; \"", text, u"\" stands behind it."});
    case OpenQuote: return u"This quote isn't closed in its line.";
  }
  return u"TDSLParser - Unhandled error has occurred.";
}

// An open quote turns all text behind it inside out. So the error is told at the quote, not where the parser
// stumbles.
bool TDSLParser::Fail(TDSLParserErrorType error) {
  if (IsBehindOpenQuote(CurrentToken())) return FailAt(FQuoteOfLines, OpenQuote);
  ReportError(error);
  return false;
}

bool TDSLParser::FailAt(const Token& token, TDSLParserErrorType error) {
  ReportErrorAt(token, error);
  return false;
}

bool TDSLParser::Consume(TDSLTokenKind kind, TDSLParserErrorType error) {
  return AdvanceToNextIf(kind) || Fail(error);
}

// ---- Slips of the pen ----

bool TDSLParser::IsBehindOpenQuote(const Token& token) const {
  return !FQuoteOfLines.GetIsNone() && token.GetStartLine() == FQuoteOfLines.GetEndPosition().Line;
}

// The likely mistake, when a name isn't followed by what belongs behind a name.
std::optional<TDSLParserErrorType> TDSLParser::FindSlip(const Token& name) const {
  if (name.GetStartLine() == FLineOfWord) return MissingQuotes;
  if (name.GetStartLine() == FLineOfQuote) return QuoteInValue;
  if (name.GetText().find(u'=') != TextView::npos) return MissingBlanks;
  return {};
}

void TDSLParser::CompareEndWithBegin(const TOpenObject& begun) {
  const int column = CurrentToken().GetStartCharacter();
  if (!FWithoutEnd.GetIsNone() || FLineOfExtraEnd) return;
  if (column < begun.Column) FWithoutEnd = begun.Name;
  if (column > begun.Column) FLineOfExtraEnd = CurrentToken().GetStartLine();
}

// In a text that isn't indented, all stands in the first column.
void TDSLParser::CompareChildWithBegin(const Token& child, const TOpenObject& begun) {
  const bool isBeside = child.GetStartCharacter() <= begun.Column && begun.Column > 1;
  if (isBeside && FWithoutEnd.GetIsNone()) FWithoutEnd = begun.Name;
}

// Behind a missing "end", all that follows seems to stand in the wrong object.
void TDSLParser::Warn(int line, const Text& text) {
  if (FWithoutEnd.GetIsNone()) FTell(line, text);
  else FDoubts.emplace_back(line, text);
}

void TDSLParser::KeepWhatIsBehindEnd() {
  const int start = CurrentToken().GetStartOffset();
  SkipBlanksAndLines();
  if (Expect(tkEOF)) return;
  Text warning = u"the project has ended above, and what follows is passed over";
  if (FLineOfExtraEnd)
    warning += Concat({u"; there seems to be an \"end\" too many in line ", IntToText(FLineOfExtraEnd)});
  FWarn(CurrentToken().GetStartLine(), warning);
  FProject->TextBehindEnd = CrLf;
  FProject->TextBehindEnd += SubString(start, std::numeric_limits<int>::max() - start);
}

// ---- The grammar ----

void TDSLParser::DoParse(ParseResult& result) {
  while (!AdvanceToNext().IsTokenKind(tkProject))
    if (Expect(tkEOF)) return ReportError(ExpectedProject);

  const ClassInfo* type = TSerializationRegistry::FindClass(u"project");
  FProject = type ? Cast<TStoredProject>(type->Create()) : nullptr;
  if (!FProject) return ReportError(ProjectClassNotFound);
  result.AST = std::make_unique<TProjectASTNode>(FProject);
  result.AST->SetStartTextPosition(CurrentToken().GetStartPosition());
  FProject->SetObjectStates({TObjectState::osReading});
  FDepth = 0;
  const Token name = CurrentToken();
  AdvanceToNext();
  if (MatchObject(*FProject, name)) {
    KeepWhatIsBehindEnd();
    FObjects.Check(*FProject, FWarn);
    for (auto& [line, text] : FDoubts) FTell(line, text);
  }
  result.AST->SetEndTextPosition(CurrentToken().GetEndPosition());
}

bool TDSLParser::MatchObject(TSerializableObject& object, const Token& name) {
  SkipBlanksAndLines();
  if (FDepth == DeepestObject) return Fail(NestedTooDeeply);
  const TOpenObject begun{name, CurrentToken().GetStartCharacter()};
  if (!Consume(tkBegin, ExpectedBegin)) return false;
  FDepth++;
  bool goesOn = MatchMembers(object, begun);
  FDepth--;
  object.Loaded();
  object.SetObjectStates({});
  return goesOn;
}

// A text that ends before its objects do was cut off: what is left of it is no project to build by.
bool TDSLParser::MatchMembers(TSerializableObject& object, const TOpenObject& begun) {
  TReadProperties read;
  for (;;) {
    SkipBlanksAndLines();
    if (Expect(tkEnd)) {
      CompareEndWithBegin(begun);
      read.SetTo(object, FProject->GetCryptoAlgorithm(), FWarn);
      AdvanceToNext();
      SkipBlanks();
      return Expect(tkEOF) || Consume(tkLineEnd, ExpectedLineEnd);
    }
    const bool isCutOff = Expect(tkEOF) && !IsBehindOpenQuote(CurrentToken());
    if (isCutOff && !FWithoutEnd.GetIsNone()) return FailAt(FWithoutEnd, MissingEnd);
    if (!Expect(tkText)) return Fail(ExpectedEnd);
    if (!MatchMember(object, begun, read)) return false;
  }
}

bool TDSLParser::MatchMember(TSerializableObject& object, const TOpenObject& begun, TReadProperties& read) {
  const Token name = CurrentToken();
  if (!Consume(tkText, ExpectedPropertyName)) return false;
  SkipBlanks();
  switch (CurrentToken().GetTokenKind()) {
    case tkEquals: return MatchPropertyValue(object, name, read);
    case tkLineEnd:
      CompareChildWithBegin(name, begun);
      read.SetTo(object, FProject->GetCryptoAlgorithm(), FWarn);
      return MatchChildObject(object, name);
    case tkGreaterThan: return MatchScriptProperty(name, read);
    default: break;
  }
  const auto slip = IsBehindOpenQuote(name) ? std::nullopt : FindSlip(name);
  return slip ? FailAt(name, *slip) : Fail(ExpectedEqualsOrGreaterThanOrLineEnd);
}

// A name that nobody knows needs no value.
bool TDSLParser::MatchPropertyValue(const TSerializableObject& object, const Token& nameToken,
                                    TReadProperties& read) {
  const TextView name = nameToken.GetText();
  std::optional<Text> value = ReadPropertyValue();
  if (!value) return !StartsText(name, CustomPropertyPrefix) && !FindStoredProperty(object, name);
  read.Add(nameToken.GetStartLine(), name, std::move(*value));
  return true;
}

std::optional<Text> TDSLParser::ReadPropertyValue() {
  if (!Consume(tkEquals, ExpectedEquals)) return {};
  SkipBlanks();
  std::optional<Text> value;
  if (Expect(tkText)) {
    value = UnEscapeString(CurrentToken().GetText());
    FLineOfWord = CurrentToken().GetStartLine();
    AdvanceToNext();
  } else if (Expect(tkQuotedText)) {
    value = ReadQuotedTexts();
  } else {
    ReportError(ExpectedText);
    return {};
  }
  SkipLines();
  return value;
}

Text TDSLParser::ReadQuotedTexts() {
  Text value = UnEscapeString(CurrentToken().GetText());
  for (;;) {
    if (FindFirstOf<u'\r', u'\n'>(CurrentToken().GetText()) != TextView::npos) FQuoteOfLines = CurrentToken();
    FLineOfQuote = CurrentToken().GetEndPosition().Line;
    AdvanceToNext();
    SkipBlanks();
    if (!AdvanceToNextIf(tkPlus)) return value;
    SkipBlanks();
    SkipLines();
    SkipBlanks();
    if (!Expect(tkQuotedText)) return value;  // a "+" may also stand behind the only line
    value.append(CrLf).append(UnEscapeString(CurrentToken().GetText()));
  }
}

bool TDSLParser::MatchChildObject(TSerializableObject& parent, const Token& nameToken) {
  const TNamedClass named(nameToken.GetText());
  if (!named.Class) {
    if (IsBehindOpenQuote(nameToken)) return FailAt(FQuoteOfLines, OpenQuote);
    if (auto slip = FindSlip(nameToken)) return FailAt(nameToken, *slip);
  }
  auto place = [&] { return Concat({u"line ", IntToText(nameToken.GetStartLine()), u": "}); };
  auto child = CreateNamedObject(named, &parent, FProject, named.Class ? Text() : place());
  if (!named.Class) FWarn(nameToken.GetStartLine(), UnknownClassWarning(named.Name));
  if (!MatchObject(*child, nameToken)) return false;
  try {
    FWarn(nameToken.GetStartLine(), AddReadObject(parent, child, named));
    FObjects.Add(child, nameToken.GetStartLine());
    return true;
  } catch (const Exception& error) {
    if (!FWithoutEnd.GetIsNone()) return FailAt(FWithoutEnd, MissingEnd);
    throw Exception(place() + error.Message());
  }
}

bool TDSLParser::MatchScriptProperty(const Token& name, TReadProperties& read) {
  std::optional<Text> script = ReadScriptProperty();
  if (script) read.Add(name.GetStartLine(), name.GetText(), std::move(*script));
  return script || !Expect(tkEOF);  // behind a script without an end there is nothing to complain about
}

std::optional<Text> TDSLParser::ReadScriptProperty() {
  AdvanceToNext();  // from the ">"
  SkipBlanksAndLines();
  const Token begun = CurrentToken();
  int indent = begun.GetStartCharacter() + 1;  // two more than "beginscript" has
  if (!Consume(tkBeginScript, ExpectedScriptBegin)) return {};
  SkipBlanks();
  SkipLines();
  int start = CurrentToken().GetStartOffset();
  while (!Expect(tkEndScript) && !Expect(tkEOF)) AdvanceToNext();
  bool isIndented = PrevToken().IsTokenKind(tkWhiteSpace) && PrevToken().GetStartCharacter() == 1;
  int end = (isIndented ? PrevToken() : CurrentToken()).GetStartOffset();
  if (!AdvanceToNextIf(tkEndScript)) return FailAt(begun, MissingScriptEnd), std::nullopt;
  return WithoutMargin(SubString(start, end - start), size_t(indent));
}

}  // namespace Orvane
