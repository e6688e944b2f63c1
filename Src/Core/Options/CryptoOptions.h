#pragma once

#include "Core/Options/OptionsService.h"

namespace Orvane {

// The algorithm that enciphers the secrets of all sets. Its value is that of TPMOptionsObject.
class TCryptoOptionsObject : public TPMOptionsObject {
public:
  static void Describe(ClassBuilder<TCryptoOptionsObject>& c);
  static void LoadAlgorithm(TPMOptionsStore& reader);  // also where this set isn't registered

  void LoadOptions(TPMOptionsStore& reader) override;
  TCryptoAlgorithm GetDefaultCryptoAlgorithm() const;
  void SetDefaultCryptoAlgorithm(TCryptoAlgorithm algorithm);
};

inline Ref<TCryptoOptionsObject> CryptoOptions() { return Options<TCryptoOptionsObject>(); }
void RegisterOptionsCrypto();

}  // namespace Orvane
