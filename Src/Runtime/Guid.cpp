#include "Runtime/Guid.h"

#include "Runtime/Exceptions.h"

#include <algorithm>
#include <mutex>
#include <pthread.h>
#include <sys/random.h>

namespace Orvane {
namespace {

// Loading a project takes thousands of IDs. One call of the system for each would double the time that an ID
// takes.
struct RandomBytes {
  uint8_t Bytes[256];  // a signal can interrupt a longer read
  size_t Left = 0;
};
thread_local RandomBytes randomBytes;

void TakeRandomBytes(uint8_t* to, size_t count) {
  // A forked process would go on with the same IDs as its parent.
  static std::once_flag isWatched;
  std::call_once(isWatched, pthread_atfork, nullptr, nullptr, [] { randomBytes.Left = 0; });
  RandomBytes& random = randomBytes;
  if (random.Left < count) {
    if (getrandom(random.Bytes, sizeof random.Bytes, 0) != sizeof random.Bytes)
      RaiseLastOSError(u"No random numbers");
    random.Left = sizeof random.Bytes;
  }
  random.Left -= count;
  std::copy_n(random.Bytes + random.Left, count, to);
}

}  // namespace

Text NewGUIDString() {
  uint8_t bytes[16];
  TakeRandomBytes(bytes, sizeof bytes);
  bytes[6] = uint8_t((bytes[6] & 0x0F) | 0x40);  // version 4: random
  bytes[8] = uint8_t((bytes[8] & 0x3F) | 0x80);

  static constexpr TextView digits = u"0123456789ABCDEF";
  Text text = u"{00000000-0000-0000-0000-000000000000}";
  char16_t* at = text.data();
  for (uint8_t byte : bytes) {
    while (*++at == u'-') {}
    *at = digits[byte >> 4];
    *++at = digits[byte & 0x0F];
  }
  return text;
}

}  // namespace Orvane
