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
  virtual bool GetIsIncluded() const { return false; }      // it runs as a part of another one

  // Texts of its file that can't be deciphered, such as a password that somebody has typed in. The properties
  // count as empty, and their objects keep the texts until there is something to put in their place.
  struct TUnreadSecret {
    WeakRef<TSerializableObject> Owner;
    Text Property;
  };
  const std::vector<TUnreadSecret>& GetUnreadSecrets() const { return FUnreadSecrets; }
  // `instead` is the text of the property now.
  static void KeepUnreadSecret(const Ref<TSerializableObject>& owner, TextView property, TextView stored,
                               TextView instead = {});

  Text TextBehindEnd;  // of the text format, which passes it over: a save writes it again

  // While it runs as a part of another project, its objects have other IDs than in its file. The present ID
  // leads to the ID in the file.
  void SetIDsInFile(NameMap<Text> ids) { FIDsInFile = std::move(ids); }
  virtual Text WithIDsOfFile(const Text& text) const;  // for a text that may be an ID

private:
  std::vector<TUnreadSecret> FUnreadSecrets;
  NameMap<Text> FIDsInFile;
};

}  // namespace Orvane
