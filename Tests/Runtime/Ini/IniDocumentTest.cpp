#include "Runtime/FileStream.h"
#include "Runtime/IniDocument.h"
#include "Support.h"

#include <gmock/gmock.h>

using namespace Orvane;
using testing::ElementsAre;

namespace {

constexpr BytesView Sample =
    "; who reads this?\n"
    "stray\n"
    "[ First ] ; main\n"
    "Name = old\n"
    "; keep = me\n"
    "quoted=\" a 'b' \"\n"
    "empty=\n"
    "name=second of its kind\n"
    "\n"
    "[Second]\n"
    "hex=0x1F\n"
    "yes=True\n"
    "url=a=b\n";

std::vector<Text> Lines(const TStrings& strings) {
  std::vector<Text> lines;
  for (auto& item : strings) lines.push_back(item.String);
  return lines;
}

}  // namespace

TEST(IniDocument, ReadsNamesIgnoringCase) {
  IniDocument ini(Sample);
  EXPECT_EQ(ini.ReadString(u"FIRST", u"NAME"), u"old");
  EXPECT_EQ(ini.ReadString(u"First", u"quoted"), u" a 'b' ");
  EXPECT_EQ(ini.ReadString(u"First", u"empty", u"fallback"), u"");
  EXPECT_EQ(ini.ReadString(u"First", u"keep", u"fallback"), u"fallback");
  EXPECT_EQ(ini.ReadString(u"Second", u"url"), u"a=b");
  EXPECT_EQ(ini.ReadInteger(u"Second", u"hex", 0), 31);
  EXPECT_EQ(ini.ReadInteger(u"Second", u"url", 7), 7);
  EXPECT_TRUE(ini.ReadBool(u"Second", u"hex", false));
  EXPECT_FALSE(ini.ReadBool(u"Second", u"yes", false));  // only integers are read

  TStrings strings;
  ini.ReadSections(strings);
  EXPECT_THAT(Lines(strings), ElementsAre(u"First", u"Second"));
  ini.ReadSection(u"second", strings);
  EXPECT_THAT(Lines(strings), ElementsAre(u"hex", u"yes", u"url"));
  ini.ReadSectionValues(u"first", strings);
  EXPECT_THAT(Lines(strings),
              ElementsAre(u"Name=old", u"quoted= a 'b' ", u"empty=", u"name=second of its kind"));
}

TEST(IniDocument, ChangesOnlyWhatItIsToldTo) {
  IniDocument ini(Sample);
  EXPECT_EQ(ini.ToBytes(), Sample);
  ini.WriteString(u"first", u"NAME", u"new\r\n");
  ini.WriteString(u"First", u"added", u"1");
  ini.WriteString(u"Third", u"x", u"é");
  ini.DeleteKey(u"first", u"quoted");
  ini.DeleteKey(u"missing", u"quoted");
  ini.EraseSection(u"second");
  EXPECT_EQ(ini.ToBytes(),
            "; who reads this?\n"
            "stray\n"
            "[ First ] ; main\n"
            "Name = new\n"
            "; keep = me\n"
            "empty=\n"
            "name=second of its kind\n"
            "added=1\n"
            "\n"
            "[Third]\n"
            "x=é\n");
}

TEST(IniDocument, RefusesWhatWouldBecomeSomethingElse) {
  IniDocument ini;
  const char16_t* cases[][3] = {
      {u"s", u"a=b", u"x"}, {u"s", u";a", u"x"}, {u"s", u"[a", u"x"}, {u"s", u"a", u"x\r\n[t]"},
      {u"s]", u"a", u"x"}, {u"s\n", u"a", u"x"}};
  for (auto& [section, name, value] : cases)
    EXPECT_THROW(ini.WriteString(section, name, value), EArgumentException);
  EXPECT_EQ(ini.ToBytes(), "");
}

TEST(IniDocument, KeepsTheEncodingWhileItCanSayTheText) {
  IniDocument ansi("[a]\r\nb=\xE9\r\n");
  EXPECT_EQ(ansi.ReadString(u"a", u"b"), u"é");
  ansi.WriteString(u"a", u"c", u"ü");
  EXPECT_EQ(ansi.ToBytes(), "[a]\r\nb=\xE9\r\nc=\xFC\r\n");
  ansi.WriteString(u"a", u"c", u"ж");
  EXPECT_EQ(ansi.ToBytes(), "[a]\r\nb=é\r\nc=ж\r\n");
  Bytes unicode = "\xFF\xFE" + TEncoding::Unicode().GetBytes(u"[a]\r\nb=ж\r\n");
  EXPECT_EQ(IniDocument(unicode).ToBytes(), unicode);
}

TEST(IniFile, IsChangedAsAWhole) {
  TemporaryFolder folder;
  Text path = folder.File(u"a.ini");
  ChangeIniFile(path, [](IniDocument& ini) { ini.DeleteKey(u"a", u"b"); });
  EXPECT_FALSE(FileSystem::FileExists(path));  // nothing was to be saved
  ChangeIniFile(path, [](IniDocument& ini) { ini.WriteString(u"a", u"b", u"1"); });
  ChangeIniFile(path, [](IniDocument& ini) { ini.WriteString(u"a", u"c", ini.ReadString(u"a", u"b")); });
  EXPECT_EQ(FileSystem::ReadFile(path), "[a]\r\nb=1\r\nc=1\r\n");
}

// What was read once serves the next to read or change the file, unless somebody else has written it.
TEST(IniFile, KeepsWhatOthersWriteBetweenTwoChanges) {
  TemporaryFolder folder;
  const Text path = folder.File(u"a.ini", "[a]\nb=1\n");
  const auto change = [&](TextView name, TextView value) {
    ChangeIniFile(path, [&](IniDocument& ini) { ini.WriteString(u"a", name, value); });
    EXPECT_EQ(TIniFile(path)->ReadString(u"a", name), value);
    return FileSystem::ReadFile(path);
  };
  EXPECT_EQ(change(u"c", u"é"), "[a]\nb=1\nc=é\n");
  FileSystem::Save(path, "[a]\nb=2\nc=é\n");  // as long as before
  EXPECT_EQ(change(u"c", u"2"), "[a]\nb=2\nc=2\n");
  FileSystem::Save(path, "[a]\r\nb=\xE9\r\n");
  EXPECT_EQ(change(u"b", u"ж"), "[a]\r\nb=ж\r\n");
  EXPECT_EQ(change(u"b", u"é"), "[a]\r\nb=é\r\n");
  EXPECT_THROW(change(u"b", u"1\n2"), EArgumentException);
  EXPECT_EQ(change(u"d", u"3"), "[a]\r\nb=é\r\nd=3\r\n");

  FileSystem::Save(path, "[a]\nb=\xE9\n");
  EXPECT_EQ(change(u"b", u"e"), "[a]\nb=e\n");  // plain now, so that the next letter makes it UTF-8
  EXPECT_EQ(change(u"b", u"é"), "[a]\nb=é\n");
}

// In place, as editors do: the file keeps its node and its size, and mostly its time.
TEST(IniFile, IsReadAnewHoweverSoonItChanges) {
  TemporaryFolder folder;
  const Text path = folder.File(u"a.ini", "[a]\nb=0\n"), other = folder.File(u"b.ini", "[a]\nb=x\n");
  for (int i = 0; i < 100; i++) {
    const Text value = IntToText(i % 10);
    TFileStream(path, FileMode::Write).WriteAll(ToUtf8(Concat({u"[a]\nb=", value, u"\n"})));
    EXPECT_EQ(TIniFile(path)->ReadString(u"a", u"b"), value);
    EXPECT_EQ(TIniFile(other)->ReadString(u"a", u"b"), u"x");
  }
}

TEST(IniFile, HasRoomForManyNames) {
  IniDocument ini;
  const auto name = [](int i) { return u"Name" + IntToText(i); };
  for (int i = 0; i < 1000; i++) ini.WriteString(name(i / 100), name(i), IntToText(i));
  for (int i = 0; i < 1000; i += 2) ini.DeleteKey(name(i / 100), name(i));
  ini.EraseSection(name(3));
  for (int i = 0; i < 1000; i++)
    EXPECT_EQ(ini.ReadInteger(name(i / 100), name(i), -1), i % 2 == 0 || i / 100 == 3 ? -1 : i);
}
