#pragma once

#include "Runtime/Enumeration.h"
#include "Runtime/Exceptions.h"

namespace Orvane {

class TStream;

// How a project or an options set enciphers its secrets; they store the number.
enum class TCryptoAlgorithm { Blowfish, AES256 };
inline void Describe(EnumBuilder<TCryptoAlgorithm>& e) { e.Members(u"Blowfish AES256"); }

class ECryptoError : public Exception { using Exception::Exception; };

// Secrets as printable text, and back. The same value and key always give the same text: stored files count
// on every byte of these forms. An empty value stays empty. What can't be deciphered raises ECryptoError; but
// Blowfish can't tell a wrong key and gives some other text.
struct TCryptoUtils {
  static Text EncryptString(TCryptoAlgorithm algorithm, TextView value);  // with the key of CryptoSettings
  static Text DecryptString(TCryptoAlgorithm algorithm, TextView value);
  static Text EncryptStringWithKey(TCryptoAlgorithm algorithm, TextView value, TextView key);
  static Text DecryptStringWithKey(TCryptoAlgorithm algorithm, TextView value, TextView key);

  // From the source's position to its end, always by Blowfish; the length stays.
  static void EncryptStream(TStream& source, TStream& target, TextView key);
  static void DecryptStream(TStream& source, TStream& target, TextView key);
};

// AES-256 under the digest of a key text.
class TCNGCrypt {
public:
  explicit TCNGCrypt(TextView key);
  Bytes Encrypt(BytesView bytes) const;
  // Raises for a wrong key; but about one wrong key in 250 can't be recognised.
  Bytes Decrypt(BytesView bytes) const;
  Text Encrypt(TextView text) const;
  Text Decrypt(TextView text) const;
  void Encrypt(TStream& source, TStream& target) const;  // the whole source
  void Decrypt(TStream& source, TStream& target) const;
  void EncryptFile(TextView sourceName, TextView targetName) const;
  void DecryptFile(TextView sourceName, TextView targetName) const;

private:
  Bytes FKey;
};

}  // namespace Orvane
