#pragma once

#include "Core/Logging/RunMessages.h"
#include "Core/Messaging/MessageTarget.h"
#include "Runtime/NameMap.h"
#include "Runtime/Object.h"

#include <memory>
#include <unordered_set>

namespace Orvane::Host {

void Print(int level, TextView mark, TextView text, TextView margin = {});

// Prints what a run tells.
class TRunPrinter : public TObject, public IMessageTarget {
public:
  const TMessageHandlers& GetHandlers() const override;

private:
  void HandleTargetStart(const TCoreActionListStartMessage& message);
  void HandleTargetStatus(const TCoreTargetStatusMessage& message);
  void HandleTargetEnd(const TCoreActionListEndMessage& message);
  void HandleActionStart(const TCoreActionStartMessage& message);
  void HandleStatus(const TCoreActionStatusMessage& message);
  void HandleGroupStart(const TCoreActionStartMessageGroupMessage& message);
  void HandleGroupEnd(const TCoreActionEndMessageGroupMessage& message);
  void HandleActionEnd(const TCoreActionEndMessage& message);

  // Those of one async group.
  struct TBranchNames {
    const Text& NameOf(const TCoreActionStartMessage& branch);

    TextMap<Text> ByAction;
    std::unordered_set<Text> Taken;
    TextMap<int> LatestNumbers;  // by the name that several would have: 3 when there is a "Compile 3"
  };
  // Where a target or an action stands.
  struct TNode {
    int Level = 0;
    bool IsHidden = false;  // unless it fails
    Text Held;              // what it has said until then
    Text TargetID;          // of the target that it belongs to
    int OpenGroups = 0;
    Text Margin;            // the name of the branch that it is in
    std::shared_ptr<TBranchNames> Branches;  // of an async group
  };
  TNode Below(TextView parentID) const;
  void PrintIn(TextView id, int offset, TextView mark, TextView text = {});
  TNode& NodeOf(TextView id);
  void SetAction(TextView id, TNode node);

  TextMap<TNode> FNodes;
  TextMap<std::vector<Text>> FActionsOf;  // by target: those that end with it
};

}  // namespace Orvane::Host
