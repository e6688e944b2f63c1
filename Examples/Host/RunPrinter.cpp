#include "RunPrinter.h"

#include "Core/BuiltInActions/Async/ParallelGroupAction.h"

#include <algorithm>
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

// An automatic title begins with the type of the action, which branches often share: "Run Target [ Compile ]".
Text BranchName(const TCoreActionStartMessage& branch) {
  TextView name = branch.ActionLogTitle;
  if (name.starts_with(branch.ActionName)) name.remove_prefix(branch.ActionName.size());
  const size_t begin = name.find_first_not_of(u" -[");
  if (begin == TextView::npos) return Text(branch.ActionName);
  return Text(name.substr(begin, name.find_last_not_of(u" ]") + 1 - begin));
}

Text Format(int level, TextView mark, TextView text, TextView margin) {
  const Text indent = Concat({margin, Text(size_t(level) * 2, u' ')});
  const auto lines = SplitLines(text);
  Text out = Concat({indent, mark, lines.empty() ? u"" : lines[0], u"\n"});
  for (size_t i = 1; i < lines.size(); i++) out += Concat({indent, u". ", lines[i], u"\n"});
  return out;
}

void Write(TextView text) {
  const Bytes bytes = ToUtf8(text);
  fwrite(bytes.data(), 1, bytes.size(), stdout);
}

}  // namespace

void Print(int level, TextView mark, TextView text, TextView margin) { Write(Format(level, mark, text, margin)); }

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
  const TNode& node = parent->second;
  return {.Level = node.Level + 1, .IsHidden = node.IsHidden, .Margin = node.Margin};
}

void TRunPrinter::PrintIn(TextView id, int offset, TextView mark, TextView text) {
  TNode none;
  const auto found = FNodes.find(id);
  TNode& node = found == FNodes.end() ? none : found->second;
  const Text lines = Format(node.Level + node.OpenGroups + offset, mark, text, node.Margin);
  if (node.IsHidden) node.Held += lines;
  else Write(lines);
}

// The lines of branches come as they are said, one among the other.
Text TRunPrinter::MarginFor(const TCoreActionStartMessage& branch, const Text& outer) const {
  constexpr size_t width = 16;
  const Text name = BranchName(branch);
  Text margin;
  auto isOfAnother = [&](auto& node) {
    return node.second.Margin == margin && node.second.Level == 0 && node.first != branch.ActionID;
  };
  int number = 1;
  do {
    const Text suffix = number == 1 ? Text() : u" " + IntToText(number);
    Text label = name.substr(0, width - suffix.size()) + suffix;
    label.resize(width, u' ');
    margin = Concat({outer, label, u" | "});
    number++;
  } while (std::ranges::any_of(FNodes, isOfAnother));
  return margin;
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
  if (message.IsAsync && isInAction && NodeOf(message.ParentActionID).HasBranches) {
    node.Margin = MarginFor(message, node.Margin);
    node.Level = 0;
  }
  node.HasBranches = message.ActionClassName == ClassInfo::Of<TPMParallelGroupAction>().Name();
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
  TNode& node = NodeOf(message.ActionID);
  const TPMActionStatus status = message.ActionStatus;
  const bool hasFailed = status == TPMActionStatus::bsError || status == TPMActionStatus::bsErrorIgnored;
  if (hasFailed && std::exchange(node.IsHidden, false)) Write(node.Held);
  node.Held.clear();
  PrintIn(message.ActionID, 0, u"< ", NameOf(message.ActionStatus));
}

}  // namespace Orvane::Host
