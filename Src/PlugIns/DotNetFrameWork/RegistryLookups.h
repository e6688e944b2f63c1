#pragma once

#include "Runtime/Registry.h"

// Where installed tools and assemblies are. What isn't found is an empty text.
namespace Orvane::DotNet {

Text FindTypLib(const Text& guid, int32_t majorVersion, int32_t minorVersion, int32_t locale);
// The assembly that the maker of a type library has registered for it. Raises without a global cache.
Text FindPrimaryInterop(const Text& guid, int32_t majorVersion, int32_t minorVersion);
Text GetGACFolder();  // the global cache of assemblies
Text FindAssemblyKeyFolder(const Text& keyPath);  // as references of projects name a folder
// A program that is registered by its path, with "|" for "\": the first that has this in its name.
Text FindAssemblyPath(TextView fragment, const TRegistryKey& key);
Text FindProgramOfUser(TextView name);     // that was installed for the user alone
Text FindProgramOfMachine(TextView name);  // for everybody

}  // namespace Orvane::DotNet
