/*
 * Keeps the settings for writing and for parsing, as plain objects that writers and parsers ask
 * through getters. The setters for sizes and for the encoding correct what they are given instead
 * of failing, so a reader of the settings needs no checks of its own. The writing options can be
 * cloned as a whole; the two classes share no state.
 */
#pragma once

#include "Libraries/Yaml/Forward.h"
#include "Runtime/Encoding.h"
#include "Runtime/Object.h"

#include <algorithm>

namespace Orvane {

enum class TYAMLOutputFormat { yofBlock, yofFlow, yofMixed };  // mixed: short plain collections on one line
enum class TYAMLBlockScalarStyle { bssNone, bssLiteral, bssFolded };
enum class TYAMLBlockChompingIndicator { bciClip, bciStrip, bciKeep };
enum class TYAMLDuplicateKeyBehavior { dkOverwrite, dkError };

// How many collections may stand in each other, for reading as for writing.
inline constexpr int YAMLMaximumDepth = 500;

// How documents are written. Each document has its own.
class TYAMLEmitOptions : public TObject {
public:
  TYAMLEmitOptions() = default;
  // Copies the settings alone; the TObject part begins anew. As FSettings is copied in one go, a
  // setting added to that struct is cloned without a change here.
  explicit TYAMLEmitOptions(const TYAMLEmitOptions& source) : FSettings(source.FSettings) {}
  // Changes to the clone don't reach the source, nor the other way round.
  Ref<TYAMLEmitOptions> Clone() const { return Make<TYAMLEmitOptions>(*this); }

  TYAMLOutputFormat GetFormat() const { return FSettings.Format; }
  void SetFormat(TYAMLOutputFormat value) { FSettings.Format = value; }
  int GetIndentSize() const { return FSettings.IndentSize; }
  // At least 1: a 0 becomes 1, and so does a value from 2^31 on, which is negative as an int32_t.
  void SetIndentSize(uint32_t value) { FSettings.IndentSize = std::max(int32_t(value), 1); }
  bool GetQuoteStrings() const { return FSettings.QuoteStrings; }
  void SetQuoteStrings(bool value) { FSettings.QuoteStrings = value; }
  bool GetEmitDocumentMarkers() const { return FSettings.EmitDocumentMarkers; }
  void SetEmitDocumentMarkers(bool value) { FSettings.EmitDocumentMarkers = value; }
  int GetMaxLineLength() const { return FSettings.MaxLineLength; }  // for hosts; no writer breaks lines
  // At least 80: 40 becomes 80, 120 stays, and a value too large for int32_t turns negative and
  // becomes 80 too.
  void SetMaxLineLength(uint32_t value) { FSettings.MaxLineLength = std::max(int32_t(value), 80); }
  const TEncoding& GetEncoding() const { return *FSettings.Encoding; }
  // Null chooses UTF-8, so GetEncoding() can always dereference the pointer. The encoding isn't
  // copied or owned: it must live as long as these options and their clones.
  void SetEncoding(const TEncoding* value) { FSettings.Encoding = value ? value : &TEncoding::Utf8(); }
  bool GetWriteBOM() const { return FSettings.WriteBOM; }
  void SetWriteBOM(bool value) { FSettings.WriteBOM = value; }
  bool GetEmitTags() const { return FSettings.EmitTags; }
  void SetEmitTags(bool value) { FSettings.EmitTags = value; }
  bool GetEmitExplicitNull() const { return FSettings.EmitExplicitNull; }
  void SetEmitExplicitNull(bool value) { FSettings.EmitExplicitNull = value; }
  bool GetEmitTagDirectives() const { return FSettings.EmitTagDirectives; }
  void SetEmitTagDirectives(bool value) { FSettings.EmitTagDirectives = value; }
  bool GetEmitYAMLDirective() const { return FSettings.EmitYAMLDirective; }
  void SetEmitYAMLDirective(bool value) { FSettings.EmitYAMLDirective = value; }
  bool GetPrettyPrint() const { return FSettings.PrettyPrint; }  // for JSON
  void SetPrettyPrint(bool value) { FSettings.PrettyPrint = value; }
  TYAMLBlockScalarStyle GetBlockScalarStyle() const { return FSettings.BlockScalarStyle; }
  void SetBlockScalarStyle(TYAMLBlockScalarStyle value) { FSettings.BlockScalarStyle = value; }
  // Counts only where it leaves the text as it is.
  TYAMLBlockChompingIndicator GetBlockChompingIndicator() const { return FSettings.BlockChompingIndicator; }
  void SetBlockChompingIndicator(TYAMLBlockChompingIndicator value) { FSettings.BlockChompingIndicator = value; }

private:
  // The values given here are what a new options object starts with. A setting that has to stay
  // within limits needs a first value within them, since the setters don't run at construction.
  struct {
    const TEncoding* Encoding = &TEncoding::Utf8();
    TYAMLOutputFormat Format = TYAMLOutputFormat::yofBlock;
    int IndentSize = 2;
    int MaxLineLength = 80;
    bool QuoteStrings = false;
    bool EmitDocumentMarkers = false;
    bool WriteBOM = false;
    bool EmitTags = true;
    bool EmitExplicitNull = false;
    bool EmitTagDirectives = false;
    bool EmitYAMLDirective = false;
    bool PrettyPrint = true;
    TYAMLBlockScalarStyle BlockScalarStyle = TYAMLBlockScalarStyle::bssNone;
    TYAMLBlockChompingIndicator BlockChompingIndicator = TYAMLBlockChompingIndicator::bciClip;
  } FSettings;
};

// A new object has JSON mode off and dkOverwrite for keys that occur twice. Both settings are
// independent: turning JSON mode on leaves the behavior for duplicate keys as it was.
class TYAMLParserOptions : public TObject {
public:
  TYAMLDuplicateKeyBehavior GetDuplicateKeyBehavior() const { return FDuplicateKeyBehavior; }
  void SetDuplicateKeyBehavior(TYAMLDuplicateKeyBehavior value) { FDuplicateKeyBehavior = value; }
  bool GetJSONMode() const { return FJSONMode; }
  void SetJSONMode(bool value) { FJSONMode = value; }

private:
  TYAMLDuplicateKeyBehavior FDuplicateKeyBehavior = TYAMLDuplicateKeyBehavior::dkOverwrite;
  bool FJSONMode = false;
};

}  // namespace Orvane
