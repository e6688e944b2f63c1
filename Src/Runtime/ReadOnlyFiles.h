#pragma once

#include "Runtime/Text.h"

struct stat;

namespace Orvane {

// A file that nobody may write to stays as it is, unless the user asks for its end. The system sees that otherwise:
// root may change any file, and who may write to a folder may delete all files in it.
bool IsReadOnly(const struct stat& file);
// The same for a name in an open folder, or AT_FDCWD. A link isn't read-only.
bool IsReadOnly(int folder, const char* name);
[[noreturn]] void RaiseForReadOnly(TextView attempt);

}  // namespace Orvane
