#pragma once

#include "Core/VarLens/Descriptor.h"
#include "Core/VarLens/ReferableObjects.h"
#include "Runtime/NameMap.h"

namespace Orvane {

// An object whose members are registered one by one.
class TDynamicDescriptor : public TBaseDescriptor {
public:
  explicit TDynamicDescriptor(TextView defaultMember = {}) : FDefaultMember(defaultMember) {}

  void RegisterMember(TextView name, const Ref<TBaseDescriptor>& member) { FMembers[Text(name)] = member; }
  // For hosts, which bring whole trees: where there is such a member already, it gets the parts of the new
  // one, if it can take any.
  void AddInHierarchy(TextView name, const Ref<TBaseDescriptor>& added);

  Text GetObjectTypeName() const override { return u"object"; }
  std::vector<Text> GetMemberNames() const override;
  Ref<TBaseDescriptor> TryGetMember(TextView name) override;
  Variant GetValue() const override;  // that of the default member

private:
  NameMap<Ref<TBaseDescriptor>> FMembers;
  const Text FDefaultMember;
};

// All that a reference can begin with, beside namespaces and variables: "PM", which is the project, its
// property sets, its file sets, and "PMTriggerFiles". Of two with one name, the first in this order counts.
class TRootDescriptor : public TDynamicDescriptor {
public:
  explicit TRootDescriptor(const Ref<IReferableProject>& project)
      : TDynamicDescriptor(u"name"), FProject(project) {}
  std::vector<Text> GetMemberNames() const override;
  Ref<TBaseDescriptor> TryGetMember(TextView name) override;

private:
  const Ref<IReferableProject> FProject;
};

}  // namespace Orvane
