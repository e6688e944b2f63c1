#pragma once

#include "Core/Parsing/TextPosition.h"

namespace Orvane {

// A piece of a text and what it is. Its text is a view into the source, which has to outlive it.
template <class Kind>
class TToken {
public:
  TToken() = default;  // no token at all: it has no place, and its text is empty
  TToken(int index, const TTextPositionRange& range, Kind kind, TextView text, TextView displayString)
      : FTokenKind(kind), FTokenIndex(index), FRange(range), FText(text), FDisplayString(displayString) {}

  bool GetIsNone() const { return FTokenIndex == 0; }
  Kind GetTokenKind() const { return FTokenKind; }
  bool IsTokenKind(Kind kind) const { return FTokenKind == kind; }
  int GetTokenIndex() const { return FTokenIndex; }  // from 1

  TextView GetText() const { return FText; }
  // For messages: line ends and the like have a name in place of their text.
  TextView ToDisplayString() const { return FDisplayString.empty() ? FText : FDisplayString; }

  int GetStartOffset() const { return FRange.Start.Offset; }
  int GetEndOffset() const { return FRange.End.Offset; }
  int GetLength() const { return GetEndOffset() - GetStartOffset(); }
  int GetStartLine() const { return FRange.Start.Line; }
  int GetStartCharacter() const { return FRange.Start.Character; }
  const TTextPosition& GetStartPosition() const { return FRange.Start; }
  const TTextPosition& GetEndPosition() const { return FRange.End; }
  const TTextPositionRange& GetTextPositionRange() const { return FRange; }
  TTextRange GetTextRange() const { return FRange.GetTextRange(); }

private:
  Kind FTokenKind{};
  int FTokenIndex = 0;
  TTextPositionRange FRange;
  TextView FText;
  TextView FDisplayString;
};

}  // namespace Orvane
