/*
 * Checks the options store by writing through one store and reading through another that is opened
 * afresh on the same path, or by comparing the bytes on disk. Open binds a new store to a file
 * object and to one key, and every test has a temporary folder of its own. Texts must survive the
 * trip, odd values must fall back to defaults, and a commit must merge with what somebody else
 * saved in between.
 */
#include "OptionsSupport.h"

using namespace Orvane;
using FileSystem::SaveFor;

namespace {

struct StoreTest : testing::Test {
  Ref<TPMOptionsStore> Open(TOptionsFile& file, TextView key = u"Set") {
    auto store = Make<TPMOptionsStore>(TPMOptionType::ktUser, file);
    store->SetKey(key);
    return store;
  }
  TemporaryFolder Folder;
  Text Path = Folder.File(u"new/options.ini");
  TOptionsFile File{Path, SaveFor::Owner};
};

}  // namespace

TEST_F(StoreTest, EveryTextComesBackFromTheFile) {
  std::pair<TextView, TextView> cases[] = {
      {u"", u""},
      {u"two\r\nlines\nof\rone\r\n", u"two\r\nlines\r\nof\r\none\r\n"},
      {u"x\n[Other]\nInjected=1", u"x\r\n[Other]\r\nInjected=1"},
      {u" , ", u" , "},
      {u"\"C:\\a b\\tool.exe\"", u"\"C:\\a b\\tool.exe\""},
      {u"\" x \"", u"\" x \""},
      {u"\"\" x\"\"", u"\"\" x\"\""},
      {u"a=b ; c", u"a=b ; c"},
      {u"Grüße, 世界", u"Grüße, 世界"},
  };
  for (auto& [text, expected] : cases) {
    // The store dies at the end of this statement without a Commit, yet the next file object must
    // find the text on disk.
    Open(File)->WriteString(u"Text", text);
    TOptionsFile saved(Path, SaveFor::Owner);
    EXPECT_EQ(Open(saved)->ReadString(u"Text", u"?"), expected) << ToUtf8(text);
    // A line break within a value must not begin a section: the text with "[Other]" in it would
    // otherwise add one.
    EXPECT_FALSE(Open(saved)->HasKey(u"Other"));
  }
}

TEST_F(StoreTest, ReadsWhatPeopleAndFormerVersionsWrite) {
  TOptionsFile file(
      Folder.File(u"old.ini", "[Set]\nHex=0x1F\nWord=abc\nTwo=2\nLines=a{[crlf]}b\nQuoted=\"a b\"\n"),
      SaveFor::Owner);
  // The file says [Set], so key names are found regardless of case.
  auto store = Open(file, u"set");
  EXPECT_EQ(store->ReadInteger(u"Hex", 0), 31);
  // A value that can't be parsed gives the caller's default, not zero.
  EXPECT_EQ(store->ReadInteger(u"Word", 7), 7);
  EXPECT_EQ(store->ReadFloat(u"Word", 1.5), 1.5);
  EXPECT_EQ(store->ReadDateTime(u"Word", 2), 2);
  EXPECT_TRUE(store->ReadBool(u"Two", false));
  EXPECT_EQ(store->ReadString(u"Lines", {}), u"a\r\nb");
  EXPECT_EQ(store->ReadString(u"Quoted", {}), u"\"a b\"");
}

TEST_F(StoreTest, KeysNest) {
  auto store = Open(File, u"A");
  store->PushKey(u"B");
  store->WriteFloat(u"Value", 0.1);
  store->PopKey();
  EXPECT_FALSE(store->ValueExists(u"Value"));
  // The first pop went from A_B back to A; this one takes away A itself, so the read below has no
  // key and raises.
  store->PopKey();
  EXPECT_EQ(ErrorOf([&] { store->ReadString(u"Value", {}); }), u"Key Name not set!");
  store->Commit();
  EXPECT_EQ(FileSystem::ReadFile(Path), "[A_B]\r\nValue=0.1\r\n");
}

TEST_F(StoreTest, OthersKeepTheirChangesAndTheirComments) {
  FileSystem::CreateDirectories(Path::Folder(Path));
  FileSystem::Save(Path, "; mine\n[Set]\nA=1\nB=1\n[Old]\nX=1\n");
  // The fixture opened File before this content existed, so it has to look again.
  File.Refresh();
  auto store = Open(File);
  store->SetKey(u"Old", true);
  store->SetKey(u"Set", true);
  // A gets the value it had when the file was read, so it counts as unchanged and the foreign 9
  // survives the commit. B goes from 1 to 2 and wins over the file's 1; C is new. Old was cleared
  // and gets nothing back, so its section goes.
  store->WriteInteger(u"A", 1);
  store->WriteInteger(u"B", 2);
  store->WriteInteger(u"C", 3);
  FileSystem::Save(Path, "; mine\n[Set]\n; my A\nA=9\nB=1\n[Old]\nX=1\n[New]\nY=1\n");  // by somebody else
  store->Commit();
  EXPECT_EQ(FileSystem::ReadFile(Path), "; mine\n[Set]\n; my A\nA=9\nB=2\nC=3\n[New]\nY=1\n");
  EXPECT_EQ(store->ReadInteger(u"A", 0), 9);
}
