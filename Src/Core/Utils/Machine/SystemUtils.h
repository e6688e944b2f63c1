#pragma once

#include "Runtime/Guid.h"

namespace Orvane {

struct TSystemUtils {
  static Text NewGUIDString() { return Orvane::NewGUIDString(); }

  // Colours are numbers 0xBBGGRR. Those of the system's own parts, 0xFF0000NN, are looked up; there are two
  // marks besides.
  static constexpr uint32_t NoColor = 0x1FFFFFFF, DefaultColor = 0x20000000;
  static uint32_t GetRGBColor(uint32_t color);  // 0xFFFFFFFF for no colour, 0xFF000000 for the default one

  static uint64_t GetSystemProcessorAffinity();  // a bit for each processor that we may use, 0 if unknown
  static Text GetComputerName();
  static Text GetIPAddress();  // "Unable to detect." when there is none
};

}  // namespace Orvane
