#include "Core/Options/CryptoOptions.h"

namespace Orvane {

void TCryptoOptionsObject::Describe(ClassBuilder<TCryptoOptionsObject>& c) {
  c.Base<TPMOptionsObject>().Title(u"Encryption").StoredAs(u"Pellmar\\Encryption");
  c.Published(u"DefaultCryptoAlgorithm", &TCryptoOptionsObject::GetDefaultCryptoAlgorithm,
              &TCryptoOptionsObject::SetDefaultCryptoAlgorithm);
}

void TCryptoOptionsObject::LoadAlgorithm() {
  Ref<TPMOptionsStore> reader = NewOptionsReader(TPMOptionType::ktUser);
  reader->SetKey(ClassInfo::Of<TCryptoOptionsObject>().StoredName());
  constexpr TextView name = u"DefaultCryptoAlgorithm";
  const auto named = EnumInfo::Of<TCryptoAlgorithm>().Find(reader->ReadString(name, {}));
  DefaultCryptoAlgorithm = TCryptoAlgorithm(named ? *named : reader->ReadInteger(name, 0));
}

// There is no value of a new object to fall back to: all objects share the one that is in use.
void TCryptoOptionsObject::LoadOptions(TPMOptionsStore&) { LoadAlgorithm(); }

// A host mustn't reach the variable from its own code: it may have a copy of it.
TCryptoAlgorithm TCryptoOptionsObject::GetDefaultCryptoAlgorithm() const { return DefaultCryptoAlgorithm; }
void TCryptoOptionsObject::SetDefaultCryptoAlgorithm(TCryptoAlgorithm algorithm) {
  DefaultCryptoAlgorithm = algorithm;
}

void RegisterOptionsCrypto() {
  OptionsService()->RegisterOption<TCryptoOptionsObject>(
      {.Category = u"Pellmar", .OptionType = TPMOptionType::ktUser, .Icon = u"LOGOPT"});
}

}  // namespace Orvane
