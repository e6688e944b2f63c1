#pragma once

#include "Runtime/Text.h"

namespace Orvane::Delphi {

// Whether the compiler tells a warning, and whether as an error. The numbers stand in stored lists of warnings.
enum class TCodeGearTriState { wsFalse, wsTrue, wsError };

// The switch that a warning's name follows: "-w-", "-w+" or "-w^".
constexpr TextView PrefixFromTriState(TCodeGearTriState state) {
  switch (state) {
    case TCodeGearTriState::wsTrue: return u"-w+";
    case TCodeGearTriState::wsError: return u"-w^";
    default: return u"-w-";
  }
}

}  // namespace Orvane::Delphi
