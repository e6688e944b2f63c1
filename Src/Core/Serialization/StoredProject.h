#pragma once

#include "Core/Serialization/SerializableObject.h"
#include "Core/Utils/Crypto/CryptoUtils.h"
#include "Runtime/NameMap.h"

namespace Orvane {

// What a project is for those who store it and what is in it. It is the root of all objects of its file.
class TStoredProject : public TSerializableObject {
public:
  virtual TCryptoAlgorithm GetCryptoAlgorithm() const = 0;  // of the secrets in its file
  virtual bool HasEditPassword() const = 0;                 // one is needed to change it

  // Texts of its file that can't be deciphered, such as a password that somebody has typed in. The properties
  // count as empty, and the file keeps the texts until there is something to put in their place.
  struct TUnreadSecret {
    WeakRef<TSerializableObject> Owner;
    Text Property, Stored;
  };
  const std::vector<TUnreadSecret>& GetUnreadSecrets() const { return FUnreadSecrets; }
  static void KeepUnreadSecret(const Ref<TSerializableObject>& owner, TextView property, TextView stored);
  Text GetUnreadSecret(const TSerializableObject& owner, TextView property) const;  // empty: there is none

  // What else its file says in vain: properties that their class doesn't have, values that they can't take,
  // objects of unknown classes that nothing can hold, and what stands behind the end of the project. A save
  // writes it again.
  struct TUnusedText {
    WeakRef<TSerializableObject> Owner;
    Text Name, Stored;
    Text Instead;  // what the property was when the file was read: a later value takes the place of the text
  };
  struct TUnusedObject {
    WeakRef<TSerializableObject> Owner;
    Ref<TSerializableObject> Object;
  };
  static void KeepUnusedText(const Ref<TSerializableObject>& owner, TextView name, TextView stored,
                             TextView instead = {});
  void KeepUnusedObject(const Ref<TSerializableObject>& owner, const Ref<TSerializableObject>& object) {
    FUnusedObjects.push_back({owner, object});
  }
  std::vector<TUnusedText> GetUnusedTexts(const TSerializableObject& owner) const;
  std::vector<Ref<TSerializableObject>> GetUnusedObjects(const TSerializableObject& owner) const;
  Text TextBehindEnd;  // of the text format

  // While it runs as a part of another project, its objects have other IDs than in its file. The present ID
  // leads to the ID in the file.
  void SetIDsInFile(NameMap<Text> ids) { FIDsInFile = std::move(ids); }
  Text WithIDsOfFile(const Text& text) const;  // for a text that may be an ID

private:
  std::vector<TUnreadSecret> FUnreadSecrets;
  std::vector<TUnusedText> FUnusedTexts;
  std::vector<TUnusedObject> FUnusedObjects;
  NameMap<Text> FIDsInFile;
};

}  // namespace Orvane
