/*
 * Times one step of an action: start it, execute it, ask for the next action and end it. The
 * action logs one line on each pass, and the context turns every message that reaches SendMessage
 * into a record for its channel. So the result covers the building and posting of messages as well
 * as the bookkeeping of the step.
 */
#include <benchmark/benchmark.h>

#include "../Tests/Core/RecordingContext.h"
#include "Core/Logging/RunMessages.h"
#include "Core/Messaging/MessageChannel.h"
#include "Core/VarLens/ExpressionExpander.h"
#include "Core/Variables/VariableNamespace.h"

using namespace Orvane;

namespace {

class TSayingAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TSayingAction>& c) { c.Base<TPMAction>().Title(u"Say"); }
  bool Execute() override {
    LogInfo(u"Variable Count set to 17");
    return true;
  }
};

// Posts each message as a record, to a channel that nobody listens to.
class TPostingContext : public TRecordingContext {
public:
  void SendMessage(TPMAction& action, Text text, TStatusTag tag) override {
    FChannel->Send(TCoreActionStatusMessage{.ActionID = action.GetObjectID(),
                                            .ActionInstance = action.GetRunCount(),
                                            .TargetCurrentID = action.GetOriginalActionID(),
                                            .Status = tag,
                                            .MessageText = text});
  }

private:
  // Made together with the context and kept for all passes, so that creating a channel isn't part
  // of the time.
  const Ref<IMessageChannel> FChannel = TMessageChannelFactory::CreateChannel();
};

// One step of a run, without what the runner itself adds.
void RunAction(benchmark::State& state) {
  ClassInfo::Of<TSayingAction>();
  auto root = Make<TSayingAction>(), action = Make<TSayingAction>();
  action->SetParent(root);
  auto context = Make<TPostingContext>();
  for (auto _ : state) {
    action->StartAction(context);
    bool result = action->DoExecute();
    // The result isn't used otherwise; DoNotOptimize keeps the compiler from dropping it.
    benchmark::DoNotOptimize(action->GetNextAction(context, *action));
    action->EndAction(result);
  }
}
BENCHMARK(RunAction);

}  // namespace
