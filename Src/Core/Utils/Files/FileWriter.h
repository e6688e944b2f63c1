#pragma once

#include "Core/Utils/Files/FileReader.h"

namespace Orvane {

// A text on its way into a file. It is encoded piece by piece, which takes half the memory of the text. If
// the encoding lacks a character, the whole text becomes UTF-8 without a mark, such as an ASCII file that
// gets its first "é".
class TTextEncoder {
public:
  // The file will have about as many units; without an encoding it is UTF-16, little-endian.
  TTextEncoder(size_t length, bool writeBOM, const TEncoding* encoding);
  void Append(TextView text);
  Bytes Finish();

private:
  void Encode(TextView text);

  const TEncoding* FEncoding;
  Text FText;  // still to be encoded
  Bytes FBytes;
};

// What ends the lines of a text file: whatever ends those that it has. A new file gets line feeds, as programs
// here expect, and so does one without a line break; but CR LF where it is made for Windows: a batch file, or one
// in UTF-16.
TextView LineBreakForFile(TextView path, const TTextFile& present);
// The same for a text in this encoding that is added to the file, or takes the place of all that is there.
TextView LineBreakForFile(TextView path, const TEncoding& encoding);

// Replaces whole files; a failure leaves the old one. Without an encoding it is UTF-16, little-endian.
struct TFileWriter {
  static void SaveToFile(TextView fileName, TextView value, bool writeBOM,
                         const TEncoding* encoding = nullptr);
  static void SaveToFile(TextView fileName, const TTextFile& file) {  // as it was read
    SaveToFile(fileName, file.Content, file.HasByteOrderMark, file.Encoding);
  }
  // The bytes that SaveToFile writes.
  static Bytes Encode(TextView value, bool writeBOM, const TEncoding* encoding = nullptr);
  // The stream from its beginning, its bytes as they are; only the mark comes from the encoding.
  static void SaveToFile(TextView fileName, TStream& source, bool writeBOM,
                         const TEncoding* encoding = nullptr);
};

}  // namespace Orvane
