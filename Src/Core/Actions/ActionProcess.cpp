#include "Core/Actions/ActionProcess.h"

#include "Runtime/Finally.h"

namespace Orvane {

int32_t RunForAction(TPMAction& action, TPMProcess& process, const TOutputReceiver& onOutputLine) {
  process.SetTerminateEvent(action.GetTerminateSignal());
  const bool couldTerminate = action.GetCanTerminate();
  const Finally ended([&] { action.SetCanTerminate(couldTerminate); });
  if (process.GetWaitForCompletion()) action.SetCanTerminate(true);
  return process.Execute(onOutputLine);
}

}  // namespace Orvane
