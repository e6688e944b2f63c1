#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// How texts are written in YAML, so that each is read as what it was.
struct TYAMLQuoting {
  static bool NeedsQuoting(TextView text);
  // The text as it stands where that is possible, else in single quotes, or in double quotes with escapes.
  static void Append(TextView text, bool always, Text& out);
};

// A text as the lines of a "|" or ">" scalar.
class TYAMLBlockLines {
public:
  TYAMLBlockLines(TextView text, bool folded) : FText(text), FFolded(folded) {}

  bool IsPossible() const;
  bool NeedsIndentation() const;    // the header must say how deep the lines are indented
  char16_t Chomping() const;        // "-", "+", or 0 where one line break at the end is all there is
  bool Next(TextView& line);        // the lines to write, one after the other

private:
  TextView FText;
  const bool FFolded;
  bool FAfterText = false;    // the last line with text began with no blank
  bool FHasExtraLine = false; // an empty line was put before the next one
};

}  // namespace Orvane
