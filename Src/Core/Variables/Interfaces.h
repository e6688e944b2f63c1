#pragma once

#include "Runtime/Enumeration.h"

namespace Orvane {

enum class TVariableScope { vtLocal, vtParameters, vtProject, vtSystem, vtEnvironment, vtInvalid };
inline void Describe(EnumBuilder<TVariableScope>& e) {
  e.Members(u"vtLocal vtParameters vtProject vtSystem vtEnvironment vtInvalid");
}

// A named value of a build.
class IVariable {
public:
  virtual ~IVariable() = default;
  virtual Text GetName() const = 0;
  virtual TVariableScope GetVariableScope() const = 0;
};

}  // namespace Orvane
