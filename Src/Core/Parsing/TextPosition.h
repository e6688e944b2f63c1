#pragma once

#include "Runtime/Text.h"

#include <algorithm>

namespace Orvane {

// Where things stand in a text. Offsets count UTF-16 units, lines and characters within a line, all from 1;
// -1 is "none". An end offset is that of the first unit behind.

struct TTextPosition {
  int Offset = -1;
  int Line = -1;
  int Character = -1;

  static constexpr TTextPosition Zero() { return {0, 0, 0}; }
  // The earlier and the later of two; the first one when they are equal.
  static constexpr TTextPosition First(const TTextPosition& a, const TTextPosition& b) {
    return b.CompareTo(a) > 0 ? b : a;
  }
  static constexpr TTextPosition Last(const TTextPosition& a, const TTextPosition& b) {
    return b.CompareTo(a) < 0 ? b : a;
  }

  constexpr bool GetIsEmpty() const { return Line == -1; }
  // By line and character, never by offset. Mind the sign: 1 when this position comes first.
  constexpr int CompareTo(const TTextPosition& other) const {
    if (Line != other.Line) return Line < other.Line ? 1 : -1;
    if (Character != other.Character) return Character < other.Character ? 1 : -1;
    return 0;
  }
  constexpr bool IsEqualTo(const TTextPosition& other) const { return CompareTo(other) == 0; }
  Text ToString() const;
};

// A span of offsets; without an end it is the one place at its start.
struct TTextRange {
  int StartOffset = -1;
  int EndOffset = -1;

  static constexpr TTextRange FromSpan(int startOffset, int length) {
    return {startOffset, startOffset + length};
  }
  static constexpr TTextRange Union(const TTextRange& a, const TTextRange& b) {
    return {std::min(a.GetFirstOffset(), b.GetFirstOffset()), std::max(a.GetLastOffset(), b.GetLastOffset())};
  }

  constexpr int GetFirstOffset() const {
    return GetHasEnd() ? std::min(StartOffset, EndOffset) : StartOffset;
  }
  constexpr int GetLastOffset() const { return std::max(StartOffset, EndOffset); }
  // Negative for a reversed range.
  constexpr int GetLength() const { return GetHasEnd() ? EndOffset - StartOffset : 0; }
  constexpr int GetAbsoluteLength() const { return GetLastOffset() - GetFirstOffset(); }
  constexpr bool GetIsZeroLength() const { return GetLength() == 0; }
  constexpr TTextRange NormalisedTextRange() const {
    return GetHasEnd() ? TTextRange{GetFirstOffset(), GetLastOffset()} : *this;
  }

  // The end belongs to it here, so that a cursor right behind a word is still in the word.
  constexpr bool Contains(int offset) const {
    return GetFirstOffset() <= offset && offset <= GetLastOffset();
  }
  constexpr bool IntersectsWith(int offset) const { return Contains(offset); }
  constexpr bool IntersectsWith(const TTextRange& other) const {
    return GetFirstOffset() <= other.GetLastOffset() && other.GetFirstOffset() <= GetLastOffset();
  }
  constexpr bool BordersOn(int offset) const { return offset == StartOffset || offset == EndOffset; }
  constexpr bool BordersOn(const TTextRange& other) const {
    return other.StartOffset == EndOffset || other.EndOffset == StartOffset;
  }
  // By the starts, with the sign of positions: 1 when this range comes first.
  constexpr int CompareTo(const TTextRange& other) const {
    int difference = other.GetFirstOffset() - GetFirstOffset();
    return (difference > 0) - (difference < 0);
  }
  constexpr bool IsEqualTo(const TTextRange& other) const {
    return GetFirstOffset() == other.GetFirstOffset() && GetLastOffset() == other.GetLastOffset();
  }
  Text ToString() const;

private:
  constexpr bool GetHasEnd() const { return EndOffset != -1; }
};

struct TTextPositionRange {
  TTextPosition Start;
  TTextPosition End;

  // From the start of one to the end of the other.
  static constexpr TTextPositionRange Union(const TTextPositionRange& a, const TTextPositionRange& b) {
    return {a.NormalisedTextPositionRange().Start, b.NormalisedTextPositionRange().End};
  }

  constexpr bool GetIsEmpty() const { return Start.GetIsEmpty() && End.GetIsEmpty(); }
  constexpr bool GetIsZeroLength() const { return Start.IsEqualTo(End); }
  constexpr int GetLines() const { return std::max(Start.Line, End.Line) - std::min(Start.Line, End.Line); }
  constexpr int GetLength() const {
    TTextPositionRange range = NormalisedTextPositionRange();
    return range.End.Offset - range.Start.Offset;
  }
  constexpr TTextRange GetTextRange() const { return {Start.Offset, End.Offset}; }
  constexpr TTextPositionRange NormalisedTextPositionRange() const {
    return Start.CompareTo(End) < 0 ? TTextPositionRange{End, Start} : *this;
  }
  constexpr bool Contains(int offset) const { return GetTextRange().Contains(offset); }
  Text ToString() const;
};

}  // namespace Orvane
