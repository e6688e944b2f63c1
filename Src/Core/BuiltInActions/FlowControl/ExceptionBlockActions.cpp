#include "Core/BuiltInActions/FlowControl/ExceptionBlockActions.h"

#include "Core/Actions/Complaints.h"
#include "Core/Actions/ValidateErrorList.h"
#include "Runtime/Numbers.h"

namespace Orvane {

void TPMExceptionBlockAction::Describe(ClassBuilder<TPMExceptionBlockAction>& c) {
  c.Base<TPMFlowControlAction>().HelpPage(3060, u"trycatchfinally.html").Keywords(u"Try Catch Finally End");
}

bool TPMExceptionBlockAction::Validate(TPMActionValidationError& error) {
  try {
    CheckProjectStructure();
    return true;
  } catch (const EProjectStructure& fault) {
    error.AddError(u"Project Structure", fault.Message());
    return false;
  }
}

// ---- Try ----

void TPMTryAction::Describe(ClassBuilder<TPMTryAction>& c) {
  c.Base<TPMExceptionBlockAction>().StoredAs(u"action.try").Title(u"Try");
}

// In a Try action, the retry count tells how often the whole block is tried again.
void TPMTryAction::GetHiddenProperties(TStrings& properties) const {
  TPMExceptionBlockAction::GetHiddenProperties(properties);
  properties.Delete(properties.IndexOf(u"MaxRetryAttempts"));
}

void TPMTryAction::CheckProjectStructure() const {
  using enum TPMActionType;
  auto part = GetNextEnabledSibling();
  if (!IsOneOf(part, {atCatchAction, atFinallyAction}))
    throw EProjectStructure(u"Next Sibling Action not Catch or Finally");
  if (IsOneOf(part, {atCatchAction})) part = part->GetNextEnabledSibling();
  if (IsOneOf(part, {atFinallyAction})) {
    part = part->GetNextEnabledSibling();
    if (IsOneOf(part, {atCatchAction}))
      throw EProjectStructure(u"Catch Action must be before Finally Action");
  }
  if (!IsOneOf(part, {atEndAction})) throw EProjectStructure(u"No Matching End Action Found");
}

bool TPMTryAction::Execute() {
  CheckProjectStructure();
  if (GetRetryCount() > 0)
    LogInfo(u"Retrying Try block (try ", UIntToText(GetRetryCount() + 1), u" of ",
            UIntToText(GetMaxRetryAttempts() + 1), u")...");
  return true;
}

// ---- Catch ----

void TPMExceptAction::Describe(ClassBuilder<TPMExceptAction>& c) {
  c.Base<TPMExceptionBlockAction>().StoredAs(u"action.catch").Title(u"Catch");
  c.Keywords(u"Try Catch Finally End Except");
  c.Published(u"ErrorsVariableName", &TPMExceptAction::FErrorsVariableName);
  c.Published(u"AppendErrors", &TPMExceptAction::FAppendErrors).Default();
  c.Published(u"ErrorActionVariableName", &TPMExceptAction::FErrorActionVariableName);
  c.Help({u"ErrorsVariableName=Gets the errors",
          u"AppendErrors=Adds them to what the variable has",
          u"ErrorActionVariableName=Gets the description of the action that has failed"});
}

void TPMExceptAction::CheckProjectStructure() const {
  CheckPrevious({TPMActionType::atTryAction}, u"Previous Sibling not Try Action");
}

bool TPMExceptAction::Execute() {
  CheckProjectStructure();
  if (FException) TryOrFail({}, [&] { KeepErrors(); });
  else SetActionStatus(TPMActionStatus::bsCompletedSkipped);
  return true;
}

void TPMExceptAction::KeepErrors() {
  constexpr TValueTraits traits{.IsLiteral = true};
  const TExpanded errors(FCaughtErrors, traits);
  if (FAppendErrors) AppendToVariable(FErrorsVariableName, Text(CrLf), errors);
  else SetVariable(FErrorsVariableName, errors);
  SetVariable(FErrorActionVariableName, FCaughtActionDescription, traits);
}

void TPMExceptAction::SetErrors(const Text& errorActionDescription, const Text& errors) {
  FCaughtActionDescription = errorActionDescription;
  FCaughtErrors = errors;
}

// ---- Finally ----

void TPMFinallyAction::Describe(ClassBuilder<TPMFinallyAction>& c) {
  c.Base<TPMExceptionBlockAction>().StoredAs(u"action.finally").Title(u"Finally");
}

void TPMFinallyAction::CheckProjectStructure() const {
  CheckPrevious({TPMActionType::atTryAction, TPMActionType::atCatchAction},
                u"Previous Sibling not Try or Except Action");
}

// ---- End ----

void TPMEndBlockAction::Describe(ClassBuilder<TPMEndBlockAction>& c) {
  c.Base<TPMExceptionBlockAction>().StoredAs(u"action.end").Title(u"End");
}

void TPMEndBlockAction::CheckProjectStructure() const {
  CheckPrevious({TPMActionType::atCatchAction, TPMActionType::atFinallyAction},
                u"Previous Sibling not Catch or Finally Action");
}

void TPMEndBlockAction::StoreErrors(const Text& errorActionDescription, const Text& errors) {
  FStoredActionDescription = errorActionDescription;
  FStoredErrors = errors;
}

Text TPMEndBlockAction::GetErrors() const {
  Text own = TPMExceptionBlockAction::GetErrors();
  return own.empty() ? FStoredErrors : own;
}

Text TPMEndBlockAction::GetErrorActionDescription() const {
  return FStoredActionDescription.empty() ? TPMExceptionBlockAction::GetErrorActionDescription()
                                          : FStoredActionDescription;
}

}  // namespace Orvane
