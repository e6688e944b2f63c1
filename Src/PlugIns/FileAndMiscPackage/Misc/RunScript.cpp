#include "PlugIns/FileAndMiscPackage/Misc/RunScript.h"

#include "Core/Actions/ActionScript.h"
#include "Core/Actions/Complaints.h"

namespace Orvane::Files {

static constexpr TextView WorkScript = u"OnExecute";

void TPMScriptAction::Describe(ClassBuilder<TPMScriptAction>& c) {
  c.Base<TPMAction>().Title(u"Run Script").HelpPage(1590, u"Plugins\\RunScript.html");
  c.Event(WorkScript, {{u"ActionResult", u"Boolean", Passing::InOut}});
}

bool TPMScriptAction::Execute() {
  TScriptCall call(*this, WorkScript);
  if (!call) return true;  // there is nothing to do
  call[u"ActionResult"] = true;
  const bool hasRun = TryOrFail({}, [&] {
    Variant result;
    return ExecuteScript(Text(WorkScript), result);
  });
  return hasRun && call[u"ActionResult"].ToBool();  // else the log knows why
}

}  // namespace Orvane::Files
