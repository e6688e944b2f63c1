#include "Runtime/NativePath.h"

namespace Orvane {

Bytes ToNativePath(TextView path) { return ToUtf8(ReplaceAll(path, u"\\", u"/")); }

}  // namespace Orvane
