#pragma once

#include "Runtime/Cipher.h"

namespace Orvane {

class TStream;

// Digests of a stream, from its position to its end, and of files; as text they are lower-case hexadecimal digits.
struct THash {
  static Bytes GetHashBytes(TStream& stream, THashAlgorithm algorithm);
  static Text GetHashString(TStream& stream, THashAlgorithm algorithm);
  static Bytes GetHashBytesFromFile(TextView fileName, THashAlgorithm algorithm);
  static Text GetHashStringFromFile(TextView fileName, THashAlgorithm algorithm);
  static Text DigestAsString(BytesView bytes);
};

}  // namespace Orvane
