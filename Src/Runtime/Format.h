#pragma once

#include "Runtime/Variant.h"

#include <span>

namespace Orvane {

// Fills a pattern that may come from a project file: %[index:][-][width][.precision]type, where the type is one of
// "d u x e f g n m s p", "%%" for the sign itself, and "*" for a width or precision that is an argument. What is
// missing or of the wrong kind raises EConvertError.
Text Format(TextView pattern, std::span<const Variant> arguments);
inline Text Format(TextView pattern, std::initializer_list<Variant> arguments) {
  return Format(pattern, std::span(arguments.begin(), arguments.size()));
}

}  // namespace Orvane
