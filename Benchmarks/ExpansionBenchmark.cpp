/*
 * Times the expansion of references in texts that range from one without any to nested macros and
 * calls of members. Each namespace has the one before it as its parent, and expansion is given the
 * last, Local, so a name of Application lies three parents away. All cases share one chain.
 */
#include "Core/Variables/VariableNamespace.h"
#include "Core/VarLens/ExpressionExpander.h"
#include "Runtime/Numbers.h"

#include <benchmark/benchmark.h>

using namespace Orvane;

namespace {

// Four namespaces, as a running action sees them, with 1,000 variables each.
class TNamespaceChain {
public:
  TNamespaceChain() {
    InstallExpressionExpander();
    const std::pair<TextView, TVariableScope> levels[] = {{u"Application", TVariableScope::vtSystem},
                                                          {u"Project", TVariableScope::vtProject},
                                                          {u"Parameters", TVariableScope::vtParameters},
                                                          {u"Local", TVariableScope::vtLocal}};
    for (auto [name, scope] : levels) {
      auto added = Make<TVariableNamespace>();
      added->SetName(Text(name));
      added->SetNameSpaceScope(scope);
      if (!FNamespaces.empty()) added->SetParentNamespace(FNamespaces.back());
      FNamespaces.push_back(added);
      // The names carry that of their namespace, as in Local500 or Application500, so each is
      // found at one level only.
      for (int i = 0; i < 1000; i++) Add(*added, Text(name) + IntToText(i), u"a value of common length");
    }
    // The second of the levels above, Project.
    TVariableNamespace& project = *FNamespaces[1];
    Add(project, u"Macro0", u"plain");
    // Macro1 refers to Macro0, Macro2 to Macro1 and so on. %Macro5% therefore leads through five
    // macros before it arrives at "plain".
    for (int i = 1; i <= 5; i++) {
      Text inner = IntToText(i - 1);
      Add(project, u"Macro" + IntToText(i), Concat({u"<%Macro", inner, u"%>"}), i > 0);
    }
  }

  Text Expand(const Text& text) const {
    return ExpandReferences(text, nullptr, FNamespaces.back()).Value;
  }

private:
  static void Add(TVariableNamespace& to, const Text& name, const Text& value, bool isMacro = false) {
    to.AddVariable(
        {.Name = name, .VariableType = TVariableType::btString, .DefaultValue = value, .IsMacro = isMacro});
  }

  std::vector<Ref<TVariableNamespace>> FNamespaces;
};

void ExpandText(benchmark::State& state, const Text& text) {
  // Built on the first call, ahead of the timed loop, and then used by every case.
  static const TNamespaceChain chain;
  for (auto _ : state) benchmark::DoNotOptimize(chain.Expand(text));
}

BENCHMARK_CAPTURE(ExpandText, Plain,
                  u"gcc -O2 -Wall -c source.c -o source.o, and what else a command line has");
BENCHMARK_CAPTURE(ExpandText, OneReference, u"gcc -c %Local500%");
BENCHMARK_CAPTURE(
    ExpandText, TenReferences,
    u"%Local1% %Local2% %Local3% %Local4% %Local5% $(Local6) $(Local7) $(Local8) $(Local9) $(Local10)");
BENCHMARK_CAPTURE(ExpandText, OutermostOfFour, u"%Application500%");
BENCHMARK_CAPTURE(ExpandText, OneMacro, u"%Macro1%");
BENCHMARK_CAPTURE(ExpandText, FiveNestedMacros, u"%Macro5%");
// Three members in a row, each working on the result of the one before.
BENCHMARK_CAPTURE(ExpandText, MemberCalls, u"%Local500.Trim.SubString(3, 5).ToUpper%");

}  // namespace
