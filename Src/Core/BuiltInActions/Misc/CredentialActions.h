#pragma once

#include "Core/Actions/Action.h"
#include "Core/Utils/Crypto/CredentialManager.h"

namespace Orvane {

enum class TWinCredentialType { Generic, DomainPassword };
inline void Describe(EnumBuilder<TWinCredentialType>& e) { e.Members(u"Generic DomainPassword"); }
enum class TWinCredentialPersistence { Session, LocalMachine, Enterprise };
inline void Describe(EnumBuilder<TWinCredentialPersistence>& e) { e.Members(u"Session LocalMachine Enterprise"); }

// The base of actions that work with a credential of the user.
class TCredentialAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TCredentialAction>& c);

protected:
  TExpanded GetApplication() const { return ExpandRequired(u"ApplicationName", FApplication); }
  TCredentialType GetType() const { return int(FCredentialType) + 1; }  // the system's number

private:
  Text FApplication;
  TWinCredentialType FCredentialType = TWinCredentialType::Generic;
};

class TWindowsCredentialWriteAction : public TCredentialAction {
public:
  static void Describe(ClassBuilder<TWindowsCredentialWriteAction>& c);
  bool Execute() override;

private:
  Text FUserName, FSecret;
  TWinCredentialPersistence FPersistence = TWinCredentialPersistence::LocalMachine;
};

class TWindowsCredentialReadAction : public TCredentialAction {
public:
  static void Describe(ClassBuilder<TWindowsCredentialReadAction>& c);
  bool Execute() override;

private:
  Text GetVariableFor(TextView setting, const Text& value) const;

  Text FUserNameVariable, FSecretVariable;
};

class TWindowsCredentialDeleteAction : public TCredentialAction {
public:
  static void Describe(ClassBuilder<TWindowsCredentialDeleteAction>& c);
  bool Execute() override;
};

}  // namespace Orvane
