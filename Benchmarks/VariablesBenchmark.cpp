#include "Core/Messaging/MessageChannel.h"
#include "Core/Variables/VariableNamespace.h"
#include "Runtime/Numbers.h"

#include <benchmark/benchmark.h>

namespace Orvane {
namespace {

constexpr int VariablesEach = 1000;

// Variables as an action sees them: in four namespaces. The one that is looked for is in the outermost.
struct NamespaceChain {
  NamespaceChain() {
    for (auto scope : {TVariableScope::vtSystem, TVariableScope::vtProject, TVariableScope::vtParameters,
                       TVariableScope::vtLocal}) {
      auto inner = Make<TVariableNamespace>();
      inner->SetNameSpaceScope(scope);
      if (!Chain.empty()) inner->SetParentNamespace(Chain.back());
      for (int i = 0; i < VariablesEach; i++)
        inner->AddVariable({.Name = Concat({u"Variable", IntToText(int(scope)), u"_", IntToText(i)}),
                            .VariableType = TVariableType::btString,
                            .DefaultValue = u"a value of some length"});
      Chain.push_back(inner);
    }
    for (int i = 0; i < VariablesEach; i++) Names.push_back(u"VARIABLE3_" + IntToText(i));
  }
  TVariableNamespace& Innermost() { return *Chain.back(); }
  const Text& NextName() { return Names[size_t(FNext++ % VariablesEach)]; }

  std::vector<Ref<TVariableNamespace>> Chain;
  std::vector<Text> Names;
  int FNext = 0;
};

void ResolveVariable(benchmark::State& state) {
  NamespaceChain chain;
  for (auto _ : state) benchmark::DoNotOptimize(chain.Innermost().ResolveVariable(chain.NextName()));
}
BENCHMARK(ResolveVariable);

void GetVariableValue(benchmark::State& state) {
  NamespaceChain chain;
  for (auto _ : state) benchmark::DoNotOptimize(chain.Innermost().GetVariableValue(chain.NextName()));
}
BENCHMARK(GetVariableValue);

// Every change looks for the macros that may depend on it.
void SetVariableValueOnAChannel(benchmark::State& state) {
  NamespaceChain chain;
  auto channel = TMessageChannelFactory::CreateChannel();
  chain.Innermost().SetMessageChannel(channel);
  for (auto _ : state) chain.Innermost().SetVariableValue(chain.NextName(), u"changed");
}
BENCHMARK(SetVariableValueOnAChannel);

}  // namespace
}  // namespace Orvane
