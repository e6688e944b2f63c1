#include "Core/ProjectObjects/FileSets/FilePattern.h"

#include "Runtime/FileSystem.h"
#include "Runtime/Path.h"

namespace Orvane {

TFilePattern SplitPattern(TextView item, TPatternUse use) {
  Text text = ReplaceAll(Trim(item), u"/", u"\\");
  size_t maskStart = text.rfind(u'\\') + 1;
  TextView folder = TextView(text).substr(0, maskStart);
  while (folder.ends_with(u'\\')) folder.remove_suffix(1);

  TFilePattern pattern;
  pattern.Mask = text.substr(maskStart);
  if (pattern.Mask.empty() && use == TPatternUse::Include) pattern.Mask = u"*.*";
  if (folder.starts_with(u'\\')) pattern.StartFolder = folder;
  else if (!folder.empty()) pattern.FolderFilter = Concat({u"\\", folder, u"\\"});
  return pattern;
}

bool FitsNoFolder(const TFilePattern& pattern, TPatternUse use, const Text& baseFolder) {
  const bool hasStart = !pattern.StartFolder.empty();
  const Text names = hasStart ? pattern.StartFolder + u"\\" : pattern.FolderFilter;
  const auto has = [&](TextView part) { return names.find(part) != Text::npos; };
  const bool isList = names.starts_with(u"\\\"\\");  // of the files in another set
  if (has(u"*") || has(u"?") || isList) return true;
  // A search opens the folder that it starts in. All others are compared by their names.
  const bool isOpened = hasStart && use == TPatternUse::Include;
  if (!isOpened && (has(u"\\\\") || has(u"\\.\\") || has(u"\\..\\"))) return true;
  // What begins with the base folder, as "$(Src)/conf/", is looked for below that folder once more.
  const Text base = Path::WithoutSeparator(baseFolder), start = hasStart ? base : u"\\" + base;
  const Text path = names + pattern.Mask;
  const bool repeatsBase = start.size() > 1 && Path::IsWithin(path, start);
  if (!repeatsBase || FileSystem::DirectoryExists(Path::Join(base, names))) return false;
  // A relative path may mean folders deeper down, such as "src/lib/src/gen", unless it leads to one from here.
  return hasStart || (path.size() > start.size() + 1 && FileSystem::DirectoryExists(names.substr(1)));
}

}  // namespace Orvane
