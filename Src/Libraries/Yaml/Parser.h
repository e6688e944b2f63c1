#pragma once

#include "Libraries/Yaml/Document.h"
#include "Libraries/Yaml/Lexer.h"

#include <map>

namespace Orvane {

// Builds documents from YAML, or from JSON where the options say so. One parser reads one text, once.
class TYAMLParser {
public:
  TYAMLParser(Ref<TInputReader> reader, const TYAMLParserOptions& options);

  Ref<TYAMLDocument> Parse();  // the first document
  std::vector<Ref<TYAMLDocument>> ParseAll();  // at least one

private:
  // Where a value stands: that decides where a block collection can begin, and where the value ends.
  enum class TSlot { Root, Item, PairValue, Flow };
  // What can stand before a value: "!tag" and "&anchor".
  struct TProperties {
    Ref<TYAMLTagInfo> Tag;
    Text Anchor;
    int Line = 0;
  };
  struct TAnchored {
    Ref<TYAMLValue> Value;
    uint64_t Size;
  };
  // A collection that is being read.
  class TNesting {
  public:
    explicit TNesting(TYAMLParser& parser, int column = -1);
    ~TNesting();

  private:
    TYAMLParser& FParser;
    const int FLevels, FColumn;
  };

  void NextToken(int indent);
  bool IsToken(TYAMLTokenKind kind) const { return FToken->Kind == kind; }
  bool IsToken(TYAMLTokenKind kind, int column) const { return IsToken(kind) && IsFirstAt(column); }
  bool IsFirstAt(int column) const { return FToken->IsFirstOnLine && FToken->Column == column; }
  bool IsProperty() const { return IsToken(TYAMLTokenKind::tkTag) || IsToken(TYAMLTokenKind::tkAnchor); }
  bool IsKey() const { return FToken->IsKey || IsToken(TYAMLTokenKind::tkColon); }

  bool AtDocumentEnd() const;
  Ref<TYAMLDocument> ParseDocument();
  Ref<TYAMLValue> ParseRoot();
  [[noreturn]] void RaiseLeftOver(TYAMLTokenKind first);

  Ref<TYAMLValue> ParseNode(TYAMLValue* parent, int indent, TSlot slot);
  bool IsOutside(int indent, TSlot slot, bool hasProperties) const;
  Ref<TYAMLValue> ParseContent(TYAMLValue* parent, int indent, bool startsBlock, const TProperties& own);
  Ref<TYAMLValue> ParsePairs(TYAMLValue* parent, int column, bool startsBlock, const TYAMLTag& tag,
                             const TProperties& key);
  Ref<TYAMLValue> ParseScalar(TYAMLValue* parent, const TYAMLTag& tag);
  TYAMLValueType KindOfPlain();
  TYAMLValueType KindOfJSONLiteral();
  Ref<TYAMLValue> ParseAlias();
  Ref<TYAMLValue> MakeNull(TYAMLValue* parent, const TYAMLTag& tag = {});

  Ref<TYAMLValue> ParseSequence(TYAMLValue* parent, int column, const TYAMLTag& tag);
  Ref<TYAMLValue> ParseSet(TYAMLValue* parent, int column, const TYAMLTag& tag);
  Ref<TYAMLValue> ParseMapping(TYAMLValue* parent, int column, const TYAMLTag& tag, const TProperties& firstKey);
  void ParsePair(TYAMLMapping& mapping, int column, TProperties key);
  void ParsePairValue(TYAMLMapping& mapping, int column, Text key, bool merges, TSlot slot);
  bool AtPair(int column) const;
  void Merge(TYAMLMapping& mapping, const Ref<TYAMLValue>& value);

  Ref<TYAMLValue> ParseFlowSequence(TYAMLValue* parent, const TYAMLTag& tag);
  Ref<TYAMLValue> ParseFlowMapping(TYAMLValue* parent, const TYAMLTag& tag);
  void ParseFlowPair(TYAMLMapping& mapping, TProperties key);
  Text ParseFlowKey(const TProperties& key);
  void CloseFlow(TYAMLValue& collection);

  TProperties ParseProperties(int indent);
  Ref<TYAMLTagInfo> ResolveTag(TextView text) const;
  Ref<TYAMLValue> Finish(TYAMLValue* parent, const TProperties& own, Ref<TYAMLValue> value, uint64_t sizeBefore);
  Ref<TYAMLValue> ToSet(TYAMLValue* parent, const Ref<TYAMLValue>& value);
  void RegisterAnchor(const Text& name, Ref<TYAMLValue> value, uint64_t size);
  Text KeyText(const TProperties& key);
  Text KeyOf(const Ref<TYAMLValue>& value);

  void ClearDirectives();
  void ProcessDirective();
  void ParseYAMLDirective(TextView arguments);
  void ParseTAGDirective(TextView arguments);

  void AddSize(uint64_t size);
  template <class T> Ref<T> NewCollection(TYAMLValue* parent, const TYAMLTag& tag);
  void TakeLineComment(TYAMLValue& value);
  [[noreturn]] void RaiseError(TextView message) const;
  [[noreturn]] void RaiseUnexpected() const;
  [[noreturn]] void RaiseComplexKey() const;

  const TYAMLParserOptions& FOptions;
  const bool FJSONMode;
  TYAMLLexer FLexer;
  const TYAMLToken* FToken = nullptr;
  std::map<Text, TAnchored, std::less<>> FAnchors;
  Ref<TYAMLVersionDirective> FYAMLVersion;
  bool FHasYAMLDirective = false;
  TYAMLTagDirectives FTagDirectives;
  bool FIsDocumentLevel = true;  // no comment has been given to a collection yet
  uint64_t FSize = 0;            // of all values and keys, those behind aliases counted each time
  int FDepth = 0;
  int FLevels = 1, FColumn = 0;  // of indentation, and the deepest of them
};

}  // namespace Orvane
