#include "Core/Actions/ActionService.h"

#include "Core/Actions/Action.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Utils/CoreIoC.h"
#include "Core/Utils/HostHooks.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Finally.h"
#include "Runtime/KnownFolders.h"
#include "Runtime/NameSearch.h"
#include "Runtime/Path.h"

#include <algorithm>

namespace Orvane {
namespace {

template <class Tell> void TellChange(IActionRegistrationNotifier& notifier, Tell tell) {
  notifier.BeginChange();
  DoAndEnd(tell, [&] { notifier.EndChange(); });
}

}  // namespace

Ref<TCoreActionService> ActionService() { return TCoreIoC::Resolve<TCoreActionService>(); }

// ---- Registration ----

void TCoreActionService::RegisterAction(TextView category, const ClassInfo& actionClass, TextView icon) {
  if (FByID.contains(actionClass.Name())) return;
  const Text& storedName = actionClass.StoredName();
  TSerializationRegistry::RegisterClass(actionClass, storedName.empty() ? actionClass.Name() : storedName);
  Add({.ActionClass = &actionClass,
       .Name = actionClass.Title(),
       .Category = Text(category),
       .Package = FCurrentPackage,
       .Keywords = actionClass.Keywords(),
       .ImageIndex = IsIDE() ? FImages.Add(ReadIcon(icon)) : -1});
}

void TCoreActionService::RegisterCustomAction(TPMActionTypeData type, BytesView bitmap) {
  if (FByID.contains(type.ActionTypeID)) return;
  if (type.SerializeAs.empty())
    throw Exception(Concat({u"Action [", type.Name, u"] had no serialize as value"}));
  TSerializationRegistry::RegisterClass(*type.ActionClass, type.SerializeAs);
  type.ImageIndex = FImages.Add(bitmap);
  Add(std::move(type));
}

void TCoreActionService::UnregisterCustomAction(TextView actionTypeID) {
  auto found = FByID.find(actionTypeID);
  if (found == FByID.end()) return;
  const TActionType type = found->second;
  Remove(type);
  auto hasItsName = [&](auto& other) { return SameText(other.second->SerializeAs, type->SerializeAs); };
  if (std::ranges::none_of(FByID, hasItsName)) TSerializationRegistry::UnregisterName(type->SerializeAs);
}

void TCoreActionService::UnregisterPackage(TextView package) {
  std::vector<TActionType> types;
  for (auto& [id, type] : FByID)
    if (SameText(type->Package, package)) types.push_back(type);
  for (auto& type : types) {
    FPropertyPages.erase(type->ActionClass);
    Remove(type);
  }
}

const Text& TCoreActionService::IDOf(const TPMActionTypeData& type) {
  return type.ActionTypeID.empty() ? type.ActionClass->Name() : type.ActionTypeID;
}

TActionType TCoreActionService::Find(const TIndex& index, TextView key) {
  static const auto& unknown = *new TActionType(std::make_shared<TPMActionTypeData>());
  auto found = index.find(key);
  return found == index.end() ? unknown : found->second;
}

// Names are the same ignoring case, and a category is called what it was called first.
TBuildActionCategory& TCoreActionService::CategoryNamed(TextView name) {
  if (auto* known = FindNamed(FCategories, name, &TBuildActionCategory::Name)) return *known;
  auto place = std::ranges::lower_bound(FCategories, name, {}, [](auto& c) { return TextView(c.Name); });
  return *FCategories.insert(place, {Text(name), {}});
}

void TCoreActionService::Add(TPMActionTypeData data) {
  auto type = std::make_shared<const TPMActionTypeData>(std::move(data));
  CategoryNamed(type->Category).Actions.push_back(type);
  FByName[type->Name] = type;
  FByID[IDOf(*type)] = type;
  for (auto& notifier : FNotifiers) TellChange(*notifier, [&] { notifier->ActionTypeAdded(*type); });
}

void TCoreActionService::Remove(const TActionType& type) {
  for (auto& notifier : FNotifiers) TellChange(*notifier, [&] { notifier->ActionTypeRemoved(*type); });
  std::erase(CategoryNamed(type->Category).Actions, type);
  // The name may belong to another type by now.
  std::erase_if(FByName, [&](auto& entry) { return entry.second == type; });
  FByID.erase(IDOf(*type));
  FImages.Release(type->ImageIndex);
}

Bytes TCoreActionService::ReadIcon(TextView icon) const {
  Text folder = Path::Absolute(Path::ChangeExtension(FCurrentPackage, {}), KnownFolders::Application());
  Text file = Path::Join(folder, Concat({icon, u".png"}));
  return FileSystem::FileExists(file) ? FileSystem::ReadFile(file) : Bytes();
}

// ---- For designers ----

void TCoreActionService::RegisterPropertyPages(const ClassInfo& actionClass,
                                               const TPropertyPageFactories& pages) {
  auto& all = FPropertyPages[&actionClass];
  all.insert(all.end(), pages.begin(), pages.end());
}

TCoreActionService::TPropertyPageFactories TCoreActionService::GetPropertyPages(
    const ClassInfo& actionClass) const {
  auto found = FPropertyPages.find(&actionClass);
  return found == FPropertyPages.end() ? TPropertyPageFactories() : found->second;
}

void TCoreActionService::AddRegistrationNotifier(const Ref<IActionRegistrationNotifier>& notifier,
                                                 bool replay) {
  FNotifiers.push_back(notifier);
  if (!replay) return;
  TellChange(*notifier, [&] {
    for (auto& category : FCategories)
      for (auto& type : category.Actions) notifier->ActionTypeAdded(*type);
  });
}

void TCoreActionService::RemoveRegistrationNotifier(const Ref<IActionRegistrationNotifier>& notifier) {
  std::erase(FNotifiers, notifier);
}

void TCoreActionService::BeginUpdate() {
  for (auto& notifier : FNotifiers) notifier->BeginUpdate();
}

void TCoreActionService::EndUpdate() {
  for (auto& notifier : FNotifiers) notifier->EndUpdate();
}

}  // namespace Orvane
