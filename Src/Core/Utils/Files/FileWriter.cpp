#include "Core/Utils/Files/FileWriter.h"

#include "Runtime/Exceptions.h"
#include "Runtime/FileStream.h"
#include "Runtime/FileSystem.h"
#include "Runtime/LineBreaks.h"
#include "Runtime/Path.h"

#include <algorithm>

namespace Orvane {
namespace {

const TEncoding& OrUnicode(const TEncoding* encoding) { return encoding ? *encoding : TEncoding::Unicode(); }

Bytes WithMark(const TEncoding& encoding, bool writeBOM, BytesView content) {
  return Bytes(writeBOM ? encoding.Preamble() : BytesView()).append(content);
}

TextView LineBreakForNewFile(TextView path, const TEncoding& encoding) {
  const Text extension = Path::Extension(path);
  const bool isBatch = SameText(extension, u".bat") || SameText(extension, u".cmd");
  const bool isUtf16 = &encoding == &TEncoding::Unicode() || &encoding == &TEncoding::BigEndianUnicode();
  return isBatch || isUtf16 ? CrLf : TextView(u"\n");
}

}  // namespace

TextView LineBreakForFile(TextView path, const TTextFile& present) {
  const TextView found = LineBreakOf(present.Content);
  return found.empty() ? LineBreakForNewFile(path, *present.Encoding) : found;
}

TextView LineBreakForFile(TextView path, const TEncoding& encoding) {
  // A pipe, which has no size, can't be read without loss.
  const auto entry = FileSystem::Find(path, false);
  if (!entry || entry->IsDirectory() || entry->Size == 0) return LineBreakForNewFile(path, encoding);
  try {
    TFileStream file(Text(path), FileMode::Read);
    const Bytes beginning = TFileReader::ReadFirstLine(file);
    return LineBreakForFile(path, {TEncoding::Detect(beginning).GetString(beginning), &encoding, false});
  } catch (const EOSError&) {
    return LineBreakForNewFile(path, encoding);  // some files may only be written
  }
}

TTextEncoder::TTextEncoder(size_t length, bool writeBOM, const TEncoding* encoding)
    : FEncoding(&OrUnicode(encoding)) {
  const size_t unit = FEncoding->GetBytes(u" ").size();
  FBytes.reserve(length * unit + length / 8);  // some room to grow: moving it would take as much again
  if (writeBOM) FBytes = FEncoding->Preamble();
}

void TTextEncoder::Append(TextView text) {
  constexpr size_t block = 1 << 16;
  while (!text.empty()) {
    const size_t taken = std::min(text.size(), block - FText.size());
    FText += text.substr(0, taken);
    text.remove_prefix(taken);
    if (FText.size() < block) return;
    const bool isInPair = IsHighSurrogate(FText.back());
    Encode(TextView(FText).substr(0, block - isInPair));
    FText.erase(0, block - isInPair);
  }
}

Bytes TTextEncoder::Finish() {
  Encode(FText);
  FText.clear();
  return std::move(FBytes);
}

void TTextEncoder::Encode(TextView text) {
  const TEncoding& utf8 = TEncoding::Utf8();  // has all characters
  const Bytes bytes = FEncoding->GetBytes(text);
  if (FEncoding == &utf8 || FEncoding->GetString(bytes) == text) {
    FBytes += bytes;
    return;
  }
  const size_t mark = FBytes.starts_with(FEncoding->Preamble()) ? FEncoding->Preamble().size() : 0;
  FBytes = utf8.GetBytes(FEncoding->GetString(BytesView(FBytes).substr(mark))) + utf8.GetBytes(text);
  FEncoding = &utf8;
}

Bytes TFileWriter::Encode(TextView value, bool writeBOM, const TEncoding* encoding) {
  TTextEncoder encoder(value.size(), writeBOM, encoding);
  encoder.Append(value);
  return encoder.Finish();
}

void TFileWriter::SaveToFile(TextView fileName, TextView value, bool writeBOM, const TEncoding* encoding) {
  FileSystem::SaveQuickly(fileName, Encode(value, writeBOM, encoding));
}

void TFileWriter::SaveToFile(TextView fileName, TStream& source, bool writeBOM, const TEncoding* encoding) {
  source.SetPosition(0);
  FileSystem::SaveQuickly(fileName, WithMark(OrUnicode(encoding), writeBOM, source.ReadToEnd()));
}

}  // namespace Orvane
