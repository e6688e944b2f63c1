#pragma once

#include "Libraries/Yaml/Forward.h"
#include "Runtime/Streams.h"

#include <optional>

namespace Orvane {

// A text that is read by characters. Positions, lines and columns count from 1; in an empty text they are -1.
class TInputReader final : public TObject {
public:
  explicit TInputReader(Text input) : FInput(std::move(input)) {}

  int Position() const { return FInput.empty() ? -1 : int(FState.At) + 1; }
  int Line() const { return FInput.empty() ? -1 : FState.Line; }
  int Column() const { return FInput.empty() ? -1 : FState.Column; }
  char16_t Current() const { return Peek(0); }  // 0 when the text is used up
  char16_t Previous() const { return FState.At == 0 ? u'\0' : FInput[FState.At - 1]; }
  bool IsEOF() const { return FState.At >= FInput.size(); }

  char16_t Read();  // the current character, and moves on
  char16_t Read(int count);  // the last one read
  char16_t Peek(size_t offset = 1) const {
    return FState.At + offset < FInput.size() ? FInput[FState.At + offset] : u'\0';
  }

  // One position at a time can be kept.
  void SavePosition();
  void RestorePosition();
  void DiscardSavedPosition() { FSaved.reset(); }

  const Text& Input() const { return FInput; }

private:
  struct TState {
    size_t At = 0;
    int Line = 1, Column = 1;
  };

  const Text FInput;
  TState FState;
  std::optional<TState> FSaved;
};

struct TInputReaderFactory {
  static Ref<TInputReader> CreateFromString(TextView text) { return Make<TInputReader>(Text(text)); }
  // From the stream's position to its end: in the encoding that a byte-order mark names, else UTF-8.
  static Ref<TInputReader> CreateFromStream(TStream& stream);
  static Ref<TInputReader> CreateFromFile(TextView fileName);
};

}  // namespace Orvane
