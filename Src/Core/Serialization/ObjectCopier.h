#pragma once

#include "Core/Serialization/SerializableObject.h"

namespace Orvane {

// A copy of an object and its children: all that a file would hold, and the properties that are stored only
// if forced. IDs are kept. Children for which `includes` answers false are left out, with all that they have.
Ref<TSerializableObject> CopyObject(TSerializableObject& source, const Ref<TSerializableObject>& root,
                                    const std::function<bool(const TSerializableObject& child)>& includes = {});

// Gives a new object of the same class the properties that a file would hold, and those that are stored only if
// forced.
void CopyProperties(const TObject& source, TObject& copy);

}  // namespace Orvane
