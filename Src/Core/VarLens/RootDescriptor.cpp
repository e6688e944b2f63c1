#include "Core/VarLens/RootDescriptor.h"

#include "Core/VarLens/ObjectDescriptors.h"

namespace Orvane {

void TDynamicDescriptor::AddInHierarchy(TextView name, const Ref<TBaseDescriptor>& added) {
  Ref<TBaseDescriptor> present = TryGetMember(name);
  if (!present) return RegisterMember(name, added);
  auto target = Cast<TDynamicDescriptor>(present);
  if (!target) return;
  for (const Text& part : added->GetMemberNames()) {
    Ref<TBaseDescriptor> member = added->TryGetMember(part);
    if (Cast<TDynamicDescriptor>(member)) target->AddInHierarchy(part, member);
    else target->RegisterMember(part, member);
  }
}

std::vector<Text> TDynamicDescriptor::GetMemberNames() const {
  std::vector<Text> names;
  for (const auto& [name, member] : FMembers) names.push_back(name);
  return names;
}

Ref<TBaseDescriptor> TDynamicDescriptor::TryGetMember(TextView name) {
  auto found = FMembers.find(name);
  return found == FMembers.end() ? nullptr : found->second;
}

Variant TDynamicDescriptor::GetValue() const {
  auto found = FMembers.find(FDefaultMember);
  return found == FMembers.end() ? Variant() : found->second->GetValue();
}

std::vector<Text> TRootDescriptor::GetMemberNames() const {
  std::vector<Text> names = TDynamicDescriptor::GetMemberNames();
  if (!FProject) return names;
  names.push_back(u"PM");
  for (Text& name : FProject->GetReferableNames()) names.push_back(std::move(name));
  names.push_back(u"PMTriggerFiles");
  return names;
}

Ref<TBaseDescriptor> TRootDescriptor::TryGetMember(TextView name) {
  if (Ref<TBaseDescriptor> registered = TDynamicDescriptor::TryGetMember(name)) return registered;
  if (!FProject) return nullptr;
  if (SameText(name, u"PM")) return DescribeProject(FProject);
  if (auto propertySet = FProject->FindPropertySet(name)) return DescribePropertySet(propertySet);
  if (auto fileSet = FProject->FindFileSet(name)) return DescribeFileSet(fileSet);
  if (SameText(name, u"PMTriggerFiles")) return DescribeTriggerFiles(FProject->GetTriggerFiles());
  return nullptr;
}

}  // namespace Orvane
