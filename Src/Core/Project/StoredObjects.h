#pragma once

#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Serialization/StoredProject.h"

namespace Orvane {

class TStream;

// What the readers and writers of all project formats do with an object.

// An object that a reader is about to fill. Its parent adopts it when it is complete.
Ref<TSerializableObject> CreateStoredObject(const ClassInfo& type, const Ref<TSerializableObject>& parent,
                                            const Ref<TSerializableObject>& root, TextView originalClass = {});

// Creates the object that a file names. If there is no class of that name, the host is asked. When it goes
// on, the object keeps what the file has in it. The error message begins with the place.
Ref<TSerializableObject> CreateNamedObject(const TNamedClass& named, const Ref<TSerializableObject>& parent,
                                           const Ref<TStoredProject>& project, TextView place);
// The last step of it, for a name that the host has been asked about.
Ref<TSerializableObject> CreatePlaceholder(TextView name, const Ref<TSerializableObject>& parent,
                                           const Ref<TSerializableObject>& root);
// The warning, when the host goes on without the class.
inline Text UnknownClassWarning(TextView name) { return Concat({u"there is no class ", name}); }
// Adds an object to its parent when it is read. If the parent has no use for it, it keeps it for the
// next save. Returns a complaint about that, or about a script that nothing runs; else an empty text.
Text AddReadObject(TSerializableObject& parent, const Ref<TSerializableObject>& object,
                   const TNamedClass& named);

// For as long as it lives, the object knows that it is being written.
class WritingScope {
public:
  explicit WritingScope(TSerializableObject& object) : FObject(object) {
    FObject.SetObjectStates({TObjectState::osWriting});
  }
  ~WritingScope() { FObject.SetObjectStates({}); }
  WritingScope(const WritingScope&) = delete;

private:
  TSerializableObject& FObject;
};

// Writes what `write` gives into the stream; false, and nothing is written, when it fails.
bool WriteIfWhole(TStream& stream, const std::function<Bytes()>& write);

}  // namespace Orvane
