#include "Core/BuiltInActions/RegisterCoreActions.h"

#include "Core/Actions/Design/PropertyEditors.h"
#include "Core/Actions/Packages/PackageLoadContext.h"
#include "Core/BuiltInActions/Async/ParallelGroupAction.h"
#include "Core/BuiltInActions/FileSets/FileSetActions.h"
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
#include "Core/BuiltInActions/Host/ExportLogAction.h"
#include "Core/BuiltInActions/Host/SaveProjectAction.h"
#include "Core/BuiltInActions/Host/StatusActions.h"
#include "Core/BuiltInActions/Lists/ListActions.h"
#include "Core/BuiltInActions/Lists/ListIterator.h"
#include "Core/BuiltInActions/Misc/CommentAction.h"
#include "Core/BuiltInActions/Misc/CredentialActions.h"
#include "Core/BuiltInActions/Misc/DelayAction.h"
#include "Core/BuiltInActions/Misc/TriggerFilesIterator.h"
#include "Core/BuiltInActions/Projects/IncludeProjectAction.h"
#include "Core/BuiltInActions/PropertySets/PropertySetStores.h"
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
  constexpr TextView fileSets = u"File Sets", lists = u"Stacks & Queues",
                     propertySets = u"Property Sets";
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
      {u"Pellmar IDE", ActionClass<TExportLogAction>, u"EXPORTLOG"},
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
      {u"Flow Control", ActionClass<TPMDelayAction>, u"DELAYACTION"},
      {u"Variables", ActionClass<TAppendToVariableAction>, u"HSETVARIABLE"},
      {u"Variables", ActionClass<TSetVariableAction>, u"HSETVARIABLE"},
      {propertySets, ActionClass<TPMPropertySetDefineAction>, u"PROPSETDEFINE"},
      {propertySets, ActionClass<TPMPropertySetLoadFromINIAction>, u"PROPSETLOADINI"},
      {propertySets, ActionClass<TPMPropertySetLoadFromRegAction>, u"PROPSETLOADREG"},
      {propertySets, ActionClass<TPMPropertySetLoadFromPJDAction>, u"PROPSETLOADPJD"},
      {propertySets, ActionClass<TPMPropertySetSaveToINIAction>, u"PROPSETSAVEINI"},
      {propertySets, ActionClass<TPMPropertySetSaveToRegAction>, u"PROPSETSAVEREG"},
      {propertySets, ActionClass<TPMPropertySetSaveToPJDAction>, u"PROPSETSAVEPJD"},
      {propertySets, ActionClass<TPMPropertySetIncAction>, u"PROPSETINC"},
      {propertySets, ActionClass<TPMPropertySetLogAction>, u"PROPSETLOG"},
      {propertySets, ActionClass<TPMPropertySetSetValuesAction>, u"PROPSETSETVALS"},
      {propertySets, ActionClass<TPMPropertySetToVariableAction>, u"PROPSETTOVAR"},
      {u"Flow Control", ActionClass<TPMForLoop>, u"FORLOOPACTION"},
      {u"Variables", ActionClass<TPMIfVariableDefined>, u"IFVARDEFINED"},
      {u"Variables", ActionClass<TPMResetVariableAction>, u"RESETVARIABLE"},
      {u"Variables", ActionClass<TPMDefineVariableAction>, u"DEFINEVARIABLE"},
      {u"Pellmar IDE", ActionClass<TPMSaveProjectAction>, u"SAVEPROJECT"},
      {fileSets, ActionClass<TPMFileSetDefineAction>, u"FILESET"},
      {fileSets, ActionClass<TPMFileSetToVariableAction>, u"FILESETTOVAR"},
      {fileSets, ActionClass<TPMFileSetLogFilesAction>, u"FILESETLOG"},
      {fileSets, ActionClass<TPMFileSetRefreshAction>, u"FILESETREFRESH"},
      {fileSets, ActionClass<TPMFileSetDeleteAction>, u"FILESETDELETE"},
      {u"Pellmar IDE", ActionClass<TPMSetEstimatedProgressTotalAction>, u"TOTALPROGRESSACTION"},
      {u"Pellmar IDE", ActionClass<TPMSetBuildStatusMessage>, u"BUILDMESSAGEACTION"},
      {lists, ActionClass<TPMListDefineAction>, u"QDEFINE"},
      {lists, ActionClass<TPMListLogItemsAction>, u"QLOG"},
      {lists, ActionClass<TPMListPushAction>, u"QPUSH"},
      {lists, ActionClass<TPMListPopAction>, u"QPOP"},
      {lists, ActionClass<TPMListPeekAction>, u"QPEEK"},
      {lists, ActionClass<TPMListGetCountAction>, u"QCOUNT"},
      {lists, ActionClass<TPMListInsertAction>, u"QINSERT"},
      {lists, ActionClass<TPMListIsEmptyAction>, u"QISEMPTY"},
      {lists, ActionClass<TPMListClearAction>, u"QCLEAR"},
      {lists, ActionClass<TPMListContainsAction>, u"QPEEK"},
      {lists, ActionClass<TStackQueueIteratorAction>, u"QITERATOR"},
      {u"Misc", ActionClass<TTrigerFilesIteratorAction>, u"TRIGGERFILES"},
      {u"Windows", ActionClass<TWindowsCredentialReadAction>, u"HWINCREDREAD"},
      {u"Windows", ActionClass<TWindowsCredentialWriteAction>, u"HWINCREDWRITE"},
      {u"Windows", ActionClass<TWindowsCredentialDeleteAction>, u"HWINCREDDELETE"},
  });
  RegisterFileEditor<TIncludeProjectAction>(
      u"ProjectFile",
      {.Title = u"Select Project File",
       .DefaultExtension = u".pmp8",
       .Filter =
           u"Pellmar Projects (*.pmp8, *.pmx8, *.pmz8)|*.pmp8;*.pmx8;*.pmz8|"
           u"Uncompressed DSL Pellmar Projects (*.pmp8)|*.pmp8|"
           u"Uncompressed XML Pellmar Projects (*.pmx8)|*.pmx8|Compressed Pellmar Projects (*.pmz8)|*.pmz8"});
  RegisterFileEditor<TExportLogAction>(
      u"OutputFile",
      {.Ask = TPathDialog::Kind::SaveFile,
       .Title = u"Select Output File",
       .DefaultExtension = u".html",
       .Filter = u"HTMLFile (*.html;*.htm)|*.html;*.htm|XML Files (*.xml)|*.xml|Text Files(*.txt)|*.txt"});
  RegisterPropertyEditor<Text, TRunActionListAction, TActionListPropertyEditor>(u"ActionListID");
}

}  // namespace Orvane
