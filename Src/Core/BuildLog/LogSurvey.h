#pragma once

#include "Core/BuildLog/LogFormats.h"

namespace Orvane {

// Goes through a log once before its page is written: the top of the page tells of all rows, and each row of
// the rows below it. It keeps little more than a byte for each row.
class TLogSurvey : public TLogFormat {
public:
  struct TFailure {
    int Line;
    Text Way, Name;  // the names of the rows around it, and its own
    Text LastWords;  // its errors, or else its last messages; of a long text both ends
  };
  static constexpr int ShownFailures = 20;

  bool HasOutput(int line) const { return FRows[size_t(line)] & Output; }
  bool HasSteps(int line) const { return FRows[size_t(line)] & Steps; }
  // Whether the row itself has failed, or still ran when its build ended.
  bool HasFailed(const TLogRow& row) const;
  bool HasFailedInside(int line) const { return FRows[size_t(line)] & FailedInside; }
  bool IsProblem(int line) const { return FRows[size_t(line)] & Problem; }

  int CountActions() const { return FActions; }
  // An action that fails makes the actions around it fail, too. Only the innermost counts: it tells why.
  int CountFailures() const { return FFailures; }
  int CountIgnored() const { return FIgnored; }
  int CountWarned() const { return FWarned; }
  int CountSkipped() const { return FSkipped; }
  const std::vector<TFailure>& GetFailures() const { return FShown; }  // only the first

  void Begin(const TPMBuildHistoryItem& build) override { FIsRunning = !build.EndTime; }
  void OpenRow(const TLogRow& row, size_t indent) override;
  void BeginMessages(size_t indent) override;
  void WriteMessage(const Text& message, TStatusTag tag) override;
  void EndMessages() override {}
  void CloseRow(const TLogRow& row, size_t indent) override;
  void End(const TPMBuildHistoryItem&) override {}

private:
  enum TFlag : uint8_t { Output = 1, Steps = 2, Warned = 4, FailedInside = 8, Problem = 16 };
  struct TOpenRow {
    int Line;
    Text Name;
  };
  // The latest messages of a row that have one tag.
  struct TWords {
    int Line = -1;
    Text Said = {};
    Text Before = {};   // of errors: the output of the same row that stands just before them
    Text Earlier = {};  // of errors: all others of the same row, each with a line break behind it

    Text GetEnds() const;
  };

  void Mark(int line, uint8_t flags) { FRows[size_t(line)] |= flags; }
  TWords BeginErrors(int line);
  void AddFailure(const TOpenRow& row);

  bool FIsRunning = false;
  std::vector<uint8_t> FRows{0};        // flags by line; line 0 is the build itself
  std::vector<TOpenRow> FOpen{{0, {}}};
  int FActions = 0, FFailures = 0, FIgnored = 0, FWarned = 0, FSkipped = 0;
  std::vector<TFailure> FShown;
  TWords FLast, FLastError;
  std::optional<TStatusTag> FTag;  // of the message before, when the next one can join it
};

}  // namespace Orvane
