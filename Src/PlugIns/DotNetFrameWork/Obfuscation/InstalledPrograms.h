#pragma once

#include "PlugIns/DotNetFrameWork/RegistryLookups.h"

// Where installers have put a program, by a part of its name; empty when they haven't.
namespace Orvane::DotNet {

inline Text FindProgramOfUser(TextView name) {
  return FindAssemblyPath(
      name, TRegistryKey(TRegistryRoot::HKEY_CURRENT_USER, u"SOFTWARE\\Microsoft\\Installer\\Assemblies"));
}

inline Text FindProgramOfMachine(TextView name) {
  return FindAssemblyPath(name, TRegistryKey(TRegistryRoot::HKEY_CLASSES_ROOT, u"Installer\\Assemblies"));
}

}  // namespace Orvane::DotNet
