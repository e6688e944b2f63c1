#pragma once

#include "Runtime/Text.h"

struct stat;

namespace Orvane {

// In a folder that everybody may write to, such as /tmp, other users may have planted links and files. There we trust
// only what belongs to us, to root or to the owner of the folder.

bool IsTrusted(const struct stat& item, const struct stat& folder);
bool IsPlanted(TextView path);  // there is something that isn't trusted
// Raises for a planted link: it could lead us to a file that its owner may not change.
void RefuseForeignLink(TextView path);
[[noreturn]] void RaiseForForeignLink(TextView path);
// The same for each folder on the way from `folder` to `path` below it.
void RefuseForeignLinks(TextView folder, TextView path);
// Raises for an existing file that the system wouldn't let us make, since another user has put it into a folder
// for everybody, such as /tmp: who writes to it gives that user what is written.
void RefusePlantedFile(const Bytes& path, TextView attempt);

}  // namespace Orvane
