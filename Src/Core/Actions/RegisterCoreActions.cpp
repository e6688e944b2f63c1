#include "Core/Actions/RegisterCoreActions.h"

#include "Core/Actions/CommentAction.h"
#include "Core/Actions/Design/PropertyEditors.h"
#include "Core/Actions/FlowControl/ElseAction.h"
#include "Core/Actions/FlowControl/ExceptionBlockActions.h"
#include "Core/Actions/FlowControl/ExitLoopAction.h"
#include "Core/Actions/FlowControl/ForLoopAction.h"
#include "Core/Actions/FlowControl/GroupAction.h"
#include "Core/Actions/FlowControl/IfThenAction.h"
#include "Core/Actions/FlowControl/StopActions.h"
#include "Core/Actions/FlowControl/SwitchCaseActions.h"
#include "Core/Actions/FlowControl/WhileAction.h"
#include "Core/Actions/Packages/PackageLoadContext.h"
#include "Core/Actions/Variables/AppendToVariableAction.h"
#include "Core/Actions/Variables/DefineVariableAction.h"
#include "Core/Actions/Variables/IfVariableDefined.h"
#include "Core/Actions/Variables/ResetVariableAction.h"
#include "Core/Actions/Variables/SetVariableAction.h"
#include "Core/Stepping/RunActionListAction.h"
#include "Core/Utils/HostHooks.h"

namespace Orvane {

void RegisterCoreActions() {
  const IPackageLoadContext context(IsIDE());
  context.RegisterActions({
      {u"Misc", ActionClass<TCommentAction>, u"HCOMMENT"},
      {u"Flow Control", ActionClass<TGroupAction>, u"HACTION_GROUP"},
      {u"Flow Control", ActionClass<TWhileAction>, u"HWHILE"},
      {u"Flow Control", ActionClass<TExitLoopAction>, u"HEXITLOOP"},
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
  RegisterPropertyEditor<Text, TRunActionListAction, TActionListPropertyEditor>(u"ActionListID");
}

}  // namespace Orvane
