#pragma once

#include "Runtime/Encoding.h"

namespace Orvane {

// Makes lines of what a program writes, wherever the pieces in which it arrives are cut: within a character,
// or between CR and LF. CR, LF and CR LF end a line. Zeros become blanks, and all other control characters but
// tabs are left out.
class TLineAssembler {
public:
  explicit TLineAssembler(const TEncoding& encoding) : FEncoding(encoding) {}

  void Add(BytesView bytes, std::vector<Text>& lines);
  void Finish(std::vector<Text>& lines);  // with a last line that no line break ended

private:
  void AddText(TextView text, std::vector<Text>& lines);

  const TEncoding& FEncoding;
  Bytes FBytes;  // the beginning of a character
  Text FLine;
  bool FAfterReturn = false;
};

}  // namespace Orvane
