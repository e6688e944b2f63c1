#pragma once

#include "Runtime/ScriptObject.h"

namespace Orvane {

// The base of objects that scripts use directly. What scripts see is what the class describes: its
// properties, also those that aren't published, and its methods, by name ignoring case.
class TPMInterfacedDispatchWrapper : public TObject, public IScriptObject {
public:
  int GetIDOfName(TextView name) override;
  ScriptMember KindOf(int id) override;
  Variant Invoke(int id, std::span<const Variant> arguments) override;
  void Put(int id, const Variant& value, std::span<const Variant> indexes = {}) override;

  // The object that has the members.
  virtual TObject& GetImplementation() { return *this; }

protected:
  // The member that the object itself stands for: `list(0)`. With a `Count` beside it, scripts can loop.
  virtual TextView GetDefaultMember() const { return {}; }
};

// The object as scripts use it: itself, what answers for it, or what its class describes; a list of texts has the
// members of TStringsWrapper. Null when scripts can do nothing but hand it on.
Ref<IScriptObject> AsScriptObject(const Ref<TObject>& object);

}  // namespace Orvane
