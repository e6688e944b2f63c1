#pragma once

#include "Runtime/Registry.h"

namespace Orvane::Delphi {

// Where a tool has written that it is installed. Those of this package are 32-bit programs; what people write
// by hand stands where all see it.
inline TRegistryKey InstalledToolKey(const Text& path) {
  const TRegistryKey key(TRegistryRoot::HKEY_LOCAL_MACHINE, path, TRegistryView::Bits32);
  return key.Exists() ? key : TRegistryKey(TRegistryRoot::HKEY_LOCAL_MACHINE, path);
}

}  // namespace Orvane::Delphi
