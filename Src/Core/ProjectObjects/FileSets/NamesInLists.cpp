#include "Core/ProjectObjects/FileSets/NamesInLists.h"

#include "Runtime/Exceptions.h"
#include "Runtime/FileSystem.h"
#include "Runtime/LineBreaks.h"

namespace Orvane {

void RefuseLineBreakInName(TextView path) {
  if (!HasLineBreak(path)) return;
  const Text shown = ReplaceAll(ReplaceAll(path, u"\r", u"\\r"), u"\n", u"\\n");
  throw Exception(Concat({u"There is a line break in the name \"", shown,
                          u"\", so a list can't have a line for each file: rename it, or leave it out"}));
}

void RefuseNameOfSeveralLines(const TExpanded& line) {
  if (line.FileNames == TFileNames::None || !HasLineBreak(line.Value)) return;
  constexpr TextView signs = u"\r\n";
  TextView name = line.Value;
  name.remove_prefix(std::min(name.find_first_not_of(signs), name.size()));
  name = name.substr(0, name.find_last_not_of(signs) + 1);
  // A text with the names of several files is no file.
  if (HasLineBreak(name) && FileSystem::Find(name, false)) RefuseLineBreakInName(name);
}

}  // namespace Orvane
