#include "Core/BuiltInActions/Misc/CredentialActions.h"

#include "Core/Actions/Complaints.h"

namespace Orvane {

void TCredentialAction::Describe(ClassBuilder<TCredentialAction>& c) {
  c.Base<TPMAction>();
  c.Published(u"Application", &TCredentialAction::FApplication);
  c.Published(u"CredentialType", &TCredentialAction::FCredentialType).Default();
  c.Required(u"Application", u"Application is required", &TCredentialAction::FApplication);
  c.Help({u"Application=What the name and the password are for",
          u"CredentialType=Generic, unless a domain asks for them"});
}

// ---- Write ----

void TWindowsCredentialWriteAction::Describe(ClassBuilder<TWindowsCredentialWriteAction>& c) {
  using T = TWindowsCredentialWriteAction;
  c.Base<TCredentialAction>().StoredAs(u"action.windows.cred.write").Title(u"Windows Cred Manager Write");
  c.HelpPage(50100).Keywords(u"credentials read windows");
  c.Published(u"UserName", &T::FUserName);
  c.Published(u"Secret", &T::FSecret).Encrypted();
  c.Published(u"Persistence", &T::FPersistence).Default();
  c.Required(u"UserName", u"UserName is required", &T::FUserName);
  c.Required(u"Secret", u"Secret is required", &T::FSecret);
  c.Help({u"UserName=The name to keep",
          u"Secret=The password to keep",
          u"Persistence=How long they are kept: Session is until the run ends"});
}

bool TWindowsCredentialWriteAction::Execute() {
  const TExpanded application = GetApplication();
  const TExpanded user = ExpandRequired(u"UserName", FUserName), secret = ExpandRequired(u"Secret", FSecret);
  TryOrFail({}, [&] {
    TCredentialManager::WriteCredential(application.Value, user.Value, secret.Value,
                                        TCredentialPersistence(int(FPersistence) + 1), GetType());
  });
  LogSuccess(u"Wrote credentials for [", application, u"] to credential manager");
  return true;
}

// ---- Read ----

void TWindowsCredentialReadAction::Describe(ClassBuilder<TWindowsCredentialReadAction>& c) {
  using T = TWindowsCredentialReadAction;
  c.Base<TCredentialAction>().StoredAs(u"action.windows.cred.read").Title(u"Windows Cred Manager Read");
  c.HelpPage(50101).Keywords(u"redentials read windows");
  c.Published(u"UserNameVariable", &T::FUserNameVariable);
  c.Published(u"SecretVariable", &T::FSecretVariable);
  c.Required(u"UserNameVariable", u"UserNameVariable is required", &T::FUserNameVariable);
  c.Required(u"SecretVariable", u"SecretVariable is required", &T::FSecretVariable);
  c.Help({u"UserNameVariable=The variable that gets the name",
          u"SecretVariable=The variable that gets the password"});
}

Text TWindowsCredentialReadAction::GetVariableFor(TextView setting, const Text& value) const {
  const TExpanded name = ExpandRequired(setting, value);
  if (!IsVariableDefined(name.Value)) Fail(u"Variable not defined : ", name);
  return name.Value;
}

bool TWindowsCredentialReadAction::Execute() {
  const TExpanded application = GetApplication();
  const Text userVariable = GetVariableFor(u"UserNameVariable", FUserNameVariable);
  const Text secretVariable = GetVariableFor(u"SecretVariable", FSecretVariable);
  auto credential =
      TryOrFail({}, [&] { return TCredentialManager::ReadCredential(application.Value, GetType()); });
  if (!credential) Fail(u"There are no credentials for [", application, u"]");
  SetVariable(userVariable, credential->GetUserName(), {.IsLiteral = true});
  SetVariable(secretVariable, credential->GetSecret(), {.IsSecret = true, .IsLiteral = true});
  LogSuccess(u"Credential retrevied : ", application);
  return true;
}

// ---- Delete ----

void TWindowsCredentialDeleteAction::Describe(ClassBuilder<TWindowsCredentialDeleteAction>& c) {
  c.Base<TCredentialAction>().StoredAs(u"action.windows.cred.delete").Title(u"Windows Cred Manager Delete");
  c.HelpPage(50102).Keywords(u"credentials delete windows");
}

bool TWindowsCredentialDeleteAction::Execute() {
  const TExpanded application = GetApplication();
  TryOrFail({}, [&] { TCredentialManager::DeleteCredential(application.Value, GetType()); });
  LogSuccess(u"Deleted credentials for [", application, u"] from credential manager");
  return true;
}

}  // namespace Orvane
