#pragma once

#include "Core/Actions/BaseIterator.h"

namespace Orvane {

class TPMBaseUserAction;

// What a definition says of its loop.
class IUserActionItems {
public:
  virtual ~IUserActionItems() = default;
  virtual bool Initialise(const Ref<TStrings>& items) = 0;  // fills the list; false: the loop fails
  virtual Variant GetCurrentValue(const Ref<TStrings>& items, int32_t iteration) = 0;
  virtual bool IsVariableCompulsory() = 0;
};

// The passes of an action of a package that is a loop. Its definition has the properties "Variable", the name
// of the variable that gets the item of each pass, and "FailIfNoIterations".
class TUserActionLoop {
public:
  explicit TUserActionLoop(TPMBaseUserAction& action) : FAction(action) {}

  bool Execute(IUserActionItems& items);  // begins the next pass, or the first
  TPMNextAction GetNextActionSource(TPMNextActionSourceState state);
  void ExitLoop() { FExitLoop = true; }
  void Reset();
  Text GetStatusText(const Text& usual) const;
  void CopyStatus(const TUserActionLoop& other);  // to the node that shows it

private:
  bool NoMoreIterations() const;
  void Initialise(IUserActionItems& items);
  void Advance(IUserActionItems& items);
  void CheckVariable(IUserActionItems& items) const;
  void TakeValue(IUserActionItems& items);
  Variant GetSetting(TextView name) const;

  TPMBaseUserAction& FAction;
  Ref<TStrings> FItems;
  std::optional<Text> FWalkError;  // from the way to the next action; the loop then fails with it
  std::atomic<int32_t> FCurrentIteration = 0, FIterationCount = 0;
  std::atomic<bool> FInitialised = false, FFinished = false, FExitLoop = false;
};

}  // namespace Orvane
