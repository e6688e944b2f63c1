#include "Core/Scripting/RegisterScriptingTypes.h"

#include "Core/ProjectObjects/ProjectObjectService.h"
#include "Core/Scripting/ScriptEngineProvider.h"
#include "Core/Scripting/TriggerFiles.h"

namespace Orvane {

void RegisterScriptingTypes() {
  DescribeClasses<TPMTriggerFileInfo, TPMTriggerFiles>();  // which scripts see
  for (auto& language : {VBScriptLanguage(), JavaScriptLanguage()})
    ScriptEngineProvider().RegisterScriptEngine(language);
  StopOfRunningScript = [] {
    auto engine = TPMScriptEngine::Current();
    return engine ? &engine->GetInterruption() : nullptr;
  };
}

}  // namespace Orvane
