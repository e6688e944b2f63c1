#pragma once

#include "Runtime/Text.h"

#include <functional>

namespace Orvane {

void RegisterFileSetTypes();  // called once, when the engine starts

// The numbers that scripts know by name: those of the enumerations in Types.h.
void RegisterFileSetConstants(const std::function<void(const Text& name, int value)>& registerConstant);

}  // namespace Orvane
