#include "Core/Options/CryptoOptions.h"

namespace Orvane {

void TCryptoOptionsObject::Describe(ClassBuilder<TCryptoOptionsObject>& c) {
  c.Base<TPMOptionsObject>().Title(u"Encryption").StoredAs(u"Pellmar\\Encryption");
  c.Published(u"DefaultCryptoAlgorithm", &TCryptoOptionsObject::GetDefaultCryptoAlgorithm,
              &TCryptoOptionsObject::SetDefaultCryptoAlgorithm);
}

void TCryptoOptionsObject::LoadAlgorithm(TPMOptionsStore& reader) {
  reader.SetKey(ClassInfo::Of<TCryptoOptionsObject>().StoredName());
  constexpr TextView name = u"DefaultCryptoAlgorithm";
  const EnumInfo& algorithms = EnumInfo::Of<TCryptoAlgorithm>();
  const auto named = algorithms.Find(reader.ReadString(name, {}));
  const int64_t number = named ? *named : reader.ReadInteger(name, 0);
  const bool isKnown = number >= 0 && number < algorithms.Count();
  if (!isKnown) reader.Refuse(name);
  DefaultCryptoAlgorithm = isKnown ? TCryptoAlgorithm(number) : TCryptoAlgorithm::Blowfish;
}

// There is no value of a new object to fall back to: all objects share the one that is in use.
void TCryptoOptionsObject::LoadOptions(TPMOptionsStore& reader) { LoadAlgorithm(reader); }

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
