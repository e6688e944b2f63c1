#include "Core/CustomActions/Running/ComAction.h"

#include "Core/Scripting/ScriptingService.h"

namespace Orvane {

Ref<TObject> TPMComBasedAction::GetCode() {
  const Text& name = GetActionDef()->ProgID;
  if (name.empty()) Fail(u"ProgID not set in Action definition!");
  return CoreScriptingService().CreateComponent(name);
}

void TPMComBasedAction::RaiseMissing(TextView interface) const {
  Fail(u"Action does not implement ", interface, u" interface!");
}

}  // namespace Orvane
