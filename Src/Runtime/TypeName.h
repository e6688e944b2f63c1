#pragma once

#include "Runtime/Text.h"

#include <typeinfo>

namespace Orvane {

// The name of a type as it is declared, without its namespaces: "TDelayAction".
Text TypeName(const std::type_info& type);

}  // namespace Orvane
