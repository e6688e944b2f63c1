#pragma once

#include "Runtime/Enumeration.h"

namespace Orvane {

// Where a variable belongs, from the inside out.
enum class TVariableScope { vtLocal, vtParameters, vtProject, vtSystem, vtEnvironment, vtInvalid };
using TVariableScopes = TSet<TVariableScope>;
inline void Describe(EnumBuilder<TVariableScope>& e) {
  e.Members(u"vtLocal vtParameters vtProject vtSystem vtEnvironment vtInvalid");
}

}  // namespace Orvane
