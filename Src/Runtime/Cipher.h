#pragma once

#include "Runtime/Enumeration.h"
#include "Runtime/Text.h"

struct gcry_cipher_handle;
struct gcry_md_handle;

namespace Orvane {

enum class THashAlgorithm { MD5, SHA1, SHA256, SHA384, SHA512 };
inline void Describe(EnumBuilder<THashAlgorithm>& e) { e.Members(u"MD5 SHA1 SHA256 SHA384 SHA512"); }

// A digest of bytes that come piece by piece.
class TDigest {
public:
  explicit TDigest(THashAlgorithm algorithm);
  ~TDigest();
  TDigest(const TDigest&) = delete;
  void Add(BytesView bytes);
  Bytes Finish();  // once, at the end

private:
  gcry_md_handle* FHandle;
  int FAlgorithm;
};
Bytes DigestOf(THashAlgorithm algorithm, BytesView bytes);

// One run of a block cipher under one key. Each call goes on where the one before it ended.
class TCipher {
public:
  enum class Mode {
    Aes256Blocks,       // each block of 16 bytes by itself
    BlowfishBlocks,     // of 8 bytes
    BlowfishChained,    // each block of 8 bytes mixed with the one before
    BlowfishFeedback8,  // byte by byte, for any length
  };
  TCipher(Mode mode, BytesView key, BytesView startVector = {});
  ~TCipher();
  TCipher(const TCipher&) = delete;
  Bytes Encrypt(BytesView bytes);  // whole blocks only, where there are blocks
  Bytes Decrypt(BytesView bytes);

private:
  gcry_cipher_handle* FHandle;
};

// Enciphers so that a wrong key and any change are noticed; two results for the same bytes differ. The key
// has 32 bytes.
Bytes Seal(BytesView key, BytesView bytes);
Bytes Unseal(BytesView key, BytesView sealed);  // raises for what was not sealed with this key

Bytes RandomBytes(size_t count);  // fit for keys

Text ToBase64(BytesView bytes);
Bytes FromBase64(TextView text);  // passes over white space; raises EConvertError

}  // namespace Orvane
