#include "Core/VarLens/Descriptor.h"

#include "Runtime/TypeName.h"

#include <algorithm>

namespace Orvane {

bool TBaseDescriptor::HasMember(TextView name) const {
  return std::ranges::any_of(GetMemberNames(), [&](const Text& member) { return SameText(member, name); });
}

Text TBaseDescriptor::ToString() const {
  Variant value = GetValue();
  return value.IsEmpty() ? Concat({u"Empty ", TypeName(typeid(*this)), u" descriptor"}) : value.ToText();
}

}  // namespace Orvane
