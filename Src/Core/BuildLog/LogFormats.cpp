#include "Core/BuildLog/LogFormats.h"

#include "Core/Utils/Machine/SystemUtils.h"
#include "Core/Utils/Strings/StringEdit.h"
#include "Core/Utils/Strings/StringLines.h"
#include "Core/Utils/Xml/XmlHelper.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Format.h"
#include "Runtime/Numbers.h"

namespace Orvane {

TextView StateOf(const TPMBuildHistoryItem& build) {
  if (!build.EndTime) return u"Running";
  if (build.LastError == cBuildTerminated) return u"Terminated";
  return build.BuildStopped ? u"Stopped" : build.Result ? u"Succeeded" : u"Failed";
}

TextView StatusText(TPMActionStatus status) {
  switch (status) {
    case TPMActionStatus::bsRunning: return u"Running";
    case TPMActionStatus::bsSkipped:
    case TPMActionStatus::bsCompletedSkipped: return u"Skipped";
    case TPMActionStatus::bsError: return u"Error";
    case TPMActionStatus::bsErrorIgnored: return u"Error Ignored";
    default: return u"Completed";
  }
}

namespace {

TextView StatusText(TStatusTag tag) {
  static constexpr TextView texts[] = {u"Information", u"Success", u"Warning", u"Error", u"Debug"};
  return size_t(tag) < std::size(texts) ? texts[size_t(tag)] : u"Unknown";
}

TextView Flag(bool value) { return value ? u"1" : u"0"; }
Text Blanks(size_t count) { return Text(count, u' '); }

struct TElapsed {
  explicit TElapsed(TDateTime time) : Seconds(MillisecondsBetween(0, time) / 1000) {}
  int64_t Hours() const { return Seconds / 3600; }
  int64_t MinutesOfHour() const { return Seconds / 60 % 60; }
  int64_t SecondsOfMinute() const { return Seconds % 60; }
  int64_t Seconds;
};

// ---- XML ----

// HTML pages are made of the same XML with a little more in it, which files in XML never had: the state of the
// build, a number for each row, and when it began and how long it took, in milliseconds.
class TXmlLogFormat : public TLogFormat {
public:
  TXmlLogFormat(const TPMLogExport& what, TBufferedTextFileBuilder& file) : FWhat(what), FFile(file) {}

  void Begin(const TPMBuildHistoryItem& build) override {
    const TDateTime end = build.EndTime.value_or(Now());
    const TElapsed elapsed(build.GetRunTime());
    FFile.AppendLine(u"<?xml version = \"1.0\" encoding=\"UTF-8\"?>");
    FFile.Append(u"<pm6log");
    Write(u"computerName", TSystemUtils::GetComputerName());
    Write(u"ipAddress", TSystemUtils::GetIPAddress());
    WriteTimes(build.StartTime, end, true, true, true);
    Write(u"elapsedtime", Concat({IntToText(elapsed.Hours(), 2), u"h", IntToText(elapsed.MinutesOfHour(), 2), u"m",
                                  IntToText(elapsed.SecondsOfMinute(), 2), u"s"}));
    Write(u"result", Flag(build.Result));
    Write(u"filename", FWhat.ProjectFileName);
    Write(u"projectname", FWhat.LogTitle.empty() ? build.BuildTitle : FWhat.LogTitle);
    FStart = build.StartTime;
    if (IsForPage()) {
      Write(u"state", StateOf(build));
      Write(u"startedby", build.StartedBy);
      WriteMilliseconds(build.StartTime, end);
    }
    FFile.AppendLine(u" >");
  }
  void End(const TPMBuildHistoryItem&) override { FFile.AppendLine(u"</pm6log>"); }

  void OpenRow(const TLogRow& row, size_t indent) override {
    const bool isTarget = row.Type == TLogType::Target;
    FFile.Append(Concat({Blanks(indent), isTarget ? u"<actionlist" : u"<action"}));
    Write(u"name", row.ItemName);
    if (isTarget) WriteTimes(row.StartTime, row.EndTime, true, true, true);
    else WriteAction(row);
    Write(u"instanceid", row.ActionID + IntToText(row.Instance));
    Write(u"result", Flag(row.Result));
    Write(u"childerrors", Flag(row.HasChildErrors));
    if (IsForPage()) {
      Write(u"line", IntToText(++FLine));
      WriteMilliseconds(row.StartTime, row.EndTime);
    }
    FFile.AppendLine(u" >");
  }
  void CloseRow(const TLogRow& row, size_t indent) override {
    FFile.AppendLine(Concat({Blanks(indent), row.Type == TLogType::Target ? u"</actionlist>" : u"</action>"}));
  }

  void BeginMessages(size_t indent) override {
    FIndent = indent;
    FOpenGroups = 0;
  }
  void WriteMessage(const Text& message, TStatusTag tag) override {
    if (message.starts_with(cStartGroup)) return OpenGroup(TextView(message).substr(cGroupNameAt), tag);
    if (message == cEndGroup) return CloseGroup();
    // On a page, each message has its own tag. In files, one element has all messages that come together.
    if (FMessages > 0 && IsForPage() && tag != FTag) CloseMessages();
    if (FMessages++ == 0) OpenMessages(tag);
    else FFile.Append(CrLf);
    FFile.Append(EscapeForXML(message, false, true));
  }
  void EndMessages() override {
    CloseMessages();
    while (FOpenGroups > 0) CloseGroup();
  }

private:
  void WriteAction(const TLogRow& row) {
    Write(u"actionname", row.ActionName);
    if (Has(TPMLogExportOption::eoIncludeActionType)) Write(u"actiontype", row.ActionType);
    WriteTimes(row.StartTime, row.EndTime, Has(TPMLogExportOption::eoIncludeActionStartTime),
               Has(TPMLogExportOption::eoIncludeActionEndTime), Has(TPMLogExportOption::eoIncludeActionRunTime));
    Write(u"status", IntToText(int(row.Status)));
    Write(u"statusText", StatusText(row.Status));
    Write(u"actionid", row.ActionID);
    Write(u"originalactionid", row.OriginalActionID);
  }
  // A run time is written like a date, that long after the beginning of all dates.
  void WriteTimes(TDateTime start, TDateTime end, bool withStart, bool withEnd, bool withRunTime) {
    static constexpr TextView pattern = u"yyyymmddhhnnss";
    Write(u"datetime", FormatDateTime(pattern, std::floor(start)));
    if (withStart) Write(u"starttime", FormatDateTime(pattern, start));
    if (withEnd) Write(u"endtime", FormatDateTime(pattern, end));
    if (withRunTime) Write(u"runtime", FormatDateTime(pattern, end - start));
  }

  void OpenGroup(TextView title, TStatusTag tag) {
    CloseMessages();
    FIndent += 2;
    FFile.Append(Blanks(FIndent) + u"<messagegroup");
    Write(u"title", title);
    WriteStatus(tag);
    Write(u"id", NewGUIDString());
    FFile.AppendLine(u" >");
    FOpenGroups++;
  }
  void CloseGroup() {
    CloseMessages();
    if (FOpenGroups == 0) return;
    FOpenGroups--;
    FFile.AppendLine(Blanks(FIndent) + u"</messagegroup>");
    FIndent -= 2;
  }
  void OpenMessages(TStatusTag tag) {
    FTag = tag;
    FIndent += 2;
    FFile.Append(Blanks(FIndent) + u"<message");
    WriteStatus(tag);
    FFile.Append(u" ><![CDATA[");
  }
  void CloseMessages() {
    if (FMessages == 0) return;
    if (FMessages == 1) FFile.AppendLine(u"]]></message>");
    else FFile.AppendLine(Concat({u"]]>", CrLf, Blanks(FIndent), u"</message>"}));
    FMessages = 0;
    FIndent -= 2;
  }

  void WriteMilliseconds(TDateTime start, TDateTime end) {
    Write(u"at", IntToText(MillisecondsBetween(FStart, start)));
    Write(u"ms", IntToText(MillisecondsBetween(start, end)));
  }
  void WriteStatus(TStatusTag tag) {
    Write(u"status", IntToText(int(tag)));
    Write(u"statusText", StatusText(tag));
  }
  void Write(TextView attribute, TextView value) {
    FFile.Append(Concat({u" ", attribute, u"=\"", EscapeForXML(value, true, false), u"\""}));
  }
  bool Has(TPMLogExportOption option) const { return FWhat.Options.Contains(option); }
  bool IsForPage() const { return FWhat.Format == TExportFormat::efHTML; }

  const TPMLogExport& FWhat;
  TBufferedTextFileBuilder& FFile;
  TDateTime FStart;
  int FLine = 0;
  size_t FIndent = 0;
  int FOpenGroups = 0;
  int FMessages = 0;  // in the element that is open
  TStatusTag FTag = TStatusTag::Information;
};

// ---- Text ----

class TTextLogFormat : public TLogFormat {
public:
  TTextLogFormat(const TPMLogExport& what, TBufferedTextFileBuilder& file) : FWhat(what), FFile(file) {
    FFile.SetPosition(0);  // programs here, such as grep, want no mark, and line feeds
  }

  void Begin(const TPMBuildHistoryItem& build) override {
    AppendLine(u"Pellmar Project : " + FWhat.ProjectFileName);
    AppendLine(u"Start Time : " + FormatDateTime(u"ddddd t", build.StartTime));
  }
  void End(const TPMBuildHistoryItem& build) override {
    const TElapsed elapsed(build.GetRunTime());
    AppendLine({});
    AppendLine(Format(u"Elapsed Time : %d hrs, %d min, %d sec.",
                      {elapsed.Hours(), elapsed.MinutesOfHour(), elapsed.SecondsOfMinute()}));
  }

  void OpenRow(const TLogRow& row, size_t indent) override {
    const Text start = FormatDateTime(u"[hh:nn:ss]", row.StartTime) + Blanks(indent);
    const Text name = ToPrintable(ReplaceAll(ReplaceAll(row.ItemName, CrLf, u" "), u"\n", u" "));
    if (row.Type == TLogType::Target) AppendLine(Concat({start, u"Target : ", name}));
    else AppendLine(Concat({start, u"Action : ", name, u" [", StatusText(row.Status), u"]"}));
  }
  void CloseRow(const TLogRow&, size_t) override {}

  void BeginMessages(size_t indent) override { FIndent = Blanks(indent + 12); }
  void WriteMessage(const Text& message, TStatusTag) override {
    TextView text = message;
    if (text.starts_with(cStartGroup)) text.remove_prefix(cGroupNameAt);
    else if (text == cEndGroup) return;
    if (!text.empty()) SplitStr(text, [&](TextView line) { AppendLine(FIndent + ToPrintable(line)); });
  }
  void EndMessages() override {}

private:
  void AppendLine(TextView line) {
    FFile.Append(line);
    FFile.Append(u"\n");
  }

  const TPMLogExport& FWhat;
  TBufferedTextFileBuilder& FFile;
  Text FIndent;
};

}  // namespace

std::unique_ptr<TLogFormat> CreateLogFormat(const TPMLogExport& what, TBufferedTextFileBuilder& file) {
  if (what.Format == TExportFormat::efText) return std::make_unique<TTextLogFormat>(what, file);
  return std::make_unique<TXmlLogFormat>(what, file);
}

}  // namespace Orvane
