#pragma once

#include "Core/Scripting/VBScript/Lexer.h"

namespace Orvane::VBScript {

// Counts how deep statements and expressions stand in each other: the functions that read and run them call
// themselves as often.
class Nesting {
public:
  Nesting(int& depth, const Token& where) : FDepth(depth) {
    constexpr int deepest = 200;
    if (FDepth >= deepest) RaiseSyntax(u"Nested too deeply", where);
    FDepth++;
  }
  Nesting(const Nesting&) = delete;
  ~Nesting() { FDepth--; }

private:
  int& FDepth;
};

}  // namespace Orvane::VBScript
