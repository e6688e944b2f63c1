#pragma once

#include "Core/Serialization/SerializableObject.h"

namespace Orvane {

// The objects that a reader has found, with their lines. What is wrong with some of them shows only when the whole
// project is there, such as a name that stands twice.
class TReadObjects {
public:
  using TWarn = std::function<void(int line, const Text& text)>;

  void Add(const Ref<TSerializableObject>& object, int line) { FRead.push_back({object, line}); }
  void TellMistakes(const TWarn& warn);  // in the order of the lines

private:
  struct TRead {
    Ref<TSerializableObject> Object;
    int Line;
  };
  std::vector<TRead> FRead;
};

}  // namespace Orvane
