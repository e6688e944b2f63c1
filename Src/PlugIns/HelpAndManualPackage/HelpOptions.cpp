#include "PlugIns/HelpAndManualPackage/HelpOptions.h"

#include "Forms/PropertyPage.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"
#include "Runtime/Registry.h"

namespace Orvane::HelpAndManual {
namespace {

constexpr size_t FirstVersion = 3;

Text PropertyOf(size_t place) { return Concat({u"HM", IntToText(int64_t(place + FirstVersion)), u"Location"}); }

// The registry keys of the installed versions. Some name only another program in the same folder.
constexpr struct {
  TextView Key, Value;
} Installed[] = {
    {u"EC\\Help&Manual3", u"AppPath"},
    {u"ECSOFTWARE\\Help & Manual 4", u"AppPath"},
    {u"ECSOFTWARE\\Help & Manual 5", u"DefaultImageEditor"},
    {u"ECSOFTWARE\\Help & Manual 6", u"DefaultImageEditor"},
    {u"ECSOFTWARE\\Help & Manual 7", u"DefaultImageEditor"},
    {u"ECSOFTWARE\\Help+Manual 8", u"APP"},
    {u"ECSOFTWARE\\Help+Manual 9", u"APP"},
    {u"ECSOFTWARE\\Help+Manual 10", u"APP"},
};

Text FindInstalled(size_t place) {
  const auto& [key, value] = Installed[place];
  const TRegistryKey software(TRegistryRoot::HKEY_CURRENT_USER, u"Software");
  const Text path = software.Subkey(key).ReadText(value);
  return path.empty() || value != u"DefaultImageEditor" ? path : Path::Folder(path) + u"HelpMan.exe";
}

}  // namespace

void TPMHM3Options::Describe(ClassBuilder<TPMHM3Options>& c) {
  c.Base<TPMOptionsObject>().Title(u"Help and Manual").StoredAs(u"HM3");
  for (size_t place = 0; place < std::size(Installed); place++)
    c.Published(PropertyOf(place), &TPMHM3Options::Locations, place);
}

void TPMHM3Options::LoadOptions(TPMOptionsStore& reader) {
  TPMOptionsObject::LoadOptions(reader);
  for (size_t place = 0; place < Locations.size(); place++)
    if (Locations[place].empty()) Locations[place] = FindInstalled(place);
}

// 5.3 is an update of 5, in the same place.
static size_t PlaceOfVersion(THelpAndManualVersion version) {
  return size_t(version) - (version >= THelpAndManualVersion::hm53 ? 1 : 0);
}

const Text& TPMHM3Options::LocationOf(THelpAndManualVersion version) const {
  return Locations[PlaceOfVersion(version)];
}
Text TPMHM3Options::NameOf(THelpAndManualVersion version) { return PropertyOf(PlaceOfVersion(version)); }

void RegisterHelpOptions() {
  OptionsService()->RegisterOption<TPMHM3Options>({.Category = u"Help Compilers", .Icon = u"HM3"});
}

void HelpOptionsPage(PageBuilder& p) {
  p.Name({});
  p.Section(u"HelpMan.exe location");
  for (size_t place = 0; place < std::size(Installed); place++) {
    TControl& location = p.FileEdit(PropertyOf(place), u"Help & Manual Location",
                                    u"Help & Manual  Compiler (HelpMan.exe)|HelpMan.exe");
    location.Caption = u"Help && Manual " + IntToText(int64_t(place + FirstVersion));
    location.Hint = u"Fully Qualified path to HelpMan.exe";
  }
}

}  // namespace Orvane::HelpAndManual
