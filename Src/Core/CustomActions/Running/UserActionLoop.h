#pragma once

#include "Core/Actions/BaseIterator.h"
#include "Core/CustomActions/CustomActionInterfaces.h"

namespace Orvane {

class TPMBaseUserAction;

// The calls of a loop's code in one pass, with their arguments.
struct TUserActionItems {
  ICustomIteratorAction& Code;
  TCustomActionExecuteContext& Context;
};

// The passes of an action of a package that is a loop. Its definition has the properties "Variable", the name
// of the variable that gets the item of each pass, and "FailIfNoIterations".
class TUserActionLoop {
public:
  explicit TUserActionLoop(TPMBaseUserAction& action) : FAction(action) {}

  bool Execute(const TUserActionItems& items);  // begins the next pass, or the first
  TPMNextAction GetNextActionSource(TPMNextActionSourceState state);
  void ExitLoop() { FExitLoop = true; }
  void Reset();
  Text GetStatusText(const Text& usual) const;
  void CopyStatus(const TUserActionLoop& other);  // to the node that shows it

private:
  bool NoMoreIterations() const;
  void Initialise(const TUserActionItems& items);
  void Advance(const TUserActionItems& items);
  void CheckVariable(const TUserActionItems& items) const;
  void TakeValue(const TUserActionItems& items);
  Variant GetSetting(TextView name) const;

  TPMBaseUserAction& FAction;
  Ref<TStrings> FItems;
  std::optional<Text> FWalkError;  // from the way to the next action; the loop then fails with it
  std::atomic<int32_t> FCurrentIteration = 0, FIterationCount = 0;
  std::atomic<bool> FInitialised = false, FFinished = false, FExitLoop = false;
};

}  // namespace Orvane
