#pragma once

#include "Core/BuildLog/LogSurvey.h"
#include "Runtime/Numbers.h"

namespace Orvane {

// An HTML page in one of our two styles: a list or a tree. Our style sheets, from which users can make their
// own, give the same pages.
class TLogPage : public TLogFormat {
public:
  TLogPage(const TPMLogExport& what, TBufferedTextFileBuilder& file);

  TLogFormat* GetSurvey() override { return &FSurvey; }
  void Begin(const TPMBuildHistoryItem& build) override;
  void OpenRow(const TLogRow& row, size_t indent) override;
  void BeginMessages(size_t indent) override;
  void WriteMessage(const Text& message, TStatusTag tag) override;
  void EndMessages() override;
  void CloseRow(const TLogRow& row, size_t indent) override;
  void End(const TPMBuildHistoryItem& build) override;

private:
  struct TGroup {
    Text Name;
    TStatusTag Tag;
    bool IsWritten = false;  // a group without messages isn't shown
  };

  void WriteHead();
  void WriteHeading(const TPMBuildHistoryItem& build);
  void WriteSummary();
  void WriteFact(TextView name, int count);
  void WriteFailures();
  void WriteSearch();
  Text ClassOf(const TLogRow& row) const;
  bool IsOpen(const TLogRow& row) const;
  Text GetDepth() const { return IntToText(FIsTree ? 0 : int(FOpen.size()) - 1); }
  void WriteLine(const TLogRow& row);
  void WriteBar(const TLogRow& row);
  void CloseMessages();

  bool Has(TPMLogExportOption option) const { return FWhat.Options.Contains(option); }
  void Write(std::initializer_list<TextView> parts) {
    for (TextView part : parts) FFile.Append(part);
  }

  const TPMLogExport& FWhat;
  TBufferedTextFileBuilder& FFile;
  const bool FIsTree;
  TLogSurvey FSurvey;

  Text FTitle, FState;
  TDateTime FStart;
  int64_t FMilliseconds = 0;  // that the build has taken
  int FLine = 0;
  std::vector<int> FOpen;       // the lines of the rows that are open
  std::vector<TGroup> FGroups;  // of messages
  std::optional<TStatusTag> FTag;  // of the messages that are being written
};

}  // namespace Orvane
