#include "Core/Scripting/RegisterScriptingTypes.h"

#include "Core/Scripting/ScriptEngineProvider.h"
#include "Core/Scripting/TriggerFiles.h"

namespace Orvane {

void RegisterScriptingTypes() {
  DescribeClasses<TPMTriggerFileInfo, TPMTriggerFiles>();  // which scripts see
  for (auto& language : {VBScriptLanguage(), JavaScriptLanguage()})
    TCoreScripting::Provider().RegisterScriptEngine(language);
}

}  // namespace Orvane
