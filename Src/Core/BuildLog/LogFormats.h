#pragma once

#include "Core/BuildLog/LogExport.h"
#include "Core/BuildLog/LogItems.h"
#include "Core/BuildLog/LogSchema.h"
#include "Core/Utils/Files/BufferedTextFileBuilder.h"

#include <cmath>

namespace Orvane {

// A run of a target or an action.
struct TLogRow {
  int64_t LogID = 0;
  TLogType Type = TLogType::Action;
  Text ActionID, OriginalActionID;
  int32_t Instance = 0;
  TDateTime StartTime, EndTime;
  bool Result = false;
  Text ItemName, ActionName, ActionType;
  TPMActionStatus Status = TPMActionStatus::bsReady;
  bool IsHidden = false, HasChildErrors = false;
};

// How a log looks in a file. Rows are opened and closed around those that are below them.
class TLogFormat {
public:
  virtual ~TLogFormat() = default;
  // A format that goes through the whole log first, if the beginning of the file tells of its end; else null.
  virtual TLogFormat* GetSurvey() { return nullptr; }
  virtual void Begin(const TPMBuildHistoryItem& build) = 0;
  virtual void OpenRow(const TLogRow& row, size_t indent) = 0;
  virtual void BeginMessages(size_t indent) = 0;  // of the row that was opened last
  virtual void WriteMessage(const Text& message, TStatusTag tag) = 0;
  virtual void EndMessages() = 0;
  virtual void CloseRow(const TLogRow& row, size_t indent) = 0;
  virtual void End(const TPMBuildHistoryItem& build) = 0;
};

// Text or XML; for HTML, the XML that style sheets make pages of.
std::unique_ptr<TLogFormat> CreateLogFormat(const TPMLogExport& what, TBufferedTextFileBuilder& file);

// The names of states and statuses for users.
TextView StateOf(const TPMBuildHistoryItem& build);
TextView StatusText(TPMActionStatus status);
inline int64_t MillisecondsBetween(TDateTime start, TDateTime end) {
  return std::llround((end - start) * MillisecondsPerDay);
}

}  // namespace Orvane
