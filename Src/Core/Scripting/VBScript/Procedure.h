#pragma once

#include "Core/Scripting/VBScript/Statements.h"

namespace Orvane::VBScript {

class Procedure {
public:
  struct Parameter {
    int Slot;
    bool IsByValue;
  };

  Value Call(Frame& caller, const ExpressionList& arguments, Instance* self = nullptr) const;
  // What it assigns to its parameters comes back in the arguments.
  Value Call(Machine& script, std::span<Value> arguments, Instance* self = nullptr) const;

  Text Name;
  bool IsFunction = false;  // the result is then in the first slot
  std::vector<Parameter> Parameters;
  Scope Names;
  Block Arrays, Body;  // what Dim makes is there before all else

private:
  Value Run(Frame& frame) const;
};

// A text that has been read: a program, or an expression.
struct Program {
  Scope Names;
  Block Arrays, Body;
  ExpressionPointer Result;
  int ResultLine = 0;
  std::vector<std::shared_ptr<Procedure>> Procedures;
  std::vector<std::shared_ptr<ClassDefinition>> Classes;
  bool IsExplicit = false;  // variables have to be declared
};

}  // namespace Orvane::VBScript
