/*
 * Declares the JSON form of the common writer: both entry points start at depth 0, a document
 * through its root, so its directives don't appear in the output.
 */
#pragma once

#include "Libraries/Yaml/Writer.h"

namespace Orvane {

// Writes JSON: of a document, its values alone.
class TJSONWriterImpl final : public TYAMLBaseWriter {
public:
  explicit TJSONWriterImpl(const TYAMLEmitOptions& options)
      : TYAMLBaseWriter(options), FPrettyPrint(options.GetPrettyPrint()) {}

private:
  void Write(TYAMLValue& value) override { WriteValue(value, 0); }
  void Write(TYAMLDocument& document) override { WriteValue(*document.GetRoot(), 0); }

  void WriteValue(TYAMLValue& value, int depth);
  void WriteScalar(TYAMLValue& value);
  void WriteString(TextView text);
  void BeginMember(bool& isFirst, int depth);
  void BreakLine(int depth);

  // Taken over once, when the writer is made.
  const bool FPrettyPrint;
};

}  // namespace Orvane
