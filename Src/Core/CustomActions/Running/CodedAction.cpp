#include "Core/CustomActions/Running/CodedAction.h"

#include "Core/Actions/ActionScript.h"
#include "Core/Actions/ValidateErrorList.h"
#include "Core/CustomActions/Running/ActionContexts.h"
#include "Core/CustomActions/Running/DescriptionFormat.h"
#include "Core/CustomActions/Running/ManagedCode.h"
#include "Core/Utils/HostHooks.h"

namespace Orvane {

// The code of actions knows some settings by other names than files do.
void TPMCodedAction::Describe(ClassBuilder<TPMCodedAction>& c) {
  using T = TPMCodedAction;
  c.Base<TPMMultiExecAction>();
  c.Public(u"Comment", &T::GetActionComment, &T::SetActionComment);
  c.Public(u"Copyright", &T::GetCopyRight);
  c.Public(u"CanTimeout", &T::GetCanTimeout);
  c.Computed<Text>(
       u"ExecuteConditionScriptText", [](const T& t) { return t.GetCondition()->GetScript(); },
       [](T& t, const Text& value) { t.GetCondition()->SetScript(value); })
      .NotPublished();
  c.Computed<Text>(
       u"ExecuteConditionScriptLang", [](const T& t) { return t.GetCondition()->GetScriptLanguage(); },
       [](T& t, const Text& value) { t.GetCondition()->SetScriptLanguage(value); })
      .NotPublished();
}

Text TPMCodedAction::GetFormattedDescription() const {
  return FormatDescription(GetDescriptionFormat(), GetActionName(), *FProperties);
}

void TPMCodedAction::RaiseMissing(TextView interface) const {
  throw Exception(Concat({u"Action does not implement the ", interface, u" interface"}));
}

// ---- Running ----

bool TPMCodedAction::Execute() {
  TPMMultiExecAction::Execute();
  try {
    return WithContext<TCustomActionExecuteContext>(*this,
                                                    [this](auto& context) { return ExecuteCode(context); });
  } catch (const EFailAction&) {
    throw;
  } catch (const std::exception& error) {
    Fail(u"Error executing action : ", DescribeFailure(error));
  }
}

bool TPMCodedAction::ExecuteCode(TCustomActionExecuteContext& context) {
  const auto code = GetCodeAs<ICustomAction>();
  SetRunningCode({code, &context});
  const Finally ended([this] { SetRunningCode({}); });
  SetCanTerminate(code->GetCanTerminate());
  return code->Execute(context);
}

void TPMCodedAction::SetRunningCode(TRunningCode value) {
  std::lock_guard lock(FRunningLock);
  std::swap(FRunning, value);  // so that the old one ends without the lock
}

TPMCodedAction::TRunningCode TPMCodedAction::GetRunningCode() const {
  std::lock_guard lock(FRunningLock);
  return FRunning;
}

void TPMCodedAction::TerminateAction() {
  TPMMultiExecAction::TerminateAction();
  const TRunningCode running = GetRunningCode();
  if (!running.Code || !GetCanTerminate()) return;
  try {
    running.Code->Terminate(*running.Context);
  } catch (const std::exception& error) {
    LogError(u"Error terminating action : ", DescribeFailure(error));
  }
}

bool TPMCodedAction::Validate(TPMActionValidationError& error) {
  try {
    return WithContext<TCustomActionValidateContext>(
        *this, [this](auto& context) { return ValidateCode(context); }, error);
  } catch (const EAssemblyLoadException& missing) {
    error.AddError(u"Unable to create an instance of ", missing.ClassName());
    error.AddError(u"Error", missing.Message());
  } catch (const EFailAction& failure) {
    error.AddError(u"Error", failure.Message());
  } catch (const std::exception& raised) {
    error.AddError(u"Error Validating action :", ReplaceAll(DescribeFailure(raised), CrLf, u" "));
  }
  return false;
}

bool TPMCodedAction::ValidateCode(TCustomActionValidateContext& context) {
  return GetCodeAs<ICustomAction>()->Validate(context);
}

// ---- At design time ----

void TPMCodedAction::TellDesigner(TextView event,
                                  const std::function<void(TCustomActionContext& context)>& work) {
  Text message;
  try {
    return WithContext<TCustomActionContext>(*this, work);
  } catch (const std::exception& raised) {
    message = Concat({u"Error occured in ", event, u" action event:\r\n", DescribeFailure(raised)});
  }
  try {
    ReportGlobalError(message);
  } catch (const Exception&) {
    // The host has no handler for errors; the project shall load all the same.
  }
}

void TPMCodedAction::Loaded() {
  TPMMultiExecAction::Loaded();
  TellDesigner(u"OnLoaded", [this](auto& context) {
    if (auto code = Supports<ICustomActionDesignTime>(GetDesignTimeCode())) code->OnLoaded(context);
  });
}

void TPMCodedAction::RenameVariableReference(const TStrings& newNames) {
  auto names = Make<TStrings>();
  names->Assign(newNames);
  TellDesigner(u"OnRenameVariables", [&](auto& context) {
    auto code = Supports<ICustomActionRenameVariables>(GetDesignTimeCode());
    if (code) code->RenameVariables(context, names);
  });
}

void TPMCodedAction::CleanUp(const Ref<TObject>& code) {
  if (auto tidy = Supports<ICustomActionDesignTimeCleanup>(code))
    TellDesigner(u"Cleanup", [&](auto& context) { tidy->Cleanup(context); });
}

void TPMCodedAction::Updated() {
  TPMMultiExecAction::Updated();
  try {
    WithContext<TCustomActionContext>(*this, [this](auto& context) {
      if (auto code = Supports<ICustomActionDesignTime>(GetDesignTimeCode()))
        code->OnPropertiesChanged(context);
    });
  } catch (const EAssemblyLoadException&) {
    // A project can be edited on a machine without its assemblies.
  } catch (const std::exception& raised) {
    throw Exception(u"Error calling OnPropertiesChanged : " + DescribeFailure(raised));
  }
}

// ---- Storing ----

void TPMCodedAction::SetProperties(const std::vector<TPropertyDef>& definitions) {
  FProperties = Make<TPropertyStore>();
  for (auto& property : definitions)
    if (!FProperties->Find(property.Name)) FProperties->Add(property);
}

std::vector<TStoredValue> TPMCodedAction::GetStoredValues() const {
  return Orvane::GetStoredValues(*this, *FProperties,
                                 [this](auto&, auto& text) { return EncryptString(text); });
}

void TPMCodedAction::WriteProperties(ICustomPropertyWriter& writer) const {
  for (auto& value : GetStoredValues())
    writer.WriteProperty(value.Name, value.Type, value.Value, value.MustStore);
}

bool TPMCodedAction::UpdateProperty(const Text& name, const Text& value) {
  return SetStoredValue(*this, *FProperties, name, value, [this](auto& property, auto& text) {
    return property.IsEncrypted() ? DecryptString(text) : text;
  });
}

}  // namespace Orvane
