#pragma once

#include "Runtime/Registry.h"

namespace Orvane::Delphi {

// The key where a tool has written that it is installed. The tools of this package are 32-bit programs.
// Entries that people write by hand are in the common key.
inline TRegistryKey InstalledToolKey(const Text& path) {
  const TRegistryKey key(TRegistryRoot::HKEY_LOCAL_MACHINE, path, TRegistryView::Bits32);
  return key.Exists() ? key : TRegistryKey(TRegistryRoot::HKEY_LOCAL_MACHINE, path);
}

// Tells users what to set when a tool is missing.
inline Text SourceOfPath(TextView tool, TextView variable) {
  return Concat({u"The path of ", tool, u" is taken from the variable ", variable});
}

}  // namespace Orvane::Delphi
