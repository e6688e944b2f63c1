#pragma once

#include "Runtime/Strings.h"

#include <functional>

// What editors ask of actions that hold more than their properties say.
namespace Orvane {

using TSearchTestStringFunc = std::function<bool(const Text& value)>;
using TSearchRegisterResultProc = std::function<void(const Text& propertyPath, const Text& value)>;

class IActionSearchInternals {
public:
  virtual ~IActionSearchInternals() = default;
  // Registers each text that passes the test, with the place where it stands.
  virtual void DoInternalSearch(const TSearchTestStringFunc& test,
                                const TSearchRegisterResultProc& registerResult) const = 0;
  // Of the texts in that place, those that are the old value.
  virtual void DoInternalReplace(TextView propertyPath, const Text& oldValue, const Text& newValue,
                                 bool ignoreCase) = 0;
};

class IActionRenameVariableReferences {
public:
  virtual ~IActionRenameVariableReferences() = default;
  virtual void RenameVariableReference(const TStrings& newNames) = 0;  // "Old=New"
};

inline bool IsSameText(TextView a, TextView b, bool ignoreCase) {
  return ignoreCase ? SameText(a, b) : a == b;
}

}  // namespace Orvane
