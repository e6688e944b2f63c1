#pragma once

#include "Runtime/NameSearch.h"
#include "Runtime/Object.h"

#include <vector>

namespace Orvane {

// The names of what is being worked on, so that nothing is begun within itself.
class TPMAntiRecursionStack : public TObject {
public:
  bool Push(TextView name) {  // false when it is there already, in any letter case
    if (IsOneOf(name, FNames)) return false;
    FNames.emplace_back(name);
    return true;
  }
  Text Pop() {  // the name pushed last; empty when there is none
    if (FNames.empty()) return {};
    Text name = std::move(FNames.back());
    FNames.pop_back();
    return name;
  }
  void Clear() { FNames.clear(); }

private:
  std::vector<Text> FNames;
};

namespace TAntiRecursionStack {
inline Ref<TPMAntiRecursionStack> CreateStack() { return Make<TPMAntiRecursionStack>(); }
}  // namespace TAntiRecursionStack

}  // namespace Orvane
