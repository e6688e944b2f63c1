#include "Core/Utils/Crypto/CredentialManager.h"
#include "Runtime/NativePath.h"
#include "Support.h"

#include <gmock/gmock.h>

#include <sys/stat.h>
#include <thread>

using namespace Orvane;
using enum TCredentialPersistence;

TEST(Credentials, AreKeptUntilDeleted) {
  for (auto persistence : {LocalMachine, Session}) {
    Text secret = u"s \r\n\x01é" + Text(1274, u'x');
    TCredentialManager::WriteCredential(u"Server", u"user", u"old", LocalMachine);
    TCredentialManager::WriteCredential(u"SERVER", u"me", secret, u"note", persistence);
    TCredentialManager::WriteCredential(u"Server", u"other", u"other", persistence, 2);
    auto credential = TCredentialManager::ReadCredential(u"server");
    ASSERT_TRUE(credential);
    EXPECT_EQ(credential->GetSecret(), secret);
    EXPECT_EQ(credential->ToString(),
              u"CredentialType: 1, ApplicationName: SERVER, UserName: me, Comment: note");
    TCredentialManager::DeleteCredential(u"Server");
    EXPECT_FALSE(TCredentialManager::ReadCredential(u"Server"));
    EXPECT_EQ(TCredentialManager::ReadCredential(u"Server", 2)->GetUserName(), u"other");
    EXPECT_THROW(TCredentialManager::DeleteCredential(u"Server"), EOSError);
  }
}

TEST(Credentials, LieInFilesForTheirOwnerAlone) {
  TCredentialManager::WriteCredential(u"target", u"user", u"secret", LocalMachine);
  for (TextView name : {u"credentials", u"credentials.key"}) {
    Text path = Concat({KnownFolders::UserSettings(), u"/Orvane/", name});
    struct stat info;
    ASSERT_EQ(stat(ToNativePath(path).c_str(), &info), 0);
    EXPECT_EQ(info.st_mode & 0777, 0600u);
  }
  Text path = KnownFolders::UserSettings() + u"/Orvane/credentials";
  Bytes stored = FileSystem::ReadFile(path), changed = stored;
  changed[20] ^= 1;
  FileSystem::Save(path, changed);
  // A damaged file is neither an empty one nor overwritten.
  EXPECT_THAT(ToUtf8(ErrorOf([] { TCredentialManager::ReadCredential(u"target"); })),
              testing::HasSubstr("The stored credentials can't be read: The enciphered data was changed"));
  EXPECT_THROW(TCredentialManager::WriteCredential(u"new", u"user", u"secret", LocalMachine), Exception);
  FileSystem::Save(path, stored);
  EXPECT_EQ(TCredentialManager::ReadCredential(u"target")->GetSecret(), u"secret");
}

TEST(Credentials, RefuseWhatTheSystemWould) {
  auto write = [](TextView application, TextView user, TextView secret, TextView comment) {
    return ErrorOf<EArgumentException>(
        [&] { TCredentialManager::WriteCredential(application, user, secret, comment, Session); });
  };
  EXPECT_EQ(write(u"", u"", u"", u""), u"applicationName is required");
  EXPECT_EQ(write(u"a", u"", u"", u""), u"userName is required");
  EXPECT_EQ(write(u"a", u"b", u"", u""), u"secret is required");
  EXPECT_EQ(write(u"a", u"b", Text(1281, u'x'), u""), u"The secret message has exceeded 2560 bytes.");
  EXPECT_EQ(write(u"a", u"b", u"c", Text(256, u'x')), u"The comment message has exceeded 256 characters.");
  EXPECT_EQ(write(u"a", u"b", Text(1280, u'x'), Text(255, u'x')), u"(no error)");
}

TEST(CredentialThreads, LoseNothing) {
  std::thread threads[4];
  for (int i = 0; i < 4; i++)
    threads[i] = std::thread([i] {
      for (int j = 0; j < 5; j++)
        TCredentialManager::WriteCredential(IntToText(i * 10 + j), u"user", u"secret",
                                            j % 2 ? Session : LocalMachine);
    });
  for (auto& thread : threads) thread.join();
  for (int i = 0; i < 4; i++)
    for (int j = 0; j < 5; j++) EXPECT_TRUE(TCredentialManager::ReadCredential(IntToText(i * 10 + j)));
}
