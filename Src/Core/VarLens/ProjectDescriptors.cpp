#include "Core/VarLens/ObjectDescriptors.h"
#include "Core/VarLens/ValueTypes.h"
#include "Runtime/Path.h"

namespace Orvane {
namespace {

Variant ProjectPath(const TBaseDescriptor& project, const TParameters&) {
  return Path::Folder(project.GetValue().ToText());
}

constexpr TMember ProjectMembers[] = {
    {u"Name", TextType, [](auto& project, auto&) { return project.GetValue(); }, TMember::Property},
    {u"Path", TextType, ProjectPath, TMember::Property},
};
constexpr TReferenceType ProjectType{u"project", ProjectMembers};

class TProjectDescriptor : public TTypedDescriptor<> {
public:
  explicit TProjectDescriptor(const Ref<IReferableProject>& project)
      : TTypedDescriptor(ProjectType), FProject(project) {}
  Variant GetValue() const override { return FProject->GetName(); }

private:
  const Ref<IReferableProject> FProject;
};

class TPropertySetDescriptor : public TBaseDescriptor {
public:
  explicit TPropertySetDescriptor(const Ref<IReferablePropertySet>& propertySet)
      : FPropertySet(propertySet) {}
  Text GetObjectTypeName() const override { return u"propertyset"; }
  std::vector<Text> GetMemberNames() const override { return FPropertySet->GetMemberNames(); }
  Ref<TBaseDescriptor> TryGetMember(TextView name) override {
    std::optional<Text> value = FPropertySet->TryGetProperty(name);
    return value ? Make<TValueDescriptor>(TextType, *value) : nullptr;
  }
  Variant GetValue() const override { return FPropertySet->ToString(); }

private:
  const Ref<IReferablePropertySet> FPropertySet;
};

}  // namespace

Ref<TBaseDescriptor> DescribeProject(const Ref<IReferableProject>& project) {
  return Make<TProjectDescriptor>(project);
}

Ref<TBaseDescriptor> DescribePropertySet(const Ref<IReferablePropertySet>& propertySet) {
  return Make<TPropertySetDescriptor>(propertySet);
}

}  // namespace Orvane
