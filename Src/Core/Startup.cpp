/*
 * Brings the engine up by letting each area register its types in a fixed order, and winds it down
 * again. One flag, which has no lock, links the two: shutting down does nothing unless a start was
 * completed.
 */
#include "Core/Startup.h"

#include "Core/Actions/RegisterActionTypes.h"
#include "Core/BuildContext/RegisterBuildContextTypes.h"
#include "Core/BuiltInActions/RegisterCoreActions.h"
#include "Core/CustomActions/RegisterCustomActionTypes.h"
#include "Core/Options/OptionsService.h"
#include "Core/Options/RegisterOptionTypes.h"
#include "Core/Project/RegisterProjectTypes.h"
#include "Core/ProjectObjects/FileSets/RegisterFileSetTypes.h"
#include "Core/ProjectObjects/RegisterProjectObjectTypes.h"
#include "Core/Scripting/GlobalScriptFunctions.h"
#include "Core/Scripting/RegisterScriptingTypes.h"
#include "Core/Scripting/TriggerFiles.h"
#include "Core/Targets/RegisterTargetTypes.h"
#include "Core/Variables/RegisterVariableTypes.h"
#include "Core/VarLens/ExpressionExpander.h"

namespace Orvane {
namespace {

bool CoreIsStarted = false;

// Every area has its line here. The order is fixed: each may use what those above it have registered.
void RegisterAreas() {
  RegisterActionTypes();
  RegisterVariableTypes();
  InstallExpressionExpander();
  RegisterProjectObjectTypes();
  RegisterFileSetTypes();
  RegisterScriptingTypes();
  RegisterTargetTypes();
  RegisterProjectTypes();
  RegisterOptionTypes();
  RegisterCoreActions();
  RegisterCustomActionTypes();
  RegisterBuildContextTypes();
  RegisterScriptFunctions();
}

}  // namespace

void InitCore() {
  if (CoreIsStarted) return;
  RegisterAreas();
  // Set only after all areas are through. If one of them throws, the flag stays false, and another
  // call would begin again with the first area.
  CoreIsStarted = true;
}

// The flag stays set, so a later InitCore does nothing.
void ShutDownCore() {
  if (!CoreIsStarted) return;
  ShutDownTriggerFiles();
  OptionsService()->ReleaseOptions();
}

}  // namespace Orvane
