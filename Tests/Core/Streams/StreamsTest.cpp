/*
 * Checks buffered file streams, the text file builder and the stream reader by what ends up on
 * disk or comes back as text. A memory stream serves as the model for the buffered one. Sizes of
 * buffers and blocks are chosen so that data falls across their borders, and a stream that yields
 * single bytes does the same for the reader. Where a test looks at a finished file, the writer is
 * closed or let go first, so that nothing is still held back.
 */
#include "Core/Utils/Files/BufferedTextFileBuilder.h"
#include "Core/Utils/Files/StreamReader.h"
#include "Support.h"

#include <gmock/gmock.h>

#include <random>

using namespace Orvane;
using testing::ElementsAre;

namespace {

// Gives one byte at a time, like a slow pipe.
class TrickleStream : public TMemoryStream {
public:
  using TMemoryStream::TMemoryStream;
  // Returning less than was asked for is allowed to a stream, so a reader must ask again and put
  // together characters that arrive in pieces.
  size_t Read(void* buffer, size_t count) override {
    return TMemoryStream::Read(buffer, std::min<size_t>(count, 1));
  }
};

std::vector<Text> Lines(TStreamReader& reader) {
  std::vector<Text> lines;
  while (!reader.EndOfStream()) lines.push_back(reader.ReadLine());
  return lines;
}

}  // namespace

TEST(BufferedFiles, DoWhatUnbufferedStreamsDo) {
  TemporaryFolder folder;
  // The fixed seed gives the same operations in every run, so a failure can be repeated.
  std::mt19937 random(1);
  auto below = [&](int limit) { return int(random() % unsigned(limit)); };
  // From no buffer at all to one that holds several of the small blocks; the large blocks exceed
  // each of them.
  for (size_t bufferSize : {0, 1, 7, 64}) {
    auto buffered = Make<TBufferedFileStream>(folder.File(u"a"), FileMode::Create, bufferSize);
    TMemoryStream expected;
    for (int i = 0; i < 5000; i++) {
      // One block in eight has 1 to 199 bytes, the others 1 to 10, so the arrays of 200 always
      // suffice.
      size_t count = size_t(1 + below(below(8) == 0 ? 199 : 10));
      char bytes[200], same[200];
      switch (below(4)) {
        case 0: {
          size_t read = expected.Read(same, count);
          ASSERT_EQ(buffered->Read(bytes, count), read);
          ASSERT_EQ(BytesView(bytes, read), BytesView(same, read));
          break;
        }
        case 1:
          for (char& byte : bytes) byte = char(random());
          ASSERT_EQ(buffered->Write(bytes, count), count);
          expected.Write(bytes, count);
          break;
        case 2: {
          auto origin = SeekOrigin(below(3));
          // From the beginning the offset is 0 to 299, otherwise -150 to 149. The end of the file
          // may thus be passed, which these streams permit.
          int64_t offset = below(300) - (origin == SeekOrigin::Beginning ? 0 : 150);
          // Keeps the target from lying before the start: at position 40 an offset of -100 becomes
          // -40.
          if (origin != SeekOrigin::Beginning) offset = std::max(offset, -expected.GetPosition());
          // From the end it is the size that limits the way back, and it can be smaller than the
          // position.
          if (origin == SeekOrigin::End) offset = std::max(offset, -expected.GetSize());
          ASSERT_EQ(buffered->Seek(offset, origin), expected.Seek(offset, origin));
          break;
        }
        default:
          // Resizes in only one of ten such turns, or the content would be cut too often to grow.
          if (below(10) > 0) break;
          buffered->SetSize(below(300));
          expected.SetSize(buffered->GetSize());
      }
      ASSERT_EQ(buffered->GetSize(), expected.GetSize());
      ASSERT_EQ(buffered->GetPosition(), expected.GetPosition());
    }
    // Letting go of the only reference ends the stream and writes what it still holds, so the file
    // can be compared.
    buffered = nullptr;
    ASSERT_EQ(FileSystem::ReadFile(folder.File(u"a")), expected.Content());
  }
}

// Each write to this Linux device fails for want of space. The 9 bytes fit into the buffer of 100,
// so their error comes with the flush; 200 bytes do not fit and fail at once.
TEST(BufferedFiles, TellOfAFullDisk) {
  auto file = Make<TBufferedFileStream>(u"/dev/full", FileMode::Create, 100);
  file->WriteAll("held back");
  EXPECT_THROW(file->FlushBuffer(), EOSError);
  EXPECT_THROW(file->WriteAll(Bytes(200, 'x')), EOSError);
}

TEST(BufferedFiles, MayBeLargeAndWriteOnly) {
  TemporaryFolder folder;
  // More than 32 bits can hold, so a position cut to that width would show.
  constexpr int64_t size = 5'000'000'000;
  // The stream lives only to the end of this statement, so the file is closed before the writer
  // opens it.
  Make<TpsBufferedFileStream>(folder.File(u"a"), FileMode::Create, 1)->SetSize(size);
  auto writer = Make<TpsBufferedFileStream>(folder.File(u"a"), FileMode::Write, 1);
  // Opening for writing has kept the content, as the end lies at the full size.
  EXPECT_EQ(writer->Seek(0, SeekOrigin::End), size);
  writer->WriteAll("end");
  writer = nullptr;
  auto reader = Make<TpsBufferedFileStream>(folder.File(u"a"), FileMode::Read, 1);
  reader->SetPosition(size);
  EXPECT_EQ(reader->ReadToEnd(), "end");
}

TEST(PagedFiles, NeverGoBehindTheirEnd) {
  TemporaryFolder folder;
  auto file = Make<TpsBufferedFileStream>(folder.File(u"a"), FileMode::Create, 1);
  file->WriteAll("abc");
  EXPECT_THROW(file->Seek(4, SeekOrigin::Beginning), EOSError);
  EXPECT_THROW(file->Seek(-4, SeekOrigin::End), EOSError);
  // The refused moves have left the position alone, so the next write continues the text and makes
  // it 4 bytes long.
  EXPECT_EQ(file->GetPosition(), 3);
  file->WriteAll("d");
  EXPECT_EQ(file->GetSize(), 4);
}

TEST(PagedFiles, HoldBackWholeKilobytes) {
  TemporaryFolder folder;
  // The wanted size is rounded up to whole kilobytes and limited to 32768: 1 gives 1024, 1025
  // gives 2048.
  for (auto [wanted, page] : {std::pair(1, 1024), {1025, 2048}, {40000, 32768}}) {
    auto file = Make<TpsBufferedFileStream>(folder.File(u"a"), FileMode::Create, size_t(wanted));
    // Fills the page exactly. It is still held back, and only the next byte sends it to the disk;
    // that byte then waits for the Commit.
    for (int i = 0; i < page; i++) file->WriteAll("x");
    EXPECT_EQ(FileSystem::Find(folder.File(u"a"))->Size, 0);
    file->WriteAll("x");
    EXPECT_EQ(FileSystem::Find(folder.File(u"a"))->Size, page);
    file->Commit();
    EXPECT_EQ(FileSystem::Find(folder.File(u"a"))->Size, page + 1);
  }
}

TEST(TextFileBuilder, WritesMarkAndText) {
  TemporaryFolder folder;
  Text name = folder.File(u"a");
  auto builder = CreateBufferedTextFileBuilder(name, FileMode::Create, 100, false, TEncoding::Utf8());
  EXPECT_TRUE(builder->IsEmpty());
  // The mark of UTF-8 takes 3 bytes, which move the position but do not count as content.
  EXPECT_EQ(builder->GetPosition(), 3);
  builder->AppendLine(u"é");
  // The character comes in two halves of UTF-16, and neither can be written in UTF-8 before the
  // other is there.
  for (char16_t half : Text(u"😀")) builder->AppendChar(half);
  EXPECT_FALSE(builder->IsEmpty());
  Text longText(10'000, u'x');
  builder->Append(longText);
  // 3 for the mark, 2 for the é, 2 for the line end, 4 for the emoji and 10,000 for the long text.
  EXPECT_EQ(builder->GetSize(), 10'011);
  builder->SetPosition(3);
  // Overwrites the two bytes of the é right behind the mark; the size stays the same.
  builder->Append(u"ab");
  builder->Close();
  builder->Close();
  // The size can still be asked for after closing, unlike the position. A second Close does
  // nothing.
  EXPECT_EQ(builder->GetSize(), 10'011);
  EXPECT_EQ(ErrorOf([&] { builder->GetPosition(); }), u"File is Closed!");
  EXPECT_EQ(ErrorOf([&] { builder->Append(u"x"); }), u"File is Closed!");
  EXPECT_EQ(FileSystem::ReadFile(name), "\xEF\xBB\xBF" "ab\r\n😀" + ToUtf8(longText));
}

TEST(TextFileBuilder, ClosesAndDeletesAsItGoes) {
  TemporaryFolder folder;
  // The builder is gone at the end of the statement, and that closes the file. Without an encoding
  // the é is a single byte and no mark is written.
  CreateBufferedTextFileBuilder(folder.File(u"a"), FileMode::Create, 100, false)->Append(u"é");
  EXPECT_EQ(FileSystem::ReadFile(folder.File(u"a")), "\xE9");
  // With true the file is deleted when the builder goes.
  CreateBufferedTextFileBuilder(folder.File(u"a"), FileMode::Create, 100, true)->Append(u"é");
  EXPECT_FALSE(FileSystem::FileExists(folder.File(u"a")));
}

TEST(TextFileBuilder, TellsOfAFullDiskAtTheLatestWhenItCloses) {
  auto builder = CreateBufferedTextFileBuilder(u"/dev/full", FileMode::Create, 131072, false);
  // Fits into the buffer, so no error can show before Close has to write it.
  builder->Append(u"a few words");
  EXPECT_THROW(builder->Close(), EOSError);
  builder = CreateBufferedTextFileBuilder(u"/dev/full", FileMode::Create, 131072, false);
  // Each line takes 13 bytes, 260,000 in all. That is more than the buffer holds, so the error
  // comes while appending.
  EXPECT_THROW(for (int i = 0; i < 20'000; i++) builder->AppendLine(u"a few words"), EOSError);
}

TEST(StreamReader, CutsLines) {
  for (bool slow : {false, true}) {
    // "\r\n" is one line end, while "\r\r" and "\n\n" are two with an empty line between. From the
    // slow stream the "\n" arrives after its "\r" was read and must not count again.
    Bytes bytes = "a\r\nb\r\rc\n\nlast";
    TStreamReader reader(slow ? Ref<TStream>(Make<TrickleStream>(bytes)) : Make<TMemoryStream>(bytes));
    EXPECT_THAT(Lines(reader), ElementsAre(u"a", u"b", u"", u"c", u"", u"last"));
    EXPECT_EQ(reader.ReadLine(), u"");
    EXPECT_EQ(reader.Read(), TStreamReader::End);
  }
}

TEST(StreamReader, KeepsCharactersWholeBetweenBlocks) {
  Text text;
  for (int i = 0; i < 300; i++) text += u"a日本語";
  for (int codePage : {65001, 1200, 1201, 932, 936}) {
    const TEncoding& encoding = TEncoding::OfCodePage(codePage);
    // The code pages 932 and 936 have no emoji, so their text goes without it.
    Text written = codePage == 932 || codePage == 936 ? text : text + u"😀" + text;
    // Neighbouring sizes move the border between blocks through the characters, so that it also
    // falls within one.
    for (size_t blockSize : {128, 129, 130, 131}) {
      TStreamReader reader(Make<TMemoryStream>(encoding.GetBytes(written)), encoding, false, blockSize);
      EXPECT_EQ(reader.ReadToEnd(), written) << codePage;
    }
    TStreamReader slow(Make<TrickleStream>(encoding.GetBytes(written)), encoding, false);
    EXPECT_EQ(slow.ReadToEnd(), written) << codePage;
  }
}

TEST(StreamReader, FollowsTheMark) {
  // The zeros in the UTF-16 cases would end a plain literal, hence the lengths. Without detection
  // the bytes FF FE are read as UTF-8 and give two replacement characters, but the mark of UTF-8
  // itself is skipped even then. A character cut off at the end gives one replacement.
  struct { Bytes bytes; bool detect; const char16_t* text; } cases[] = {
      {Bytes("\xFF\xFE" "a\0b\0", 6), true, u"ab"},
      {Bytes("\xFE\xFF\0a", 4), true, u"a"},
      {"\xEF\xBB\xBF" "é", true, u"é"},
      {"\xEF\xBB\xBF" "é", false, u"é"},
      {"\xFF\xFE", true, u""},
      {"\xFF\xFE", false, u"\uFFFD\uFFFD"},
      {"é\xC3", true, u"é\uFFFD"}};
  for (auto& [bytes, detect, text] : cases) {
    auto stream = Make<TrickleStream>(bytes);
    TStreamReader reader(stream, TEncoding::Utf8(), detect);
    // The second pass follows a Rewind and must treat the mark as the first did.
    for (int i = 0; i < 2; i++, reader.Rewind()) EXPECT_EQ(reader.ReadToEnd(), text) << bytes;
  }
}

TEST(StreamReader, ReadsCharactersAndBlocksOfThem) {
  TemporaryFolder folder;
  TStreamReader reader(folder.File(u"a", "abcdef"));
  char16_t buffer[4];
  EXPECT_EQ(reader.Peek(), u'a');
  EXPECT_EQ(reader.Read(), u'a');
  EXPECT_EQ(reader.Read(buffer), 4);
  EXPECT_EQ(TextView(buffer, 4), u"bcde");
  // A block may come back partly filled at the end of the text; only the next call reports End.
  EXPECT_EQ(reader.Read(buffer), 1);
  EXPECT_EQ(reader.Read(buffer), TStreamReader::End);
  reader.Rewind();
  reader.Close();
  // After the Rewind there was text to read again, so it is the closing that makes the reader say
  // it has ended.
  EXPECT_TRUE(reader.EndOfStream());
  EXPECT_EQ(ErrorOf([] { TStreamReader(Ref<TStream>()); }), u"Parameter Stream cannot be nil");
}
