#pragma once

#include "Core/Serialization/StoredProject.h"
#include "Runtime/ClassInfo.h"

namespace Orvane {

// Properties as project files hold them, whatever the format.

// The text that a file must hold for the object to come back as it is, or nothing when it needs none.
std::optional<Text> GetStoredText(const TSerializableObject& object, const Property& property,
                                  const TStoredProject& project);
// The text of a value, in the clear.
Text GetPlainText(const TObject& object, const Property& property);

// The property that a file may set under this name, or null.
const Property* FindStoredProperty(const TObject& object, TextView name);
// Where the property can't take the text, it stays as it is, and the object keeps the text for a save. The
// answer is a complaint then, else empty. What can't be deciphered is no complaint: whoever loads a project
// looks through its unread secrets.
Text SetStoredText(TSerializableObject& object, const Property& property, const Text& text);

// The same for a property that no class declares; the name is without the prefix.
Text SetCustomText(TSerializableObject& object, TextView name, const Text& text);
// The object keeps the text for a property that it doesn't have. The answer is a complaint about that.
Text KeepUnknownProperty(TSerializableObject& object, TextView name, TextView text);

// What a file says of the properties of one object. They are set together, in the order in which the engine
// writes them: some decide about others, and people write them in any order. The names must stay until then.
class TReadProperties {
public:
  void Add(int line, TextView name, Text text);
  // Calls `warn` for each complaint, with its line.
  void SetTo(TSerializableObject& object, TCryptoAlgorithm algorithm,
             const std::function<void(int line, const Text& complaint)>& warn);

private:
  struct TRead {
    int Line;
    TextView Name;
    bool IsCustom;  // a package may define it; these come last
    Text Value;
  };
  std::vector<TRead> FRead;
};

// Calls `proc` for each property in the file that the class doesn't have. A save has to write it again.
void ForEachUnknownProperty(const TSerializableObject& object,
                            const std::function<void(const Text& name, const Text& text)>& proc);

}  // namespace Orvane
