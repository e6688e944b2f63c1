#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// Texts as the system wants them for a program: pointers to characters, and a null pointer at the end.
class SystemStrings {
public:
  explicit SystemStrings(std::vector<Bytes> strings) : FStrings(std::move(strings)) {
    for (Bytes& string : FStrings) FPointers.push_back(string.data());
    FPointers.push_back(nullptr);
  }
  SystemStrings(const SystemStrings&) = delete;
  char* const* Get() const { return FPointers.data(); }

private:
  std::vector<Bytes> FStrings;
  std::vector<char*> FPointers;
};

}  // namespace Orvane
