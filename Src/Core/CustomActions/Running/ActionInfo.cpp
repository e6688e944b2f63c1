#include "Core/CustomActions/Running/ActionInfo.h"

#include <algorithm>

namespace Orvane {
namespace {

struct TOperation {
  TextView Name, Member;  // of the context, or else of the action
};

constexpr int FirstOperation = 200;
constexpr TOperation Operations[] = {
    {u"Get_Enabled", u"Enabled"},
    {u"Set_Enabled", u"Enabled"},
    {u"Get_IgnoreFailure", u"IgnoreFailure"},
    {u"Set_IgnoreFailure", u"IgnoreFailure"},
    {u"Get_Description", u"Description"},
    {u"Set_Description", u"Description"},
    {u"Get_Comment", u"ActionComment"},
    {u"Set_Comment", u"ActionComment"},
    {u"Get_PauseInterval", u"PauseInterval"},
    {u"Set_PauseInterval", u"PauseInterval"},
    {u"Get_MaxRetryAttempts", u"MaxRetryAttempts"},
    {u"Set_MaxRetryAttempts", u"MaxRetryAttempts"},
    {u"Get_RetryPauseInterval", u"RetryPauseInterval"},
    {u"Set_RetryPauseInterval", u"RetryPauseInterval"},
    {u"Get_SuppressStatusMessages", u"SuppressStatusMessages"},
    {u"Set_SuppressStatusMessages", u"SuppressStatusMessages"},
    {u"Get_LogToVariable", u"LogToVariable"},
    {u"Set_LogToVariable", u"LogToVariable"},
    {u"Get_ExecuteConditionScriptText", u"ExecuteConditionScriptText"},
    {u"Set_ExecuteConditionScriptText", u"ExecuteConditionScriptText"},
    {u"Get_ExecuteConditionScriptLang", u"ExecuteConditionScriptLang"},
    {u"Set_ExecuteConditionScriptLang", u"ExecuteConditionScriptLang"},
    {u"Get_Copyright", u"Copyright"},
    {u"Get_CanTimeout", u"CanTimeout"},
    {u"Get_EnableTimeout", u"EnableTimeout"},
    {u"Set_EnableTimeout", u"EnableTimeout"},
    {u"Get_TimeoutLength", u"TimeoutLength"},
    {u"Set_TimeoutLength", u"TimeoutLength"},
    {u"PrivateSendLogMessage", u"SendLogMessage"},
    {u"PrivateSendProgressMessage", u"SendProgressMessage"},
    {u"PrivateExecuteScriptEvent", u"ExecuteScriptEvent"},
    {u"PrivateExpandExpression", u"ExpandExpression"},
    {u"PrivateTryExpandExpression", u"TryExpandExpression"},
    {u"GetScriptEvents", u"Events"},
    {u"PrivateSendValidationErrorMessage", u"SendValidationErrorMessage"},
    {u"PrivateGetVariablesList", u"GetVariablesList"},
    {u"PrivateSetVariable", u"SetVariable"},
    {u"PrivateGetOptionsObject", u"GetOptions"},
    {u"PrivateTryExpandExpressionValidate", u"CheckExpression"},
    {u"DecryptString", u"DecryptString"},
    {u"EncryptString", u"EncryptString"},
    {u"PrivateGetVariable", u"GetVariable"},
    {u"Get_IsStopSignalled", u"IsStopSignalled"},
    {u"PrivateStartMessageGroup", u"StartMessageGroup"},
    {u"PrivateEndMessageGroup", u"EndMessageGroup"},
    {u"PrivateSendOptionsValidationError", u"SendOptionsValidationError"},
    {u"PrivateSendStringMetric", u"SendStringMetric"},
    {u"PrivateSendIntegerMetric", u"SendIntegerMetric"},
    {u"PrivateSetLogTitle", u"SetLogTitle"},
};

}  // namespace

int TPMActionInfo::GetIDOfName(TextView name) {
  auto found = std::ranges::find(Operations, name, &TOperation::Name);
  return found == std::end(Operations) ? UnknownName : FirstOperation + int(found - Operations);
}

Variant TPMActionInfo::Invoke(int id, std::span<const Variant> arguments) {
  const TOperation& operation = Operations[id - FirstOperation];
  for (auto& object : {Ref<IScriptObject>(FContext), AsScriptObject(FContext->GetAction())}) {
    const int member = object->GetIDOfName(operation.Member);
    if (member == UnknownName) continue;
    if (!operation.Name.starts_with(u"Set_")) return object->Invoke(member, arguments);
    if (arguments.size() != 1) throw EArgumentException(Concat({operation.Name, u" takes one argument"}));
    object->Put(member, arguments[0]);
    break;
  }
  return Variant::Null();
}

void TPMActionInfo::Put(int id, const Variant&, std::span<const Variant>) {
  throw EArgumentException(Concat({Operations[id - FirstOperation].Name, u" cannot be assigned to"}));
}

}  // namespace Orvane
