#include "Libraries/Yaml/Yaml.h"

#include "Libraries/Yaml/InputReader.h"
#include "Libraries/Yaml/JsonWriter.h"
#include "Libraries/Yaml/Parser.h"
#include "Libraries/Yaml/Writer.h"
#include "Runtime/FileSystem.h"

namespace Orvane {
namespace {

TYAMLParser YAMLParserOf(Ref<TInputReader> reader, const Ref<TYAMLParserOptions>& options) {
  return TYAMLParser(std::move(reader), options ? *options : *TYAML::DefaultParserOptions());
}

Ref<TYAMLParserOptions> OptionsForFile(TextView fileName, Ref<TYAMLParserOptions> options) {
  if (!EndsText(fileName, u".json")) return options;
  if (!options) options = TYAML::CreateParserOptions();
  options->SetJSONMode(true);
  return options;
}

const TYAMLEmitOptions& OrDefault(const Ref<TYAMLEmitOptions>& options) {
  return options ? *options : *TYAML::DefaultWriterOptions();
}

// A failure leaves the file that was there.
template <class Write>
void SaveYAML(TextView fileName, Write write) {
  auto content = Make<TMemoryStream>();
  write(*content);
  FileSystem::Save(fileName, content->Content());
}

}  // namespace

Ref<TYAMLDocument> TYAML::CreateMapping() { return Make<TYAMLDocument>(Make<TYAMLMapping>()); }
Ref<TYAMLDocument> TYAML::CreateSequence() { return Make<TYAMLDocument>(Make<TYAMLSequence>()); }
Ref<TYAMLDocument> TYAML::CreateSet() { return Make<TYAMLDocument>(Make<TYAMLSet>()); }

const Ref<TYAMLParserOptions>& TYAML::DefaultParserOptions() {
  static const auto& options = *new auto(CreateParserOptions());
  return options;
}

const Ref<TYAMLEmitOptions>& TYAML::DefaultWriterOptions() {
  static const auto& options = *new auto(CreateWriterOptions());
  return options;
}

Ref<TYAMLDocument> TYAML::LoadFromString(TextView text, const Ref<TYAMLParserOptions>& options) {
  return YAMLParserOf(TInputReaderFactory::CreateFromString(text), options).Parse();
}

Ref<TYAMLDocument> TYAML::LoadFromStream(TStream& stream, const Ref<TYAMLParserOptions>& options) {
  return YAMLParserOf(TInputReaderFactory::CreateFromStream(stream), options).Parse();
}

Ref<TYAMLDocument> TYAML::LoadFromFile(TextView fileName, const Ref<TYAMLParserOptions>& options) {
  return YAMLParserOf(TInputReaderFactory::CreateFromFile(fileName), OptionsForFile(fileName, options)).Parse();
}

TYAMLDocuments TYAML::LoadAllFromString(TextView text, const Ref<TYAMLParserOptions>& options) {
  return YAMLParserOf(TInputReaderFactory::CreateFromString(text), options).ParseAll();
}

TYAMLDocuments TYAML::LoadAllFromStream(TStream& stream, const Ref<TYAMLParserOptions>& options) {
  return YAMLParserOf(TInputReaderFactory::CreateFromStream(stream), options).ParseAll();
}

TYAMLDocuments TYAML::LoadAllFromFile(TextView fileName, const Ref<TYAMLParserOptions>& options) {
  return YAMLParserOf(TInputReaderFactory::CreateFromFile(fileName), OptionsForFile(fileName, options)).ParseAll();
}

Text TYAML::WriteToString(const Ref<TYAMLValue>& value, const Ref<TYAMLEmitOptions>& options) {
  return TYAMLWriterImpl(OrDefault(options)).WriteToString(value);
}

void TYAML::WriteToStream(const Ref<TYAMLValue>& value, TStream& stream, const Ref<TYAMLEmitOptions>& options) {
  TYAMLWriterImpl(OrDefault(options)).WriteToStream(value, stream);
}

void TYAML::WriteToFile(const Ref<TYAMLValue>& value, TextView fileName, const Ref<TYAMLEmitOptions>& options) {
  SaveYAML(fileName, [&](TStream& stream) { WriteToStream(value, stream, options); });
}

Text TYAML::WriteToJSONString(const Ref<TYAMLValue>& value, const Ref<TYAMLEmitOptions>& options) {
  return TJSONWriterImpl(OrDefault(options)).WriteToString(value);
}

void TYAML::WriteToJSONStream(const Ref<TYAMLValue>& value, TStream& stream,
                              const Ref<TYAMLEmitOptions>& options) {
  TJSONWriterImpl(OrDefault(options)).WriteToStream(value, stream);
}

void TYAML::WriteToJSONFile(const Ref<TYAMLValue>& value, TextView fileName,
                            const Ref<TYAMLEmitOptions>& options) {
  SaveYAML(fileName, [&](TStream& stream) { WriteToJSONStream(value, stream, options); });
}

Text TYAML::WriteToString(const Ref<TYAMLDocument>& document) {
  return TYAMLWriterImpl(*document->GetOptions()).WriteToString(document);
}

void TYAML::WriteToStream(const Ref<TYAMLDocument>& document, TStream& stream) {
  TYAMLWriterImpl(*document->GetOptions()).WriteToStream(document, stream);
}

void TYAML::WriteToFile(const Ref<TYAMLDocument>& document, TextView fileName) {
  SaveYAML(fileName, [&](TStream& stream) { WriteToStream(document, stream); });
}

Text TYAML::WriteToJSONString(const Ref<TYAMLDocument>& document) {
  return TJSONWriterImpl(*document->GetOptions()).WriteToString(document);
}

void TYAML::WriteToJSONStream(const Ref<TYAMLDocument>& document, TStream& stream) {
  TJSONWriterImpl(*document->GetOptions()).WriteToStream(document, stream);
}

void TYAML::WriteToJSONFile(const Ref<TYAMLDocument>& document, TextView fileName) {
  SaveYAML(fileName, [&](TStream& stream) { WriteToJSONStream(document, stream); });
}

Text TYAML::WriteToString(const TYAMLDocuments& documents) {
  if (documents.empty()) return {};
  if (documents.size() > 1) documents[0]->GetOptions()->SetEmitDocumentMarkers(true);
  TYAMLWriterImpl writer(*documents[0]->GetOptions());
  std::vector<Text> texts;
  for (const Ref<TYAMLDocument>& document : documents) texts.push_back(writer.WriteToString(document));
  return Join(texts, CrLf);
}

void TYAML::WriteToStream(const TYAMLDocuments& documents, TStream& stream) {
  if (documents.empty()) return;
  if (documents.size() > 1) documents[0]->GetOptions()->SetEmitDocumentMarkers(true);
  TYAMLWriterImpl writer(*documents[0]->GetOptions());
  for (const Ref<TYAMLDocument>& document : documents) writer.WriteToStream(document, stream);
}

void TYAML::WriteToFile(const TYAMLDocuments& documents, TextView fileName) {
  if (!documents.empty()) SaveYAML(fileName, [&](TStream& stream) { WriteToStream(documents, stream); });
}

Text TYAML::WriteToJSONString(const TYAMLDocuments& documents) {
  if (documents.empty()) return {};
  TJSONWriterImpl writer(*documents[0]->GetOptions());
  std::vector<Text> texts;
  for (const Ref<TYAMLDocument>& document : documents) texts.push_back(writer.WriteToString(document));
  return Concat({u"[", Join(texts, u","), u"]"});
}

void TYAML::WriteToJSONStream(const TYAMLDocuments& documents, TStream& stream) {
  if (!documents.empty())
    stream.WriteAll(documents[0]->GetOptions()->GetEncoding().GetBytes(WriteToJSONString(documents)));
}

void TYAML::WriteToJSONFile(const TYAMLDocuments& documents, TextView fileName) {
  if (!documents.empty()) SaveYAML(fileName, [&](TStream& stream) { WriteToJSONStream(documents, stream); });
}

}  // namespace Orvane
