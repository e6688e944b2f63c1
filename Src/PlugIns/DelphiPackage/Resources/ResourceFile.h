#pragma once

#include "Runtime/Text.h"

#include <optional>

// Compiled resources, as a project has them in its ".res" file.
namespace Orvane::Delphi {

struct TResource {
  Text Type, Name;  // a number stands as its digits
  Bytes Data;
};
std::vector<TResource> LoadResourceFile(TextView fileName);  // raises when the file is damaged

// The icon of that name as an icon file has it: a group of images, or a single one.
std::optional<Bytes> FindIcon(const std::vector<TResource>& resources, TextView name);
// What tells the system how to run the program, as XML.
std::optional<Text> FindManifest(const std::vector<TResource>& resources);

}  // namespace Orvane::Delphi
