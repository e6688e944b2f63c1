#include "Core/VarLens/Members.h"

#include "Runtime/NameSearch.h"

#include <algorithm>

namespace Orvane {
namespace {

template <class Base>
class TMemberDescriptor : public TTypedDescriptor<Base> {
public:
  TMemberDescriptor(const Ref<TBaseDescriptor>& owner, const TMember& member)
      : TTypedDescriptor<Base>(member.Type), FOwner(owner), FMember(member) {}
  Variant GetValue() const override { return FMember.Read(*FOwner, FParameters); }

protected:
  TParameters FParameters;

private:
  const Ref<TBaseDescriptor> FOwner;
  const TMember& FMember;
};

using TPropertyDescriptor = TMemberDescriptor<TBaseDescriptor>;

class TFunctionDescriptor : public TMemberDescriptor<IFunctionDescriptor> {
public:
  using TMemberDescriptor::TMemberDescriptor;
  void SetParameters(TParameters parameters) override { FParameters = std::move(parameters); }
};

}  // namespace

std::vector<Text> MemberNamesOf(const TReferenceType& type) {
  std::vector<Text> names;
  for (const TMember& member : type.Members)
    if (member.Kind != TMember::UnlistedFunction) names.emplace_back(member.Name);
  return names;
}

Ref<TBaseDescriptor> FindMember(const TReferenceType& type, const Ref<TBaseDescriptor>& owner, TextView name) {
  const TMember* member = FindNamed(type.Members, name, &TMember::Name);
  if (!member) return nullptr;
  if (member->Kind == TMember::Property) return Make<TPropertyDescriptor>(owner, *member);
  return Make<TFunctionDescriptor>(owner, *member);
}

}  // namespace Orvane
