#include "Runtime/DispatchWrapper.h"

#include "Runtime/ClassInfo.h"
#include "Runtime/Exceptions.h"

#include <algorithm>

namespace Orvane {
namespace {

// Members have the numbers of the properties, and behind them those of the methods.
template <class Member> int NumberOf(const std::vector<const Member*>& members, const Member* member) {
  return int(std::ranges::find(members, member) - members.begin());
}

}  // namespace

int TPMInterfacedDispatchWrapper::GetIDOfName(TextView name) {
  const ClassInfo& type = GetImplementation().GetClass();
  if (const Property* property = type.FindProperty(name)) return NumberOf(type.Properties(), property);
  if (const Method* method = type.FindMethod(name))
    return int(type.Properties().size()) + NumberOf(type.Methods(), method);
  return UnknownName;
}

ScriptMember TPMInterfacedDispatchWrapper::KindOf(int id) {
  bool isProperty = size_t(id) < GetImplementation().GetClass().Properties().size();
  return isProperty ? ScriptMember::Value : ScriptMember::Method;
}

Variant TPMInterfacedDispatchWrapper::Invoke(int id, std::span<const Variant> arguments) {
  TObject& object = GetImplementation();
  auto& properties = object.GetClass().Properties();
  size_t member = size_t(id);
  if (member >= properties.size())
    return object.GetClass().Methods().at(member - properties.size())->Call(object, arguments);
  if (!arguments.empty())
    throw EArgumentException(Concat({properties[member]->Name(), u" takes no arguments"}));
  return properties[member]->GetValue(object);
}

void TPMInterfacedDispatchWrapper::Put(int id, const Variant& value, std::span<const Variant> indexes) {
  TObject& object = GetImplementation();
  auto& properties = object.GetClass().Properties();
  if (size_t(id) >= properties.size() || !indexes.empty() || !properties[size_t(id)]->CanWrite())
    throw EArgumentException(u"The member cannot be assigned to");
  properties[size_t(id)]->SetValue(object, value);
}

}  // namespace Orvane
