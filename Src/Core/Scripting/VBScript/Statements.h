#pragma once

#include "Core/Scripting/VBScript/Expressions.h"

namespace Orvane::VBScript {

// How a statement ended: what comes next, or what it leaves.
enum class Flow { Next, LeaveFor, LeaveDo, LeaveProcedure };

class Statement {
public:
  virtual ~Statement() = default;
  virtual Flow Execute(Frame& frame) const = 0;
  int Line = 0;
};
using StatementPointer = std::unique_ptr<Statement>;

class Block {
public:
  void Add(StatementPointer statement) { FStatements.push_back(std::move(statement)); }
  Flow Execute(Frame& frame) const;

private:
  std::vector<StatementPointer> FStatements;
};

class AssignStatement : public Statement {
public:
  AssignStatement(ExpressionPointer target, ExpressionPointer source, bool isSet)
      : FTarget(std::move(target)), FSource(std::move(source)), FIsSet(isSet) {}
  Flow Execute(Frame& frame) const override;

private:
  ExpressionPointer FTarget, FSource;
  bool FIsSet;
};

// `text = text & more`: texts grow in place, so that long ones can be built piece by piece.
class AppendStatement : public Statement {
public:
  AppendStatement(Name& target, ExpressionPointer source, Operator operation)
      : FTarget(target), FSource(std::move(source)), FOperator(operation) {}
  Flow Execute(Frame& frame) const override;

private:
  NameExpression FTarget;
  ExpressionPointer FSource;
  Operator FOperator;
};

class CallStatement : public Statement {
public:
  explicit CallStatement(ExpressionPointer call) : FCall(std::move(call)) {}
  Flow Execute(Frame& frame) const override {
    FCall->Evaluate(frame);
    return Flow::Next;
  }

private:
  ExpressionPointer FCall;
};

class IfStatement : public Statement {
public:
  struct Branch {
    int Line;
    ExpressionPointer Condition;
    Block Body;
  };
  Flow Execute(Frame& frame) const override;

  std::vector<Branch> Branches;
  Block Else;
};

class SelectStatement : public Statement {
public:
  struct Case {
    ExpressionList Values;
    Block Body;
  };
  Flow Execute(Frame& frame) const override;

  ExpressionPointer Subject;
  std::vector<Case> Cases;
  Block Else;

private:
  bool IsMeant(Frame& frame, const Case& choice, const Value& subject) const;
};

class ForStatement : public Statement {
public:
  Flow Execute(Frame& frame) const override;

  ExpressionPointer Variable, From, To, Step;
  Block Body;
};

class ForEachStatement : public Statement {
public:
  Flow Execute(Frame& frame) const override;

  ExpressionPointer Variable, Collection;
  Block Body;

private:
  // False when the loop is over. `flow` is how the loop as a whole ends.
  bool Turn(Frame& frame, Value item, Flow& flow) const;
  Flow ExecuteForObject(Frame& frame, const Value& collection) const;
};

class DoStatement : public Statement {
public:
  Flow Execute(Frame& frame) const override;

  ExpressionPointer Condition;  // null in an endless loop
  int ConditionLine = 0;
  bool IsUntil = false, IsTestedFirst = true;
  Block Body;

private:
  bool GoesOn(Frame& frame) const;
};

// Dim with sizes, and ReDim.
class ArrayStatement : public Statement {
public:
  Flow Execute(Frame& frame) const override;

  ExpressionPointer Variable;
  ExpressionList Bounds;
  bool IsFixed = false, Preserves = false;

private:
  ArrayBody::Sizes EvaluateSizes(Frame& frame) const;
};

class EraseStatement : public Statement {
public:
  explicit EraseStatement(ExpressionPointer variable) : FVariable(std::move(variable)) {}
  Flow Execute(Frame& frame) const override;

private:
  ExpressionPointer FVariable;
};

class OnErrorStatement : public Statement {
public:
  explicit OnErrorStatement(bool goesOn) : FGoesOn(goesOn) {}
  Flow Execute(Frame& frame) const override;

private:
  bool FGoesOn;
};

class ExitStatement : public Statement {
public:
  explicit ExitStatement(Flow flow) : FFlow(flow) {}
  Flow Execute(Frame&) const override { return FFlow; }

private:
  Flow FFlow;
};

// Statements that belong together, such as what stands within a With.
class GroupStatement : public Statement {
public:
  explicit GroupStatement(Block body) : FBody(std::move(body)) {}
  Flow Execute(Frame& frame) const override { return FBody.Execute(frame); }

private:
  Block FBody;
};

}  // namespace Orvane::VBScript
