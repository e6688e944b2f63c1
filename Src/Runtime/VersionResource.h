#pragma once

#include "Runtime/Text.h"

#include <array>
#include <optional>

namespace Orvane {

class TStream;

// What a program for Windows says of its version.
struct VersionResource {
  struct FixedInfo {
    uint32_t Signature;
    std::array<uint16_t, 4> FileVersion;  // major, minor, release, build
  };
  std::optional<FixedInfo> Fixed;
  std::vector<std::pair<Text, Text>> Strings;  // in the first of its languages

  Text GetString(TextView name) const;  // ignoring case; empty when there is none
};

// Nothing when the file can't be read, is no such program, or doesn't say.
std::optional<VersionResource> ReadVersionResource(TextView fileName);
std::optional<VersionResource> ReadVersionResource(TStream& file);

}  // namespace Orvane
