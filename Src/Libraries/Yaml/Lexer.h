#pragma once

#include "Libraries/Yaml/CharUtils.h"
#include "Libraries/Yaml/Forward.h"
#include "Runtime/Enumeration.h"
#include "Runtime/Object.h"

#include <climits>

namespace Orvane {

enum class TYAMLTokenKind {
  tkEOF, tkValue, tkSequenceItem, tkColon, tkComma, tkLBracket, tkRBracket, tkLBrace, tkRBrace, tkQuotedString,
  tkLiteral, tkFolded, tkDirective, tkDocStart, tkDocEnd, tkAnchor, tkAlias, tkTag, tkSetItem
};
// As messages name them.
inline void Describe(EnumBuilder<TYAMLTokenKind>& e) {
  e.Members(u"EOF Value SequenceItem Colon Comma LBracket RBracket LBrace RBrace QuotedString "
            u"Literal Folded Directive DocStart DocEnd Anchor Alias Tag SetItem");
}

struct TYAMLToken {
  TYAMLTokenKind Kind = TYAMLTokenKind::tkEOF;
  TextView Value;  // decoded; only until the next token is read
  int Line = 0;
  int Column = 0;            // from 0
  bool IsFirstOnLine = false;
  bool IsKey = false;        // on the same line, the ":" of a pair follows
};

struct TYAMLComment {
  TextView Value;
  int Line;
};

// Cuts YAML or JSON text into tokens. Scalars come out as the texts they stand for.
class TYAMLLexer {
public:
  // Where only a key can stand, and no scalar of several lines.
  static constexpr int OnlyKeys = INT_MAX;

  TYAMLLexer(Ref<TInputReader> reader, bool jsonMode);

  // `indent` is the column of the collection that the token stands in, -1 outside of all: the lines of a scalar go
  // on as long as they are indented deeper.
  const TYAMLToken& NextToken(int indent);
  void SkipColon();  // the one behind a key

  bool IsInFlow() const { return FFlowDepth > 0; }  // within brackets or braces
  int GetLine() const { return FLine; }  // of the end of the last token
  std::vector<TYAMLComment>& Comments() { return FComments; }  // those passed on the way
  size_t GetInputSize() const { return size_t(FEnd - FBegin); }

private:
  struct TPlace {
    const char16_t* At;
    const char16_t* LineStart;
    int Line;
  };

  void SkipToToken();
  void SkipComment();
  bool SkipLineBreak();
  void SkipBlanks() {
    while (IsOfClass(*FAt, ccWhitespace)) FAt++;
  }
  int SkipBlankLines();  // the number of line breaks
  void BeginLine();

  TYAMLTokenKind ReadToken(int indent);
  TYAMLTokenKind Indicator(TYAMLTokenKind kind, int length = 1);
  TYAMLTokenKind CloseFlow(TYAMLTokenKind kind);
  TYAMLTokenKind ReadName(TYAMLTokenKind kind, const char16_t* complaint);
  TYAMLTokenKind ReadTag();
  TYAMLTokenKind ReadDirective();

  TYAMLTokenKind ReadPlain(int indent);
  TextView ReadPlainLine();
  bool EndsPlain(const char16_t* start) const;
  bool ContinuesPlain(int indent) const;
  TYAMLTokenKind ReadDoubleQuoted();
  void ReadEscapedText();
  void ReadEscape();
  char32_t ReadHexEscape(size_t digits);
  void FoldEscapedBreak();
  TYAMLTokenKind ReadSingleQuoted();
  void FoldQuoted(size_t kept);
  int ReadBlockHeader(int indent, char16_t& chomping);
  TYAMLTokenKind ReadBlockScalar(int indent, bool folded);

  bool IsBreakOrEnd(const char16_t* at) const { return IsOfClass(*at, ccLineBreak) || at == FEnd; }
  bool EndsWord(const char16_t* at) const { return IsOfClass(*at, ccWhitespace) || IsBreakOrEnd(at); }
  // Whether a ":", "-" or "?" stands for itself; within a word it is part of that.
  bool IsIndicator(const char16_t* at) const {
    return EndsWord(at + 1) || (FFlowDepth > 0 && IsOfClass(at[1], ccFlowIndicator));
  }
  bool IsDocumentMarker() const;
  void FindColon(bool quoted);
  int Column() const { return int(FAt - FLineStart); }
  [[noreturn]] void RaiseError(TextView message) const;

  const Ref<TInputReader> FReader;
  const bool FJSONMode;
  const char16_t *FBegin, *FEnd;  // a 0 stands at the end
  const char16_t *FAt, *FLineStart;
  const char16_t* FContent = nullptr;  // the first character of this line that is no blank
  const char16_t* FColon = nullptr;
  int FLine = 1;
  int FFlowDepth = 0;  // open brackets and braces
  TYAMLToken FToken;
  Text FText;  // the token's value where it doesn't stand in the input like that
  std::vector<TYAMLComment> FComments;
};

}  // namespace Orvane
