#pragma once

#include "Runtime/Text.h"

namespace Orvane {

struct ZipEntry {
  Bytes Name;
  Bytes Password;  // where there is one
};

// The module `Orvane.Zip`, whose function "Zip" gives these. It is loaded only when a project is zipped, since its
// library brings a whole library of cryptography along.
struct ZipFunctions {
  Bytes (*Pack)(const ZipEntry& entry, BytesView content);
  // The entry of that name, else the first one; empty when there is none.
  Bytes (*Unpack)(const ZipEntry& entry, BytesView archive, size_t maxSize);
};

}  // namespace Orvane
