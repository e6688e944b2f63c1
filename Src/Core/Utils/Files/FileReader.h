#pragma once

#include "Runtime/Streams.h"

namespace Orvane {

// A text with what its file looked like. TFileWriter gives it back the same bytes.
struct TTextFile {
  Text Content;
  const TEncoding* Encoding;
  bool HasByteOrderMark;
};

// Whole text files. Without an encoding it is detected; one that is given is used as it is.
struct TFileReader {
  static TTextFile ReadFile(TextView fileName, const TEncoding* encoding = nullptr);
  static TTextFile ReadStream(TStream& stream, const TEncoding* encoding = nullptr);  // from its position on

  // The beginning of a text from the position on, which tells its line breaks: at least its first line.
  static Bytes ReadFirstLine(TStream& stream);

  static Text LoadFromFile(TextView fileName, const TEncoding* encoding = nullptr) {
    return ReadFile(fileName, encoding).Content;
  }
  static Text LoadFromStream(TStream& stream, const TEncoding* encoding = nullptr) {
    return ReadStream(stream, encoding).Content;
  }
};

struct TByteInfo {
  // 0: ASCII alone; 1: well-formed UTF-8; 2: neither.
  static int DetectUTF8Encoding(BytesView bytes);
};

}  // namespace Orvane
