#include "Runtime/Encoding.h"

#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"

#include <unicode/ucnv.h>

#include <algorithm>
#include <atomic>
#include <bit>
#include <cstring>
#include <map>
#include <memory>
#include <mutex>

namespace Orvane {
namespace {

class AsciiEncoding : public TEncoding {
  int CodePage() const override { return 20127; }
  Text GetString(BytesView bytes) const override {
    if (&OfContent(bytes) == this) return FromUtf8(bytes);  // which copies it in blocks
    Text text(bytes.size(), u'\0');
    std::ranges::transform(bytes, text.begin(),
                           [](unsigned char byte) { return byte < 0x80 ? char16_t(byte) : u'?'; });
    return text;
  }
  Bytes GetBytes(TextView text) const override {
    Bytes bytes(text.size(), '\0');
    std::ranges::transform(text, bytes.begin(), [](char16_t c) { return c < 0x80 ? char(c) : '?'; });
    return bytes;
  }
};

class Utf8Encoding : public TEncoding {
  int CodePage() const override { return 65001; }
  BytesView Preamble() const override { return "\xEF\xBB\xBF"; }
  Text GetString(BytesView bytes) const override { return FromUtf8(bytes); }
  Bytes GetBytes(TextView text) const override { return ToUtf8(text); }
  size_t IncompleteEnd(BytesView bytes) const override {
    for (size_t back = 1; back <= 3 && back <= bytes.size(); back++) {
      unsigned char byte = (unsigned char)bytes[bytes.size() - back];
      if (byte < 0x80) return 0;
      if (byte < 0xC0) continue;
      size_t length = byte < 0xE0 ? 2 : byte < 0xF0 ? 3 : 4;
      return length > back ? back : 0;
    }
    return 0;
  }
};

class Utf16Encoding : public TEncoding {
public:
  explicit Utf16Encoding(bool bigEndian) : FHigh(bigEndian ? 0 : 1) {}
  int CodePage() const override { return FHigh ? 1200 : 1201; }
  BytesView Preamble() const override { return FHigh ? "\xFF\xFE" : "\xFE\xFF"; }
  Text GetString(BytesView bytes) const override {
    Text text(bytes.size() / 2, u'\0');
    std::memcpy(text.data(), bytes.data(), text.size() * 2);
    return Reordered(std::move(text));
  }
  Bytes GetBytes(TextView text) const override {
    Text units = Reordered(Text(text));
    return Bytes(reinterpret_cast<const char*>(units.data()), units.size() * 2);
  }
  size_t IncompleteEnd(BytesView bytes) const override {
    size_t odd = bytes.size() % 2;
    if (bytes.size() < 2) return odd;
    bool halfPair = ((unsigned char)bytes[bytes.size() - odd - 2 + FHigh] & 0xFC) == 0xD8;
    return odd + (halfPair ? 2 : 0);
  }

private:
  // Changes between the order of bytes in memory and that in files.
  Text Reordered(Text text) const {
    if ((FHigh == 1) != (std::endian::native == std::endian::little))
      for (char16_t& unit : text) unit = char16_t(unit << 8 | unit >> 8);
    return text;
  }

  size_t FHigh;  // where the high byte of a unit stands
};

// A code page of one byte a character, as two tables. Bytes that it leaves undefined stand for themselves, so that
// any file comes back as it was.
class SingleByteEncoding : public TEncoding {
public:
  SingleByteEncoding(int codePage, UConverter* converter) : FCodePage(codePage) {
    for (unsigned i = 0; i < 256; i++) {
      char byte = char(i);
      UErrorCode error = U_ZERO_ERROR;
      char16_t units[4];
      int32_t count = ucnv_toUChars(converter, units, 4, &byte, 1, &error);
      FToText[i] = U_SUCCESS(error) && count == 1 && units[0] != 0xFFFD ? units[0] : char16_t(i);
    }
    for (unsigned i = 256; i-- > 0;) FToByte[FToText[i]] = char(i);
  }
  int CodePage() const override { return FCodePage; }
  Text GetString(BytesView bytes) const override {
    Text text(bytes.size(), u'\0');
    for (size_t i = 0; i < bytes.size(); i++) text[i] = FToText[(unsigned char)bytes[i]];
    return text;
  }
  Bytes GetBytes(TextView text) const override {
    Bytes bytes(text.size(), '?');
    for (size_t i = 0; i < text.size(); i++)
      if (const char16_t c = text[i]; c < 0x80 && FToText[c] == c) bytes[i] = char(c);
      else if (auto found = FToByte.find(c); found != FToByte.end()) bytes[i] = found->second;
    return bytes;
  }

private:
  int FCodePage;
  char16_t FToText[256];
  std::map<char16_t, char> FToByte;
};

// All other code pages, East Asian mostly. ICU's converters keep a state, so every call opens its own
// converter.
class ConverterEncoding : public TEncoding {
public:
  ConverterEncoding(int codePage, Bytes name) : FCodePage(codePage), FName(std::move(name)) {}
  int CodePage() const override { return FCodePage; }
  Text GetString(BytesView bytes) const override {
    return Convert<Text>([&](UConverter* converter, Text& out, UErrorCode* error) {
      return ucnv_toUChars(converter, out.data(), int32_t(out.size()), bytes.data(), int32_t(bytes.size()), error);
    }, bytes.size());
  }
  Bytes GetBytes(TextView text) const override {
    return Convert<Bytes>([&](UConverter* converter, Bytes& out, UErrorCode* error) {
      return ucnv_fromUChars(converter, out.data(), int32_t(out.size()), text.data(), int32_t(text.size()), error);
    }, text.size() * 2);
  }
  size_t IncompleteEnd(BytesView bytes) const override {
    Converter converter = Open();
    const char *from = bytes.data(), *end = from + bytes.size();
    UErrorCode error;
    do {
      char16_t ignored[1024];
      char16_t* to = ignored;
      error = U_ZERO_ERROR;
      ucnv_toUnicode(converter.get(), &to, std::end(ignored), &from, end, nullptr, false, &error);
    } while (error == U_BUFFER_OVERFLOW_ERROR);
    error = U_ZERO_ERROR;
    return size_t(ucnv_toUCountPending(converter.get(), &error));
  }

private:
  using Converter = std::unique_ptr<UConverter, decltype(&ucnv_close)>;
  Converter Open() const {
    UErrorCode error = U_ZERO_ERROR;
    return {ucnv_open(FName.c_str(), &error), ucnv_close};
  }

  template <class Out, class Run>
  Out Convert(Run run, size_t guess) const {
    Converter converter = Open();
    UErrorCode error = U_ZERO_ERROR;
    ucnv_setSubstChars(converter.get(), "?", 1, &error);
    Out out(guess, 0);
    error = U_ZERO_ERROR;
    int32_t length = run(converter.get(), out, &error);
    out.resize(size_t(length));
    if (error == U_BUFFER_OVERFLOW_ERROR) {
      error = U_ZERO_ERROR;
      run(converter.get(), out, &error);
    }
    return out;
  }

  int FCodePage;
  Bytes FName;
};

const TEncoding* OpenCodePage(int codePage) {
  const Bytes number = std::to_string(codePage);
  const Bytes partOfIso8859 = std::to_string(codePage - 28590);
  for (const Bytes& name :
       {"windows-" + number, "cp" + number, "ibm-" + number, "ISO-8859-" + partOfIso8859}) {
    UErrorCode error = U_ZERO_ERROR;
    std::unique_ptr<UConverter, decltype(&ucnv_close)> converter(ucnv_open(name.c_str(), &error), ucnv_close);
    if (U_FAILURE(error)) continue;
    if (ucnv_getMaxCharSize(converter.get()) == 1) return new SingleByteEncoding(codePage, converter.get());
    return new ConverterEncoding(codePage, name);
  }
  throw EArgumentException(Concat({u"Unknown code page ", IntToText(codePage)}));
}

// The length of the UTF-8 sequence that these bytes begin with; 0 when it is broken or cut off. Surrogates, which
// some programs write one by one, pass: such a text is still closer to UTF-8 than to any code page.
size_t Utf8SequenceLength(BytesView bytes) {
  unsigned char lead = (unsigned char)bytes[0];
  if (lead < 0x80) return 1;
  if (lead < 0xC2 || lead > 0xF4) return 0;
  size_t length = lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
  if (bytes.size() < length) return 0;
  for (size_t i = 1; i < length; i++)
    if (((unsigned char)bytes[i] & 0xC0) != 0x80) return 0;
  unsigned char second = (unsigned char)bytes[1];
  bool tooLong = (lead == 0xE0 && second < 0xA0) || (lead == 0xF0 && second < 0x90);
  bool beyondUnicode = lead == 0xF4 && second > 0x8F;
  return tooLong || beyondUnicode ? 0 : length;
}

// How many bytes are plain at the start, counted in steps of eight.
size_t PlainStart(BytesView bytes) {
  size_t length = 0;
  for (uint64_t eight; length + sizeof eight <= bytes.size(); length += sizeof eight) {
    std::memcpy(&eight, bytes.data() + length, sizeof eight);
    if (eight & 0x8080808080808080u) break;
  }
  return length;
}

constexpr int DefaultAnsiCodePage = 1252;

std::atomic<const TEncoding*>& AnsiSetting() {
  static std::atomic<const TEncoding*> setting{&TEncoding::OfCodePage(DefaultAnsiCodePage)};
  return setting;
}

}  // namespace

const TEncoding& TEncoding::Ascii() {
  static const auto& encoding = *new AsciiEncoding;
  return encoding;
}
const TEncoding& TEncoding::Utf8() {
  static const auto& encoding = *new Utf8Encoding;
  return encoding;
}
const TEncoding& TEncoding::Unicode() {
  static const auto& encoding = *new Utf16Encoding(false);
  return encoding;
}
const TEncoding& TEncoding::BigEndianUnicode() {
  static const auto& encoding = *new Utf16Encoding(true);
  return encoding;
}

const TEncoding& TEncoding::Ansi() { return *AnsiSetting().load(); }

void TEncoding::SetAnsiCodePage(int codePage) { AnsiSetting() = &OfCodePage(codePage); }

const TEncoding& TEncoding::OfCodePage(int codePage) {
  if (codePage == 0) return Ansi();
  for (const TEncoding* known : {&Ascii(), &Utf8(), &Unicode(), &BigEndianUnicode()})
    if (known->CodePage() == codePage) return *known;
  static std::mutex lock;  // guards the table
  static auto& opened = *new std::map<int, const TEncoding*>;
  std::lock_guard guard(lock);
  const TEncoding*& encoding = opened[codePage];
  if (!encoding) encoding = OpenCodePage(codePage);
  return *encoding;
}

const TEncoding* TEncoding::OfPreamble(BytesView bytes) {
  for (const TEncoding* encoding : {&Utf8(), &Unicode(), &BigEndianUnicode()})
    if (bytes.substr(0, encoding->Preamble().size()) == encoding->Preamble()) return encoding;
  return nullptr;
}

const TEncoding& TEncoding::OfContent(BytesView bytes) {
  const TEncoding* found = &Ascii();
  for (bytes.remove_prefix(PlainStart(bytes)); !bytes.empty(); bytes.remove_prefix(PlainStart(bytes))) {
    size_t length = Utf8SequenceLength(bytes);
    if (length == 0) return Ansi();
    if (length > 1) found = &Utf8();
    bytes.remove_prefix(length);
  }
  return *found;
}

const TEncoding& TEncoding::Detect(BytesView bytes) {
  const TEncoding* marked = OfPreamble(bytes);
  return marked ? *marked : OfContent(bytes);
}

}  // namespace Orvane
