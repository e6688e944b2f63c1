#include "Core/BuiltInActions/RegisterCoreActions.h"

#include "Core/Actions/Design/PropertyEditors.h"
#include "Core/Actions/Packages/PackageLoadContext.h"
#include "Core/BuiltInActions/Async/ParallelGroupAction.h"
#include "Core/BuiltInActions/CommentAction.h"
#include "Core/BuiltInActions/FlowControl/ElseAction.h"
#include "Core/BuiltInActions/FlowControl/ExceptionBlockActions.h"
#include "Core/BuiltInActions/FlowControl/ExitLoopAction.h"
#include "Core/BuiltInActions/FlowControl/ForLoopAction.h"
#include "Core/BuiltInActions/FlowControl/GroupAction.h"
#include "Core/BuiltInActions/FlowControl/IfThenAction.h"
#include "Core/BuiltInActions/FlowControl/RunActionListAction.h"
#include "Core/BuiltInActions/FlowControl/StopActions.h"
#include "Core/BuiltInActions/FlowControl/SwitchCaseActions.h"
#include "Core/BuiltInActions/FlowControl/WhileAction.h"
#include "Core/BuiltInActions/Projects/IncludeProjectAction.h"
#include "Core/BuiltInActions/Variables/AppendToVariableAction.h"
#include "Core/BuiltInActions/Variables/DefineVariableAction.h"
#include "Core/BuiltInActions/Variables/IfVariableDefined.h"
#include "Core/BuiltInActions/Variables/ResetVariableAction.h"
#include "Core/BuiltInActions/Variables/SetVariableAction.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Utils/HostHooks.h"

namespace Orvane {

void RegisterCoreActions() {
  TSerializationRegistry::RegisterClasses<TProjectParameter, TProjectParameterCollection>();
  const TPackageLoadContext context(IsIDE());
  context.RegisterActions({
      {u"Misc", ActionClass<TCommentAction>, u"HCOMMENT"},
      {u"Flow Control", ActionClass<TGroupAction>, u"HACTION_GROUP"},
      {u"Flow Control", ActionClass<TPMParallelGroupAction>, u"PARALLELACTIONGROUP"},
      {u"Flow Control", ActionClass<TWhileAction>, u"HWHILE"},
      {u"Flow Control", ActionClass<TExitLoopAction>, u"HEXITLOOP"},
      {u"Flow Control", ActionClass<TIncludeProjectAction>, u"INCLUDEPROJECT"},
      {u"Flow Control", ActionClass<TRunActionListAction>, u"RUNACTIONLIST"},
      {u"Flow Control", ActionClass<TPMExitActionListAction>, u"EXITACTIONLIST"},
      {u"Flow Control", ActionClass<TPMStopBuildAction>, u"STOPBUILDACTION"},
      {u"Flow Control", ActionClass<TPMTryAction>, u"TRYACTION"},
      {u"Flow Control", ActionClass<TPMExceptAction>, u"CATCHACTION"},
      {u"Flow Control", ActionClass<TPMFinallyAction>, u"FINALLYACTION"},
      {u"Flow Control", ActionClass<TPMEndBlockAction>, u"ENDACTION"},
      {u"Flow Control", ActionClass<TPMRaiseExceptionAction>, u"STOPBUILDACTION"},
      {u"Flow Control", ActionClass<TPMIfThenAction>, u"IFTHENACTION"},
      {u"Flow Control", ActionClass<TPMElseAction>, u"ELSEACTION"},
      {u"Flow Control", ActionClass<TPMIfPrevFailedAction>, u"PREVFAILEDACTION"},
      {u"Flow Control", ActionClass<TPMSwitchAction>, u"SWITCHACTION"},
      {u"Flow Control", ActionClass<TPMCaseAction>, u"CASEACTION"},
      {u"Variables", ActionClass<TAppendToVariableAction>, u"HSETVARIABLE"},
      {u"Variables", ActionClass<TSetVariableAction>, u"HSETVARIABLE"},
      {u"Flow Control", ActionClass<TPMForLoop>, u"FORLOOPACTION"},
      {u"Variables", ActionClass<TPMIfVariableDefined>, u"IFVARDEFINED"},
      {u"Variables", ActionClass<TPMResetVariableAction>, u"RESETVARIABLE"},
      {u"Variables", ActionClass<TPMDefineVariableAction>, u"DEFINEVARIABLE"},
  });
  RegisterPropertyEditor<Text, TIncludeProjectAction, TPMFileNameEdit>(u"ProjectFile");
  RegisterPropertyEditor<Text, TRunActionListAction, TActionListPropertyEditor>(u"ActionListID");
}

}  // namespace Orvane
