#pragma once

#include "Runtime/Variant.h"

#include <span>

namespace Orvane {

enum class ScriptMember {
  Value,    // read and written by its name
  Indexed,  // the same, with arguments: list.Strings(0) = "x"
  Method
};

// An object as scripts and references see it: names are looked up once, and then called by their numbers.
class IScriptObject {
public:
  static constexpr int UnknownName = -1;
  virtual ~IScriptObject() = default;
  // The empty name is that of the default member, which `list(0)` means.
  virtual int GetIDOfName(TextView name) = 0;
  virtual ScriptMember KindOf(int /*id*/) { return ScriptMember::Value; }
  // Whether scripts can't assign to the member. In a language without declarations, an assignment to its name
  // makes a variable of the script.
  virtual bool IsFixed(int /*id*/) { return false; }
  // A method call, or the value of a property. Errors are raised.
  virtual Variant Invoke(int id, std::span<const Variant> arguments) = 0;
  virtual void Put(int id, const Variant& value, std::span<const Variant> indexes = {}) = 0;
  // Of a member that is a text: each change of the text adds one, and no other text ever has the same number.
  // 0 where the object can't tell.
  virtual uint64_t ChangeOfText(int /*id*/) { return 0; }
  // Adds to a member that is a text, without a copy of it. False, and nothing done, where the object can't,
  // or where the text would become longer than the limit.
  virtual bool TryAppend(int /*id*/, const Text& /*more*/, size_t /*limit*/) { return false; }
};

}  // namespace Orvane
