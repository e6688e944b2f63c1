#include "Runtime/ClassInfo.h"

#include "Runtime/Exceptions.h"
#include "Runtime/NameMap.h"
#include "Runtime/Numbers.h"
#include "Runtime/TypeName.h"

#include <algorithm>
#include <mutex>
#include <typeindex>

namespace Orvane {
namespace {

struct ClassTable {
  std::mutex Lock;  // guards both tables; never held while a class describes itself
  std::unordered_map<std::type_index, const ClassInfo*> ByType;
  NameMap<const ClassInfo*> ByName;
};
ClassTable& Classes() {
  static auto& table = *new ClassTable;
  return table;
}

template <class Items>
auto FindNamed(const Items& items, TextView name) -> decltype(&*items.front()) {
  auto found = std::ranges::find_if(items, [&](auto& item) { return SameText(item->Name(), name); });
  return found == items.end() ? nullptr : &**found;
}

}  // namespace

Variant Method::Call(TObject& object, std::span<const Variant> arguments) const {
  if (FParameters && arguments.size() != FParameters->size())
    throw EArgumentException(Concat({FName, u" takes ", IntToText(int64_t(FParameters->size())), u" argument(s)"}));
  return Invoke(object, arguments);
}

// ---- ClassInfo ----

const ClassInfo* ClassInfo::Find(const std::type_info& type) {
  std::lock_guard lock(Classes().Lock);
  auto found = Classes().ByType.find(type);
  return found == Classes().ByType.end() ? nullptr : found->second;
}

const ClassInfo& ClassInfo::Of(const std::type_info& type) {
  if (const ClassInfo* known = Find(type)) return *known;
  throw Exception(Concat({u"The class ", TypeName(type), u" is not described"}));
}

const ClassInfo* ClassInfo::FindByName(TextView className) {
  std::lock_guard lock(Classes().Lock);
  auto found = Classes().ByName.find(className);
  return found == Classes().ByName.end() ? nullptr : found->second;
}

bool ClassInfo::IsA(const ClassInfo& other) const { return this == &other || (FBase && FBase->IsA(other)); }

std::vector<const Property*> ClassInfo::PropertiesAsDeclared() const {
  std::vector<const Property*> properties;
  if (FBase) properties = FBase->PropertiesAsDeclared();
  for (const Property*& property : properties) property = FindProperty(property->Name());  // perhaps changed here
  for (auto& own : FOwn)
    if (FindProperty(own->Name()) == own.get() && !(FBase && FBase->FindProperty(own->Name())))
      properties.push_back(own.get());
  return properties;
}

const Property* ClassInfo::FindProperty(TextView name) const {
  auto found = std::ranges::lower_bound(FSorted, name, [](TextView a, TextView b) { return CompareText(a, b) < 0; },
                                        [](const Property* property) { return TextView(property->Name()); });
  return found != FSorted.end() && SameText((*found)->Name(), name) ? *found : nullptr;
}

Text ClassInfo::CurrentPropertyName(TextView name) const {
  for (auto& [old, current] : FOldPropertyNames)
    if (SameText(old, name)) return current;
  return FBase ? FBase->CurrentPropertyName(name) : Text(name);
}

const Method* ClassInfo::FindMethod(TextView name) const {
  return FindNamed(FAllMethods, name);
}

std::vector<Text> ClassInfo::Lines(ClassLines kind) const {
  std::vector<Text> lines;
  if (FBase) lines = FBase->Lines(kind);
  auto& own = FLines[size_t(kind)];
  lines.insert(lines.end(), own.begin(), own.end());
  return lines;
}

Ref<TObject> ClassInfo::Create() const {
  if (!FCreate) throw Exception(Concat({u"The class ", FName, u" cannot be created without arguments"}));
  return FCreate();
}

std::vector<const Requirement*> ClassInfo::UnmetRequirements(const TObject& object) const {
  auto unmet = FBase ? FBase->UnmetRequirements(object) : std::vector<const Requirement*>();
  for (const Requirement& each : FRequirements)
    if (!each.IsMet(object)) unmet.push_back(&each);
  return unmet;
}

const Property* ClassInfo::TitleDetail() const {
  return FTitleDetail.empty() ? nullptr : FindProperty(FTitleDetail);
}

const TObject* ClassInfo::Fresh() const {
  const TObject* fresh = FFresh.load(std::memory_order_acquire);
  if (fresh || !FCreate) return fresh;
  Ref<TObject> made = FCreate();
  if (!FFresh.compare_exchange_strong(fresh, made.Get(), std::memory_order_acq_rel)) return fresh;
  made->Block()->AddRef();  // kept for good, like the class
  return made.Get();
}

// ---- ClassDescriber ----

ClassDescriber::ClassDescriber(const std::type_info& type, Ref<TObject> (*create)()) : FType(type), FInfo(new ClassInfo) {
  FInfo->FName = TypeName(type);
  FInfo->FCreate = create;
}

void ClassDescriber::SetBase(const ClassInfo& base) {
  FInfo->FBase = &base;
  FInfo->FWhenChanged = base.FWhenChanged;
  FInfo->FTitle = base.FTitle;
  FInfo->FKeywords = base.FKeywords;
  FInfo->FHelpTopic = base.FHelpTopic;
  FInfo->FHelpFile = base.FHelpFile;
}

void ClassDescriber::AddLines(ClassLines kind, std::initializer_list<TextView> lines) {
  auto& own = FInfo->FLines[size_t(kind)];
  own.insert(own.end(), lines.begin(), lines.end());
}

PropertyBuilder ClassDescriber::Add(TextView name, const TypeInfo& type, std::shared_ptr<const PropertyAccess> access,
                                    bool canWrite) {
  FInfo->FOwn.push_back(std::make_unique<Property>(name, type, std::move(access), canWrite));
  return PropertyBuilder(*FInfo->FOwn.back());
}

PropertyBuilder ClassDescriber::ChangeInherited(TextView name) {
  const Property* inherited = FInfo->FBase ? FInfo->FBase->FindProperty(name) : nullptr;
  if (!inherited) throw Exception(Concat({FInfo->FName, u" inherits no property ", name}));
  FInfo->FOwn.push_back(std::make_unique<Property>(*inherited));
  return PropertyBuilder(*FInfo->FOwn.back());
}

void ClassDescriber::AddPart(std::shared_ptr<const PropertyAccess> part, const ClassInfo& partClass) {
  for (const Property* property : partClass.Properties()) {
    FInfo->FOwn.push_back(std::make_unique<Property>(*property));
    FInfo->FOwn.back()->FPart = part;
  }
}

const ClassInfo& ClassDescriber::Finish() {
  ClassInfo& info = *FInfo;
  for (auto& property : info.FOwn)
    if (!property->FPart) property->FWhenChanged = info.FWhenChanged;  // a part's class has its own
  auto before = [](const Property* a, const Property* b) { return CompareText(a->Name(), b->Name()) < 0; };
  auto same = [](const Property* a, const Property* b) { return SameText(a->Name(), b->Name()); };
  // The nearest class comes first, and so wins when only the first of a name is kept.
  for (auto& property : info.FOwn) info.FSorted.push_back(property.get());
  if (info.FBase) info.FSorted.insert(info.FSorted.end(), info.FBase->FSorted.begin(), info.FBase->FSorted.end());
  std::ranges::stable_sort(info.FSorted, before);
  info.FSorted.erase(std::unique(info.FSorted.begin(), info.FSorted.end(), same), info.FSorted.end());

  for (auto& method : info.FMethods) info.FAllMethods.push_back(method.get());
  if (info.FBase)
    for (const Method* method : info.FBase->FAllMethods)
      if (!FindNamed(info.FAllMethods, method->Name())) info.FAllMethods.push_back(method);

  std::lock_guard lock(Classes().Lock);
  if (!Classes().ByName.emplace(info.FName, &info).second)
    throw Exception(Concat({u"There is already a class named ", info.FName}));
  Classes().ByType.emplace(FType, &info);
  return info;
}

}  // namespace Orvane
