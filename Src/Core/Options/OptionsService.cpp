#include "Core/Options/OptionsService.h"

#include "Core/Options/CryptoOptions.h"
#include "Core/Options/CustomOptions.h"
#include "Core/Options/OptionStringExpand.h"
#include "Core/Utils/CoreIoC.h"
#include "Core/Utils/Files/WellKnownFiles.h"

#include <algorithm>

namespace Orvane {

Ref<TOptionsService> OptionsService() { return TCoreIoC::Resolve<TOptionsService>(); }

Ref<IStringExpand> TOptionsService::GetStringExpander() const { return Make<TOptionStringExpand>(); }

// ---- Registration ----

bool TOptionsService::Register(const ClassInfo& type, TOptionInfo info) {
  info.OptionClass = &type;
  if (info.Name.empty()) info.Name = type.Title();
  if (info.OptionKey.empty()) info.OptionKey = type.StoredName();
  if (info.Name.empty() || info.OptionKey.empty())
    throw Exception(Concat({u"The options of ", type.Name(), u" need a title and a stored name"}));
  std::lock_guard lock(FLock);
  if (Find(info.Category, info.Name)) return false;
  FSets.push_back({std::make_shared<TOptionInfo>(std::move(info)), nullptr});
  return true;
}

bool TOptionsService::RegisterCustomOptions(TOptionInfo info) {
  info.OptionKey = info.Name;
  return Register(ClassInfo::Of<TPMUserOptionsObject>(), std::move(info));
}

void TOptionsService::UnregisterCustomOptions(TextView category, TextView name) {
  std::lock_guard lock(FLock);
  std::erase_if(FSets, [&](const OptionsSet& set) {
    return set.Info->OptionClass == &ClassInfo::Of<TPMUserOptionsObject>() && SameText(set.Info->Name, name) &&
           SameText(set.Info->Category, category);
  });
}

void TOptionsService::RegisterOptionPages(TextView category, TextView name,
                                          const std::vector<TOptionPageFactory>& pages) {
  std::lock_guard lock(FLock);
  if (OptionsSet* set = Find(category, name))
    set->Info->Pages.insert(set->Info->Pages.end(), pages.begin(), pages.end());
}

TOptionsService::OptionsSet* TOptionsService::Find(TextView category, TextView name) {
  auto found = std::ranges::find_if(FSets, [&](const OptionsSet& set) {
    return SameText(set.Info->Name, name) && SameText(set.Info->Category, category);
  });
  return found == FSets.end() ? nullptr : &*found;
}

int TOptionsService::GetCount() const {
  std::lock_guard lock(FLock);
  return int(FSets.size());
}

std::shared_ptr<const TOptionInfo> TOptionsService::GetOptionInfo(int index) const {
  std::lock_guard lock(FLock);
  return size_t(index) < FSets.size() ? FSets[size_t(index)].Info : nullptr;
}

// ---- The live sets ----

void TOptionsService::LoadOptions() {
  std::lock_guard lock(FLock);
  for (auto type : {TPMOptionType::ktUser, TPMOptionType::ktMachine}) TOptionsFile::Of(type).Refresh();
  TCryptoOptionsObject::LoadAlgorithm();
  for (size_t i = 0; i < FSets.size(); i++) Load(i);
}

// A set that fails to load is not there, and the next use tries again.
void TOptionsService::Load(size_t index) {
  const std::shared_ptr<TOptionInfo> info = FSets[index].Info;
  Ref<TPMOptionsObject> known = FSets[index].Object;
  Ref<TPMOptionsObject> object = known ? known : Cast<TPMOptionsObject>(info->OptionClass->Create());
  object->FInfo = info;
  FSets[index].Object = object;  // before loading, which may ask for other options
  try {
    object->Load(*NewOptionsReader(info->OptionType));
  } catch (...) {
    FSets[index].Object = known;
    throw;
  }
}

const std::vector<TOptionsService::OptionsSet>& TOptionsService::LoadedSets() {
  if (!FSets.empty() && !FSets.front().Object) LoadOptions();
  for (size_t i = 0; i < FSets.size(); i++)
    if (!FSets[i].Object) Load(i);
  return FSets;
}

void TOptionsService::ReleaseOptions() {
  std::lock_guard lock(FLock);
  for (OptionsSet& set : FSets) set.Object = nullptr;
}

Ref<TPMOptionsObject> TOptionsService::FindObject(const std::function<bool(const OptionsSet&)>& isWanted) {
  std::lock_guard lock(FLock);
  auto& sets = LoadedSets();
  auto found = std::ranges::find_if(sets, isWanted);
  return found == sets.end() ? nullptr : found->Object;
}

Ref<TPMOptionsObject> TOptionsService::GetOptions(TextView category, TextView name) {
  return FindObject([&](const OptionsSet& set) {
    return SameText(set.Info->Name, name) && SameText(set.Info->Category, category);
  });
}

Ref<TPMOptionsObject> TOptionsService::GetOptions(const ClassInfo& type) {
  return FindObject([&](const OptionsSet& set) { return set.Info->OptionClass == &type; });
}

Ref<TPMOptionsObject> TOptionsService::FindOptions(TextView scriptName) {
  return FindObject([&](const OptionsSet& set) {
    auto isCalled = [&](const Text& name) { return SameText(name, scriptName); };
    return isCalled(set.Info->Name) || std::ranges::any_of(set.Info->ScriptNames, isCalled) ||
           PosText(scriptName, set.Info->OptionKey) > 0;
  });
}

Ref<TPMOptionsObject> TOptionsService::GetOptionsByIndex(int index) {
  std::lock_guard lock(FLock);
  auto& sets = LoadedSets();
  return size_t(index) < sets.size() ? sets[size_t(index)].Object : nullptr;
}

bool TOptionsService::IsModified() {
  return bool(FindObject([](const OptionsSet& set) { return set.Object->IsModified(); }));
}

// ---- Saving ----

// The answer has a line for each set that couldn't be saved.
Text TOptionsService::SaveSets(TPMOptionType type, bool isWritable) {
  TextView storeName = type == TPMOptionType::ktUser ? u"Pellmar User INI" : u"Pellmar INI";
  Text failures;
  std::vector<std::pair<Ref<TPMOptionsObject>, IniDocument>> written;
  for (const OptionsSet& set : LoadedSets()) {
    if (set.Info->OptionType != type) continue;
    try {
      if (isWritable) {
        written.emplace_back(set.Object, set.Object->Written());
        continue;
      }
    } catch (const std::exception&) {
      // Its old values stay, and the other sets are saved.
    }
    failures += Concat({CrLf, set.Info->Name, u" (failed writing to ", storeName, u")"});
  }
  if (written.empty()) return failures;
  TOptionsFile::Of(type).Commit([&](IniDocument& settings) {
    for (auto& [object, values] : written) object->MergeInto(settings, values);
  });
  for (auto& [object, values] : written) object->FKnown = std::move(values);
  return failures;
}

void TOptionsService::SaveOptions(bool force, bool writeVersionStamp) {
  std::lock_guard lock(FLock);
  Text failures = SaveSets(TPMOptionType::ktUser, true);
  if (force) failures.clear();
  failures += SaveSets(TPMOptionType::ktMachine, force || IsPellmarINIWritable());
  if (writeVersionStamp) {
    // Nobody needs to hear of a stamp that there are no rights for: the store tries in silence.
    Ref<TPMOptionsStore> writer = NewOptionsWriter(TPMOptionType::ktMachine);
    writer->SetKey(u"Pellmar");
    writer->WriteString(u"PMVersion", u"7.0.0.2101");
  }
  if (!failures.empty())
    throw Exception(Concat({CrLf, u"The following options could not be saved: ", failures}));
}

}  // namespace Orvane
