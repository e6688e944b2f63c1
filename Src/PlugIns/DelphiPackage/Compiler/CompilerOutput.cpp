/*
 * Sorts the compiler's output line by line into counts of errors, warnings, hints and implicit
 * imports, by looking for phrases in three languages.
 */
#include "PlugIns/DelphiPackage/Compiler/CompilerOutput.h"

#include "Runtime/Numbers.h"

namespace Orvane::Delphi {

static int32_t CountIn(const Text& line, std::initializer_list<TextView> patterns) {
  int32_t count = 0;
  // Adds one for each pattern found, however often it occurs in the line.
  for (TextView pattern : patterns) count += line.find(pattern) != Text::npos;
  return count;
}

void TCompilerCounts::Add(const Text& line, bool isErrorOutput) {
  // Stands before the early return, so these imports are counted on both outputs.
  ImplicitImports += CountIn(line, {u"implicitly imported into package"});
  if (isErrorOutput) {
    Errors++;
    return;
  }
  Warnings += CountIn(line, {u") Warning: ", u") Avertissement: ", u") Warnung: "});
  Hints += CountIn(line, {u") Hint: ", u") Conseil: ", u") Hinweis: "});
  const int32_t errors = CountIn(line, {u") Error: E", u") Fatal: F", u") Fehler: E", u") Fataler: F"});
  if (errors > 0) ErrorLines += Concat({CrLf, line});
  Errors += errors;
  size_t end = line.find(u" lines, ");
  if (end == Text::npos) end = line.find(u" zeilen, ");
  // The number has to fill the line up to the phrase: "1234 lines, ..." gives 1234. Other text
  // there gives 0, and a later match replaces the earlier number.
  if (end != Text::npos) Lines = TryInt32(line.substr(0, end)).value_or(0);
}

}  // namespace Orvane::Delphi
