#pragma once

#include "Core/Options/OptionInfo.h"
#include "Core/Options/OptionsStore.h"
#include "Core/Utils/Crypto/CryptoUtils.h"
#include "Runtime/ClassInfo.h"

#include <atomic>

namespace Orvane {

// The base of all options sets. A set is a class with fields, whose description says how they are stored:
//
//   struct TLinterOptions : TPMOptionsObject {
//     static void Describe(ClassBuilder<TLinterOptions>& c) {
//       c.Base<TPMOptionsObject>().Title(u"Linter").StoredAs(u"Linter");
//       c.Published(u"Location", &TLinterOptions::Location);
//       c.Published(u"Password", &TLinterOptions::Password).Encrypted();
//     }
//     Text Location, Password;
//   };
//
// With OptionsService.h, the set is registered once, and then used:
//
//   OptionsService()->RegisterOption<TLinterOptions>({.Category = u"Tools"});
//   Options<TLinterOptions>()->Location
//
// A value that isn't in the store is that of a new object. Changes are found by comparing: just set the fields.
class TPMOptionsObject : public TObject {
public:
  static void Describe(ClassBuilder<TPMOptionsObject>& c) {
    c.Public(u"Name", &TPMOptionsObject::GetName);
    c.Public(u"Modified", &TPMOptionsObject::IsModified);
    c.Public(u"WasUpgraded", &TPMOptionsObject::GetWasUpgraded);
  }

  // How all sets encipher their secrets. It is an option itself, and read before all others.
  static std::atomic<TCryptoAlgorithm> DefaultCryptoAlgorithm;

  const TOptionInfo& GetInfo() const;  // raises for a set that isn't registered
  const Text& GetName() const { return GetInfo().Name; }
  // Tells people where to set a value: "AntLocation in section [ant] of /var/lib/…/Pellmar8.ini".
  Text WhereToSet(TextView property) const;
  bool GetWasUpgraded() const { return FWasUpgraded; }  // its values are those of a former version

  // For sets with more than described values. The store is at the section of the set.
  virtual void LoadOptions(TPMOptionsStore& reader);
  virtual void SaveOptions(TPMOptionsStore& writer) const;
  virtual bool IsModified() const;  // since it was loaded or saved

protected:
  static Text EncryptString(TextView text, TextView key = {});
  static Text DecryptString(TextView text, TextView key = {});

private:
  void LoadOption(TPMOptionsStore& reader, const Property& property, const TObject& fresh);
  friend class TOptionsService;
  IniDocument Written() const;
  void Load(TPMOptionsStore& store);
  void MergeInto(IniDocument& settings, const IniDocument& written) const;

  std::shared_ptr<const TOptionInfo> FInfo;
  std::optional<IniDocument> FKnown;  // what the set would have written when it was loaded or saved
  bool FWasUpgraded = false;
};

}  // namespace Orvane
