#pragma once

#include "Runtime/Streams.h"

namespace Orvane {

// Whole text files. An encoding that is given (not null) is used as it is; a null one is detected and handed
// back, so that what TFileWriter writes with it has the bytes that were read.
struct TFileReader {
  static Text LoadFromFile(TextView fileName);
  static Text LoadFromFile(TextView fileName, const TEncoding*& encoding);
  static Text LoadFromFile(TextView fileName, const TEncoding*& encoding, bool& hasByteOrderMark);
  // From the stream's position on.
  static Text LoadFromStream(TStream& stream);
  static Text LoadFromStream(TStream& stream, const TEncoding*& encoding);
  static Text LoadFromStream(TStream& stream, const TEncoding*& encoding, bool& hasByteOrderMark);
};

struct TByteInfo {
  // 0: ASCII alone; 1: well-formed UTF-8; 2: neither.
  static int DetectUTF8Encoding(BytesView bytes);
};

}  // namespace Orvane
