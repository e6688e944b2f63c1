#include "Libraries/Yaml/Yaml.h"

#include "Libraries/Yaml/InputReader.h"
#include "Libraries/Yaml/JsonWriter.h"
#include "Libraries/Yaml/Parser.h"
#include "Libraries/Yaml/Writer.h"
#include "Runtime/FileSystem.h"

namespace Orvane {
namespace {

TYAMLParser YAMLParserOf(Ref<IInputReader> reader, const Ref<IYAMLParserOptions>& options) {
  return TYAMLParser(std::move(reader), options ? *options : *TYAML::DefaultParserOptions());
}

Ref<IYAMLParserOptions> OptionsForFile(TextView fileName, Ref<IYAMLParserOptions> options) {
  if (!EndsText(fileName, u".json")) return options;
  if (!options) options = TYAML::CreateParserOptions();
  options->SetJSONMode(true);
  return options;
}

const IYAMLEmitOptions& OrDefault(const Ref<IYAMLEmitOptions>& options) {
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

Ref<IYAMLDocument> TYAML::CreateMapping() { return Make<TYAMLDocument>(Make<TYAMLMapping>()); }
Ref<IYAMLDocument> TYAML::CreateSequence() { return Make<TYAMLDocument>(Make<TYAMLSequence>()); }
Ref<IYAMLDocument> TYAML::CreateSet() { return Make<TYAMLDocument>(Make<TYAMLSet>()); }

const Ref<IYAMLParserOptions>& TYAML::DefaultParserOptions() {
  static const auto& options = *new auto(CreateParserOptions());
  return options;
}

const Ref<IYAMLEmitOptions>& TYAML::DefaultWriterOptions() {
  static const auto& options = *new auto(CreateWriterOptions());
  return options;
}

Ref<IYAMLDocument> TYAML::LoadFromString(TextView text, const Ref<IYAMLParserOptions>& options) {
  return YAMLParserOf(TInputReaderFactory::CreateFromString(text), options).Parse();
}

Ref<IYAMLDocument> TYAML::LoadFromStream(TStream& stream, const Ref<IYAMLParserOptions>& options) {
  return YAMLParserOf(TInputReaderFactory::CreateFromStream(stream), options).Parse();
}

Ref<IYAMLDocument> TYAML::LoadFromFile(TextView fileName, const Ref<IYAMLParserOptions>& options) {
  return YAMLParserOf(TInputReaderFactory::CreateFromFile(fileName), OptionsForFile(fileName, options)).Parse();
}

TYAMLDocuments TYAML::LoadAllFromString(TextView text, const Ref<IYAMLParserOptions>& options) {
  return YAMLParserOf(TInputReaderFactory::CreateFromString(text), options).ParseAll();
}

TYAMLDocuments TYAML::LoadAllFromStream(TStream& stream, const Ref<IYAMLParserOptions>& options) {
  return YAMLParserOf(TInputReaderFactory::CreateFromStream(stream), options).ParseAll();
}

TYAMLDocuments TYAML::LoadAllFromFile(TextView fileName, const Ref<IYAMLParserOptions>& options) {
  return YAMLParserOf(TInputReaderFactory::CreateFromFile(fileName), OptionsForFile(fileName, options)).ParseAll();
}

Text TYAML::WriteToString(const Ref<IYAMLValue>& value, const Ref<IYAMLEmitOptions>& options) {
  return TYAMLWriterImpl(OrDefault(options)).WriteToString(value);
}

void TYAML::WriteToStream(const Ref<IYAMLValue>& value, TStream& stream, const Ref<IYAMLEmitOptions>& options) {
  TYAMLWriterImpl(OrDefault(options)).WriteToStream(value, stream);
}

void TYAML::WriteToFile(const Ref<IYAMLValue>& value, TextView fileName, const Ref<IYAMLEmitOptions>& options) {
  SaveYAML(fileName, [&](TStream& stream) { WriteToStream(value, stream, options); });
}

Text TYAML::WriteToJSONString(const Ref<IYAMLValue>& value, const Ref<IYAMLEmitOptions>& options) {
  return TJSONWriterImpl(OrDefault(options)).WriteToString(value);
}

void TYAML::WriteToJSONStream(const Ref<IYAMLValue>& value, TStream& stream,
                              const Ref<IYAMLEmitOptions>& options) {
  TJSONWriterImpl(OrDefault(options)).WriteToStream(value, stream);
}

void TYAML::WriteToJSONFile(const Ref<IYAMLValue>& value, TextView fileName,
                            const Ref<IYAMLEmitOptions>& options) {
  SaveYAML(fileName, [&](TStream& stream) { WriteToJSONStream(value, stream, options); });
}

Text TYAML::WriteToString(const Ref<IYAMLDocument>& document) {
  return TYAMLWriterImpl(*document->GetOptions()).WriteToString(document);
}

void TYAML::WriteToStream(const Ref<IYAMLDocument>& document, TStream& stream) {
  TYAMLWriterImpl(*document->GetOptions()).WriteToStream(document, stream);
}

void TYAML::WriteToFile(const Ref<IYAMLDocument>& document, TextView fileName) {
  SaveYAML(fileName, [&](TStream& stream) { WriteToStream(document, stream); });
}

Text TYAML::WriteToJSONString(const Ref<IYAMLDocument>& document) {
  return TJSONWriterImpl(*document->GetOptions()).WriteToString(document);
}

void TYAML::WriteToJSONStream(const Ref<IYAMLDocument>& document, TStream& stream) {
  TJSONWriterImpl(*document->GetOptions()).WriteToStream(document, stream);
}

void TYAML::WriteToJSONFile(const Ref<IYAMLDocument>& document, TextView fileName) {
  SaveYAML(fileName, [&](TStream& stream) { WriteToJSONStream(document, stream); });
}

Text TYAML::WriteToString(const TYAMLDocuments& documents) {
  if (documents.empty()) return {};
  if (documents.size() > 1) documents[0]->GetOptions()->SetEmitDocumentMarkers(true);
  TYAMLWriterImpl writer(*documents[0]->GetOptions());
  std::vector<Text> texts;
  for (const Ref<IYAMLDocument>& document : documents) texts.push_back(writer.WriteToString(document));
  return Join(texts, CrLf);
}

void TYAML::WriteToStream(const TYAMLDocuments& documents, TStream& stream) {
  if (documents.empty()) return;
  if (documents.size() > 1) documents[0]->GetOptions()->SetEmitDocumentMarkers(true);
  TYAMLWriterImpl writer(*documents[0]->GetOptions());
  for (const Ref<IYAMLDocument>& document : documents) writer.WriteToStream(document, stream);
}

void TYAML::WriteToFile(const TYAMLDocuments& documents, TextView fileName) {
  if (!documents.empty()) SaveYAML(fileName, [&](TStream& stream) { WriteToStream(documents, stream); });
}

Text TYAML::WriteToJSONString(const TYAMLDocuments& documents) {
  if (documents.empty()) return {};
  TJSONWriterImpl writer(*documents[0]->GetOptions());
  std::vector<Text> texts;
  for (const Ref<IYAMLDocument>& document : documents) texts.push_back(writer.WriteToString(document));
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
