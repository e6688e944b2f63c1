#include "Runtime/FileStream.h"
#include "Runtime/Registry.h"
#include "Support.h"

#include <gmock/gmock.h>

#include <sys/wait.h>
#include <thread>

using namespace Orvane;
using enum TRegistryRoot;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

const Text UserFile = KnownFolders::UserSettings() + u"/Orvane/Registry/HKEY_CURRENT_USER.txt";

// Each test has a key of its own.
TRegistryKey Fresh(TextView name) {
  TRegistryKey key(HKEY_CURRENT_USER, Concat({u"Tests\\", name}));
  key.DeleteWithSubkeys();
  return key;
}

}  // namespace

TEST(Registry, KeepsEveryKindOfValueInItsFile) {
  TRegistryKey key = Fresh(u"Kinds");
  const std::pair<Text, RegistryValue> values[] = {
      {u"", Text(u"the default value")},
      {u"a \"quoted\\name\"\n", Text(u"C:\\a \"b\"\r\n\t\x7F = [x] \xD83D\xDE00")},
      {u"lone surrogate", Text(u"\xDC00\xD800 x")},
      {u"expandable", ExpandableText{u"%HOME%\\x"}},
      {u"strings", std::vector<Text>{u"a,b", u"", u"\"c\""}},
      {u"no strings", std::vector<Text>{}},
      {u"number", 0xFFFFFFFFu},
      {u"long number", uint64_t(1) << 40},
      {u"bytes", Bytes("\0\xFF\x10", 3)},
      {u"no bytes", Bytes()},
  };
  for (auto& [name, value] : values) key.Write(name, value);
  Bytes file = FileSystem::ReadFile(UserFile);
  key.DeleteWithSubkeys();
  EXPECT_FALSE(key.Exists());
  FileSystem::Save(UserFile, file);  // as another process would
  for (auto& [name, value] : values) EXPECT_EQ(key.Read(name), value) << ToUtf8(name);
  EXPECT_EQ(key.ValueNames().size(), std::size(values));
  EXPECT_EQ(key.ReadText(u"EXPANDABLE"), u"%HOME%\\x");
  EXPECT_EQ(key.ReadText(u"number", u"fallback"), u"fallback");
  EXPECT_EQ(key.ReadNumber(u"missing", 7), 7u);
}

// In place, as editors do: the file keeps its node and its size, and mostly its time.
TEST(Registry, IsReadAnewHoweverSoonItsFileChanges) {
  const TRegistryKey key = Fresh(u"Changes");
  Bytes files[2];
  for (uint32_t number : {0u, 1u}) {
    key.Write(u"Number", number);
    files[number] = FileSystem::ReadFile(UserFile);
  }
  for (uint32_t i = 0; i < 100; i++) {
    TFileStream(UserFile, FileMode::Write).WriteAll(files[i % 2]);
    EXPECT_EQ(key.ReadNumber(u"Number", 2), i % 2);
  }
}

TEST(Registry, NamesIgnoreCaseAndKeepTheirSpelling) {
  TRegistryKey key = Fresh(u"Names");
  // Characters that sort before the backslash would part a key from its subkeys.
  for (const char16_t* path : {u"Tool\\Deep\\Er", u"TOOL\\other", u"Tool 2\\x", u"Tool-3", u"tool", u"ATool"})
    key.Subkey(path).Create();
  EXPECT_THAT(key.KeyNames(), ElementsAre(u"ATool", u"Tool", u"Tool 2", u"Tool-3"));
  EXPECT_THAT(key.Subkey(u"\\tOOL\\").KeyNames(), ElementsAre(u"Deep", u"other"));
  key.Write(u"Path", Text(u"1"));
  key.Write(u"PATH", Text(u"2"));
  EXPECT_THAT(key.ValueNames(), ElementsAre(u"Path"));
  EXPECT_EQ(key.ReadText(u"path"), u"2");
  EXPECT_THROW(key.Subkey(u"line\nbreak"), EArgumentException);
}

TEST(Registry, DeletesAKeyAloneOrWithItsSubkeys) {
  TRegistryKey key = Fresh(u"Deleting");
  for (const char16_t* path : {u"Tool\\Deep\\Er", u"Tool2\\x"}) key.Subkey(path).Create();
  EXPECT_FALSE(key.Subkey(u"Tool").Delete());
  EXPECT_TRUE(key.Subkey(u"Tool\\Deep\\Er").Delete());
  EXPECT_FALSE(key.Subkey(u"Tool\\Deep\\Er").Delete());
  EXPECT_TRUE(key.Subkey(u"tool").DeleteWithSubkeys());
  EXPECT_THAT(key.KeyNames(), ElementsAre(u"Tool2"));
  EXPECT_TRUE(key.Subkey(u"Tool2\\x").Exists());
  EXPECT_FALSE(TRegistryKey(HKEY_CURRENT_USER, u"\\").DeleteWithSubkeys());
  EXPECT_TRUE(key.Exists());
}

TEST(Registry, ImportsInstalledTools) {
  ImportRegistry(
      u"[HKEY_LOCAL_MACHINE\\Software\\Maker\\Tool]\r\n"
      u"\"Folder\"=\"C:\\\\Tools\"\r\n"
      u"[hkey_local_machine\\SOFTWARE\\WOW6432Node\\Maker\\Old]\r\n"
      u"@=expand:\"%X%\"\n\n"
      u"[HKEY_CLASSES_ROOT\\.x]\n"
      u"\"Number\"=dword:1f\n");
  TRegistryKey maker(HKEY_LOCAL_MACHINE, u"software\\maker");
  EXPECT_EQ(maker.Subkey(u"Tool").ReadText(u"folder"), u"C:\\Tools");
  EXPECT_EQ(TRegistryKey(HKEY_CLASSES_ROOT, u".x").ReadNumber(u"Number"), 0x1Fu);

  TRegistryKey of32Bits(HKEY_LOCAL_MACHINE, u"Software\\Maker", TRegistryView::Bits32);
  EXPECT_THAT(of32Bits.KeyNames(), ElementsAre(u"Old"));
  TRegistryKey fromTheTop = TRegistryKey(HKEY_LOCAL_MACHINE, u"", TRegistryView::Bits32).Subkey(u"Software");
  EXPECT_EQ(fromTheTop.Subkey(u"Maker").Subkey(u"Old").ReadText(u""), u"%X%");
}

TEST(Registry, ImportsAllOrNothing) {
  const char16_t* broken[] = {
      u"[HKEY_NOWHERE\\x]", u"[HKEY_CURRENT_USER\\x", u"a=1",      u"\"a\"",
      u"\"a\"=b",           u"\"a\"=\"open",          u"@=hex:1,", u"@=dword:123456789",
      u"@=\"C:\\tools\"",
  };
  for (auto* text : broken)
    EXPECT_EQ(ErrorOf([&] {
                ImportRegistry(Concat({u"[HKEY_CURRENT_USER\\Tests\\Half]\n", text}));
              }),
              u"Line 2 is not in the form of the registry")
        << ToUtf8(text);
  EXPECT_THROW(ImportRegistry(u"@=\"without a key\""), Exception);
  EXPECT_FALSE(TRegistryKey(HKEY_CURRENT_USER, u"Tests\\Half").Exists());
}

TEST(Registry, NeverReplacesAFileThatItCannotRead) {
  TRegistryKey key = Fresh(u"Damage");
  key.Write(u"x", 1u);
  Bytes good = FileSystem::ReadFile(UserFile);
  for (const Bytes& damaged : {good + "what?", good + "@=\"caf\xE9\"", good + "[HKEY_USERS\\x]"}) {
    FileSystem::Save(UserFile, damaged);
    EXPECT_THROW(key.Read(u"x"), Exception);
    EXPECT_THROW(key.Write(u"x", 2u), Exception);
    EXPECT_EQ(FileSystem::ReadFile(UserFile), damaged);
  }
  FileSystem::Save(UserFile, good);
  EXPECT_EQ(key.ReadNumber(u"x"), 1u);
}

TEST(Registry, TwoProcessesWriteAtOnceAndLoseNothing) {
  TRegistryKey key = Fresh(u"Processes");
  auto write = [&](TextView who) {
    for (int i = 0; i < 50; i++) key.Write(Concat({who, IntToText(i)}), uint32_t(i));
  };
  pid_t child = fork();
  if (child == 0) {
    write(u"child");
    _exit(0);
  }
  write(u"parent");
  waitpid(child, nullptr, 0);
  EXPECT_EQ(key.ValueNames().size(), 100u);
}

TEST(RegistryThreads, ReadersSeeWholeStatesWhileOthersWrite) {
  TRegistryKey key = Fresh(u"Threads");
  key.Write(u"value", std::vector<Text>{});
  std::thread writers[2], reader;
  std::atomic<bool> done = false;
  reader = std::thread([&] {
    while (!done) {
      auto value = key.Read(u"value");
      ASSERT_TRUE(value);
      auto texts = std::get<std::vector<Text>>(*value);
      for (auto& text : texts) EXPECT_EQ(text, texts[0]);
    }
  });
  for (auto& writer : writers)
    writer = std::thread([&] {
      for (int i = 0; i < 30; i++) key.Write(u"value", std::vector<Text>(20, IntToText(i)));
    });
  for (auto& writer : writers) writer.join();
  done = true;
  reader.join();
}
