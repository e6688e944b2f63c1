#pragma once

#include "Core/Utils/Types.h"
#include "Runtime/Variant.h"

namespace Orvane {

// An action as the objects that work for it see it.
class IPMActionInternal {
public:
  virtual ~IPMActionInternal() = default;

  // The text with its references expanded. False, and an error in the log, when that fails, or when nothing
  // is left and `failIfBlank` is set.
  virtual bool TryExpandExpression(TextView propertyName, TextView value, Text& expanded,
                                   bool failIfBlank) = 0;
  virtual void SendMessage(TextView text, TStatusTag tag) = 0;
  virtual bool IsStopSignalled() const = 0;
  virtual Variant GetVariableValue(TextView name) const = 0;  // empty when there is no such variable
};

// The same for objects that also work without an action: the text then stays as it is.
inline bool TryExpandFor(IPMActionInternal* action, TextView propertyName, const Text& value, Text& expanded,
                         bool failIfBlank) {
  if (action) return action->TryExpandExpression(propertyName, value, expanded, failIfBlank);
  expanded = value;
  return true;
}

}  // namespace Orvane
