#include "Core/Utils/Crypto/CryptoSettings.h"
#include "Core/Utils/Crypto/CryptoUtils.h"
#include "Core/Utils/Crypto/Hash.h"
#include "Runtime/Streams.h"
#include "Support.h"

#include <gmock/gmock.h>

using namespace Orvane;
using enum TCryptoAlgorithm;

// The expected texts come from another implementation of the ciphers. Stored projects depend on every byte of
// them.
TEST(Crypto, TextsAreThoseOfStoredProjects) {
  struct {
    TCryptoAlgorithm algorithm;
    Text plain, enciphered;
  } cases[] = {
      {Blowfish, u"hello", u"auz6hng="},
      {Blowfish, u"Zugriff für €5 \U0001F600", u"WOHAblKSDkJ0VgZvTUDAVP8V594iFw=="},
      {AES256, u"password", u"9O83JWIf4gAzRvZz9ArLFpnmdvBxeD2j05NUcHictb8="},
      {AES256, u"für €5 \U0001F600", u"hUUIemGU6NARTzME0KPTkO4vPyk/ciNb5KXhW6R+wWs="},
      {Blowfish, u"", u""},
      {AES256, u"", u""},
  };
  for (auto& [algorithm, plain, enciphered] : cases) {
    EXPECT_EQ(TCryptoUtils::EncryptString(algorithm, plain), enciphered);
    EXPECT_EQ(TCryptoUtils::DecryptString(algorithm, enciphered), plain);
  }
  // One of the keys that the cipher library calls weak and refuses by itself.
  EXPECT_EQ(TCryptoUtils::EncryptStringWithKey(Blowfish, u"hello", u"key59929"), u"3bM/PdM=");
}

TEST(Crypto, AHostMayHaveItsOwnKeys) {
  CryptoSettings before = CryptoSettings::Current();
  CryptoSettings::Current().AES256Key = u"ours";
  Text enciphered = TCryptoUtils::EncryptString(AES256, u"x");
  CryptoSettings::Current() = before;
  EXPECT_EQ(TCryptoUtils::DecryptStringWithKey(AES256, enciphered, u"ours"), u"x");
}

TEST(Crypto, WhatCannotBeDecipheredRaises) {
  Text enciphered = TCryptoUtils::EncryptStringWithKey(AES256, u"value", u"right");
  struct {
    TCryptoAlgorithm algorithm;
    Text value;
  } cases[] = {{AES256, enciphered},
               {AES256, u"AAAA"},
               {AES256, u"no base 64!"},
               {Blowfish, u"auz6hn"},
               {Blowfish, u"a=z6"},
               {Blowfish, u"auz6hng="}};  // "hello"
  for (auto& [algorithm, value] : cases)
    EXPECT_THROW(TCryptoUtils::DecryptStringWithKey(algorithm, value, u"wrong"), ECryptoError)
        << ToUtf8(value);
  EXPECT_EQ(ErrorOf<EArgumentException>([] { TCryptoUtils::EncryptStringWithKey(AES256, u"x", u""); }),
            u"Empty password provided to EncryptStringWithKey ");
}

TEST(Crypto, StreamsKeepTheirLength) {
  struct {
    Bytes plain, enciphered;
  } cases[] = {
      {"The quick brown fox jumps", "f18efbd491bdb597504b8507790ebc0bbc4afb9ddbdc623b9d"},
      {"short", "5c32693964"},
      {"", ""},
  };
  for (auto& [plain, enciphered] : cases) {
    auto result = Make<TMemoryStream>(), back = Make<TMemoryStream>();
    TCryptoUtils::EncryptStream(*Make<TMemoryStream>(plain), *result, u"stream key");
    EXPECT_EQ(THash::DigestAsString(result->Content()), FromUtf8(enciphered));
    result->SetPosition(0);
    TCryptoUtils::DecryptStream(*result, *back, u"stream key");
    EXPECT_EQ(back->Content(), plain);
  }
  auto narrow = Make<TStringStream>(u"x", TEncoding::Ascii());
  EXPECT_THROW(TCryptoUtils::EncryptStream(*narrow, *Make<TMemoryStream>(), u"key"), Exception);
}

TEST(Crypto, FilesAreEncipheredAlsoInPlace) {
  TemporaryFolder folder;
  Text file = folder.File(u"a", "content");
  TCNGCrypt(u"key").EncryptFile(file, file);
  EXPECT_EQ(FileSystem::ReadFile(file).size(), 16u);
  EXPECT_THROW(TCNGCrypt(u"other").DecryptFile(file, file), Exception);
  TCNGCrypt(u"key").DecryptFile(file, file);
  EXPECT_EQ(FileSystem::ReadFile(file), "content");
}

TEST(Hash, GivesTheKnownDigests) {
  TemporaryFolder folder;
  EXPECT_EQ(THash::GetHashStringFromFile(folder.File(u"empty", ""), THashAlgorithm::MD5),
            u"d41d8cd98f00b204e9800998ecf8427e");
  std::pair<THashAlgorithm, TextView> beginnings[] = {{THashAlgorithm::MD5, u"900150983cd24fb0"},
                                                      {THashAlgorithm::SHA1, u"a9993e364706816a"},
                                                      {THashAlgorithm::SHA256, u"ba7816bf8f01cfea"},
                                                      {THashAlgorithm::SHA384, u"cb00753f45a35e8b"},
                                                      {THashAlgorithm::SHA512, u"ddaf35a193617aba"}};
  for (auto& [algorithm, beginning] : beginnings) {
    auto stream = Make<TMemoryStream>("-abc");
    stream->SetPosition(1);
    EXPECT_TRUE(THash::GetHashString(*stream, algorithm).starts_with(beginning));
  }
  EXPECT_EQ(
      ErrorOf<EArgumentException>([] { THash::GetHashBytes(*Make<TMemoryStream>(), THashAlgorithm(9)); }),
      u"Unsupported hash algorithm");
  EXPECT_THROW(THash::GetHashBytesFromFile(folder.File(u"none"), THashAlgorithm::MD5), EOSError);
}
