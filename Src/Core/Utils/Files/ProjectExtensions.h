#pragma once

#include "Runtime/Text.h"

namespace Orvane {

inline constexpr TextView cCurrentProjectFileExtensionSet[] = {u".pmp8", u".pmx8", u".pmz8"};
inline constexpr TextView cOldProjectFileExtensionsSet[] = {u".pmp7", u".pmz7", u".pmp6", u".pmz6", u".pmp5",
                                                            u".pmz5", u".pmp4", u".pmz4", u".pmp3", u".pmz3",
                                                            u".pmp2", u".pmz2", u".pmp",  u".pmz"};
inline constexpr TextView cOtherProjectFileExtensionsSet[] = {u".pmpInf", u".pm8lck", u".pml8"};

}  // namespace Orvane
