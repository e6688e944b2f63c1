#pragma once

#include "Core/Scripting/VBScript/Expressions.h"

namespace Orvane::VBScript {

// The arguments of one call of a function of the language.
class Arguments {
public:
  Arguments(Frame& caller, std::span<Value> values) : Caller(caller), Script(caller.Script), FValues(values) {}

  size_t Count() const { return FValues.size(); }
  const Value& operator[](size_t i) const { return FValues[i]; }
  // Left out, as the last ones or between commas.
  bool Has(size_t i) const { return i < FValues.size() && !FValues[i].Is(Type::Empty); }
  const Text& GetText(size_t i) const;  // anything else is turned into one in its place
  double GetNumber(size_t i) const { return FValues[i].ToNumber(); }
  int64_t GetWhole(size_t i) const { return FValues[i].ToWhole(); }
  int64_t GetWhole(size_t i, int64_t otherwise) const { return Has(i) ? GetWhole(i) : otherwise; }
  size_t GetCount(size_t i) const;  // raises for a negative one
  double GetDate(size_t i) const;
  Value Return(Text text) const { return Value(Script.Heap, std::move(text)); }
  Value Return(Ref<TObject> object) const { return Value(Script.Heap, std::move(object)); }
  Value Return(std::vector<Value> items) const;

  Frame& Caller;
  Machine& Script;

private:
  std::span<Value> FValues;
};

struct BuiltIn {
  TextView Name;
  Value (*Run)(const Arguments&);
  size_t Least = 0, Most = 0;
  bool PassesNullOn = false;  // Null as the first argument is the result
  bool HasEffects = false;    // such as another random number the next time, or whatever a script does
};

const BuiltIn* FindBuiltIn(TextView name);
std::optional<Value> FindConstant(Memory& memory, TextView name);
Value CallBuiltIn(Frame& frame, const BuiltIn& function, const ExpressionList& arguments);

// By subject, for FindBuiltIn.
std::span<const BuiltIn> TextFunctions();
std::span<const BuiltIn> NumberFunctions();
std::span<const BuiltIn> DateFunctions();
std::span<const BuiltIn> ValueFunctions();

}  // namespace Orvane::VBScript
