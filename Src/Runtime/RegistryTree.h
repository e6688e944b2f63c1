#pragma once

#include "Runtime/Registry.h"

#include <map>

namespace Orvane {

// A key's path in its one form: "\Software\Tool", and empty for the root itself. Raises for control
// characters.
Text RegistryPath(TextView path);

// Ignoring case, and with the backslash before all other characters, so that a key's subkeys follow it at
// once.
struct RegistryOrder {
  using is_transparent = void;
  bool operator()(TextView a, TextView b) const;
};

// The content of one root: all keys by their whole paths ("\Software\Tool"), each with its values. With a key
// there are always those above it.
class RegistryTree {
public:
  using Values = std::map<Text, RegistryValue, RegistryOrder>;
  using Keys = std::map<Text, Values, RegistryOrder>;

  const Values* Find(TextView path) const;
  std::vector<Text> SubkeyNames(TextView path) const;
  const Keys& All() const { return FKeys; }

  Values& Create(TextView path);
  void Delete(TextView path);  // with its subkeys
  void Merge(const RegistryTree& other);

private:
  // The first key behind `path` and all its subkeys.
  Keys::const_iterator EndOf(TextView path) const;

  Keys FKeys{{Text(), Values()}};
};

using RegistryTrees = std::map<TRegistryRoot, RegistryTree>;

// The form that ImportRegistry describes.
Text FormatRegistry(TRegistryRoot root, const RegistryTree& tree);
RegistryTrees ParseRegistry(TextView text);

}  // namespace Orvane
