#include "Core/BuiltInActions/FlowControl/ForLoopAction.h"
#include "Core/BuiltInActions/Variables/SetVariableAction.h"
#include "Core/Messaging/MessageChannel.h"
#include "Core/Messaging/MessageDispatcher.h"
#include "Core/Messaging/MessagingControl.h"
#include "Core/Project/Project.h"
#include "Core/Startup.h"
#include "Core/Stepping/ApplicationInstance.h"
#include "Core/Stepping/ProjectRunner.h"
#include "Core/Targets/TargetCollection.h"
#include "Core/Variables/VariableNamespace.h"
#include "Runtime/Numbers.h"

#include <benchmark/benchmark.h>

#include <thread>

using namespace Orvane;

namespace {

constexpr int32_t Steps = 100'000;

template <class T> Ref<T> MakeWith(std::initializer_list<std::pair<TextView, Text>> properties) {
  auto action = Make<T>();
  for (auto& [name, value] : properties) ClassInfo::Of<T>().PropertyNamed(name).SetText(*action, value);
  return action;
}

// Takes all messages that a log would take, and drops them.
class TSilentLog : public TObject, public IMessageTarget {
public:
  const TMessageHandlers& GetHandlers() const override {
    static const auto handlers = THandlersOf<TSilentLog>().Otherwise(&TSilentLog::Take);
    return handlers;
  }

private:
  void Take(const IMessage&) {}
};

class TBenchmarkApplication : public TObject, public IPMApplicationInstance {
public:
  TBenchmarkApplication() {
    Dispatcher->SetTarget(Log);
    Dispatcher->SetChannel(Channel);
  }
  ~TBenchmarkApplication() override { Dispatcher->SetChannel(nullptr); }
  Ref<TPMProject> GetProject() const override { return Project; }
  Text GetProjectFileName() const override { return {}; }
  Ref<IMessageChannel> GetActionMessageChannel() const override { return Channel; }
  Ref<TVariableNamespace> GetVariableNameSpace() const override { return Project->GetVariables(); }
  void SetEntryActionListID(const Text&) override {}
  Ref<IPMApplicationInstance> IncludeProject(const Text&, bool) override { return nullptr; }

  const Ref<TPMProject> Project = Make<TPMProject>();
  const Ref<IMessageChannel> Channel = TMessageChannelFactory::CreateChannel();
  const Ref<TSilentLog> Log = Make<TSilentLog>();
  const Ref<TMessageDispatcher> Dispatcher = TMessageDispatcherFactory::CreateDispatcher();
};

// A loop that sets a variable, with all messages delivered. Every second step is a step of the loop itself.
void RunLoop(benchmark::State& state) {
  InitCore();
  auto application = Make<TBenchmarkApplication>();
  auto variables = application->Project->GetVariables();
  for (TextView name : {u"From", u"To"})
    variables->AddVariable({.Name = Text(name), .DefaultValue = u"value"});
  variables->SetMessageChannel(application->Channel);
  auto loop = MakeWith<TPMForLoop>({{u"ToValue", IntToText(Steps / 2 - 1)}});
  loop->AddChildAction(MakeWith<TSetVariableAction>({{u"VariableName", u"To"}, {u"NewValue", u"%From%x"}}));
  application->Project->GetActionLists()->GetStartActionList()->GetRootAction()->AddChildAction(loop);

  TProjectRunner runner;
  bool isDone = false;
  runner.SetOnCompleted([&](TProjectRunner&) { isDone = true; });
  runner.SetProject(application, application->Project);
  for (auto _ : state) {
    isDone = false;
    runner.GetProjectTask()->Reset();
    runner.Run();
    while (!isDone) runner.Pump(Forever);
    while (TMessagingControl::GetGlobalQueueDepth() > 0) std::this_thread::yield();
  }
  state.SetItemsProcessed(state.iterations() * Steps);
}
BENCHMARK(RunLoop)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
