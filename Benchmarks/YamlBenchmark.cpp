#include <benchmark/benchmark.h>
#include <malloc.h>
#include <yaml.h>

#include "Libraries/Yaml/Yaml.h"
#include "Runtime/Numbers.h"

#include <climits>

// Ten megabytes of records, as YAML and as JSON. What libyaml needs to merely parse them, without making a tree,
// gives the scale.

namespace {

using namespace Orvane;

Ref<TYAMLDocument> MakeRecords(int count) {
  auto document = TYAML::CreateSequence();
  for (int i = 0; i < count; i++) {
    auto record = document->AsSequence()->AddMapping();
    record->SetObjectInt(u"id", i);
    record->SetObjectString(u"name", Concat({u"module ", IntToText(i), i % 10 ? u"" : u" – größer"}));
    record->SetObjectString(u"url", Concat({u"https://example.org/modules/", IntToText(i)}));
    record->SetObjectBool(u"enabled", i % 3 == 0);
    record->SetObjectFloat(u"weight", i / 8.0);
    record->SetObjectString(u"description",
                            u"Builds the module, runs its tests and puts the results where others find them.");
    auto files = record->GetArray(u"files");
    for (const char16_t* file : {u"src/main.cpp", u"src/main.h", u"README.md"}) files->AddValue(file);
    record->GetObj(u"owner")->SetObjectString(u"team", u"core");
  }
  return document;
}

// Keeps freed memory in the process. Getting it from the system again in each round may take longer than the
// reading.
void KeepMemory() {
  mallopt(M_TRIM_THRESHOLD, INT_MAX);
  mallopt(M_MMAP_THRESHOLD, 32 << 20);
}

enum class Language { Yaml, Json };

Ref<TMemoryStream> Write(const Ref<TYAMLDocument>& document, Language language) {
  auto file = Make<TMemoryStream>();
  language == Language::Json ? TYAML::WriteToJSONStream(document, *file) : TYAML::WriteToStream(document, *file);
  return file;
}

constexpr int TenMegabytes = 31'000;

template <Language language>
void ReadRecords(benchmark::State& state) {
  KeepMemory();
  auto file = Write(MakeRecords(TenMegabytes), language);
  auto options = TYAML::CreateParserOptions();
  options->SetJSONMode(language == Language::Json);
  Ref<TYAMLDocument> document;
  for (auto _ : state) {
    state.PauseTiming();
    document = nullptr;  // freeing the tree isn't measured
    file->SetPosition(0);
    state.ResumeTiming();
    document = TYAML::LoadFromStream(*file, options);
  }
  state.SetBytesProcessed(state.iterations() * file->GetSize());
}

template <Language language>
void WriteRecords(benchmark::State& state) {
  KeepMemory();
  auto document = MakeRecords(TenMegabytes);
  int64_t size = 0;
  for (auto _ : state) size += Write(document, language)->GetSize();
  state.SetBytesProcessed(size);
}

template <Language language>
void ParseWithLibyaml(benchmark::State& state) {
  KeepMemory();
  const Bytes text = Write(MakeRecords(TenMegabytes), language)->Content();
  for (auto _ : state) {
    yaml_parser_t parser;
    yaml_parser_initialize(&parser);
    yaml_parser_set_input_string(&parser, reinterpret_cast<const unsigned char*>(text.data()), text.size());
    for (bool done = false; !done;) {
      yaml_event_t event;
      done = !yaml_parser_parse(&parser, &event) || event.type == YAML_STREAM_END_EVENT;
      yaml_event_delete(&event);
    }
    yaml_parser_delete(&parser);
  }
  state.SetBytesProcessed(state.iterations() * int64_t(text.size()));
}

}  // namespace

BENCHMARK(ReadRecords<Language::Yaml>)->Unit(benchmark::kMillisecond);
BENCHMARK(ParseWithLibyaml<Language::Yaml>)->Unit(benchmark::kMillisecond);
BENCHMARK(ReadRecords<Language::Json>)->Unit(benchmark::kMillisecond);
BENCHMARK(ParseWithLibyaml<Language::Json>)->Unit(benchmark::kMillisecond);
BENCHMARK(WriteRecords<Language::Yaml>)->Unit(benchmark::kMillisecond);
BENCHMARK(WriteRecords<Language::Json>)->Unit(benchmark::kMillisecond);
