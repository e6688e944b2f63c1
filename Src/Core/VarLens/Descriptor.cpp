#include "Core/VarLens/Descriptor.h"

#include "Runtime/NameSearch.h"
#include "Runtime/TypeName.h"

#include <algorithm>

namespace Orvane {

bool TBaseDescriptor::HasMember(TextView name) const {
  return IsOneOf(name, GetMemberNames());
}

Text TBaseDescriptor::ToString() const {
  Variant value = GetValue();
  return value.IsEmpty() ? Concat({u"Empty ", TypeName(typeid(*this)), u" descriptor"}) : value.ToText();
}

}  // namespace Orvane
