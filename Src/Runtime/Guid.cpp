#include "Runtime/Guid.h"

#include "Runtime/Exceptions.h"

#include <sys/random.h>

namespace Orvane {

Text NewGUIDString() {
  uint8_t bytes[16];
  if (getrandom(bytes, sizeof bytes, 0) != sizeof bytes) RaiseLastOSError(u"No random numbers");
  bytes[6] = uint8_t((bytes[6] & 0x0F) | 0x40);  // version 4: random
  bytes[8] = uint8_t((bytes[8] & 0x3F) | 0x80);

  static constexpr TextView digits = u"0123456789ABCDEF";
  Text text = u"{";
  text.reserve(38);
  for (int i = 0; i < 16; i++) {
    if (i == 4 || i == 6 || i == 8 || i == 10) text += u'-';
    text += digits[bytes[i] >> 4];
    text += digits[bytes[i] & 0x0F];
  }
  return text += u'}';
}

}  // namespace Orvane
