#include <benchmark/benchmark.h>

#include "../Tests/Core/RecordingContext.h"
#include "Core/Actions/ActionScript.h"
#include "Core/Options/GeneralOptions.h"
#include "Core/Scripting/ActionScriptRunner.h"
#include "Core/Startup.h"
#include "Core/Variables/VariableNamespace.h"

using namespace Orvane;

namespace {

class TScriptedAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TScriptedAction>& c) { c.Base<TPMAction>().Title(u"Scripted"); }
  Ref<TVariableNamespace> GetVariableNameSpace() const override { return FVariables; }
  const Ref<TVariableNamespace> FVariables = Make<TVariableNamespace>();
};

// One event of an action, from the pooled engine to its release.
void EventScript(benchmark::State& state, TextView language, TextView text) {
  static const bool once = (InitCore(), RegisterGeneralOptions(), ClassInfo::Of<TScriptedAction>(), true);
  (void)once;
  auto action = Make<TScriptedAction>();
  for (int i = 0; i < 100; i++) action->FVariables->AddVariable({.Name = u"Variable" + IntToText(i)});
  auto script = action->AddScript(u"BeforeAction");
  script->SetScript(text);
  script->SetScriptLanguage(Text(language));
  TActionScriptRunner scripts;
  Variant result;
  for (auto _ : state)
    if (!scripts.ExecuteScript(*action, u"BeforeAction", result)) state.SkipWithError("failed");
}
BENCHMARK_CAPTURE(EventScript, EmptyJavaScript, u"JavaScript", u"//")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(EventScript, JavaScriptWithAVariable, u"JavaScript", u"Variable50 = Variable51 + 1")
    ->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(EventScript, EmptyVBScript, u"VBScript", u"'")->Unit(benchmark::kMicrosecond);

// Ten times the texts should take about ten times as long.
#define APPENDS(count) \
  u"Variable1 = \"\"\nFor i = 1 To " count u"\nVariable1 = Variable1 & i & \" of a line\"\nNext"
BENCHMARK_CAPTURE(EventScript, VBScriptWith10000Appends, u"VBScript", APPENDS(u"10000"))
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(EventScript, VBScriptWith100000Appends, u"VBScript", APPENDS(u"100000"))
    ->Unit(benchmark::kMillisecond);
#undef APPENDS

}  // namespace
