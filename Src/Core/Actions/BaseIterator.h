#pragma once

#include "Core/Actions/Action.h"

namespace Orvane {

// The message is what the log says of the loop's failure.
class EIteratorException : public Exception { using Exception::Exception; };

// An action whose children run again and again.
class IPMIteratorAction {
public:
  virtual ~IPMIteratorAction() = default;
  virtual void ExitLoop() = 0;  // after this pass
  virtual bool IsLoopAction() const = 0;
};

// The base of actions that run their children once for each item. The walk comes back to such an action after
// its last child, and each time it takes the next item. A loop says at least what the item is.
class TPMBaseIterator : public TPMAction, public IPMIteratorAction {
public:
  static void Describe(ClassBuilder<TPMBaseIterator>& c);

  const Text& GetPMVariable() const { return FPMVariable; }  // gets the item of each pass
  virtual void SetPMVariable(const Text& value) { FPMVariable = value; }
  bool GetFailIfNoIterations() const { return FFailIfNoIterations; }
  void SetFailIfNoIterations(bool value) { FFailIfNoIterations = value; }
  int32_t GetIterationCount() const { return FIterationCount; }
  void SetIterationCount(int32_t value);  // for loops that know it beforehand
  int32_t GetCurrentIteration() const { return FCurrentIteration; }  // from 1

  void ExitLoop() override { Set(&TPMBaseIterator::FExitLoopCalled, true); }
  bool IsLoopAction() const override { return true; }
  bool GetExitLoopCalled() const { return FExitLoopCalled; }

  TPMActionType GetActionType() const override { return TPMActionType::atIteratorAction; }
  Text GetStatusText() const override;
  bool Execute() override;
  void Reset() override;

protected:
  virtual Variant GetCurrentValue() = 0;
  virtual TValueTraits GetValueTraits() const { return {}; }
  virtual bool NoMoreIterations();  // by the iteration count, unless a loop knows better
  virtual bool BeforeFirstIteration() { return true; }  // false: the loop fails
  virtual void AfterEachIteration() {}
  virtual void AfterLastIteration() {}
  void SetVariableNotCompulsory(bool value) { FVariableNotCompulsory = value; }

  TPMNextAction GetNextActionSource(TPMNextActionSourceState state, TPMNextAction proposed) override;

private:
  // Sets the value also in the node that shows the status of this loop.
  template <class T> void Set(std::atomic<T> TPMBaseIterator::*field, T value);
  bool TryInitialise();
  bool TryAdvance();
  bool TryCleanUp();
  void Initialise();
  void Advance();
  void CheckVariable();
  void TakeValue();
  bool HasScriptsOfPasses() const;

  Text FPMVariable;
  bool FVariableNotCompulsory = false, FFailIfNoIterations = false;

  std::atomic<int32_t> FIterationCount = 0, FCurrentIteration = 0, FPassCount = 0;
  std::atomic<bool> FIsCountKnown = false, FInitialised = false;
  std::atomic<bool> FLoopFinished = false, FExitLoopCalled = false;
  std::optional<Text> FWalkError;  // from the way to the next action; the loop then runs again and fails with it
};

// ---- For loops whose type is data: they share the scripts and the way through the children ----

// Raises for a variable that isn't there.
void CheckLoopVariable(TPMAction& action, TextView name);

// Each runs the script of its name, if there is one. A script that fails raises, after the log was told.
void CallOnFirstRunScriptEvent(TPMAction& action);
void CallOnAfterInitialisationEvent(TPMAction& action, int32_t iterationCount);
void CallOnBeforeEachIterationScript(TPMAction& action, int32_t iteration);
void CallOnAfterEachIterationScript(TPMAction& action, int32_t iteration);

struct TIteratorProgress {
  bool IsInitialised, NoMoreIterations;
  int32_t Iteration;
};
// Where the walk goes from a loop. Sets `loopFinished` when it leaves the loop.
TPMNextAction GetNextActionSourceEx(TPMAction& action, TPMNextActionSourceState state,
                                    const TIteratorProgress& progress, bool& loopFinished);
// "Iteration 3 of 10"; without a count it is -1.
Text GetIteratorStatusText(bool isFinished, int32_t iteration, int32_t iterationCount);

}  // namespace Orvane
