#pragma once

#include "Core/Process/LineAssembler.h"

#include <chrono>
#include <exception>
#include <functional>
#include <utility>

namespace Orvane {

enum class TOutputStream { Output, Error };
using TOutputReceiver = std::function<void(TOutputStream stream, const std::vector<Text>& lines)>;

// Hands on the output of a program in batches of a few lines, so that a chatty one doesn't cost a call for
// each, while what a slow one writes is soon seen. The lines of the two streams come in the order of their
// arrival.
class TOutputBatches {
public:
  TOutputBatches(const TEncoding& encoding, TOutputReceiver receiver);

  void Add(TOutputStream stream, BytesView bytes);
  void Finish();
  int64_t TimeLeft() const;  // milliseconds until what waits is to be handed on; Forever when nothing waits
  void HandOnIfDue();
  // What the receiver raised. From then on it is left in peace, but the program can still write.
  std::exception_ptr TakeError() { return std::exchange(FError, nullptr); }

private:
  using Clock = std::chrono::steady_clock;
  TLineAssembler& Assembler(TOutputStream stream) { return FAssemblers[size_t(stream)]; }
  void AddLines(TOutputStream stream, std::vector<Text> lines);
  void HandOn();

  TLineAssembler FAssemblers[2];
  TOutputReceiver FReceiver;
  TOutputStream FStream = TOutputStream::Output;  // of the lines that wait
  std::vector<Text> FLines;
  Clock::time_point FDue{};  // the first lines don't wait
  std::exception_ptr FError;
};

}  // namespace Orvane
