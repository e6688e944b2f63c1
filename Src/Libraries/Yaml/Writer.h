#pragma once

#include "Libraries/Yaml/Document.h"
#include "Libraries/Yaml/Quoting.h"
#include "Libraries/Yaml/StreamWriter.h"

namespace Orvane {

// What the writers of both languages share: options of their own, and where the text goes.
class TYAMLBaseWriter {
public:
  Text WriteToString(const Ref<TYAMLValue>& value);
  void WriteToStream(const Ref<TYAMLValue>& value, TStream& stream);
  Text WriteToString(const Ref<TYAMLDocument>& document);
  void WriteToStream(const Ref<TYAMLDocument>& document, TStream& stream);

protected:
  explicit TYAMLBaseWriter(const TYAMLEmitOptions& options) : FOptions(options.Clone()) {}
  virtual ~TYAMLBaseWriter() = default;

  virtual void Write(TYAMLValue& value) = 0;
  virtual void Write(TYAMLDocument& document) = 0;
  void PassOn(size_t atLeast);  // hands the text to its destination once there is enough of it
  static void CheckDepth(int depth);
  // A number that both languages read as what it is: an integer, or one with a point or an exponent.
  static Text PlainNumber(TYAMLValue& value);

  const Ref<TYAMLEmitOptions> FOptions;
  Text FText;  // written, and not yet passed on

private:
  template <class Item> void WriteTo(TYAMLWriter& writer, Item& item);
  TYAMLWriter* FWriter = nullptr;
};

// Writes YAML. Readers get the same values back, whatever the layout.
class TYAMLWriterImpl final : public TYAMLBaseWriter {
public:
  explicit TYAMLWriterImpl(const TYAMLEmitOptions& options) : TYAMLBaseWriter(options) {}

private:
  void Write(TYAMLValue& value) override;
  void Write(TYAMLDocument& document) override;

  // `column` is that of the block's lines, `depth` the number of collections around it.
  void WriteBlock(TYAMLValue& value, int column, int depth);
  void WriteMapping(TYAMLMapping& mapping, int column, int depth);
  void WriteItems(TYAMLSequence& sequence, char16_t sign, int column, int depth);
  void WriteMappingItem(TYAMLMapping& mapping, int column, int depth);
  void WriteChild(TYAMLValue& value, int column, int childColumn, int depth);
  bool WriteBlockScalar(TYAMLValue& value, int column, int childColumn);

  void AppendFlow(TYAMLValue& value, int depth, bool mayBeEmpty);
  void AppendScalar(TYAMLValue& value, bool mayBeEmpty);
  void AppendKey(TextView key) { TYAMLQuoting::Append(key, FOptions->GetQuoteStrings(), FText); }
  bool AppendTag(TYAMLValue& value);  // false when there is none to write
  void AppendEscapedTag(TextView tag, TextView ends);
  void AppendComment(TYAMLValue& value);
  void WriteComments(TYAMLValue& collection, int column);

  bool UsesFlow(TYAMLValue& collection, int depth) const;
  void Indent(int column) { FText.append(size_t(column), u' '); }
  void EndLine();

  bool FHasTagDirectives = false;  // the document's own directives are written
};

}  // namespace Orvane
