#include "../Tests/Core/ProjectText/SampleProject.h"
#include "Core/Project/DSLProject.h"
#include "Core/Project/XMLProject.h"
#include "Runtime/Numbers.h"
#include "Runtime/Streams.h"

#include <benchmark/benchmark.h>
#include <libxml/parser.h>

// Ten times the actions should take about ten times as long. What libxml2 needs to merely parse the same
// project gives the scale.

namespace {

using namespace Orvane;
using namespace SampleProject;

Ref<TSampleAction> MakeAction(int64_t number) {
  auto action = Make<TSampleAction>();
  Text name = u"module" + IntToText(number);
  action->FDescription = u"Compile " + name;
  action->FSource = Concat({u"C:\\projects\\", name, u"\\*.cpp"});
  action->FArguments.Add(u"-O2");
  action->FArguments.Add(Concat({u"-o \"build/", name, u"\""}));
  action->FCount = int32_t(number);
  Text script = Concat({u"if Action.Enabled then\r\n  Log \"", name, u"\"\r\nend if"});
  if (number % 10 == 0) action->FScript.assign(script);
  return action;
}

// Targets of a hundred actions, of which every tenth has the nine others in it.
Ref<TSampleProject> MakeProject(int64_t actions) {
  auto project = Make<TSampleProject>();
  Ref<TSampleTarget> target;
  Ref<TSampleAction> parent;
  for (int64_t i = 0; i < actions; i++) {
    if (i % 100 == 0) project->AddChildObject(target = Make<TSampleTarget>());
    auto action = MakeAction(i);
    if (i % 10 == 0) target->AddChildObject(parent = action);
    else parent->AddChildObject(action);
  }
  return project;
}

template <class Writer>
Ref<TMemoryStream> Write(const Ref<TSampleProject>& project, const TEncoding& encoding) {
  auto file = Make<TMemoryStream>();
  Writer().WriteToStream(project, *file, encoding, true);
  return file;
}

template <class Writer>
void SaveProject(benchmark::State& state) {
  RegisterTypes();
  auto project = MakeProject(state.range(0));
  for (auto _ : state) Write<Writer>(project, TEncoding::Unicode());
  state.SetItemsProcessed(state.iterations() * state.range(0));
}

template <class Reader, class Writer>
void LoadProject(benchmark::State& state) {
  RegisterTypes();
  auto file = Write<Writer>(MakeProject(state.range(0)), TEncoding::Unicode());
  for (auto _ : state) {
    file->SetPosition(0);
    benchmark::DoNotOptimize(Reader(cCurrentProjectFileVersion).LoadFromStream(*file));
  }
  state.SetItemsProcessed(state.iterations() * state.range(0));
}

void ParseXml(benchmark::State& state) {
  RegisterTypes();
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
BENCHMARK(ParseXml)->Apply(Sizes);
