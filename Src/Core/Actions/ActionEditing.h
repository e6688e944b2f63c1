#pragma once

#include "Runtime/Strings.h"

#include <functional>

// For actions that hold texts outside their properties, in which editors search and replace.
namespace Orvane {

using TSearchTestStringFunc = std::function<bool(const Text& value)>;
using TSearchRegisterResultProc = std::function<void(const Text& propertyPath, const Text& value)>;

class IActionSearchInternals {
public:
  virtual ~IActionSearchInternals() = default;
  // Registers each text that passes the test, with the place where it stands.
  virtual void DoInternalSearch(const TSearchTestStringFunc& test,
                                const TSearchRegisterResultProc& registerResult) const = 0;
  // Replaces the texts in that place that are the old value.
  virtual void DoInternalReplace(TextView propertyPath, const Text& oldValue, const Text& newValue,
                                 bool ignoreCase) = 0;
};

class IActionRenameVariableReferences {
public:
  virtual ~IActionRenameVariableReferences() = default;
  virtual void RenameVariableReference(const TStrings& newNames) = 0;  // "Old=New"
};

// Renames in a list that holds names alone.
inline void RenameVariables(TStrings& names, const TStrings& newNames) {
  for (int i = 0; i < names.GetCount(); i++)
    if (int index = newNames.IndexOfName(names[i]); index >= 0) names.Set(i, newNames.GetValueFromIndex(index));
}

class IPMCustomUnusedVariableSearch {
public:
  virtual ~IPMCustomUnusedVariableSearch() = default;
  virtual void SearchForUnusedVariables(TStrings& names) const = 0;  // takes out those that it uses
};

inline bool IsSameText(TextView a, TextView b, bool ignoreCase) {
  return ignoreCase ? SameText(a, b) : a == b;
}

}  // namespace Orvane
