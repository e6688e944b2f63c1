#pragma once

#include "Runtime/Property.h"

namespace Orvane {

// Sets of up to 32 members as text: "[first,second]".
struct TSetUtils {
  static Text SetToStringPM(const TypeInfo& type, uint32_t value);  // empty for a type that is no set
  static uint32_t StringToSetPM(const TypeInfo& type, TextView text);
};

}  // namespace Orvane
