#pragma once

#include "Runtime/Variant.h"

#include <span>

namespace Orvane {

// Fills a pattern that may come from a project file: %[index:][-][width][.precision]type with the types d u x e f g n
// m s and p, "%%" for the sign itself, and "*" for a width or precision that is an argument. An argument that is
// missing or of the wrong kind raises EConvertError.
Text Format(TextView pattern, std::span<const Variant> arguments);
inline Text Format(TextView pattern, std::initializer_list<Variant> arguments) {
  return Format(pattern, std::span(arguments.begin(), arguments.size()));
}

}  // namespace Orvane
