#include "Core/Utils/Values/SetUtils.h"

#include "Runtime/Exceptions.h"

namespace Orvane {
namespace {

const EnumInfo& MembersOfSet(const TypeInfo& type) {
  Assert(type.Members, u"The members of this set are unknown");
  return *type.Members;
}

}  // namespace

Text TSetUtils::SetToStringPM(const TypeInfo& type, uint32_t value) {
  return type.Kind == TypeKind::Set ? SetToText(MembersOfSet(type), value) : Text();
}

uint32_t TSetUtils::StringToSetPM(const TypeInfo& type, TextView text) {
  return uint32_t(TextToSet(MembersOfSet(type), text));
}

}  // namespace Orvane
