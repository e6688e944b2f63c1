#pragma once

#include "Core/Parsing/ASTNode.h"
#include "Core/Parsing/BaseParser.h"
#include "Core/Project/DSLLexer.h"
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
  ExpectedProject, ExpectedBegin, ExpectedScriptBegin, ExpectedEnd, ExpectedScriptEnd, ExpectedEquals,
  ExpectedLineEnd, ExpectedEqualsOrGreaterThanOrLineEnd, ExpectedText, ExpectedPropertyName,
  ProjectClassNotFound, NestedTooDeeply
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
// Names that nobody knows are passed over. The first error ends the work, unless it is in a script.
class TDSLParser : public TBaseParser<TDSLLexer, TProjectASTNode, TDSLParserErrorType> {
protected:
  void DoParse(ParseResult& result) override;
  Text GetErrorString(TDSLParserErrorType error, TextView text, TextView extra) const override;

private:
  using enum TDSLTokenKind;
  using enum TDSLParserErrorType;

  // Each reads one construct that begins at the current token, and says whether reading may go on.
  bool MatchObject(TSerializableObject& object);
  bool MatchMembers(TSerializableObject& object);
  bool MatchProperty(TSerializableObject& object);
  bool MatchPropertyValue(TSerializableObject& object, TextView name);
  bool MatchChildObject(TSerializableObject& parent, TextView name);
  void MatchScriptProperty(TSerializableObject& object, TextView name);
  std::optional<Text> ReadPropertyValue();
  std::optional<Text> ReadScriptProperty();
  Text ReadQuotedTexts();

  void SkipBlanks() { while (Expect(tkWhiteSpace)) AdvanceToNext(); }
  void SkipLines() { while (Expect(tkLineEnd)) AdvanceToNext(); }
  void SkipBlanksAndLines() { while (Expect(tkWhiteSpace) || Expect(tkLineEnd)) AdvanceToNext(); }
  bool Consume(TDSLTokenKind kind, TDSLParserErrorType error);
  bool Fail(TDSLParserErrorType error);

  Ref<TStoredProject> FProject;
  int FDepth = 0;
};

}  // namespace Orvane
