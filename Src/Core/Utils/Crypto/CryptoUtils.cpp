#include "Core/Utils/Crypto/CryptoUtils.h"

#include "Core/Utils/Crypto/CryptoSettings.h"
#include "Core/Utils/SecretsInSight.h"
#include "Runtime/Cipher.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Streams.h"

namespace Orvane {
namespace {

constexpr size_t AESBlock = 16;
constexpr size_t BlowfishBlock = 8;

struct BlowfishKey {
  Bytes Key, StartVector;

  explicit BlowfishKey(TextView text)
      : Key(DigestOf(THashAlgorithm::SHA1, TEncoding::Ansi().GetBytes(text))) {
    StartVector = EncryptBlock(Bytes(BlowfishBlock, '\0'));
  }
  Bytes EncryptBlock(BytesView block) const {
    return TCipher(TCipher::Mode::BlowfishBlocks, Key).Encrypt(block);
  }
  TCipher Open(TCipher::Mode mode) const { return TCipher(mode, Key, StartVector); }
};

// The last bytes, when they fill no block, are mixed with the last cipher block, enciphered again. Done
// twice, it undoes itself.
Bytes ChainRest(const BlowfishKey& key, BytesView rest, BytesView cipherBlocks) {
  BytesView last =
      cipherBlocks.empty() ? key.StartVector : cipherBlocks.substr(cipherBlocks.size() - BlowfishBlock);
  Bytes mask = key.EncryptBlock(last), result(rest);
  for (size_t i = 0; i < rest.size(); i++) result[i] ^= mask[i];
  return result;
}

void CheckUnicode(const TStream& stream, const Text& attempt) {
  auto* text = dynamic_cast<const TStringStream*>(&stream);
  const TEncoding* encoding = text ? &text->GetEncoding() : &TEncoding::Unicode();
  if (encoding == &TEncoding::Unicode() || encoding == &TEncoding::Utf8()) return;
  throw Exception(attempt +
                  u" stream must use unicode encoding. "
                  u"Pass \"TEncoding.Unicode\" to the TStringStream constructor");
}

Text EncryptWithBlowfish(TextView value, TextView key) {
  return ToBase64(BlowfishKey(key).Open(TCipher::Mode::BlowfishFeedback8).Encrypt(ToUtf8(value)));
}

// The cipher itself can't tell a wrong key, but what comes out is hardly ever a text.
Text DecryptWithBlowfish(TextView value, TextView key) {
  const Bytes plain = BlowfishKey(key).Open(TCipher::Mode::BlowfishFeedback8).Decrypt(FromBase64(value));
  Text text = FromUtf8(plain);
  if (ToUtf8(text) != plain) throw Exception(u"The data was enciphered with another key");
  return text;
}

const Text& DefaultKeyOf(TCryptoAlgorithm algorithm) {
  const CryptoSettings& settings = CryptoSettings::Current();
  return algorithm == TCryptoAlgorithm::AES256 ? settings.AES256Key : settings.BlowfishKey;
}

Bytes WholeStream(TStream& stream) {
  stream.SetPosition(0);
  return stream.ReadToEnd();
}

}  // namespace

CryptoSettings& CryptoSettings::Current() {
  static auto& settings = *new CryptoSettings;
  return settings;
}

Text TCryptoUtils::EncryptString(TCryptoAlgorithm algorithm, TextView value) {
  return EncryptStringWithKey(algorithm, value, DefaultKeyOf(algorithm));
}

Text TCryptoUtils::DecryptString(TCryptoAlgorithm algorithm, TextView value) {
  return DecryptStringWithKey(algorithm, value, DefaultKeyOf(algorithm));
}

Text TCryptoUtils::EncryptStringWithKey(TCryptoAlgorithm algorithm, TextView value, TextView key) {
  if (value.empty()) return {};
  if (key.empty()) throw EArgumentException(u"Empty password provided to EncryptStringWithKey ");
  return algorithm == TCryptoAlgorithm::AES256 ? TCNGCrypt(key).Encrypt(value)
                                               : EncryptWithBlowfish(value, key);
}

Text TCryptoUtils::DecryptStringWithKey(TCryptoAlgorithm algorithm, TextView value, TextView key) {
  if (value.empty()) return {};
  if (key.empty()) throw EArgumentException(u"Empty password provided to DecryptStringWithKey ");
  try {
    const Text plain = algorithm == TCryptoAlgorithm::AES256 ? TCNGCrypt(key).Decrypt(value)
                                                             : DecryptWithBlowfish(value, key);
    TSecretsInSight::Add(plain);
    return plain;
  } catch (const Exception& error) {
    throw ECryptoError(error.Message());
  }
}

void TCryptoUtils::EncryptStream(TStream& source, TStream& target, TextView key) {
  CheckUnicode(source, u"Encryption exception, input");
  Bytes plain = source.ReadToEnd();
  size_t rest = plain.size() % BlowfishBlock;
  BlowfishKey cipher(key);
  Bytes blocks =
      cipher.Open(TCipher::Mode::BlowfishChained).Encrypt(BytesView(plain).substr(0, plain.size() - rest));
  target.WriteAll(blocks + ChainRest(cipher, BytesView(plain).substr(plain.size() - rest), blocks));
}

void TCryptoUtils::DecryptStream(TStream& source, TStream& target, TextView key) {
  CheckUnicode(target, u"Decryption exception, output");
  Bytes enciphered = source.ReadToEnd();
  size_t rest = enciphered.size() % BlowfishBlock;
  BytesView blocks = BytesView(enciphered).substr(0, enciphered.size() - rest);
  BlowfishKey cipher(key);
  target.WriteAll(cipher.Open(TCipher::Mode::BlowfishChained).Decrypt(blocks) +
                  ChainRest(cipher, BytesView(enciphered).substr(blocks.size()), blocks));
}

TCNGCrypt::TCNGCrypt(TextView key) : FKey(DigestOf(THashAlgorithm::SHA256, ToUtf8(key))) {}

Bytes TCNGCrypt::Encrypt(BytesView bytes) const {
  size_t padding = AESBlock - bytes.size() % AESBlock;
  return TCipher(TCipher::Mode::Aes256Blocks, FKey).Encrypt(Bytes(bytes) + Bytes(padding, char(padding)));
}

Bytes TCNGCrypt::Decrypt(BytesView bytes) const {
  if (bytes.empty() || bytes.size() % AESBlock != 0) throw Exception(u"The enciphered data is cut off");
  Bytes plain = TCipher(TCipher::Mode::Aes256Blocks, FKey).Decrypt(bytes);
  size_t padding = size_t(static_cast<unsigned char>(plain.back()));
  if (padding == 0 || padding > AESBlock || !plain.ends_with(Bytes(padding, plain.back())))
    throw Exception(u"The data was enciphered with another key");
  plain.resize(plain.size() - padding);
  return plain;
}

Text TCNGCrypt::Encrypt(TextView text) const {
  return ToBase64(Encrypt(TEncoding::Unicode().GetBytes(text)));
}
Text TCNGCrypt::Decrypt(TextView text) const {
  return TEncoding::Unicode().GetString(Decrypt(FromBase64(text)));
}

void TCNGCrypt::Encrypt(TStream& source, TStream& target) const {
  target.WriteAll(Encrypt(WholeStream(source)));
}
void TCNGCrypt::Decrypt(TStream& source, TStream& target) const {
  target.WriteAll(Decrypt(WholeStream(source)));
}

void TCNGCrypt::EncryptFile(TextView sourceName, TextView targetName) const {
  FileSystem::Save(targetName, Encrypt(FileSystem::ReadFile(sourceName)));
}

void TCNGCrypt::DecryptFile(TextView sourceName, TextView targetName) const {
  FileSystem::Save(targetName, Decrypt(FileSystem::ReadFile(sourceName)));
}

}  // namespace Orvane
