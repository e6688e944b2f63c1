#pragma once

#include "Core/Serialization/StoredProject.h"
#include "Core/Variables/Forward.h"

namespace Orvane {

// The objects that a reader has found, with their lines. What is wrong with some of them shows only when the whole
// project is there, such as an ID that stands twice.
class TReadObjects {
public:
  using TWarn = std::function<void(int line, const Text& text)>;

  void Add(const Ref<TSerializableObject>& object, int line);  // one that its parent has accepted
  // Tells what is wrong, line by line. Where two targets or two actions have one ID, the later one gets another:
  // what refers to the ID means the first.
  void Check(const TStoredProject& project, const TWarn& warn);

private:
  struct TRead {
    Ref<TSerializableObject> Object;
    int Line;
    const TVariableNamespace* Variables;  // the list that a variable stands in; else null
  };
  std::vector<TRead> FRead;
};

}  // namespace Orvane
