#pragma once

#include "Core/VarLens/Descriptor.h"

#include <span>

namespace Orvane {

struct TMember;

// A type as references know it: its name, and what may follow a value of it behind a dot.
struct TReferenceType {
  TextView Name;
  std::span<const TMember> Members = {};
};

using TParameters = std::vector<Text>;

// A line of such a table.
struct TMember {
  enum TKind { Function, UnlistedFunction, Property };  // editors don't offer the second
  TextView Name;
  const TReferenceType& Type;  // of what it gives
  // It gets its owner, not the owner's value: that may be a call whose parameters aren't known yet.
  Variant (*Read)(const TBaseDescriptor& owner, const TParameters& parameters);
  TKind Kind = Function;
};

std::vector<Text> MemberNamesOf(const TReferenceType& type);
// Nothing when there is no such member. It is read when its value is asked for, and not before.
Ref<TBaseDescriptor> FindMember(const TReferenceType& type, const Ref<TBaseDescriptor>& owner, TextView name);

// A descriptor whose members are those of a type.
template <class Base = TBaseDescriptor>
class TTypedDescriptor : public Base {
public:
  explicit TTypedDescriptor(const TReferenceType& type) : FType(type) {}
  Text GetObjectTypeName() const override { return Text(FType.Name); }
  std::vector<Text> GetMemberNames() const override { return MemberNamesOf(FType); }
  Ref<TBaseDescriptor> TryGetMember(TextView name) override { return FindMember(FType, this, name); }

private:
  const TReferenceType& FType;
};

}  // namespace Orvane
