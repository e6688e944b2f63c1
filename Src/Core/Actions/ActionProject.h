#pragma once

#include "Core/Variables/Forward.h"
#include "Runtime/Object.h"
#include "Runtime/Text.h"

namespace Orvane {

// What actions need of the project that they belong to.
class IActionProject {
public:
  virtual ~IActionProject() = default;
  virtual Ref<IVariableNameSpace> GetVariables() const = 0;
  virtual Text GetFileName() const = 0;
};

}  // namespace Orvane
