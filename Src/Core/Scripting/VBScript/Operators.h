#pragma once

#include "Core/Scripting/VBScript/Value.h"

namespace Orvane::VBScript {

enum class Operator {
  Power, Multiply, Divide, DivideWhole, Modulo, Add, Subtract, Concatenate,
  Equal, NotEqual, Less, Greater, LessOrEqual, GreaterOrEqual, Is, And, Or, Xor, Equivalent, Implies
};

Value Calculate(Operator operation, const Value& a, const Value& b);  // Power to Subtract
Value Combine(Operator operation, const Value& a, const Value& b);    // And to Implies
Value Join(Memory& memory, const Value& a, const Value& b);
Value Negate(const Value& value);
Value Not(const Value& value);

// Negative, 0 or positive. Neither value may be Null. A text and a number are compared as numbers when one of them
// stands in the script as such; else the number is always the lesser one.
int Compare(const Value& a, const Value& b, bool asNumbers = false);

// Comparing with Null gives Null.
Value Relate(Operator operation, const Value& a, const Value& b, bool asNumbers);

}  // namespace Orvane::VBScript
