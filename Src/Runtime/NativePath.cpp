#include "Runtime/NativePath.h"

#include "Runtime/Path.h"

namespace Orvane {
namespace {

// Some texts would lead to another file: the system stops at a zero character, and half a character becomes
// U+FFFD.
bool CanBeFileName(TextView path) {
  for (size_t i = 0; i < path.size(); i++)
    if (path[i] == u'\0' || IsLoneSurrogate(path, i)) return false;
  return true;
}

}  // namespace

Bytes ToNativePath(TextView path) {
  Bytes native = ToUtf8(ReplaceAll(path, u"\\", u"/"));
  // Drives and network folders are not to be had. Taken as they stand, "C:\out" would lie in the folder of the
  // process and "\\srv\x" in /srv; below a device nothing is found, and nothing can be made.
  bool isForeign = Path::IsAbsolute(path) && Path::IgnoresCase(path);
  return isForeign || !CanBeFileName(path) ? "/dev/null/" + native : native;
}

}  // namespace Orvane
