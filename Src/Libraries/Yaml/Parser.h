#pragma once

#include "Libraries/Yaml/Document.h"
#include "Libraries/Yaml/Lexer.h"

#include <map>

namespace Orvane {

// Builds documents from YAML, or from JSON where the options say so. One parser reads one text, once.
class TYAMLParser {
public:
  TYAMLParser(Ref<IInputReader> reader, const IYAMLParserOptions& options);

  Ref<IYAMLDocument> Parse();  // the first document
  std::vector<Ref<IYAMLDocument>> ParseAll();  // at least one

private:
  // Where a value stands: that decides where a block collection can begin, and where the value ends.
  enum class TSlot { Root, Item, PairValue, Flow };
  // What can stand before a value: "!tag" and "&anchor".
  struct TProperties {
    Ref<IYAMLTagInfo> Tag;
    Text Anchor;
    int Line = 0;
  };
  struct TAnchored {
    Ref<IYAMLValue> Value;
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
  Ref<IYAMLDocument> ParseDocument();
  Ref<IYAMLValue> ParseRoot();
  [[noreturn]] void RaiseLeftOver(TYAMLTokenKind first);

  Ref<IYAMLValue> ParseNode(IYAMLValue* parent, int indent, TSlot slot);
  bool IsOutside(int indent, TSlot slot, bool hasProperties) const;
  Ref<IYAMLValue> ParseContent(IYAMLValue* parent, int indent, bool startsBlock, const TProperties& own);
  Ref<IYAMLValue> ParsePairs(IYAMLValue* parent, int column, bool startsBlock, const TYAMLTag& tag,
                             const TProperties& key);
  Ref<IYAMLValue> ParseScalar(IYAMLValue* parent, const TYAMLTag& tag);
  TYAMLValueType KindOfPlain();
  TYAMLValueType KindOfJSONLiteral();
  Ref<IYAMLValue> ParseAlias();
  Ref<IYAMLValue> MakeNull(IYAMLValue* parent, const TYAMLTag& tag = {});

  Ref<IYAMLValue> ParseSequence(IYAMLValue* parent, int column, const TYAMLTag& tag);
  Ref<IYAMLValue> ParseSet(IYAMLValue* parent, int column, const TYAMLTag& tag);
  Ref<IYAMLValue> ParseMapping(IYAMLValue* parent, int column, const TYAMLTag& tag, const TProperties& firstKey);
  void ParsePair(IYAMLMapping& mapping, int column, TProperties key);
  void ParsePairValue(IYAMLMapping& mapping, int column, Text key, bool merges, TSlot slot);
  bool AtPair(int column) const;
  void Merge(IYAMLMapping& mapping, const Ref<IYAMLValue>& value);

  Ref<IYAMLValue> ParseFlowSequence(IYAMLValue* parent, const TYAMLTag& tag);
  Ref<IYAMLValue> ParseFlowMapping(IYAMLValue* parent, const TYAMLTag& tag);
  void ParseFlowPair(IYAMLMapping& mapping, TProperties key);
  Text ParseFlowKey(const TProperties& key);
  void CloseFlow(IYAMLValue& collection);

  TProperties ParseProperties(int indent);
  Ref<IYAMLTagInfo> ResolveTag(TextView text) const;
  Ref<IYAMLValue> Finish(IYAMLValue* parent, const TProperties& own, Ref<IYAMLValue> value, uint64_t sizeBefore);
  Ref<IYAMLValue> ToSet(IYAMLValue* parent, const Ref<IYAMLValue>& value);
  void RegisterAnchor(const Text& name, Ref<IYAMLValue> value, uint64_t size);
  Text KeyText(const TProperties& key);
  Text KeyOf(const Ref<IYAMLValue>& value);

  void ClearDirectives();
  void ProcessDirective();
  void ParseYAMLDirective(TextView arguments);
  void ParseTAGDirective(TextView arguments);

  void AddSize(uint64_t size);
  template <class T> Ref<T> NewCollection(IYAMLValue* parent, const TYAMLTag& tag);
  void TakeLineComment(IYAMLValue& value);
  [[noreturn]] void RaiseError(TextView message) const;
  [[noreturn]] void RaiseUnexpected() const;
  [[noreturn]] void RaiseComplexKey() const;

  const IYAMLParserOptions& FOptions;
  const bool FJSONMode;
  TYAMLLexer FLexer;
  const TYAMLToken* FToken = nullptr;
  std::map<Text, TAnchored, std::less<>> FAnchors;
  Ref<IYAMLVersionDirective> FYAMLVersion;
  bool FHasYAMLDirective = false;
  TYAMLTagDirectives FTagDirectives;
  bool FIsDocumentLevel = true;  // no comment has been given to a collection yet
  uint64_t FSize = 0;            // of all values and keys, those behind aliases counted each time
  int FDepth = 0;
  int FLevels = 1, FColumn = 0;  // of indentation, and the deepest of them
};

}  // namespace Orvane
