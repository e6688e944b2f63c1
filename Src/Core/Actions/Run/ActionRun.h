#pragma once

#include "Core/Actions/Run/ActionMessages.h"

namespace Orvane {

// What an action has and does only while it runs. Other threads may hold it a moment longer.
class TActionRun {
public:
  TActionRun(TPMAction& action, const Ref<IPMActionContext>& context)
      : Context(context), Messages(action, *context), FAction(action) {
    MakeTitles();
  }

  const Ref<IPMActionContext> Context;
  Text Description;
  Text LogTitle;  // with its references expanded, if they are to be and can be
  TActionMessages Messages;
  StopSignal Terminated;
  StopSignal Interrupted;  // terminated or stopped: whatever pauses goes on
  Event PauseSkipped{Event::Reset::Manual};

  bool Execute();  // the action's work, with all that belongs around it

private:
  void MakeTitles();
  bool CheckLogTitle();
  void LogProperties();
  bool ExecuteWithRetries();
  bool ExecuteOnce();
  bool CallExecute();
  bool IsRetryAllowed();
  void ForEachMonitor(const std::function<void(TPMActionOutputMonitor&)>& work);
  bool KeepOutput();
  void SetFinalStatus(bool result);
  bool Pause();
  void ReportUnhandled(const std::exception& error);

  TPMAction& FAction;
  std::exception_ptr FLogTitleError;
};

}  // namespace Orvane
