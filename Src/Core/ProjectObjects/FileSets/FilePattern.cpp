#include "Core/ProjectObjects/FileSets/FilePattern.h"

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

}  // namespace Orvane
