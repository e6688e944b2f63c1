#pragma once

#include "Runtime/Variant.h"

#include <span>

namespace Orvane {

// An object as scripts and references see it: names are looked up once, and then called by their numbers.
class IScriptObject {
public:
  static constexpr int UnknownName = -1;
  virtual ~IScriptObject() = default;
  virtual int GetIDOfName(TextView name) = 0;
  // A method call, or the value of a property. Errors are raised.
  virtual Variant Invoke(int id, std::span<const Variant> arguments) = 0;
  virtual void Put(int id, const Variant& value) = 0;
};

}  // namespace Orvane
