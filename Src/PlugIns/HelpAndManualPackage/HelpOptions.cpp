/*
 * Keeps the path of HelpMan.exe for each major version as a published option. Loading reads the
 * stored options first and then looks in the registry for those still empty. One index, counted
 * from version 3, links the property names, the registry table, the stored paths and the edits on
 * the options page, so these have to grow together.
 */
#include "PlugIns/HelpAndManualPackage/HelpOptions.h"

#include "Forms/PropertyPage.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"
#include "Runtime/Registry.h"

namespace Orvane::HelpAndManual {
namespace {

constexpr size_t FirstVersion = 3;

// Index 0 gives HM3Location and index 7 gives HM10Location. The options page binds by the same
// names.
Text PropertyOf(size_t index) { return Concat({u"HM", IntToText(int64_t(index + FirstVersion)), u"Location"}); }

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

// The result is empty if nothing is found. Where the value names the image editor, only its folder
// is used, and HelpMan.exe is put in place of the file name.
Text FindInstalled(size_t index) {
  const auto& [key, value] = Installed[index];
  const TRegistryKey software(TRegistryRoot::HKEY_CURRENT_USER, u"Software");
  const Text path = software.Subkey(key).ReadText(value);
  return path.empty() || value != u"DefaultImageEditor" ? path : Path::Folder(path) + u"HelpMan.exe";
}

}  // namespace

void TPMHM3Options::Describe(ClassBuilder<TPMHM3Options>& c) {
  c.Base<TPMOptionsObject>().Title(u"Help and Manual").StoredAs(u"HM3");
  for (size_t index = 0; index < std::size(Installed); index++)
    c.Published(PropertyOf(index), &TPMHM3Options::Locations, index);
}

void TPMHM3Options::LoadOptions(TPMOptionsStore& reader) {
  TPMOptionsObject::LoadOptions(reader);
  // A path the user has set wins, as the registry fills only the empty ones.
  for (size_t index = 0; index < Locations.size(); index++)
    if (Locations[index].empty()) Locations[index] = FindInstalled(index);
}

// 5.3 is an update of 5, in the same folder.
static size_t IndexOf(THelpAndManualVersion version) {
  // hm5 is 2 and stays 2, hm53 is 3 and becomes 2 as well, hm6 is 4 and becomes 3, and hm10 is 8
  // and becomes 7, the last place.
  return size_t(version) - (version >= THelpAndManualVersion::hm53 ? 1 : 0);
}

const Text& TPMHM3Options::LocationOf(THelpAndManualVersion version) const {
  return Locations[IndexOf(version)];
}
Text TPMHM3Options::NameOf(THelpAndManualVersion version) { return PropertyOf(IndexOf(version)); }

void RegisterHelpOptions() {
  OptionsService()->RegisterOption<TPMHM3Options>({.Category = u"Help Compilers", .Icon = u"HM3"});
}

void HelpOptionsPage(PageBuilder& p) {
  p.Name({});
  p.Section(u"HelpMan.exe location");
  for (size_t index = 0; index < std::size(Installed); index++) {
    TControl& location = p.FileEdit(PropertyOf(index), u"Help & Manual Location",
                                    u"Help & Manual  Compiler (HelpMan.exe)|HelpMan.exe");
    // The doubled ampersand shows as one; a single one would mark a shortcut key.
    location.Caption = u"Help && Manual " + IntToText(int64_t(index + FirstVersion));
    location.Hint = u"Fully Qualified path to HelpMan.exe";
  }
}

}  // namespace Orvane::HelpAndManual
