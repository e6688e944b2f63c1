#include "Core/Project/ReadObjects.h"

#include <algorithm>

namespace Orvane {

void TReadObjects::TellMistakes(const TWarn& warn) {
  // Readers add an object behind its children.
  std::ranges::stable_sort(FRead, {}, &TRead::Line);
  for (auto& [object, line] : FRead)
    object->TellMistakes([&](const Text& mistake) { warn(line, mistake); });
}

}  // namespace Orvane
