#include "Runtime/Cipher.h"

#include "Runtime/Exceptions.h"

#include <gcrypt.h>

namespace Orvane {
namespace {

void CheckCipher(gcry_error_t error) {
  if (error) throw Exception(Concat({u"Cipher error: ", FromUtf8(gcry_strerror(error))}));
}

void PrepareCiphers() {
  static const bool ready = [] {
    if (gcry_control(GCRYCTL_INITIALIZATION_FINISHED_P)) return true;  // by another library
    gcry_check_version(nullptr);
    gcry_control(GCRYCTL_DISABLE_SECMEM, 0);
    gcry_control(GCRYCTL_INITIALIZATION_FINISHED, 0);
    return true;
  }();
  (void)ready;
}

gcry_cipher_hd_t OpenCipher(int algorithm, int mode, BytesView key) {
  PrepareCiphers();
  gcry_cipher_hd_t handle;
  CheckCipher(gcry_cipher_open(&handle, algorithm, mode, 0));
  // The library refuses about one Blowfish key in 30,000 as weak, but stored values may be enciphered with
  // such a key.
  gcry_cipher_ctl(handle, GCRYCTL_SET_ALLOW_WEAK_KEY, nullptr, 1);
  gcry_error_t error = gcry_cipher_setkey(handle, key.data(), key.size());
  if (error && gcry_err_code(error) != GPG_ERR_WEAK_KEY) {
    gcry_cipher_close(handle);
    CheckCipher(error);
  }
  return handle;
}

// A sealed message: start value, content, and a seal over both.
struct SealedCipher {
  static constexpr size_t StartSize = 12, SealSize = 16;
  gcry_cipher_hd_t Handle;

  SealedCipher(BytesView key, BytesView start)
      : Handle(OpenCipher(GCRY_CIPHER_AES256, GCRY_CIPHER_MODE_GCM, key)) {
    gcry_cipher_setiv(Handle, start.data(), start.size());
  }
  SealedCipher(const SealedCipher&) = delete;
  ~SealedCipher() { gcry_cipher_close(Handle); }
};

constexpr int LibraryDigests[] = {GCRY_MD_MD5, GCRY_MD_SHA1, GCRY_MD_SHA256, GCRY_MD_SHA384, GCRY_MD_SHA512};

constexpr BytesView Base64Digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

}  // namespace

TDigest::TDigest(THashAlgorithm algorithm) {
  if (size_t(algorithm) >= std::size(LibraryDigests)) throw EArgumentException(u"Unsupported hash algorithm");
  PrepareCiphers();
  FAlgorithm = LibraryDigests[size_t(algorithm)];
  CheckCipher(gcry_md_open(&FHandle, FAlgorithm, 0));
}

TDigest::~TDigest() { gcry_md_close(FHandle); }

void TDigest::Add(BytesView bytes) { gcry_md_write(FHandle, bytes.data(), bytes.size()); }

Bytes TDigest::Finish() {
  return Bytes(reinterpret_cast<char*>(gcry_md_read(FHandle, FAlgorithm)), gcry_md_get_algo_dlen(FAlgorithm));
}

Bytes DigestOf(THashAlgorithm algorithm, BytesView bytes) {
  TDigest digest(algorithm);
  digest.Add(bytes);
  return digest.Finish();
}

TCipher::TCipher(Mode mode, BytesView key, BytesView startVector) {
  struct LibraryMode {
    int Algorithm, Mode;
  };
  static constexpr LibraryMode modes[] = {{GCRY_CIPHER_AES256, GCRY_CIPHER_MODE_ECB},
                                          {GCRY_CIPHER_BLOWFISH, GCRY_CIPHER_MODE_ECB},
                                          {GCRY_CIPHER_BLOWFISH, GCRY_CIPHER_MODE_CBC},
                                          {GCRY_CIPHER_BLOWFISH, GCRY_CIPHER_MODE_CFB8}};
  FHandle = OpenCipher(modes[int(mode)].Algorithm, modes[int(mode)].Mode, key);
  if (!startVector.empty()) gcry_cipher_setiv(FHandle, startVector.data(), startVector.size());
}

TCipher::~TCipher() { gcry_cipher_close(FHandle); }

Bytes TCipher::Encrypt(BytesView bytes) {
  Bytes result(bytes);
  if (!bytes.empty()) CheckCipher(gcry_cipher_encrypt(FHandle, result.data(), result.size(), nullptr, 0));
  return result;
}

Bytes TCipher::Decrypt(BytesView bytes) {
  Bytes result(bytes);
  if (!bytes.empty()) CheckCipher(gcry_cipher_decrypt(FHandle, result.data(), result.size(), nullptr, 0));
  return result;
}

Bytes Seal(BytesView key, BytesView bytes) {
  Bytes start = RandomBytes(SealedCipher::StartSize);
  SealedCipher cipher(key, start);
  Bytes content(bytes), seal(SealedCipher::SealSize, '\0');
  CheckCipher(gcry_cipher_encrypt(cipher.Handle, content.data(), content.size(), nullptr, 0));
  CheckCipher(gcry_cipher_gettag(cipher.Handle, seal.data(), seal.size()));
  return start + content + seal;
}

Bytes Unseal(BytesView key, BytesView sealed) {
  constexpr size_t start = SealedCipher::StartSize, end = SealedCipher::SealSize;
  if (sealed.size() < start + end) throw Exception(u"The enciphered data is cut off");
  SealedCipher cipher(key, sealed.substr(0, start));
  Bytes content(sealed.substr(start, sealed.size() - start - end));
  CheckCipher(gcry_cipher_decrypt(cipher.Handle, content.data(), content.size(), nullptr, 0));
  if (gcry_cipher_checktag(cipher.Handle, sealed.data() + sealed.size() - end, end))
    throw Exception(u"The enciphered data was changed, or has another key");
  return content;
}

Bytes RandomBytes(size_t count) {
  PrepareCiphers();
  Bytes bytes(count, '\0');
  gcry_randomize(bytes.data(), count, GCRY_STRONG_RANDOM);
  return bytes;
}

Text ToBase64(BytesView bytes) {
  Text text;
  text.reserve((bytes.size() + 2) / 3 * 4);
  for (size_t i = 0; i < bytes.size(); i += 3) {
    auto byte = [&](size_t at) {
      return at < bytes.size() ? unsigned(static_cast<unsigned char>(bytes[at])) : 0u;
    };
    unsigned group = byte(i) << 16 | byte(i + 1) << 8 | byte(i + 2);
    size_t digits = std::min<size_t>(bytes.size() - i, 3) + 1;
    for (size_t digit = 0; digit < 4; digit++)
      text += digit < digits ? char16_t(Base64Digits[group >> (18 - 6 * digit) & 63]) : u'=';
  }
  return text;
}

Bytes FromBase64(TextView text) {
  Bytes bytes;
  unsigned group = 0;
  size_t digits = 0, padding = 0;
  bool valid = true;
  for (char16_t c : text) {
    if (c <= u' ') continue;
    size_t value = c < 0x80 ? Base64Digits.find(char(c)) : BytesView::npos;
    if (c == u'=') padding++, value = 0;
    else if (padding > 0) valid = false;
    if (value == BytesView::npos) valid = false, value = 0;
    group = group << 6 | unsigned(value);
    if (++digits % 4 == 0) bytes.append({char(group >> 16), char(group >> 8), char(group)});
  }
  if (!valid || digits % 4 != 0 || padding > 2) throw EConvertError(u"The text is not valid Base64");
  bytes.resize(bytes.size() - padding);
  return bytes;
}

}  // namespace Orvane
