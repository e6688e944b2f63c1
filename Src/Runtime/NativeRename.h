#pragma once

#include "Runtime/FileSystem.h"

namespace Orvane {

// As rename(2). Where existing files resist, so does one that others make in this very moment: the error is EEXIST.
int NativeRename(const Bytes& from, const Bytes& to, TExistingFile existing);

}  // namespace Orvane
