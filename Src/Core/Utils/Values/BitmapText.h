#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// Pictures are kept as the bytes of their file, and stored as hexadecimal text. Any other text raises.
struct TBitmapUtils {
  static Text GetBitmapAsString(BytesView bitmap);
  static void SetBitmapFromString(TextView text, Bytes& bitmap);
};

}  // namespace Orvane
