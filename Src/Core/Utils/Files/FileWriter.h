#pragma once

#include "Core/Utils/Files/FileReader.h"

namespace Orvane {

// Replaces whole files; a failure leaves the old one. Without an encoding it is UTF-16, little-endian.
struct TFileWriter {
  // A text that the encoding can't say is written as UTF-8, without a mark: so does the plain ASCII file that
  // gets its first "é".
  static void SaveToFile(TextView fileName, TextView value, bool writeBOM,
                         const TEncoding* encoding = nullptr);
  static void SaveToFile(TextView fileName, const TTextFile& file) {  // as it was read
    SaveToFile(fileName, file.Content, file.HasByteOrderMark, file.Encoding);
  }
  // The bytes that such a file gets.
  static Bytes Encode(TextView value, bool writeBOM, const TEncoding* encoding = nullptr);
  // The stream from its beginning, its bytes as they are; only the mark comes from the encoding.
  static void SaveToFile(TextView fileName, TStream& source, bool writeBOM,
                         const TEncoding* encoding = nullptr);
};

}  // namespace Orvane
