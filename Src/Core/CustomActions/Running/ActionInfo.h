#pragma once

#include "Core/CustomActions/Running/ActionContexts.h"

namespace Orvane {

// An action whose type is a class, as the code behind it sees it: its settings, and all that the context of a
// call can do, by the names of operations.
class TPMActionInfo : public TObject, public IScriptObject {
public:
  explicit TPMActionInfo(Ref<TCustomActionContext> context) : FContext(std::move(context)) {}
  int GetIDOfName(TextView name) override;  // letter case counts
  ScriptMember KindOf(int /*id*/) override { return ScriptMember::Method; }
  // Operations that belong to another kind of call do nothing.
  Variant Invoke(int id, std::span<const Variant> arguments) override;
  void Put(int id, const Variant& value, std::span<const Variant> indexes = {}) override;

private:
  const Ref<TCustomActionContext> FContext;
};

}  // namespace Orvane
