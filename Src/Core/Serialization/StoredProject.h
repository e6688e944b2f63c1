#pragma once

#include "Core/Serialization/SerializableObject.h"
#include "Core/Utils/Crypto/CryptoUtils.h"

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

private:
  std::vector<TUnreadSecret> FUnreadSecrets;
};

}  // namespace Orvane
