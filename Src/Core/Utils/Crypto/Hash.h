#pragma once

#include "Runtime/Cipher.h"

namespace Orvane {

class TStream;

// Digests of files, and of streams from their position to their end. As text: lower-case hexadecimal digits.
struct THash {
  static Bytes GetHashBytes(TStream& stream, THashAlgorithm algorithm);
  static Text GetHashString(TStream& stream, THashAlgorithm algorithm);
  static Bytes GetHashBytesFromFile(TextView fileName, THashAlgorithm algorithm);
  static Text GetHashStringFromFile(TextView fileName, THashAlgorithm algorithm);
  static Text DigestAsString(BytesView bytes);
};

}  // namespace Orvane
