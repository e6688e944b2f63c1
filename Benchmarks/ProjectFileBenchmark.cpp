#include <benchmark/benchmark.h>
#include <libxml/parser.h>

#include "../Tests/Core/Actions/SampleActions.h"
#include "Core/Actions/ActionScript.h"
#include "Core/BuiltInActions/FlowControl/GroupAction.h"
#include "Core/Project/DSLProject.h"
#include "Core/Project/Project.h"
#include "Core/Project/XMLProject.h"
#include "Core/Startup.h"
#include "Core/Targets/TargetCollection.h"
#include "Runtime/Numbers.h"
#include "Runtime/Streams.h"

// Ten times the actions should take about ten times as long. What libxml2 needs to merely parse the same
// project gives the scale.

namespace {

using namespace Orvane;
using namespace SampleActions;

void StartCore() {
  InitCore();
  TSerializationRegistry::RegisterClass<TPackAction>();
}

Ref<TPackAction> MakeAction(int64_t number) {
  auto action = Make<TPackAction>();
  Text name = u"module" + IntToText(number);
  action->SetDescription(u"Pack " + name);
  action->FArchiveName = Concat({u"C:\\projects\\", name, u"\\all.zip"});
  action->FFiles.Add(u"*.cpp");
  action->FFiles.Add(Concat({u"build/", name, u" \"final\"/*.h"}));
  action->FLevel = int32_t(number % 10);
  Text script = Concat({u"if Action.Enabled then\r\n  Log \"", name, u"\"\r\nend if"});
  if (number % 10 == 1) action->GetScriptByName(u"BeforeAction")->SetScript(script);
  return action;
}

// Targets of a hundred actions, of which every tenth is a group with the nine others in it.
Ref<TPMProject> MakeProject(int64_t actions) {
  auto project = Make<TPMProject>();
  Ref<TTarget> target;
  Ref<TPMAction> group;
  for (int64_t i = 0; i < actions; i++) {
    if (i % 100 == 0) target = project->GetActionLists()->AddNewActionList(u"Target " + IntToText(i));
    if (i % 10 == 0)
      target->GetRootAction()->AddChildAction(group = Make<TGroupAction>());
    else
      group->AddChildAction(MakeAction(i));
  }
  return project;
}

template <class Writer>
Ref<TMemoryStream> Write(const Ref<TPMProject>& project, const TEncoding& encoding) {
  auto file = Make<TMemoryStream>();
  Writer().WriteToStream(project, *file, encoding, true);
  return file;
}

template <class Writer>
void SaveProject(benchmark::State& state) {
  StartCore();
  auto project = MakeProject(state.range(0));
  for (auto _ : state) Write<Writer>(project, TEncoding::Unicode());
  state.SetItemsProcessed(state.iterations() * state.range(0));
}

template <class Reader, class Writer>
void LoadProject(benchmark::State& state) {
  StartCore();
  auto file = Write<Writer>(MakeProject(state.range(0)), TEncoding::Unicode());
  for (auto _ : state) {
    file->SetPosition(0);
    benchmark::DoNotOptimize(Reader(cCurrentProjectFileVersion).LoadFromStream(*file));
  }
  state.SetItemsProcessed(state.iterations() * state.range(0));
}

// Groups within one another; four times as deep may take sixteen times as long, no more.
void LoadNestedGroups(benchmark::State& state) {
  StartCore();
  auto project = Make<TPMProject>();
  Ref<TPMAction> innermost = project->GetActionLists()->AddNewActionList(u"Deep")->GetRootAction();
  for (int64_t i = 0; i < state.range(0); i++) {
    auto group = Make<TGroupAction>();
    innermost->AddChildAction(group);
    innermost = group;
  }
  auto file = Write<TDSLProjectWriter>(project, TEncoding::Unicode());
  for (auto _ : state) {
    file->SetPosition(0);
    benchmark::DoNotOptimize(TDSLProjectReader(cCurrentProjectFileVersion).LoadFromStream(*file));
  }
}

void ParseXml(benchmark::State& state) {
  StartCore();
  const Bytes xml = Write<TXMLProjectWriter>(MakeProject(state.range(0)), TEncoding::Utf8())->Content();
  for (auto _ : state) xmlFreeDoc(xmlReadMemory(xml.data(), int(xml.size()), nullptr, nullptr, 0));
  state.SetItemsProcessed(state.iterations() * state.range(0));
}

void Sizes(benchmark::internal::Benchmark* benchmark) {
  benchmark->Arg(1'000)->Arg(10'000)->Unit(benchmark::kMillisecond);
}

}  // namespace

BENCHMARK(SaveProject<TDSLProjectWriter>)->Apply(Sizes);
BENCHMARK(SaveProject<TXMLProjectWriter>)->Apply(Sizes);
BENCHMARK(LoadProject<TDSLProjectReader, TDSLProjectWriter>)->Apply(Sizes);
BENCHMARK(LoadProject<TXMLProjectReader, TXMLProjectWriter>)->Apply(Sizes);
BENCHMARK(LoadNestedGroups)->Arg(100)->Arg(400)->Unit(benchmark::kMillisecond);
BENCHMARK(ParseXml)->Apply(Sizes);
