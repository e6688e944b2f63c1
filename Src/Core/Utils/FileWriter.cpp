#include "Core/Utils/FileWriter.h"

#include "Runtime/FileSystem.h"

namespace Orvane {
namespace {

const TEncoding& OrUnicode(const TEncoding* encoding) { return encoding ? *encoding : TEncoding::Unicode(); }

void SaveWithMark(TextView fileName, const TEncoding& encoding, bool writeBOM, BytesView content) {
  Bytes mark(writeBOM ? encoding.Preamble() : BytesView());
  FileSystem::Save(fileName, mark.append(content));
}

}  // namespace

void TFileWriter::SaveToFile(TextView fileName, TextView value, bool writeBOM, const TEncoding* encoding) {
  const TEncoding& wanted = OrUnicode(encoding);
  Bytes content = wanted.GetBytes(value);
  if (wanted.GetString(content) == value) SaveWithMark(fileName, wanted, writeBOM, content);
  else FileSystem::Save(fileName, ToUtf8(value));
}

void TFileWriter::SaveToFile(TextView fileName, TStream& source, bool writeBOM, const TEncoding* encoding) {
  source.SetPosition(0);
  SaveWithMark(fileName, OrUnicode(encoding), writeBOM, source.ReadToEnd());
}

}  // namespace Orvane
