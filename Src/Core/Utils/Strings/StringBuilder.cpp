#include "Core/Utils/Strings/StringBuilder.h"

#include "Core/Utils/Files/FileWriter.h"

namespace Orvane {

const Text& TPMStringBuilder::AsString() {
  FText.shrink_to_fit();
  return FText;
}

void TPMStringBuilder::SetBufferLength(size_t length) {
  Text buffer;
  buffer.reserve(length);
  buffer.append(FText, 0, length);
  FText = std::move(buffer);
}

void TPMStringBuilder::SaveToFile(TextView fileName, bool writeBOM, const TEncoding* encoding) const {
  TFileWriter::SaveToFile(fileName, FText, writeBOM, encoding);
}

}  // namespace Orvane
