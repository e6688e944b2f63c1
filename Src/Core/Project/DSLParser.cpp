#include "Core/Project/DSLParser.h"

#include "Core/Project/StoredObjects.h"
#include "Core/Project/StoredProperties.h"
#include "Core/Serialization/CustomProperties.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Utils/Strings/StringLines.h"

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
    case ExpectedScriptEnd: return expected(u"endscript");
    case ExpectedEquals: return expected(u"=");
    case ExpectedLineEnd: return expected(u"CRLF");
    case ExpectedEqualsOrGreaterThanOrLineEnd: return expected(u"= or > or CRLF");
    case ExpectedText: return expected(u"Text");
    case ExpectedPropertyName: return expected(u"Object Property Name");
    case ProjectClassNotFound: return u"Could not load the project seralization class.";
    case NestedTooDeeply: return u"The objects are nested too deeply.";
  }
  return u"TDSLParser - Unhandled error has occurred.";
}

bool TDSLParser::Fail(TDSLParserErrorType error) {
  ReportError(error);
  return false;
}

bool TDSLParser::Consume(TDSLTokenKind kind, TDSLParserErrorType error) {
  return AdvanceToNextIf(kind) || Fail(error);
}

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
  AdvanceToNext();
  MatchObject(*FProject);
  result.AST->SetEndTextPosition(CurrentToken().GetEndPosition());
}

bool TDSLParser::MatchObject(TSerializableObject& object) {
  SkipBlanksAndLines();
  if (FDepth == DeepestObject) return Fail(NestedTooDeeply);
  if (!Consume(tkBegin, ExpectedBegin)) return false;
  FDepth++;
  bool goesOn = MatchMembers(object);
  FDepth--;
  object.Loaded();
  object.SetObjectStates({});
  return goesOn;
}

// A text that ends before its objects do was cut off: what is left of it is no project to build by.
bool TDSLParser::MatchMembers(TSerializableObject& object) {
  for (;;) {
    SkipBlanksAndLines();
    if (AdvanceToNextIf(tkEnd)) {
      SkipBlanks();
      return Expect(tkEOF) || Consume(tkLineEnd, ExpectedLineEnd);
    }
    if (!Expect(tkText)) return Fail(ExpectedEnd);
    if (!MatchProperty(object)) return false;
  }
}

bool TDSLParser::MatchProperty(TSerializableObject& object) {
  TextView name = CurrentToken().GetText();
  if (!Consume(tkText, ExpectedPropertyName)) return false;
  SkipBlanks();
  switch (CurrentToken().GetTokenKind()) {
    case tkEquals: return MatchPropertyValue(object, name);
    case tkLineEnd: return MatchChildObject(object, name);
    case tkGreaterThan: return MatchScriptProperty(object, name), true;
    default: return Fail(ExpectedEqualsOrGreaterThanOrLineEnd);
  }
}

bool TDSLParser::MatchPropertyValue(TSerializableObject& object, TextView name) {
  std::optional<Text> value = ReadPropertyValue();
  if (StartsText(name, CustomPropertyPrefix)) {
    if (!value) return false;
    name.remove_prefix(CustomPropertyPrefix.size());
    if (auto* custom = dynamic_cast<ICustomPropertyObject*>(&object)) {
      Text customName = LowerAscii(name);
      if (custom->HasProperty(customName)) custom->UpdateProperty(customName, *value);
      return true;
    }
  }
  const Property* property = FindStoredProperty(object, name);
  if (!property) return true;
  if (!value) return false;
  SetStoredText(object, *property, *value, FProject->GetCryptoAlgorithm());
  return true;
}

std::optional<Text> TDSLParser::ReadPropertyValue() {
  if (!Consume(tkEquals, ExpectedEquals)) return {};
  SkipBlanks();
  std::optional<Text> value;
  if (Expect(tkText)) {
    value = UnEscapeString(CurrentToken().GetText());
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

bool TDSLParser::MatchChildObject(TSerializableObject& parent, TextView name) {
  auto child = CreateNamedObject(name, &parent, FProject);
  // What is in an unknown object is read too, and goes with it.
  if (!MatchObject(*child)) return false;
  if (ShallKeep(*child, name)) parent.AddChildObject(child);
  return true;
}

void TDSLParser::MatchScriptProperty(TSerializableObject& object, TextView name) {
  std::optional<Text> script = ReadScriptProperty();
  const Property* property = FindStoredProperty(object, name);
  if (script && property) SetStoredText(object, *property, *script);
}

std::optional<Text> TDSLParser::ReadScriptProperty() {
  AdvanceToNext();  // from the ">"
  SkipBlanksAndLines();
  int indent = CurrentToken().GetStartCharacter() + 1;  // two more than "beginscript" has
  if (!Consume(tkBeginScript, ExpectedScriptBegin)) return {};
  SkipBlanks();
  SkipLines();
  int start = CurrentToken().GetStartOffset();
  while (!Expect(tkEndScript) && !Expect(tkEOF)) AdvanceToNext();
  bool isIndented = PrevToken().IsTokenKind(tkWhiteSpace) && PrevToken().GetStartCharacter() == 1;
  int end = (isIndented ? PrevToken() : CurrentToken()).GetStartOffset();
  if (!Consume(tkEndScript, ExpectedScriptEnd)) return {};
  return WithoutMargin(SubString(start, end - start), size_t(indent));
}

}  // namespace Orvane
