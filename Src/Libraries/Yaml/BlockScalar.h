#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// Puts the text of a "|" or ">" scalar together from its lines, or takes it apart.
class TYAMLBlockText {
public:
  TYAMLBlockText(Text& out, bool folded) : FOut(out), FFolded(folded) { out.clear(); }

  void AddLineBreak() { FBreaks++; }
  void AddLine(TextView line);
  void End(char16_t chomping);  // "-", "+", or another character

private:
  Text& FOut;
  const bool FFolded;
  size_t FBreaks = 0;  // since the last line with text
  bool FHasText = false;
  bool FIsIndented = false;  // the last line with text began with a blank
};

}  // namespace Orvane
