#pragma once

#include "Runtime/Encoding.h"

#include <functional>

namespace Orvane {

// Makes lines of what a program writes, wherever the pieces in which it arrives are cut: within a character, or
// between CR and LF. CR, LF and CR LF end a line. Zeros become blanks. All other control characters but tabs are
// left out, and so are the sequences by which terminals are told of colours, titles and the like. A very long line
// is handed on in pieces, so that an endless one takes little memory. Those who keep all output get it whole: each
// piece would become a line of its own.
class TLineAssembler {
public:
  using TReceiver = std::function<void(const Text& line)>;
  static constexpr size_t LongLine = 65536;

  TLineAssembler(const TEncoding& encoding, TReceiver receiver, bool cutsLongLines = true)
      : FEncoding(encoding), FReceiver(std::move(receiver)), FCutsLongLines(cutsLongLines) {}

  void Add(BytesView bytes);
  void Finish();  // hands on a last line that no line break ended

private:
  void AddText(TextView text);
  void AddControl(char16_t control);
  void PassOverSequence(TextView& text);
  void EndLine();
  void HandOn();

  const TEncoding& FEncoding;
  const TReceiver FReceiver;
  const bool FCutsLongLines;
  Bytes FBytes;  // the beginning of a character
  Text FLine;
  bool FIsContinued = false;  // the line has been handed on as far as here
  bool FAfterReturn = false;
  enum class TSequence { None, Begun, Parameters, Title } FSequence = TSequence::None;  // that the text is in
};

}  // namespace Orvane
