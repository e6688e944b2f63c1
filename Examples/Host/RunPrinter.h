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

  // The names of the branches of one async group.
  struct TBranchNames {
    const Text& NameOf(const TCoreActionStartMessage& branch);

    TextMap<Text> ByAction;
    std::unordered_set<Text> Taken;
    TextMap<int> LatestNumbers;  // by the name that branches share: 3 after "Compile 3"
  };
  // Where a target or an action stands.
  struct TNode {
    int Level = 0;
    bool IsHidden = false;  // unless it fails
    Text Held;              // its lines, which are printed if it fails
    Text TargetID;          // the target of an action
    int OpenGroups = 0;
    Text Margin;            // the name of its branch
    std::shared_ptr<TBranchNames> Branches;  // of an async group
  };
  TNode Below(TextView parentID) const;
  void PrintIn(TextView id, int offset, TextView mark, TextView text = {});
  TNode& NodeOf(TextView id);
  void SetAction(TextView id, TNode node);

  TextMap<TNode> FNodes;
  TextMap<std::vector<Text>> FActionsOf;  // by target; they are forgotten when it ends
};

}  // namespace Orvane::Host
