/*
 * Keeps one encoding name for the whole program and turns it into an encoding on each request.
 */
#include "Core/Serialization/FileEncoding.h"

namespace Orvane {

namespace {

Text FileEncoding = u"UTF-16";

}  // namespace

void AssignFileEncoding(const Text& name) { FileEncoding = name; }

const TEncoding& GetDefaultFileEncoding() {
  return FileEncoding == u"UTF-8" ? TEncoding::Utf8() : TEncoding::Unicode();
}

}  // namespace Orvane
