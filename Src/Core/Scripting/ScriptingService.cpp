#include "Core/Scripting/ScriptingService.h"

#include "Runtime/Exceptions.h"

#include <mutex>

namespace Orvane {

void TCoreScriptingService::RegisterMembers(const EnumInfo& members, bool asBits) {
  for (int i = 0; i < members.Count(); i++) RegisterConstant(members.NameOf(i), asBits ? 1 << i : i);
}

void TCoreScriptingService::RegisterGlobalWrapper(const Ref<TObject>& wrapper) {
  FFunctions->AddFunctions(wrapper);
  RegisterGlobalObject(wrapper->GetClass().Name(), wrapper);
}

void TCoreScriptingService::RegisterGlobalObject(TextView name, const Ref<TObject>& object) {
  if (!FObjects->Contains(name)) FObjects->SetValue(name, object);
}

void TCoreScriptingService::RegisterComponent(TextView name, TFactory factory) {
  std::lock_guard lock(FLock);
  FComponents.try_emplace(Text(name), std::move(factory));
}

Ref<TObject> TCoreScriptingService::CreateComponent(TextView name) const {
  TFactory create;
  {
    std::shared_lock lock(FLock);
    if (auto found = FComponents.find(name); found != FComponents.end()) create = found->second;
  }
  if (!create) throw Exception(Concat({u"There is no component named ", name}));
  return create();
}

TCoreScriptingService& CoreScriptingService() {
  static auto& service = *new TCoreScriptingService;
  return service;
}

}  // namespace Orvane
