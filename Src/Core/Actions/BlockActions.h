#pragma once

#include "Core/Actions/Forward.h"
#include "Runtime/Object.h"
#include "Runtime/Text.h"

// What the runner and other actions ask of actions that steer a run. Loops are in BaseIterator.h.
//
// A Try action has a Catch, a Finally or both as its next siblings, and then an End; disabled actions and
// comments may stand between them. The runner finds them by their TPMActionType, and leads the walk from one
// to the next.
namespace Orvane {

// A Catch action. Its children run only after an error in the Try block.
class IPMCatchAction {
public:
  virtual ~IPMCatchAction() = default;
  virtual bool GetException() const = 0;  // whether there is an error to handle
  virtual void SetException(bool value) = 0;  // false when the Try begins
  // Called before SetException(true).
  virtual void SetErrors(const Text& errorActionDescription, const Text& errors) = 0;
};

// Reports the error that has passed through its block, as one of its own. The runner passes it on.
class IPMEndAction {
public:
  virtual ~IPMEndAction() = default;
  // Both texts are empty when the Try block begins.
  virtual void StoreErrors(const Text& errorActionDescription, const Text& errors) = 0;
};

// An action that ends a loop. After it, the loop knows that it shall end, and the run goes there at once.
class IPMExitLoopAction {
public:
  virtual ~IPMExitLoopAction() = default;
  virtual Ref<TPMAction> GetLoopAction() const = 0;  // null when there is none
};

// A group whose children may run beside each other, each as a branch of its own. Then a branch has no
// siblings, and the loops around the group aren't its own.
class IPMAsyncGroupAction {
public:
  virtual ~IPMAsyncGroupAction() = default;
  virtual bool RunsBranches() const = 0;  // at this moment
};

// Decides whether its children run, and whether those of an Else behind it do.
class IDecisionAction {
public:
  virtual ~IDecisionAction() = default;
  virtual bool TestResult() const = 0;  // of the latest run; true: they ran
};

// A Switch action, which the cases below it ask for the value.
class IPMSwitchAction {
public:
  virtual ~IPMSwitchAction() = default;
  virtual bool TestValue(const Text& caseValue, bool useRegularExpression) = 0;
  virtual bool CaseFound() const = 0;  // since the switch ran
};

}  // namespace Orvane
