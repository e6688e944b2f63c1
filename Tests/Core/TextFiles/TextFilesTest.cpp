#include "Core/Utils/Files/FileInfo.h"
#include "Core/Utils/Files/FileReader.h"
#include "Core/Utils/Files/FileWriter.h"
#include "Core/Utils/Files/OrvaneMemoryStream.h"
#include "Support.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <fcntl.h>
#include <sys/stat.h>

using namespace Orvane;

// Whatever a file holds: read and written back, its bytes are the same.
TEST(TextFiles, KeepTheirBytes) {
  const TEncoding &ascii = TEncoding::Ascii(), &utf8 = TEncoding::Utf8(), &ansi = TEncoding::Ansi();
  const TEncoding &little = TEncoding::Unicode(), &big = TEncoding::BigEndianUnicode();
  struct Case {
    Bytes Content;
    Text Read;
    const TEncoding& Encoding;
    bool HasMark;
  } cases[] = {
      {"", u"", ascii, false},
      {"a\r\nb\n", u"a\r\nb\n", ascii, false},
      {Bytes("a\0b", 3), Text(u"a\0b", 3), ascii, false},
      {"caf\xE9 \x81", u"café \u0081", ansi, false},
      {"caf\xC3\xA9", u"café", utf8, false},
      {"\xEF\xBB\xBF" "caf\xC3\xA9", u"café", utf8, true},
      {"\xEF\xBB\xBF", u"", utf8, true},
      {"\xEF\xBB\xBF\xEF\xBB\xBF" "a", u"\uFEFFa", utf8, true},
      {Bytes("\xFF\xFE" "a\0\xE9\0", 6), u"aé", little, true},
      {Bytes("\xFE\xFF\0a\0\xE9", 6), u"aé", big, true},
      {Bytes("a\0b\0", 4), Text(u"a\0b\0", 4), ascii, false},
      {Bytes("\xFF\xFE" "a\0b", 5), Text(u"ÿþa\0b", 5), ansi, false},
      {"\xEF\xBB\xBF" "caf\xE9", u"ï»¿café", ansi, false},
      {"\xED\xA0\x80", u"í\u00A0€", ansi, false},
  };
  TemporaryFolder folder;
  for (const Case& c : cases) {
    SCOPED_TRACE(testing::PrintToString(c.Content));
    Text path = folder.File(u"file", c.Content);
    TTextFile file = TFileReader::ReadFile(path);
    EXPECT_EQ(file.Content, c.Read);
    EXPECT_EQ(file.Encoding, &c.Encoding);
    EXPECT_EQ(file.HasByteOrderMark, c.HasMark);
    TFileWriter::SaveToFile(path, file);
    EXPECT_EQ(FileSystem::ReadFile(path), c.Content);
  }
}

TEST(TextFiles, AreReadInAGivenEncodingWithoutAnyMark) {
  TMemoryStream stream("-\xEF\xBB\xBF\xC3\xA9");
  stream.SetPosition(1);
  EXPECT_EQ(TFileReader::LoadFromStream(stream, &TEncoding::Ansi()), u"Ã©");
}

TEST(TextFiles, TakeWhatTheirEncodingCannotSay) {
  TemporaryFolder folder;
  Text path = folder.File(u"file");
  TFileWriter::SaveToFile(path, u"é", true, &TEncoding::Ascii());
  EXPECT_EQ(FileSystem::ReadFile(path), "\xC3\xA9");
  TFileWriter::SaveToFile(path, u"→", false, &TEncoding::Ansi());
  EXPECT_EQ(FileSystem::ReadFile(path), "\xE2\x86\x92");
  TFileWriter::SaveToFile(path, u"é", true);
  EXPECT_EQ(FileSystem::ReadFile(path), Bytes("\xFF\xFE\xE9\0", 4));
  TFileWriter::SaveToFile(path, u"a\xD800", true, &TEncoding::Utf8());  // no reason to drop the mark
  EXPECT_EQ(FileSystem::ReadFile(path), "\xEF\xBB\xBF" "a\xEF\xBF\xBD");
  TMemoryStream stream("bytes");
  stream.SetPosition(3);
  TFileWriter::SaveToFile(path, stream, true, &TEncoding::Utf8());
  EXPECT_EQ(FileSystem::ReadFile(path), "\xEF\xBB\xBF" "bytes");
}

TEST(TextFiles, Utf8IsToldByItsSequences) {
  struct Case {
    BytesView Content;
    int Kind;
  } cases[] = {{"a", 0},        {"\xC3\xA9", 1},         {"\xED\xA0\x80", 1},
               {"\xC0\x80", 2}, {"\xF5\x80\x80\x80", 2}, {"a\xC3", 2}};
  for (const Case& c : cases) EXPECT_EQ(TByteInfo::DetectUTF8Encoding(c.Content), c.Kind) << c.Content;
}

TEST(TextFiles, AStreamIsCopiedWholeAndLeftWhereItWas) {
  TMemoryStream source("abc");
  source.SetPosition(2);
  EXPECT_EQ(TOrvaneMemoryStream(source).Content(), "abc");
  EXPECT_EQ(source.GetPosition(), 2);
}

TEST(FileInfo, TellsTimesAndSize) {
  TemporaryFolder folder;
  Text path = folder.File(u"file", "12345");
  timespec times[] = {{0, 0}, {1'000'000'001, 500'000'000}};
  ASSERT_EQ(utimensat(AT_FDCWD, ToUtf8(path).c_str(), times, 0), 0);
  EXPECT_EQ(TFileInfo::GetFileDateTime(path), ToLocal(FromUnixTime(1'000'000'001, 500'000'000)));
  TDateTime created, modified;
  int64_t size;
  ASSERT_TRUE(TFileInfo::GetFileInfo(path, created, modified, size));
  EXPECT_EQ(modified, ToLocal(FromUnixTime(1'000'000'000)));
  EXPECT_EQ(size, 5);
  EXPECT_FALSE(TFileInfo::GetFileInfo(folder.Path(), created, modified, size));
  EXPECT_EQ(TFileInfo::GetFileDateTime(folder.File(u"none")), 0);
}

TEST(FileInfo, TemporaryFilesAreNewAndPrivate) {
  TemporaryFolder folder;
  Text first = TFileInfo::GetTemporaryFileName(u"prefix", folder.Path());
  EXPECT_TRUE(first.starts_with(folder.File(u"pre")) && first.ends_with(u".TMP")) << ToUtf8(first);
  EXPECT_NE(TFileInfo::GetTemporaryFileName(u"prefix", folder.Path()), first);
  struct stat info;
  ASSERT_EQ(stat(ToUtf8(first).c_str(), &info), 0);
  EXPECT_EQ(info.st_mode & 0777, 0600u);
  EXPECT_THROW(TFileInfo::GetTemporaryFileName(u"a", folder.File(u"none")), EOSError);

  Text unique = TFileInfo::GetUniqueTempFile(u"wrap", u".bat");
  EXPECT_TRUE(unique.ends_with(u"/wrap.bat"));
  EXPECT_TRUE(TFileInfo::GetUniqueTempFile(u"wrap", u".bat").ends_with(u"/wrap1.bat"));
  EXPECT_EQ(TFileInfo::GetUniqueTempFile(u"no/such", u".bat"), u"");
  EXPECT_EQ(errno, ENOENT);
}

TEST(FileInfo, ComparesNamesAndContents) {
  EXPECT_TRUE(TFileInfo::IsFileSameExceptExt(u"C:\\A\\b.pas", u"c:\\a\\B.dcu"));
  EXPECT_TRUE(TFileInfo::IsFileSameExceptExt(u"/a/b.pas", u"/a/b"));
  EXPECT_FALSE(TFileInfo::IsFileSameExceptExt(u"/a/b.pas", u"/a/B.dcu"));
  TemporaryFolder folder;
  EXPECT_EQ(TFileInfo::GetFileCRC(folder.File(u"a", "")), u"$00000000");
  EXPECT_EQ(TFileInfo::GetFileCRC(folder.File(u"b", "abc")), u"$352441C2");
  EXPECT_THROW(TFileInfo::GetFileCRC(folder.File(u"none")), EOSError);
}
