#include "Core/Utils/FileWriter.h"

#include "Runtime/FileSystem.h"

namespace Orvane {
namespace {

Bytes MarkOf(const TEncoding* encoding, bool wanted) {
  return Bytes(wanted ? (encoding ? *encoding : TEncoding::Unicode()).Preamble() : BytesView());
}

}  // namespace

void TFileWriter::SaveToFile(TextView fileName, TextView value, bool writeBOM, const TEncoding* encoding) {
  FileSystem::Save(fileName, Encode(value, writeBOM, encoding));
}

Bytes TFileWriter::Encode(TextView value, bool writeBOM, const TEncoding* encoding) {
  const TEncoding& wanted = encoding ? *encoding : TEncoding::Unicode();
  Bytes content = wanted.GetBytes(value);
  bool fits = wanted.GetString(content) == value;
  return fits ? MarkOf(encoding, writeBOM) + content : ToUtf8(value);
}

void TFileWriter::SaveToFile(TextView fileName, TStream& source, bool writeBOM, const TEncoding* encoding) {
  source.SetPosition(0);
  FileSystem::Save(fileName, MarkOf(encoding, writeBOM) + source.ReadToEnd());
}

}  // namespace Orvane
