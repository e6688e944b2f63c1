#pragma once

#include "Core/Parsing/ASTNode.h"
#include "Core/Parsing/BaseParser.h"
#include "Core/Project/DSLLexer.h"
#include "Core/Project/ReadObjects.h"
#include "Core/Project/StoredProperties.h"
#include "Core/Serialization/StoredProject.h"

namespace Orvane {

enum class TDSLASTNodeType { atProject };

// The whole tree: its one node holds the finished project.
class TProjectASTNode : public TASTNodeBase<TDSLASTNodeType, TProjectASTNode> {
public:
  explicit TProjectASTNode(const Ref<TStoredProject>& project)
      : TASTNodeBase(TDSLASTNodeType::atProject), FProject(project) {}
  const Ref<TStoredProject>& GetProject() const { return FProject; }

private:
  Ref<TStoredProject> FProject;
};

enum class TDSLParserErrorType {
  ExpectedProject, ExpectedBegin, ExpectedScriptBegin, ExpectedEnd, MissingScriptEnd, ExpectedEquals,
  ExpectedLineEnd, ExpectedEqualsOrGreaterThanOrLineEnd, ExpectedText, ExpectedPropertyName,
  ProjectClassNotFound, NestedTooDeeply, MissingEnd, MissingBlanks, MissingQuotes, QuoteInValue,
  OpenQuote
};

// Reads the project text format, and makes the objects while it reads:
//
//   project = "project" object
//   object  = "begin" { member } "end"            on lines of their own; the end of the text ends all objects
//   member  = name "=" value                      a property
//           | name ">" "beginscript" … "endscript"
//           | name object                         a child, of the class that is stored under the name
//   value   = word | text { "+" text }            quoted texts are lines of one value
//
// What nobody knows is kept by the project, with a warning. The first error ends the work, unless it is in a
// script.
class TDSLParser : public TBaseParser<TDSLLexer, TProjectASTNode, TDSLParserErrorType> {
public:
  using TWarn = std::function<void(int line, const Text& text)>;  // the text may be empty
  explicit TDSLParser(TWarn warn = [](int, const Text&) {}) : FTell(std::move(warn)) {}
  TDSLParser(const TDSLParser&) = delete;

protected:
  void DoParse(ParseResult& result) override;
  Text GetErrorString(TDSLParserErrorType error, TextView text, TextView extra) const override;

private:
  using enum TDSLTokenKind;
  using enum TDSLParserErrorType;

  // An object that has begun. People indent what is in it, which tells where an "end" is missing.
  struct TOpenObject {
    Token Name;
    int Column = 0;  // of its "begin"
  };

  // Each reads one construct that begins at the current token, and says whether reading may go on.
  bool MatchObject(TSerializableObject& object, const Token& name);
  bool MatchMembers(TSerializableObject& object, const TOpenObject& begun);
  bool MatchMember(TSerializableObject& object, const TOpenObject& begun, TReadProperties& read);
  bool MatchPropertyValue(const TSerializableObject& object, const Token& nameToken, TReadProperties& read);
  bool MatchChildObject(TSerializableObject& parent, const Token& nameToken);
  bool MatchScriptProperty(const Token& name, TReadProperties& read);
  std::optional<Text> ReadPropertyValue();
  std::optional<Text> ReadScriptProperty();
  Text ReadQuotedTexts();

  void SkipBlanks() { while (Expect(tkWhiteSpace)) AdvanceToNext(); }
  void SkipLines() { while (Expect(tkLineEnd)) AdvanceToNext(); }
  void SkipBlanksAndLines() { while (Expect(tkWhiteSpace) || Expect(tkLineEnd)) AdvanceToNext(); }
  bool Consume(TDSLTokenKind kind, TDSLParserErrorType error);
  bool Fail(TDSLParserErrorType error);
  bool FailAt(const Token& token, TDSLParserErrorType error);

  void Warn(int line, const Text& text);
  void KeepWhatIsBehindEnd();
  void CompareEndWithBegin(const TOpenObject& begun);
  void CompareChildWithBegin(const Token& child, const TOpenObject& begun);
  bool IsBehindOpenQuote(const Token& token) const;
  std::optional<TDSLParserErrorType> FindSlip(const Token& name) const;

  Ref<TStoredProject> FProject;
  TReadObjects FObjects;
  int FDepth = 0;
  const TWarn FTell;
  const TWarn FWarn = [this](int line, const Text& text) { Warn(line, text); };
  std::vector<std::pair<int, Text>> FDoubts;  // warnings that are wrong if an "end" is really missing
  Token FWithoutEnd;        // the name of the first object that has no "end" of its own, as it seems
  int FLineOfExtraEnd = 0;  // 0: there seems to be none
  Token FQuoteOfLines;      // the last quoted text that goes on behind its line
  int FLineOfWord = 0;      // of the last value without quotes
  int FLineOfQuote = 0;     // where the last value with quotes ends
};

}  // namespace Orvane
