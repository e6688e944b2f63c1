#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// Lets the user choose a file or a folder. Also when it is cancelled, the selection is what was clicked last.
bool SelectFileOrDirectory(TextView caption, Text& selection, TextView mask);

// Lets the user collect names of files, which are typed or browsed for.
bool EditFileList(TextView caption, std::vector<Text>& files);

}  // namespace Orvane
