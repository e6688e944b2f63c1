#pragma once

#include "Core/Parsing/TextReader.h"
#include "Core/Parsing/Token.h"

namespace Orvane {

// The base of lexers. `Kind` enumerates the tokens; tkLineEnd and tkEOF are among them. A lexer overrides
// `Next`: it reads the characters of one token and then calls `CreateToken`, which knows where it stands.
template <class Kind>
class TBaseLexer {
public:
  using TokenKind = Kind;

  explicit TBaseLexer(TTextReader& reader) : FReader(reader) { Reset(); }
  virtual ~TBaseLexer() = default;

  virtual TToken<Kind> Next() = 0;  // at the end of the text it is tkEOF, as often as one asks
  // The token that `Next` will give. A lexer with modes of its own overrides it to leave them as they are.
  virtual TToken<Kind> PeekNext() {
    TLexerState state = FState;
    int offset = FReader.GetOffset(), line = FReader.GetLine();
    TToken<Kind> token = Next();
    FState = state;
    FReader.SetOffset(offset);
    FReader.SetLine(line);
    return token;
  }
  Kind PeekNextID() { return PeekNext().GetTokenKind(); }

  void Reset() {
    FReader.SetOffset(1);
    FState = {};
  }

  // Places to come back to, the last one first.
  void Push() {
    FStack.push_back(FState);
    FReader.Push();
  }
  void Pop() {
    if (FStack.empty()) return;
    FState = FStack.back();
    FStack.pop_back();
    FReader.Pop();
  }
  void Drop() {
    if (FStack.empty()) return;
    FStack.pop_back();
    FReader.Drop();
  }

  int GetOffset() const { return FReader.GetOffset(); }
  int GetCurrentLine() const { return FState.Line; }
  int GetCurrentChar() const { return GetOffset() - FState.LineStartOffset; }  // of the character read last
  TTextPosition TextPosition() const { return {GetOffset(), GetCurrentLine(), GetCurrentChar()}; }
  bool IsAtStart() const { return FReader.GetIsAtStart(); }
  bool IsAtEnd() const { return FReader.GetIsAtEnd(); }
  TextView SubString(int offset, int count) const { return FReader.SubString(offset, count); }

protected:
  TTextReader& Reader() { return FReader; }

  // The token that ends where the reader stands.
  TToken<Kind> CreateToken(Kind kind, TextView displayString = {}) {
    int start = FState.TokenStartOffset, end = GetOffset();
    TTextPosition from{start, FState.Line, start - FState.LineStartOffset + 1};
    if (kind == Kind::tkLineEnd) {
      FState.Line++;
      FState.LineStartOffset = end;
    }
    // An end is named by the last character of the token; that of a line end by the first one behind it.
    TTextPosition to{end, FState.Line, kind == Kind::tkLineEnd ? 1 : end - FState.LineStartOffset};
    FState.TokenStartOffset = end;
    return {FState.TokenIndex++, {from, to}, kind, SubString(start, end - start), displayString};
  }
  void IncTokenStart() { FState.TokenStartOffset++; }  // the character just read belongs to no token

private:
  struct TLexerState {
    int TokenIndex = 1;  // of the next token, as its start
    int TokenStartOffset = 1;
    int Line = 1;
    int LineStartOffset = 1;
  };

  TTextReader& FReader;
  TLexerState FState;
  std::vector<TLexerState> FStack;
};

}  // namespace Orvane
