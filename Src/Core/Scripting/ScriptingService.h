#pragma once

#include "Core/Scripting/ScriptNames.h"
#include "Runtime/ClassInfo.h"

#include <functional>

namespace Orvane {

// What every script sees besides the objects of its action. Engine and packages register it while they start.
class TCoreScriptingService {
public:
  // A later constant of a name takes the place of an earlier one. In all else, the first counts.
  void RegisterConstant(TextView name, const Variant& value) { FConstants->SetValue(name, value); }
  template <class E> void RegisterEnumConstants() { RegisterMembers(EnumInfo::Of<E>(), false); }
  template <class E> void RegisterSetConstants() { RegisterMembers(EnumInfo::Of<E>(), true); }  // a bit each

  // The methods that the class describes are functions of every script, on any thread.
  template <class T> void RegisterGlobalWrapper() {
    ClassInfo::Of<T>();
    RegisterGlobalWrapper(Make<T>());
  }
  void RegisterGlobalWrapper(const Ref<TObject>& wrapper);
  void RegisterGlobalObject(TextView name, const Ref<TObject>& object);

  // What CreateObject makes, and `new ActiveXObject`. The name is a program's or a class's identifier.
  using TFactory = std::function<Ref<TObject>()>;
  void RegisterComponent(TextView name, TFactory factory);
  Ref<TObject> CreateComponent(TextView name) const;  // raises when there is no such component

  const Ref<TScriptNames>& Constants() const { return FConstants; }
  const Ref<TScriptNames>& Functions() const { return FFunctions; }
  const Ref<TScriptNames>& Objects() const { return FObjects; }

private:
  void RegisterMembers(const EnumInfo& members, bool asBits);

  const Ref<TScriptNames> FConstants = Make<TScriptNames>(), FFunctions = Make<TScriptNames>(),
                          FObjects = Make<TScriptNames>();
  mutable std::shared_mutex FLock;  // guards the components
  NameMap<TFactory> FComponents;
};

TCoreScriptingService& CoreScriptingService();  // the one of the process

}  // namespace Orvane
