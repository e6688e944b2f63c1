#include "Core/Scripting/VBScript/Class.h"

namespace Orvane::VBScript {

Value Procedure::Run(Frame& frame) const {
  frame.Script.CheckStack();
  frame.CheckInterruption();
  Arrays.Execute(frame);
  Body.Execute(frame);
  return IsFunction ? std::move(frame[0]) : Value();
}

Value Procedure::Call(Frame& caller, const ExpressionList& arguments, Instance* self) const {
  if (arguments.size() != Parameters.size()) throw Failure(Error::WrongArguments, Name);
  Frame frame(caller.Script, Names);
  frame.Self = self;
  ArrayLocks locks;
  for (size_t i = 0; i < arguments.size(); i++) {
    if (!arguments[i]) throw Failure(Error::NotOptional, Name);
    auto [slot, isByValue] = Parameters[i];
    if (Value* variable = isByValue ? nullptr : arguments[i]->Locate(caller, &locks)) frame.Refer(slot, *variable);
    else frame[slot] = arguments[i]->Evaluate(caller);
  }
  frame.Line = caller.Line;
  return Run(frame);
}

Value Procedure::Call(Machine& script, std::span<Value> arguments, Instance* self) const {
  if (arguments.size() != Parameters.size()) throw Failure(Error::WrongArguments, Name);
  Frame frame(script, Names);
  frame.Self = self;
  for (size_t i = 0; i < arguments.size(); i++) {
    auto [slot, isByValue] = Parameters[i];
    if (isByValue) frame[slot] = arguments[i];
    else frame.Refer(slot, arguments[i]);
  }
  return Run(frame);
}

}  // namespace Orvane::VBScript
