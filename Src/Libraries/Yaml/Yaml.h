#pragma once

#include "Libraries/Yaml/Document.h"
#include "Libraries/Yaml/Exceptions.h"
#include "Runtime/Streams.h"

namespace Orvane {

using TYAMLDocuments = std::vector<Ref<TYAMLDocument>>;

// The way into the library: makes, reads and writes YAML and JSON documents.
//
//   auto document = TYAML::LoadFromFile(u"/etc/service.yaml");
//   document->AsMapping()->SetObjectInt(u"port", 8080);
//   document->WriteToFile(u"/etc/service.yaml");
//
// A text that isn't YAML or JSON raises EYAMLParseException; but where all documents are loaded, a value that
// doesn't fit its tag raises an Exception that names both. Without options the shared default ones hold.
struct TYAML {
  static Ref<TYAMLDocument> CreateMapping();
  static Ref<TYAMLDocument> CreateSequence();
  static Ref<TYAMLDocument> CreateSet();
  static Ref<TYAMLParserOptions> CreateParserOptions() { return Make<TYAMLParserOptions>(); }
  static Ref<TYAMLEmitOptions> CreateWriterOptions() { return Make<TYAMLEmitOptions>(); }
  // Changes to these hold for all later calls: make them before there are several threads.
  static const Ref<TYAMLParserOptions>& DefaultParserOptions();
  static const Ref<TYAMLEmitOptions>& DefaultWriterOptions();

  // The first document, or all. A file named ".json" is read as JSON, which the options then say too.
  static Ref<TYAMLDocument> LoadFromString(TextView text, const Ref<TYAMLParserOptions>& options = nullptr);
  static Ref<TYAMLDocument> LoadFromStream(TStream& stream, const Ref<TYAMLParserOptions>& options = nullptr);
  static Ref<TYAMLDocument> LoadFromFile(TextView fileName, const Ref<TYAMLParserOptions>& options = nullptr);
  static TYAMLDocuments LoadAllFromString(TextView text, const Ref<TYAMLParserOptions>& options = nullptr);
  static TYAMLDocuments LoadAllFromStream(TStream& stream, const Ref<TYAMLParserOptions>& options = nullptr);
  static TYAMLDocuments LoadAllFromFile(TextView fileName, const Ref<TYAMLParserOptions>& options = nullptr);

  static Text WriteToString(const Ref<TYAMLValue>& value, const Ref<TYAMLEmitOptions>& options = nullptr);
  static void WriteToStream(const Ref<TYAMLValue>& value, TStream& stream,
                            const Ref<TYAMLEmitOptions>& options = nullptr);
  static void WriteToFile(const Ref<TYAMLValue>& value, TextView fileName,
                          const Ref<TYAMLEmitOptions>& options = nullptr);
  static Text WriteToJSONString(const Ref<TYAMLValue>& value, const Ref<TYAMLEmitOptions>& options = nullptr);
  static void WriteToJSONStream(const Ref<TYAMLValue>& value, TStream& stream,
                                const Ref<TYAMLEmitOptions>& options = nullptr);
  static void WriteToJSONFile(const Ref<TYAMLValue>& value, TextView fileName,
                              const Ref<TYAMLEmitOptions>& options = nullptr);

  // Writes by the document's own options.
  static Text WriteToString(const Ref<TYAMLDocument>& document);
  static void WriteToStream(const Ref<TYAMLDocument>& document, TStream& stream);
  static void WriteToFile(const Ref<TYAMLDocument>& document, TextView fileName);
  static Text WriteToJSONString(const Ref<TYAMLDocument>& document);
  static void WriteToJSONStream(const Ref<TYAMLDocument>& document, TStream& stream);
  static void WriteToJSONFile(const Ref<TYAMLDocument>& document, TextView fileName);

  // Writes all documents by the options of the first. Several documents get markers between them, which its
  // options then say too; as JSON, they are one array. Without documents nothing is written, and no file
  // made.
  static Text WriteToString(const TYAMLDocuments& documents);
  static void WriteToStream(const TYAMLDocuments& documents, TStream& stream);
  static void WriteToFile(const TYAMLDocuments& documents, TextView fileName);
  static Text WriteToJSONString(const TYAMLDocuments& documents);
  static void WriteToJSONStream(const TYAMLDocuments& documents, TStream& stream);
  static void WriteToJSONFile(const TYAMLDocuments& documents, TextView fileName);
};

}  // namespace Orvane
