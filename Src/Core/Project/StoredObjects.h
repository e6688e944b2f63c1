#pragma once

#include "Core/Serialization/SerializableObject.h"

namespace Orvane {

class TStream;

// What the readers and writers of all project formats do with an object.

// An object that a reader is about to fill. Its parent adopts it when it is complete.
Ref<TSerializableObject> CreateStoredObject(const ClassInfo& type, const Ref<TSerializableObject>& parent,
                                            const Ref<TSerializableObject>& root, TextView originalClass = {});

// The same for the name in the file. Where that leads to no class, the host is asked, and the object keeps what it
// can until ShallKeep has the answer.
Ref<TSerializableObject> CreateNamedObject(TextView name, const Ref<TSerializableObject>& parent,
                                           const Ref<TSerializableObject>& root);
bool ShallKeep(const TSerializableObject& object, TextView name);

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
