#include "Core/Utils/Crypto/Hash.h"

#include "Runtime/FileStream.h"
#include "Runtime/Numbers.h"

namespace Orvane {

Bytes THash::GetHashBytes(TStream& stream, THashAlgorithm algorithm) {
  TDigest digest(algorithm);
  Bytes piece(1 << 20, '\0');
  while (size_t read = stream.Read(piece.data(), piece.size())) digest.Add(BytesView(piece).substr(0, read));
  return digest.Finish();
}

Text THash::GetHashString(TStream& stream, THashAlgorithm algorithm) {
  return DigestAsString(GetHashBytes(stream, algorithm));
}

Bytes THash::GetHashBytesFromFile(TextView fileName, THashAlgorithm algorithm) {
  return GetHashBytes(*Make<TFileStream>(Text(fileName), FileMode::Read), algorithm);
}

Text THash::GetHashStringFromFile(TextView fileName, THashAlgorithm algorithm) {
  return DigestAsString(GetHashBytesFromFile(fileName, algorithm));
}

Text THash::DigestAsString(BytesView bytes) { return LowerAscii(BytesToHex(bytes)); }

}  // namespace Orvane
