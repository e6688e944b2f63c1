#pragma once

#include "Runtime/Object.h"
#include "Runtime/Text.h"

#include <vector>

namespace Orvane {

class TSerializableObject;

// A text in a file that a property can't take, or that has a name of no property.
struct TUnusedText {
  Text Name, Stored;
  // What the property was when the file was read: a later value takes the place of the text.
  Text Instead = {};
  bool IsSecret = false;  // it can't be deciphered
};

// What a file says of an object in vain. The object keeps it, and a save writes it again. So do copies of the
// object: a designer may put one in the place of the object to undo a change.
struct TUnusedContent {
  std::vector<TUnusedText> Texts;
  std::vector<Ref<TSerializableObject>> Objects;  // that the object has no use for
};

}  // namespace Orvane
