#include "Core/Serialization/FileEncoding.h"

namespace Orvane {

Text FileEncoding = u"UTF-16";

const TEncoding& GetDefaultFileEncoding() {
  return FileEncoding == u"UTF-8" ? TEncoding::Utf8() : TEncoding::Unicode();
}

}  // namespace Orvane
