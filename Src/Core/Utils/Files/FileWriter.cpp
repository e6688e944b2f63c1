#include "Core/Utils/Files/FileWriter.h"

#include "Runtime/FileSystem.h"

namespace Orvane {
namespace {

const TEncoding& OrUnicode(const TEncoding* encoding) { return encoding ? *encoding : TEncoding::Unicode(); }

Bytes WithMark(const TEncoding& encoding, bool writeBOM, BytesView content) {
  return Bytes(writeBOM ? encoding.Preamble() : BytesView()).append(content);
}

}  // namespace

Bytes TFileWriter::Encode(TextView value, bool writeBOM, const TEncoding* encoding) {
  const TEncoding& wanted = OrUnicode(encoding);
  Bytes content = wanted.GetBytes(value);
  bool isUtf8 = &wanted == &TEncoding::Utf8();  // there is nothing better to turn to
  return isUtf8 || wanted.GetString(content) == value ? WithMark(wanted, writeBOM, content) : ToUtf8(value);
}

void TFileWriter::SaveToFile(TextView fileName, TextView value, bool writeBOM, const TEncoding* encoding) {
  FileSystem::SaveQuickly(fileName, Encode(value, writeBOM, encoding));
}

void TFileWriter::SaveToFile(TextView fileName, TStream& source, bool writeBOM, const TEncoding* encoding) {
  source.SetPosition(0);
  FileSystem::SaveQuickly(fileName, WithMark(OrUnicode(encoding), writeBOM, source.ReadToEnd()));
}

}  // namespace Orvane
