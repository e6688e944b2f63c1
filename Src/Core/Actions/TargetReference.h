#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// An action that names a target by its ID. It is told when that target gets another one.
class ITargetReference {
public:
  virtual ~ITargetReference() = default;
  virtual Text GetReferredTargetID() const = 0;  // empty: none at present
  virtual void SetReferredTargetID(const Text& targetID) = 0;
};

}  // namespace Orvane
