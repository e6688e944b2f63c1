#include "../Tests/Core/ProjectText/SampleProject.h"
#include "Core/Project/DSLProject.h"
#include "Core/Project/StoredProperties.h"
#include "Core/Utils/XmlHelper.h"
#include "Runtime/Numbers.h"
#include "Runtime/Streams.h"

#include <benchmark/benchmark.h>
#include <libxml/parser.h>

// Ten times the actions should take about ten times as long, and loading no longer than libxml2 needs to merely
// parse the same content.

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

void AppendXml(Text& xml, const TSerializableObject& object) {
  auto element = [&](TextView name, auto content) {
    xml.append(u"<").append(name).append(u">");
    content();
    xml.append(u"</").append(name).append(u">\r\n");
  };
  element(GetSerializeName(object), [&] {
    for (const Property* property : object.GetClass().Properties())
      if (auto value = GetStoredText(object, *property, TCryptoAlgorithm::Blowfish))
        element(LowerAscii(property->Name()), [&] { xml += EscapeForXML(*value, true, false); });
    object.GetChildren([&](const Ref<ISerializable>& child) { AppendXml(xml, *child); });
  });
}

void SaveProject(benchmark::State& state) {
  RegisterTypes();
  auto project = MakeProject(state.range(0));
  for (auto _ : state)
    TDSLProjectWriter().WriteToStream(project, *Make<TMemoryStream>(), TEncoding::Unicode(), false);
  state.SetItemsProcessed(state.iterations() * state.range(0));
}

void LoadProject(benchmark::State& state) {
  RegisterTypes();
  auto file = Make<TMemoryStream>();
  TDSLProjectWriter().WriteToStream(MakeProject(state.range(0)), *file, TEncoding::Unicode(), false);
  for (auto _ : state) {
    file->SetPosition(0);
    benchmark::DoNotOptimize(TDSLProjectReader(cCurrentProjectFileVersion).LoadFromStream(*file));
  }
  state.SetItemsProcessed(state.iterations() * state.range(0));
}

void ParseAsXml(benchmark::State& state) {
  RegisterTypes();
  Text text;
  AppendXml(text, *MakeProject(state.range(0)));
  Bytes xml = ToUtf8(text);
  for (auto _ : state) xmlFreeDoc(xmlReadMemory(xml.data(), int(xml.size()), nullptr, nullptr, 0));
  state.SetItemsProcessed(state.iterations() * state.range(0));
}

}  // namespace

BENCHMARK(SaveProject)->Arg(1'000)->Arg(10'000)->Unit(benchmark::kMillisecond);
BENCHMARK(LoadProject)->Arg(1'000)->Arg(10'000)->Unit(benchmark::kMillisecond);
BENCHMARK(ParseAsXml)->Arg(1'000)->Arg(10'000)->Unit(benchmark::kMillisecond);
