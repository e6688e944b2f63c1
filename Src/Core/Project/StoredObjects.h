#pragma once

#include "Core/Serialization/StoredProject.h"

namespace Orvane {

class TStream;

// What the readers and writers of all project formats do with an object.

// An object that a reader is about to fill. Its parent adopts it when it is complete.
Ref<TSerializableObject> CreateStoredObject(const ClassInfo& type, const Ref<TSerializableObject>& parent,
                                            const Ref<TSerializableObject>& root, TextView originalClass = {});

// The same for the name in the file. Where that leads to no class, the host is asked; the object keeps what
// is in it then. The error begins with the place.
Ref<TSerializableObject> CreateNamedObject(TextView name, const Ref<TSerializableObject>& parent,
                                           const Ref<TStoredProject>& project, TextView place);
// For a host that goes on.
inline Text UnknownClassWarning(TextView name) { return Concat({u"there is no class ", name}); }
// Hands it over when it is read. Where the parent has no use for it, the project keeps it. The answer is a
// complaint then, else empty; also for a script that nothing runs.
Text AddReadObject(TSerializableObject& parent, const Ref<TSerializableObject>& object, TextView name,
                   TStoredProject& project);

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
