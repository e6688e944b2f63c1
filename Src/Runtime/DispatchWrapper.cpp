#include "Runtime/DispatchWrapper.h"

#include "Runtime/ClassInfo.h"
#include "Runtime/Exceptions.h"
#include "Runtime/StringsWrapper.h"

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
  if (name.empty()) name = GetDefaultMember();
  if (const Property* property = type.FindProperty(name)) return NumberOf(type.Properties(), property);
  if (const Method* method = type.FindMethod(name))
    return int(type.Properties().size()) + NumberOf(type.Methods(), method);
  return UnknownName;
}

ScriptMember TPMInterfacedDispatchWrapper::KindOf(int id) {
  const ClassInfo& type = GetImplementation().GetClass();
  size_t properties = type.Properties().size();
  if (size_t(id) < properties) return ScriptMember::Value;
  return type.Methods().at(size_t(id) - properties)->Setter() ? ScriptMember::Indexed : ScriptMember::Method;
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
  if (size_t(id) >= properties.size()) {
    const Method* setter = object.GetClass().Methods().at(size_t(id) - properties.size())->Setter();
    if (!setter || indexes.empty()) throw EArgumentException(u"The member cannot be assigned to");
    std::vector<Variant> arguments(indexes.begin(), indexes.end());
    arguments.push_back(value);
    setter->Call(object, arguments);
    return;
  }
  if (!indexes.empty() || !properties[size_t(id)]->CanWrite())
    throw EArgumentException(Concat({properties[size_t(id)]->Name(), u" cannot be assigned to"}));
  properties[size_t(id)]->SetValue(object, value);
}

namespace {

// An object that knows nothing of scripts, but whose class is described.
class TDescribedObject : public TPMInterfacedDispatchWrapper {
public:
  explicit TDescribedObject(Ref<TObject> object) : FObject(std::move(object)) {}
  TObject& GetImplementation() override { return *FObject; }

private:
  const Ref<TObject> FObject;
};

}  // namespace

Ref<IScriptObject> AsScriptObject(const Ref<TObject>& object) {
  if (!object) return nullptr;
  if (auto answering = Supports<IScriptObject>(object)) return answering;
  if (auto strings = Cast<TStrings>(object)) {
    ClassInfo::Of<TStringsWrapper>();
    return Make<TStringsWrapper>(strings);
  }
  return ClassInfo::Find(typeid(*object)) ? Make<TDescribedObject>(object) : nullptr;
}

}  // namespace Orvane
