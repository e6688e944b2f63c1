#pragma once

#include "Core/Scripting/VBScript/Class.h"
#include "Core/Scripting/VBScript/Lexer.h"

namespace Orvane::VBScript {

// Reads a text into a tree, and raises EScriptError where it is wrong. Nothing runs.
class Parser {
public:
  Parser(Memory& memory, TextView text) : FLexer(memory, text) { Take(); }
  std::unique_ptr<Program> ReadProgram();
  std::unique_ptr<Program> ReadExpression();

private:
  // The text ahead
  Token Take();
  bool Is(Word word) const { return FToken.Kind == TokenKind::Word && FToken.Word == word; }
  bool Is(char16_t sign) const { return FToken.Kind == TokenKind::Sign && FToken.Sign == sign; }
  bool IsName(TextView name) const { return FToken.Kind == TokenKind::Name && SameText(FToken.Name, name); }
  bool IsAtLineBreak() const { return IsAtEnd() && FToken.Sign != u':'; }
  bool IsAtEnd() const { return FToken.Kind == TokenKind::EndOfText || FToken.Kind == TokenKind::EndOfLine; }
  template <class What> bool Skip(What what) {
    const bool isThere = Is(what);
    if (isThere) Take();
    return isThere;
  }
  void Expect(Word word, TextView error);
  void Expect(char16_t sign, TextView error);
  void ExpectEnd();
  void SkipLineEnds();
  Token TakeName();
  [[noreturn]] void Fail(TextView description) const { RaiseSyntax(description, FToken); }

  // Declarations
  void ReadOuterStatement();
  std::shared_ptr<Procedure> ReadProcedure(bool isFunction, bool isProperty = false);
  void ReadParameters(Procedure& procedure);
  void ReadDim();
  void ReadFixedArray(const Token& token, Name& name, Block& into);  // behind the opening parenthesis
  void ReadClass();
  void ReadClassMember();
  void ReadClassProcedure(bool isPublic, bool isDefault);
  void ReadFields(bool isPublic);
  ClassMember& AddClassMember(const Token& name, bool isPublic);
  void ReadConstants();
  StatementPointer ReadReDim();
  Name& Declare(const Token& name);

  // Statements. Those that only declare something are null.
  Block ReadBlock();             // up to a word that ends it
  Block ReadStatementsOfLine();  // behind Then and Else
  void ReadStatementInto(Block& block);
  StatementPointer ReadStatement();
  StatementPointer ReadCallOrAssignment();
  StatementPointer ReadAssignment(ExpressionPointer target);
  StatementPointer ReadSet();
  StatementPointer ReadErase();
  StatementPointer ReadIf();
  StatementPointer ReadSelect();
  StatementPointer ReadFor();
  StatementPointer ReadForEach();
  Block ReadForBody();
  StatementPointer ReadDo();
  bool ReadLoopCondition(DoStatement& loop);
  StatementPointer ReadWhile();
  StatementPointer ReadWith();
  StatementPointer ReadExit();
  StatementPointer ReadOnError();
  bool EndsStatement() const { return IsAtEnd() || Is(Word::Else) || Is(Word::End); }

  // Expressions
  ExpressionPointer ReadExpression(int level);
  ExpressionPointer ReadRest(ExpressionPointer left, int level);
  ExpressionPointer ReadOperand();
  ExpressionPointer ReadPrimary();
  ExpressionPointer ReadSuffixes(ExpressionPointer expression, bool isStatement);
  ExpressionPointer ReadName();
  ExpressionPointer ReadMember(ExpressionPointer object);  // from the dot on
  ExpressionPointer ReadInParentheses();
  ExpressionPointer ReadCalled();  // behind Call
  ExpressionList ReadArguments();  // behind the opening parenthesis
  void ReadMoreArguments(ExpressionList& arguments);
  ExpressionPointer Combine(Operator operation, ExpressionPointer left, ExpressionPointer right);
  ExpressionPointer Checked(ExpressionPointer expression) const;
  template <class Node, class... Arguments> ExpressionPointer MakeNode(Arguments&&... arguments) const {
    return Checked(std::make_unique<Node>(std::forward<Arguments>(arguments)...));
  }

  Lexer FLexer;
  Token FToken;
  std::unique_ptr<Program> FProgram = std::make_unique<Program>();
  Procedure* FProcedure = nullptr;
  ClassDefinition* FClass = nullptr;
  Scope* FScope = &FProgram->Names;
  std::vector<Name*> FWithObjects;  // of the procedure's With statements, from the outermost
  int FDepth = 0;
  int FForLoops = 0, FDoLoops = 0;  // around what is being read
};

}  // namespace Orvane::VBScript
