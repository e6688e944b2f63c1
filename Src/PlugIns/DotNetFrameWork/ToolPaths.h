#pragma once

#include "Core/Actions/Action.h"
#include "Core/Actions/CommandLineBuilder.h"
#include "Core/Utils/Strings/StringQuotes.h"
#include "Runtime/CommandLine.h"
#include "Runtime/Path.h"

namespace Orvane::DotNet {

// What users may have put in quotes, such as a path.
inline TExpanded ExpandUnquoted(const TPMAction& action, TextView setting, const Text& text) {
  return action.Expand(setting, text).Changed(StripQuotes);
}

// Tools are started in the folder of a file that they work with.
inline TExpanded ExpandFolderOf(const TPMAction& action, TextView setting, const Text& file) {
  return ExpandUnquoted(action, setting, file).Changed(Path::Folder);
}
// Such tools need the whole path of that file, since a relative path begins in our folder, not in theirs. What else
// they read may lie where they start: that goes through PathOfInput.
inline TExpanded WholePath(const TExpanded& file) {
  return file.Changed(
      [](const Text& path) { return PathForProgram(Path::Absolute(StripQuotes(Trim(path)))); });
}
inline void AddFileArgument(TCommandLine& line, TextView option, const TExpanded& file) {
  if (file.empty()) return;
  line.AddArgument(WholePath(file).Changed([&](const Text& path) { return PathArgument(option, path); }));
}

// A type library as tools take it: "controls.dll\2" is the second one in that file.
inline Text TypeLibraryForProgram(const Text& library) {
  const Text file = Path::WithoutSeparator(Path::Folder(library)), number = Path::Name(library);
  const bool hasNumber = !Path::Extension(file).empty() && !number.empty() &&
                         number.find_first_not_of(u"0123456789") == Text::npos;
  return hasNumber ? Concat({PathForProgram(file), u"\\", number}) : PathForProgram(library);
}

}  // namespace Orvane::DotNet
