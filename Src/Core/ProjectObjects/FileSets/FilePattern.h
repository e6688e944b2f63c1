#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// What the text of a pattern says. Folders are written with "\", whatever separates them in the text.
//
//   *.txt          the mask alone
//   sub\*.txt      in folders named "sub", wherever they are
//   \sub\*.txt     in the folder "sub" of the base folder
//   sub\           all that is in such folders
struct TFilePattern {
  Text StartFolder;   // "\sub"
  Text FolderFilter;  // "\sub\"
  Text Mask;          // empty: a pattern for whole folders
};

// Patterns that include files mean all files where they have no mask.
enum class TPatternUse { Include, Exclude };
TFilePattern SplitPattern(TextView item, TPatternUse use);

// Whether no folder can be the one that the pattern names, as in "**/*.h", or in a whole path.
bool FitsNoFolder(const TFilePattern& pattern, TPatternUse use, const Text& baseFolder);

}  // namespace Orvane
