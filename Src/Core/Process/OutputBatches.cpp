#include "Core/Process/OutputBatches.h"

#include "Runtime/Threads.h"

namespace Orvane {
namespace {
constexpr size_t LinesInABatch = 8;
constexpr std::chrono::milliseconds TimeOfABatch{60};
}  // namespace

TOutputBatches::TOutputBatches(const TEncoding& encoding, TOutputReceiver receiver)
    : FAssemblers{TLineAssembler(encoding), TLineAssembler(encoding)}, FReceiver(std::move(receiver)) {}

void TOutputBatches::Add(TOutputStream stream, BytesView bytes) {
  std::vector<Text> lines;
  Assembler(stream).Add(bytes, lines);
  AddLines(stream, std::move(lines));
}

void TOutputBatches::Finish() {
  for (auto stream : {TOutputStream::Output, TOutputStream::Error}) {
    std::vector<Text> lines;
    Assembler(stream).Finish(lines);
    AddLines(stream, std::move(lines));
  }
  HandOn();
}

void TOutputBatches::AddLines(TOutputStream stream, std::vector<Text> lines) {
  if (lines.empty()) return;
  if (stream != FStream) HandOn();
  FStream = stream;
  for (Text& line : lines) {
    FLines.push_back(std::move(line));
    if (FLines.size() == LinesInABatch) HandOn();
  }
  HandOnIfDue();
}

int64_t TOutputBatches::TimeLeft() const {
  if (FLines.empty()) return Forever;
  return std::max<int64_t>(0, std::chrono::ceil<std::chrono::milliseconds>(FDue - Clock::now()).count());
}

void TOutputBatches::HandOnIfDue() {
  if (TimeLeft() == 0) HandOn();
}

void TOutputBatches::HandOn() {
  if (FLines.empty()) return;
  try {
    if (!FError) FReceiver(FStream, FLines);
  } catch (...) {
    FError = std::current_exception();
  }
  FLines.clear();
  FDue = Clock::now() + TimeOfABatch;
}

}  // namespace Orvane
