#pragma once

#include "Core/Actions/CommandLineBuilder.h"
#include "Core/Utils/Strings/StringLines.h"
#include "Core/Utils/Strings/StringQuotes.h"
#include "Runtime/CommandLine.h"

#include <algorithm>

// Paths as the programs of this package take them. Projects may write them as on Windows.
namespace Orvane::Java {

inline Text NativePath(TextView path) { return PathForProgram(StripQuotes(Trim(path))); }

// Turns a list such as "lib\a.jar;;/b" into "lib/a.jar:/b". Each path may also have a line of its own.
inline Text NativePathList(TextView list) {
  std::vector<Text> paths = Split(ListInOneLine(list), u';');
  std::ranges::transform(paths, paths.begin(), NativePath);
  std::erase(paths, Text());
  return Join(paths, u":");
}

// "-d /out", unless there is no path.
inline void AddPathOption(TCommandLine& line, TextView option, const TExpanded& path) {
  if (!path.empty())
    line.AddArgument(path.Changed([&](const Text& text) { return Concat({option, u" ", QuoteArgument(text)}); }));
}

}  // namespace Orvane::Java
