#pragma once

#include "Core/Serialization/StoredProject.h"
#include "Runtime/ClassInfo.h"

namespace Orvane {

// Properties as project files hold them, whatever the format.

// Before the names of properties that no class declares.
inline constexpr TextView CustomPropertyPrefix = u"as.";

// The text that a file must hold for the object to come back as it is, or nothing when it needs none.
std::optional<Text> GetStoredText(const TSerializableObject& object, const Property& property,
                                  const TStoredProject& project);
// The text of a value, in the clear.
Text GetPlainText(const TObject& object, const Property& property);

// The property that a file may set under this name, or null.
const Property* FindStoredProperty(const TObject& object, TextView name);
// A value that the class refuses is reported on the standard output, and the object keeps what it has. What
// can't be deciphered is kept by the project.
void SetStoredText(TSerializableObject& object, const Property& property, TextView text);
// The same for a text as GetStoredText gives it, which may be enciphered.
void SetStoredText(TSerializableObject& object, const Property& property, const Text& text,
                   TCryptoAlgorithm algorithm);

}  // namespace Orvane
