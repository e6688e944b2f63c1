#pragma once

#include "Core/Actions/ActionContext.h"
#include "Runtime/Threads.h"

#include <optional>

namespace Orvane {

// The way from an action to the log, during one run. Messages come from all threads and pass it one after the
// other; on its way, one may lead to further ones on the same thread.
class TActionMessages {
public:
  TActionMessages(TPMAction& action, IPMActionContext& context) : FAction(action), FContext(context) {}

  void Send(TextView text, TStatusTag tag);
  // Sends a message without waiting, for threads that stop or end actions: while another thread sends a
  // message, whose script may be slow, this one is left to that thread.
  void SendWithoutWaiting(TextView text, TStatusTag tag);

  void SendAdvice(Text text);  // past monitors, script and collected output

  void StartGroup(const Text& name, TMessageGroupType type, TStatusTag tag);
  void EndGroup(std::optional<TStatusTag> tag);
  bool IsInGroup();

  // The output monitors see nothing of what the work says. Messages of other threads wait meanwhile.
  void WithoutMonitoring(const std::function<void()>& work);

  // Collects what the action says between these two calls.
  void CollectOutput();
  std::optional<Text> TakeOutput();

  // Raises what the script OnStatusMessage has failed with, on whatever thread: then the action fails.
  void RaiseScriptError();

private:
  template <class Work> void InTurn(Work work);
  void SendWhatIsLeft();
  void Pass(Text text, TStatusTag tag);
  bool PassOutputMonitors(Text& text, TStatusTag& tag);
  void RunScript(Text& text, TStatusTag& tag);
  void RaiseGroup(TStatusTag tag);

  struct TMessage {
    Text String;
    TStatusTag Tag;
  };
  bool IsNothingLeft();
  std::vector<TMessage> TakeLeftMessages();

  TPMAction& FAction;
  IPMActionContext& FContext;

  Monitor FTurn;  // held while a message is on its way; it guards what follows
  std::vector<TStatusTag> FGroups;  // the heaviest tag so far in each open group
  std::optional<Text> FOutput;
  Text FScriptError;
  bool FIsMonitored = true, FIsInScript = false, FIsScriptBroken = false;

  std::mutex FLeftLock;  // guards those that others have left
  std::vector<TMessage> FLeft;
};

}  // namespace Orvane
