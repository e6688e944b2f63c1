#include "Core/Utils/Files/FileWriter.h"

#include "Runtime/FileSystem.h"

#include <algorithm>

namespace Orvane {
namespace {

const TEncoding& OrUnicode(const TEncoding* encoding) { return encoding ? *encoding : TEncoding::Unicode(); }

Bytes WithMark(const TEncoding& encoding, bool writeBOM, BytesView content) {
  return Bytes(writeBOM ? encoding.Preamble() : BytesView()).append(content);
}

}  // namespace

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
