#pragma once

#include "Libraries/Yaml/Document.h"
#include "Libraries/Yaml/Exceptions.h"
#include "Runtime/Streams.h"

namespace Orvane {

using TYAMLDocuments = std::vector<Ref<IYAMLDocument>>;

// The way into the library: makes, reads and writes YAML and JSON documents.
//
//   auto document = TYAML::LoadFromFile(u"/etc/service.yaml");
//   document->AsMapping()->SetObjectInt(u"port", 8080);
//   document->WriteToFile(u"/etc/service.yaml");
//
// A text that isn't YAML or JSON raises EYAMLParseException. Without options the shared default ones hold.
struct TYAML {
  static Ref<IYAMLDocument> CreateMapping();
  static Ref<IYAMLDocument> CreateSequence();
  static Ref<IYAMLDocument> CreateSet();
  static Ref<IYAMLParserOptions> CreateParserOptions() { return Make<TYAMLParserOptions>(); }
  static Ref<IYAMLEmitOptions> CreateWriterOptions() { return Make<TYAMLEmitOptions>(); }
  // Changes to these hold for all later calls: make them before there are several threads.
  static const Ref<IYAMLParserOptions>& DefaultParserOptions();
  static const Ref<IYAMLEmitOptions>& DefaultWriterOptions();

  // The first document, or all. A file named ".json" is read as JSON, which the options then say too.
  static Ref<IYAMLDocument> LoadFromString(TextView text, const Ref<IYAMLParserOptions>& options = nullptr);
  static Ref<IYAMLDocument> LoadFromStream(TStream& stream, const Ref<IYAMLParserOptions>& options = nullptr);
  static Ref<IYAMLDocument> LoadFromFile(TextView fileName, const Ref<IYAMLParserOptions>& options = nullptr);
  static TYAMLDocuments LoadAllFromString(TextView text, const Ref<IYAMLParserOptions>& options = nullptr);
  static TYAMLDocuments LoadAllFromStream(TStream& stream, const Ref<IYAMLParserOptions>& options = nullptr);
  static TYAMLDocuments LoadAllFromFile(TextView fileName, const Ref<IYAMLParserOptions>& options = nullptr);

  static Text WriteToString(const Ref<IYAMLValue>& value, const Ref<IYAMLEmitOptions>& options = nullptr);
  static void WriteToStream(const Ref<IYAMLValue>& value, TStream& stream,
                            const Ref<IYAMLEmitOptions>& options = nullptr);
  static void WriteToFile(const Ref<IYAMLValue>& value, TextView fileName,
                          const Ref<IYAMLEmitOptions>& options = nullptr);
  static Text WriteToJSONString(const Ref<IYAMLValue>& value, const Ref<IYAMLEmitOptions>& options = nullptr);
  static void WriteToJSONStream(const Ref<IYAMLValue>& value, TStream& stream,
                                const Ref<IYAMLEmitOptions>& options = nullptr);
  static void WriteToJSONFile(const Ref<IYAMLValue>& value, TextView fileName,
                              const Ref<IYAMLEmitOptions>& options = nullptr);

  // By the document's own options.
  static Text WriteToString(const Ref<IYAMLDocument>& document);
  static void WriteToStream(const Ref<IYAMLDocument>& document, TStream& stream);
  static void WriteToFile(const Ref<IYAMLDocument>& document, TextView fileName);
  static Text WriteToJSONString(const Ref<IYAMLDocument>& document);
  static void WriteToJSONStream(const Ref<IYAMLDocument>& document, TStream& stream);
  static void WriteToJSONFile(const Ref<IYAMLDocument>& document, TextView fileName);

  // By the options of the first, which from then on emit document markers if there are more; as JSON, one array.
  // Of no documents nothing is written, and no file made.
  static Text WriteToString(const TYAMLDocuments& documents);
  static void WriteToStream(const TYAMLDocuments& documents, TStream& stream);
  static void WriteToFile(const TYAMLDocuments& documents, TextView fileName);
  static Text WriteToJSONString(const TYAMLDocuments& documents);
  static void WriteToJSONStream(const TYAMLDocuments& documents, TStream& stream);
  static void WriteToJSONFile(const TYAMLDocuments& documents, TextView fileName);
};

}  // namespace Orvane
