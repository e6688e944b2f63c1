#include "Core/BuiltInActions/PropertySets/PropertySetStores.h"

#include "Core/Actions/ActionContext.h"
#include "Core/Actions/Complaints.h"
#include "Core/Project/Project.h"
#include "Runtime/FileSystem.h"
#include "Runtime/IniDocument.h"
#include "Runtime/Numbers.h"

namespace Orvane {
namespace {

constexpr TextView StoresHelpPage = u"PropertySets.html";
constexpr TextView SaveComplaint = u"An error occured trying to save the property set : ";
constexpr TextView RootHelp =
    u"RegRoot=The number of the root: 2147483649 is that of the user, 2147483650 that of the machine";

TPMProjectInfo& InfoOf(const TPMAction& action) {
  return Cast<TPMProject>(action.GetActionContext()->GetProject())->GetProjectInfo();
}

}  // namespace

bool TPMPropertySetSaveAction::DoPropertySetOperation(TPMPropertySetObject& set) {
  TValues values;
  for (const Text& name : NamesIn(set))
    values.emplace_back(name, set.ToStored(name, set.GetPropertyAsString(name)));
  TryOrFail(SaveComplaint, [&] { Save(values); });
  LogSuccess(u"PropertySet saved.");
  return true;
}

void TPMPropertySetLoadAction::Describe(ClassBuilder<TPMPropertySetLoadAction>& c) {
  c.Base<TPropertySetValuesAction>();
  c.Help({u"ValuesToSet=Defaults for when nothing is stored: the properties to set, one a line, such as "
          u"MajorVersion=True. All that is stored is loaded",
          u"SetValuesTo=Their values then, in the same order"});
}

bool TPMPropertySetLoadAction::DoPropertySetOperation(TPMPropertySetObject& set) {
  const auto values = Open();
  if (!values && FailsWhenMissing()) return false;
  if (!values || BeginsWithDefaults()) {
    LogInfo(u"Loading default values");
    SetDefaultValues(set);
  }
  if (!values) return true;
  for (const Text& name : values->GetNames()) {
    if (SameText(name, u"ObjectID") || SameText(name, u"Name") || !set.HasProperty(name)) continue;
    const Text value = TryOrFail(Concat({u"Error reading ", name, u" : "}),
                                 [&] { return set.FromStored(values->Read(name)); });
    SetProperty(set, name, value);
    LogInfo(u"[", name, u"]");
  }
  LogSuccess(u"PropertySet loaded");
  return true;
}

// ---- An ini file ----

void TPMPropertySetSaveToINIAction::Describe(ClassBuilder<TPMPropertySetSaveToINIAction>& c) {
  using T = TPMPropertySetSaveToINIAction;
  c.Base<TPMPropertySetSaveAction>().StoredAs(u"action.propertyset.savetoini");
  c.Title(u"PropertySet save to INI file").HelpPage(4700, StoresHelpPage);
  c.Published(u"INIFilename", &T::FINIFilename);
  c.Published(u"Section", &T::FSection);
  c.Help({u"INIFilename=The ini file",
          u"Section=The section that the values become"});
}

void TPMPropertySetSaveToINIAction::Save(const TValues& values) {
  const TExpanded file = ExpandRequired(u"INI File name", FINIFilename);
  const Text section = ExpandRequired(u"Section", FSection).Value;
  RefuseLineBreaks(u"INI File name", FINIFilename, file);
  WarnOfOtherLetters(*this, file);
  TryOrFail(SaveComplaint, file, [&] {
    ChangeIniFile(file.Value, [&](IniDocument& ini) {
      ini.EraseSection(section);
      for (auto& [name, value] : values) ini.WriteString(section, name, value);
    });
  });
}

void TPMPropertySetLoadFromINIAction::Describe(ClassBuilder<TPMPropertySetLoadFromINIAction>& c) {
  using T = TPMPropertySetLoadFromINIAction;
  c.Base<TPMPropertySetLoadAction>().StoredAs(u"action.propertyset.loadfromini");
  c.Title(u"PropertySet load from INI file").HelpPage(4730, StoresHelpPage);
  c.Published(u"INIFilename", &T::FINIFilename);
  c.Published(u"Section", &T::FSection);
  c.Published(u"FailIfFileMissing", &T::FFailIfFileMissing).Default();
  c.Help({u"INIFilename=The ini file",
          u"Section=The section with the values",
          u"FailIfFileMissing=Fail if there is no such file or section"});
}

std::unique_ptr<IPropertyValues> TPMPropertySetLoadFromINIAction::Open() {
  struct TSection : IPropertyValues {
    TSection(const Text& file, Text name) : Ini(file), Name(std::move(name)) {}
    const TIniFile Ini;
    const Text Name;
    std::vector<Text> GetNames() const override {
      TStrings names;
      Ini->ReadSection(Name, names);
      return names.Texts();
    }
    Text Read(const Text& name) const override { return Ini->ReadString(Name, name); }
  };
  const TExpanded file = ExpandRequired(u"INI File name", FINIFilename);
  const TExpanded section = ExpandRequired(u"Section", FSection);
  if (!FileSystem::FileExists(file.Value))
    return LogError(u"INI file not found: ", file, ButThereIs(file)), nullptr;
  auto values = std::make_unique<TSection>(file.Value, section.Value);
  if (!values->Ini->SectionExists(section.Value)) return LogError(u"Section not found: ", section), nullptr;
  return values;
}

// ---- The registry ----

void TPMPropertySetSaveToRegAction::Describe(ClassBuilder<TPMPropertySetSaveToRegAction>& c) {
  using T = TPMPropertySetSaveToRegAction;
  c.Base<TPMPropertySetSaveAction>().StoredAs(u"action.propertyset.savetoregistry");
  c.Title(u"PropertySet save to Registry").HelpPage(4710, StoresHelpPage);
  c.Published(u"RegRoot", &T::FRegRoot);
  c.Published(u"RegKey", &T::FRegKey);
  c.Help({RootHelp, u"RegKey=The key that gets the values"});
}

void TPMPropertySetSaveToRegAction::Save(const TValues& values) {
  const TRegistryKey key(RegistryRootOf(FRegRoot), ExpandRequired(u"Key", FRegKey).Value);
  TryOrFail(u"An error occurred trying to save to the registry : ",
            [&] { key.WriteAll({values.begin(), values.end()}); });
}

void TPMPropertySetLoadFromRegAction::Describe(ClassBuilder<TPMPropertySetLoadFromRegAction>& c) {
  using T = TPMPropertySetLoadFromRegAction;
  c.Base<TPMPropertySetLoadAction>().StoredAs(u"action.propertyset.loadfromreg");
  c.Title(u"PropertySet load from registry").HelpPage(4740, StoresHelpPage);
  c.Published(u"RegRoot", &T::FRegRoot);
  c.Published(u"RegKey", &T::FRegKey);
  c.Published(u"FailIfRegKeyMissing", &T::FFailIfRegKeyMissing).Default();
  c.Help({RootHelp, u"RegKey=The key with the values",
          u"FailIfRegKeyMissing=Fail if there is no such key"});
}

std::unique_ptr<IPropertyValues> TPMPropertySetLoadFromRegAction::Open() {
  struct TKey : IPropertyValues {
    explicit TKey(TRegistryKey key) : Key(std::move(key)) {}
    const TRegistryKey Key;
    std::vector<Text> GetNames() const override { return Key.ValueNames(); }
    Text Read(const Text& name) const override { return Key.ReadText(name); }
  };
  const TExpanded path = ExpandRequired(u"Key", FRegKey);
  const TRegistryKey key(RegistryRootOf(FRegRoot), path.Value);
  if (!key.Exists()) return LogError(u"Registry key not found: ", path), nullptr;
  return std::make_unique<TKey>(key);
}

// ---- The file beside the project ----

void TPMPropertySetSaveToPJDAction::Describe(ClassBuilder<TPMPropertySetSaveToPJDAction>& c) {
  c.Base<TPMPropertySetSaveAction>().StoredAs(u"action.propertyset.savetopjd");
  c.Title(u"PropertySet save to proj info").HelpPage(4720, StoresHelpPage);
}

void TPMPropertySetSaveToPJDAction::Save(const TValues& values) {
  TPMProjectInfo& info = InfoOf(*this);
  info.PropertySetReplaceValues(GetSetName(), values);
  info.Save();
}

void TPMPropertySetLoadFromPJDAction::Describe(ClassBuilder<TPMPropertySetLoadFromPJDAction>& c) {
  c.Base<TPMPropertySetLoadAction>().StoredAs(u"action.propertyset.loadfrompjd");
  c.Title(u"PropertySet load from proj info").HelpPage(4750, StoresHelpPage);
  c.Published(u"FailIfFileMissing", &TPMPropertySetLoadFromPJDAction::FFailIfFileMissing).Default();
  c.Help({u"FailIfFileMissing=Fail if no run has kept values"});
}

std::unique_ptr<IPropertyValues> TPMPropertySetLoadFromPJDAction::Open() {
  struct TStored : IPropertyValues {
    TStored(TPMProjectInfo& info, Text set) : Info(info), Set(std::move(set)) {}
    TPMProjectInfo& Info;
    const Text Set;
    std::vector<Text> GetNames() const override {
      TStrings names;
      Info.PropertySetGetNames(Set, names);
      return names.Texts();
    }
    Text Read(const Text& name) const override { return Info.PropertySetRetrieveValue(Set, name); }
  };
  TPMProjectInfo& info = InfoOf(*this);
  info.PropertySetsRefresh();
  const Text set = GetSetName();
  if (!info.PropertySetSectionExists(set)) return LogError(u"Section not found: ", FObjectName), nullptr;
  return std::make_unique<TStored>(info, set);
}

}  // namespace Orvane
