#include "RunPrinter.h"

#include <cstdio>

namespace Orvane::Host {
namespace {

TextView LetterOf(TStatusTag tag) { return TextView(u"ISWED").substr(size_t(tag), 1); }

TextView NameOf(TPMActionStatus status) {
  switch (status) {
    case TPMActionStatus::bsCompleted: return u"Completed";
    case TPMActionStatus::bsSkipped:
    case TPMActionStatus::bsCompletedSkipped: return u"Skipped";
    case TPMActionStatus::bsErrorIgnored: return u"Error ignored";
    default: return u"Error";
  }
}

}  // namespace

void Print(int level, TextView mark, TextView text) {
  const Text indent(size_t(level) * 2, u' ');
  const auto lines = SplitLines(text);
  Text out = Concat({indent, mark, lines.empty() ? u"" : lines[0], u"\n"});
  for (size_t i = 1; i < lines.size(); i++) out += Concat({indent, u". ", lines[i], u"\n"});
  const Bytes bytes = ToUtf8(out);
  fwrite(bytes.data(), 1, bytes.size(), stdout);
}

const TMessageHandlers& TRunPrinter::GetHandlers() const {
  static const auto handlers = THandlersOf<TRunPrinter>()
                                   .On(&TRunPrinter::HandleTargetStart)
                                   .On(&TRunPrinter::HandleTargetStatus)
                                   .On(&TRunPrinter::HandleTargetEnd)
                                   .On(&TRunPrinter::HandleActionStart)
                                   .On(&TRunPrinter::HandleStatus)
                                   .On(&TRunPrinter::HandleGroupStart)
                                   .On(&TRunPrinter::HandleGroupEnd)
                                   .On(&TRunPrinter::HandleActionEnd);
  return handlers;
}

TRunPrinter::TNode TRunPrinter::Below(TextView parentID) const {
  const auto parent = FNodes.find(parentID);
  if (parent == FNodes.end()) return {};
  return {.Level = parent->second.Level + 1, .IsHidden = parent->second.IsHidden};
}

void TRunPrinter::PrintIn(TextView id, int offset, TextView mark, TextView text) const {
  const auto found = FNodes.find(id);
  const TNode node = found == FNodes.end() ? TNode() : found->second;
  if (!node.IsHidden) Print(node.Level + node.OpenGroups + offset, mark, text);
}

TRunPrinter::TNode& TRunPrinter::NodeOf(TextView id) {
  const auto found = FNodes.find(id);
  return found == FNodes.end() ? FNodes[Text(id)] : found->second;
}

// ---- Targets ----

void TRunPrinter::HandleTargetStart(const TCoreActionListStartMessage& message) {
  NodeOf(message.TargetCurrentID) = Below(message.ParentActionID);
  PrintIn(message.TargetCurrentID, 0, u"== ", message.ActionListName);
}

void TRunPrinter::HandleTargetStatus(const TCoreTargetStatusMessage& message) {
  PrintIn(message.TargetCurrentID, 1, Concat({LetterOf(message.Status), u" "}), message.MessageText);
}

void TRunPrinter::HandleTargetEnd(const TCoreActionListEndMessage& message) {
  std::erase_if(FNodes, [&](auto& node) {
    return node.first == message.TargetCurrentID || node.second.TargetID == message.TargetCurrentID;
  });
}

// ---- Actions ----

void TRunPrinter::HandleActionStart(const TCoreActionStartMessage& message) {
  const bool isInAction = FNodes.contains(message.ParentActionID);
  TNode node = Below(isInAction ? message.ParentActionID : message.TargetCurrentID);
  node.IsHidden |= message.ActionHidden;
  node.TargetID = message.TargetCurrentID;
  NodeOf(message.ActionID) = node;
  const bool isNamed = message.ActionLogTitle.starts_with(message.ActionName);
  PrintIn(message.ActionID, 0, isNamed ? Text(u"> ") : Concat({u"> ", message.ActionName, u": "}),
          message.ActionLogTitle);
}

void TRunPrinter::HandleStatus(const TCoreActionStatusMessage& message) {
  PrintIn(message.ActionID, 1, Concat({LetterOf(message.Status), u" "}), message.MessageText);
}

void TRunPrinter::HandleGroupStart(const TCoreActionStartMessageGroupMessage& message) {
  PrintIn(message.ActionID, 1, u"{ ", message.MessageGroupName);
  NodeOf(message.ActionID).OpenGroups++;
}

void TRunPrinter::HandleGroupEnd(const TCoreActionEndMessageGroupMessage& message) {
  NodeOf(message.ActionID).OpenGroups--;
  PrintIn(message.ActionID, 1, u"}");
}

void TRunPrinter::HandleActionEnd(const TCoreActionEndMessage& message) {
  PrintIn(message.ActionID, 0, u"< ", NameOf(message.ActionStatus));
}

}  // namespace Orvane::Host
