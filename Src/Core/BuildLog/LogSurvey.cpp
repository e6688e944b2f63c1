#include "Core/BuildLog/LogSurvey.h"

namespace Orvane {
namespace {

constexpr size_t LongestWords = 1500;

Text EndOf(const Text& words) {
  if (words.size() <= LongestWords) return words;
  size_t start = words.size() - LongestWords;
  if (IsLowSurrogate(words[start])) start++;
  return u"…" + words.substr(start);
}

}  // namespace

bool TLogSurvey::HasFailed(const TLogRow& row) const {
  const bool wasCutOff = row.Status == TPMActionStatus::bsRunning && !FIsRunning;
  return row.Type == TLogType::Action && (row.Status == TPMActionStatus::bsError || wasCutOff);
}

void TLogSurvey::OpenRow(const TLogRow& row, size_t) {
  using enum TPMActionStatus;
  Mark(FOpen.back().Line, Steps);
  FOpen.push_back({int(FRows.size()), row.ItemName});
  FRows.push_back(HasFailed(row) ? Problem : 0);
  if (row.Type != TLogType::Action) return;
  FActions++;
  FIgnored += row.Status == bsErrorIgnored;
  FSkipped += row.Status == bsSkipped || row.Status == bsCompletedSkipped;
  if (row.Status == bsErrorIgnored) Mark(FOpen.back().Line, Problem);
}

void TLogSurvey::BeginMessages(size_t) { FTag.reset(); }

void TLogSurvey::WriteMessage(const Text& message, TStatusTag tag) {
  if (message.starts_with(cStartGroup) || message == cEndGroup) return FTag.reset();
  const int line = FOpen.back().Line;
  Mark(line, Output);
  if (tag == TStatusTag::Warning) Mark(line, Warned | Problem);
  if (tag == TStatusTag::Error) Mark(line, Problem);

  const bool isJoined = FTag == tag;
  FTag = tag;
  TWords& words = tag == TStatusTag::Error ? FLastError : FLast;
  if (!isJoined) words.End.clear();
  else words.End += u'\n';
  words.Line = line;
  words.End += TextView(message).substr(message.size() - std::min(message.size(), 2 * LongestWords));
  if (words.End.size() > 4 * LongestWords) words.End.erase(0, words.End.size() - 2 * LongestWords);
}

void TLogSurvey::CloseRow(const TLogRow& row, size_t) {
  const TOpenRow closed = std::move(FOpen.back());
  FOpen.pop_back();
  const uint8_t flags = FRows[size_t(closed.Line)];
  if (row.Type == TLogType::Action && flags & Warned) FWarned++;
  if (row.Status == TPMActionStatus::bsError && !(flags & FailedInside)) AddFailure(closed);
  Mark(FOpen.back().Line, uint8_t((flags & (FailedInside | Problem)) | (HasFailed(row) ? FailedInside : 0)));
}

void TLogSurvey::AddFailure(const TOpenRow& row) {
  if (++FFailures > ShownFailures) return;
  Text way;
  for (size_t i = 1; i < FOpen.size(); i++) way += (i > 1 ? u" › " : u"") + FOpen[i].Name;
  // The words of the rows below count as those of the row itself.
  const TWords& words = FLastError.Line >= row.Line ? FLastError : FLast;
  FShown.push_back({row.Line, way, row.Name, words.Line >= row.Line ? EndOf(words.End) : Text()});
}

}  // namespace Orvane
