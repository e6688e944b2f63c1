#include "Core/Scripting/RegisterScriptingTypes.h"

#include "Core/Scripting/TriggerFiles.h"

namespace Orvane {

void RegisterScriptingTypes() {
  // Scripts see what these describe.
  ClassInfo::Of<TPMTriggerFileInfo>();
  ClassInfo::Of<TPMTriggerFiles>();
}

}  // namespace Orvane
