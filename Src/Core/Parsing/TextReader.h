#pragma once

#include "Runtime/Text.h"

namespace Orvane {

class TStream;

// Reads a text character by character, forth and back. Offsets count from 1; an empty text has none, -1.
// Beyond either end there is only the character 0.
class TTextReader {
public:
  // The text has to outlive the reader.
  explicit TTextReader(TextView content) : FContent(content) { Rewind(); }
  // From the stream's position to its end, in whatever encoding that is.
  explicit TTextReader(TStream& stream);
  TTextReader(const TTextReader&) = delete;
  TTextReader& operator=(const TTextReader&) = delete;

  TextView GetContent() const { return FContent; }
  int GetLength() const { return int(FContent.size()); }
  int GetOffset() const { return FPlace.Offset; }
  void SetOffset(int offset) { FPlace.Offset = offset; }
  int GetLine() const { return FPlace.Line; }
  void SetLine(int line) { FPlace.Line = line; }
  bool GetIsAtStart() const { return FPlace.Offset <= 1; }
  bool GetIsAtEnd() const { return FPlace.Offset > GetLength(); }
  // The part of the range that lies in the text; nothing when it begins outside.
  TextView SubString(int offset, int count) const {
    return IsInside(offset) && count > 0 ? FContent.substr(size_t(offset) - 1, size_t(count)) : TextView();
  }

  char16_t Current() const { return CharacterAt(FPlace.Offset); }
  char16_t Read() {
    char16_t c = Current();
    if (!FContent.empty() && !GetIsAtEnd()) FPlace.Offset++;
    if (c == u'\r') FPlace.Line++;
    return c;
  }
  char16_t ReadReverse();        // the current character, and a step back
  bool ReadTo(char16_t wanted);  // reads past it; false when the text ended first
  char16_t Peek() const { return Current(); }
  char16_t Peek(int count) const { return count < 1 ? u'\0' : CharacterAt(FPlace.Offset + count - 1); }
  char16_t PeekReverse(int count = 1) const { return CharacterAt(FPlace.Offset - count - 1); }

  // Places to come back to, the last one first.
  void Push() { FStack.push_back(FPlace); }
  bool Pop();
  bool PopAll();  // to the place that was saved first
  void Drop();
  bool GetHasStackEntries() const { return !FStack.empty(); }

private:
  struct TStackData {
    int Offset;
    int Line;
  };

  void Rewind() { FPlace = {FContent.empty() ? -1 : 1, 1}; }
  bool IsInside(int offset) const { return offset >= 1 && offset <= GetLength(); }
  char16_t CharacterAt(int offset) const { return IsInside(offset) ? FContent[size_t(offset) - 1] : u'\0'; }

  Text FLoaded;  // what came from a stream
  TextView FContent;
  TStackData FPlace;
  std::vector<TStackData> FStack;
};

}  // namespace Orvane
