#pragma once

#include "Core/Serialization/SerializableObject.h"
#include "Core/Utils/Crypto/CryptoUtils.h"

namespace Orvane {

// What a project is for those who store it and what is in it. It is the root of all objects of its file.
class TStoredProject : public TSerializableObject {
public:
  virtual TCryptoAlgorithm GetCryptoAlgorithm() const = 0;  // of the secrets in its file
  virtual bool HasEditPassword() const = 0;                 // one is needed to change it
};

}  // namespace Orvane
