#include "Runtime/ClassInfo.h"

#include "Runtime/Exceptions.h"
#include "Runtime/NameMap.h"
#include "Runtime/NameSearch.h"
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

}  // namespace

Variant Method::Call(TObject& object, std::span<const Variant> arguments) const {
  if (!FParameters || arguments.size() == FParameters->size()) return Invoke(object, arguments);
  const size_t most = FParameters->size();
  size_t least = most;
  while (least > 0 && (*FParameters)[least - 1]->IsOptional) least--;
  if (arguments.size() < least || arguments.size() > most) {
    const Text fewer = least < most ? IntToText(int64_t(least)) + u" to " : Text();
    throw EArgumentException(Concat({FName, u" takes ", fewer, IntToText(int64_t(most)), u" argument(s)"}));
  }
  std::vector<Variant> all(arguments.begin(), arguments.end());
  all.resize(most);
  return Invoke(object, all);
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

const ClassInfo::TMembers& ClassInfo::Members() const {
  std::call_once(FHasMembers, [this] { FMembers = std::make_unique<const TMembers>(FDescribeMembers()); });
  return *FMembers;
}

std::vector<const Property*> ClassInfo::PropertiesAsDeclared() const {
  std::vector<const Property*> properties;
  if (FBase) properties = FBase->PropertiesAsDeclared();
  for (const Property*& property : properties) property = FindProperty(property->Name());  // perhaps changed here
  for (auto& own : Members().Own)
    if (FindProperty(own->Name()) == own.get() && !(FBase && FBase->FindProperty(own->Name())))
      properties.push_back(own.get());
  return properties;
}

const Property* ClassInfo::FindProperty(TextView name) const {
  auto& sorted = Properties();
  for (size_t first = 0, end = sorted.size(); first < end;) {
    const size_t middle = (first + end) / 2;
    const int order = CompareText(sorted[middle]->Name(), name);
    if (order == 0) return sorted[middle];
    if (order < 0) first = middle + 1;
    else end = middle;
  }
  return nullptr;
}

const Property& ClassInfo::PropertyNamed(TextView name) const {
  if (const Property* property = FindProperty(name)) return *property;
  throw Exception(Concat({FName, u" has no property ", name}));
}

Text ClassInfo::CurrentPropertyName(TextView name) const {
  for (auto& [old, current] : FOldPropertyNames)
    if (SameText(old, name)) return current;
  return FBase ? FBase->CurrentPropertyName(name) : Text(name);
}

const Method* ClassInfo::FindMethod(TextView name) const {
  return FindNamed(Methods(), name, &Method::Name);
}

std::vector<Text> ClassInfo::Lines(ClassLines kind) const {
  std::vector<Text> lines;
  if (FBase) lines = FBase->Lines(kind);
  auto& own = Members().Lines[size_t(kind)];
  lines.insert(lines.end(), own.begin(), own.end());
  return lines;
}

Ref<TObject> ClassInfo::Create() const {
  if (!FCreate) throw Exception(Concat({u"The class ", FName, u" cannot be created without arguments"}));
  Ref<TObject> made = FCreate();
  made->FClass.store(this, std::memory_order_release);  // else it would have to look for it
  return made;
}

std::vector<const Requirement*> ClassInfo::UnmetRequirements(const TObject& object) const {
  auto unmet = FBase ? FBase->UnmetRequirements(object) : std::vector<const Requirement*>();
  for (const Requirement& each : Members().Requirements)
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

ClassDescriber::ClassDescriber(const std::type_info& type, Wanted wanted)
    : FType(type), FWanted(wanted), FInfo(new ClassInfo) {
  FInfo->FName = TypeName(type);
}

void ClassDescriber::SetBase(const ClassInfo& base) {
  FInfo->FBase = &base;
  FInfo->FTitle = base.FTitle;
  FInfo->FKeywords = base.FKeywords;
  FInfo->FHelpTopic = base.FHelpTopic;
  FInfo->FHelpFile = base.FHelpFile;
  if (!PassesOver()) FMembers.Events = base.Events();
}

void ClassDescriber::AddEvent(TextView name, EventParameters parameters, TextView next) {
  auto& events = FMembers.Events;
  const auto place = std::ranges::find_if(events, [&](auto& event) { return SameText(event->Name, next); });
  events.insert(place, std::make_shared<const ScriptEvent>(ScriptEvent{Text(name), parameters}));
}

void ClassDescriber::AddLines(ClassLines kind, std::initializer_list<TextView> lines) {
  if (PassesOver()) return;
  auto& own = FMembers.Lines[size_t(kind)];
  own.insert(own.end(), lines.begin(), lines.end());
}

PropertyBuilder ClassDescriber::Add(TextView name, const TypeInfo& type,
                                    std::shared_ptr<const PropertyAccess> access, bool canWrite) {
  auto& own = FMembers.Own;
  return PropertyBuilder(*own.emplace_back(std::make_unique<Property>(name, type, std::move(access), canWrite)));
}

PropertyBuilder ClassDescriber::ChangeInherited(TextView name) {
  const Property* inherited = FInfo->FBase ? FInfo->FBase->FindProperty(name) : nullptr;
  if (!inherited) throw Exception(Concat({FInfo->FName, u" inherits no property ", name}));
  return PropertyBuilder(*FMembers.Own.emplace_back(std::make_unique<Property>(*inherited)));
}

void ClassDescriber::AddPart(std::shared_ptr<const PropertyAccess> part, const ClassInfo& partClass) {
  for (const Property* property : partClass.Properties())
    FMembers.Own.emplace_back(std::make_unique<Property>(*property))->FPart = part;
  auto& help = FMembers.Lines[size_t(ClassLines::Help)];
  const auto ofPart = partClass.Lines(ClassLines::Help);
  help.insert(help.begin(), ofPart.begin(), ofPart.end());  // what the class itself says counts
}

const ClassInfo& ClassDescriber::TakeNames(Ref<TObject> (*create)(), TMembers (*describeMembers)()) {
  FInfo->FCreate = create;
  FInfo->FDescribeMembers = describeMembers;
  std::lock_guard lock(Classes().Lock);
  if (!Classes().ByName.emplace(FInfo->FName, FInfo.get()).second)
    throw Exception(Concat({u"There is already a class named ", FInfo->FName}));
  Classes().ByType.emplace(FType, FInfo.get());
  return *FInfo.release();
}

ClassDescriber::TMembers ClassDescriber::TakeMembers() {
  TMembers& members = FMembers;
  const ClassInfo* base = FInfo->FBase;
  auto before = [](const Property* a, const Property* b) { return CompareText(a->Name(), b->Name()) < 0; };
  auto same = [](const Property* a, const Property* b) { return SameText(a->Name(), b->Name()); };
  // The nearest class comes first, and so wins when only the first of a name is kept.
  for (auto& property : members.Own) members.Sorted.push_back(property.get());
  if (base) members.Sorted.insert(members.Sorted.end(), base->Properties().begin(), base->Properties().end());
  std::ranges::stable_sort(members.Sorted, before);
  members.Sorted.erase(std::unique(members.Sorted.begin(), members.Sorted.end(), same), members.Sorted.end());

  for (auto& method : members.OwnMethods) members.AllMethods.push_back(method.get());
  if (base)
    for (const Method* method : base->Methods())
      if (!FindNamed(members.AllMethods, method->Name(), &Method::Name)) members.AllMethods.push_back(method);
  return std::move(members);
}

}  // namespace Orvane
