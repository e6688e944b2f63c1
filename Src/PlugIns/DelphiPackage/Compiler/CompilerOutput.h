#pragma once

#include "Runtime/Text.h"

namespace Orvane::Delphi {

// What the compiler has told in its output, in English, French or German.
struct TCompilerCounts {
  int32_t Warnings = 0, Hints = 0, Errors = 0;
  Text ErrorLines;              // those of the standard output, each behind a line break
  int32_t Lines = 0;            // of the sources
  int32_t ImplicitImports = 0;  // units that a package takes in without naming them

  void Add(const Text& line, bool isErrorOutput);  // each line there is an error
};

}  // namespace Orvane::Delphi
