#include "RunPrinter.h"

#include "Core/BuiltInActions/Async/ParallelGroupAction.h"
#include "Core/Utils/Strings/StringEdit.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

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

constexpr size_t BranchWidth = 16;

// A short name for a branch. An automatic title begins with the type of the action, which branches often
// share, so only the text in the brackets counts: "Run Target [ Compile ]". A path is named by its last part, and
// a command by its beginning.
Text BranchName(const TCoreActionStartMessage& branch) {
  const Text type(branch.ActionName);
  TextView name = branch.ActionLogTitle;
  if (name.starts_with(branch.ActionName)) name.remove_prefix(branch.ActionName.size());
  name.remove_prefix(std::min(name.find_first_not_of(u" -"), name.size()));
  const bool isInBrackets = name.starts_with(u'[') && name.find(u']') == name.size() - 1;
  if (!isInBrackets) {
    const bool isCutInBrackets = name.size() > BranchWidth && name.find(u'[') != TextView::npos;
    return name.empty() || isCutInBrackets ? type : Text(name);
  }
  const Text inner(Trim(name.substr(1, name.size() - 2)));
  const Text shown = inner.find(u' ') == Text::npos ? Path::Name(inner) : inner;
  return shown.empty() ? type : shown;
}

Text Format(int level, TextView mark, TextView text, TextView margin) {
  const Text indent = Concat({margin, Text(size_t(level) * 2, u' ')});
  const auto lines = SplitLines(text);
  Text out;
  out.reserve(indent.size() + mark.size() + text.size() + 1);
  out.append(indent).append(mark);
  for (size_t i = 0; i < lines.size(); i++) {
    if (i > 0) out.append(u"\n").append(indent).append(u". ");
    AppendPrintable(out, lines[i]);
  }
  return out += u'\n';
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

// The lines of branches are printed as they come, in any order, so each needs the name of its branch. A
// branch that starts again in a loop keeps its name.
const Text& TRunPrinter::TBranchNames::NameOf(const TCoreActionStartMessage& branch) {
  Text& name = ByAction[Text(branch.ActionID)];
  if (!name.empty()) return name;
  const Text wanted = ToPrintable(BranchName(branch).substr(0, BranchWidth));
  name = wanted;
  int& number = LatestNumbers.try_emplace(wanted, 1).first->second;
  while (!Taken.insert(name).second) {
    const Text suffix = u" " + IntToText(++number);
    name = wanted.substr(0, BranchWidth - suffix.size()) + suffix;
  }
  return name;
}

TRunPrinter::TNode& TRunPrinter::NodeOf(TextView id) {
  const auto found = FNodes.find(id);
  return found == FNodes.end() ? FNodes[Text(id)] : found->second;
}

void TRunPrinter::SetAction(TextView id, TNode node) {
  TNode& known = NodeOf(id);
  if (known.TargetID != node.TargetID) FActionsOf[node.TargetID].emplace_back(id);
  known = std::move(node);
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
  const Text target(message.TargetCurrentID);
  for (const Text& action : FActionsOf[target]) {
    const auto node = FNodes.find(action);
    if (node != FNodes.end() && node->second.TargetID == target) FNodes.erase(node);
  }
  FActionsOf.erase(target);
  FNodes.erase(target);
}

// ---- Actions ----

void TRunPrinter::HandleActionStart(const TCoreActionStartMessage& message) {
  const bool isInAction = FNodes.contains(message.ParentActionID);
  TNode node = Below(isInAction ? message.ParentActionID : message.TargetCurrentID);
  const auto branches = isInAction ? NodeOf(message.ParentActionID).Branches : nullptr;
  if (message.IsAsync && branches) {
    Text name = branches->NameOf(message);
    name.resize(BranchWidth, u' ');
    node.Margin += Concat({name, u" | "});
    node.Level = 0;
  }
  if (message.ActionClassName == ClassInfo::Of<TPMParallelGroupAction>().Name())
    node.Branches = std::make_shared<TBranchNames>();
  node.IsHidden |= message.ActionHidden;
  node.TargetID = message.TargetCurrentID;
  SetAction(message.ActionID, std::move(node));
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
