#include "Runtime/NativePath.h"

#include "Runtime/Path.h"

namespace Orvane {

Bytes ToNativePath(TextView path) {
  Bytes native = ToUtf8(ReplaceAll(path, u"\\", u"/"));
  // Drives and network folders are not to be had. Taken as they stand, "C:\out" would lie in the folder of the
  // process and "\\srv\x" in /srv; below a device nothing is found, and nothing can be made.
  bool isForeign = Path::IsAbsolute(path) && Path::IgnoresCase(path);
  return isForeign ? "/dev/null/" + native : native;
}

}  // namespace Orvane
