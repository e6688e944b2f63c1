#pragma once

#include "Runtime/CredentialStore.h"
#include "Runtime/Object.h"

namespace Orvane {

using TCredentialType = int;  // the system's numbers
inline constexpr TCredentialType GenericCredential = 1;

enum class TCredentialPersistence { Session = 1, LocalMachine = 2, Enterprise = 3 };

// A credential that was read.
class TCredentialWrapper : public TObject {
public:
  explicit TCredentialWrapper(TStoredCredential credential) : FCredential(std::move(credential)) {}
  const Text& GetApplicationName() const { return FCredential.Target; }
  const Text& GetUserName() const { return FCredential.UserName; }
  const Text& GetSecret() const { return FCredential.Secret; }
  const Text& GetComment() const { return FCredential.Comment; }
  TCredentialType GetCredentialType() const { return FCredential.Type; }
  Text ToString() const;  // without the secret

private:
  TStoredCredential FCredential;
};

// User names and secrets that stay outside the project files.
struct TCredentialManager {
  static void WriteCredential(TextView applicationName, TextView userName, TextView secret,
                              TCredentialPersistence persistence, TCredentialType type = GenericCredential);
  static void WriteCredential(TextView applicationName, TextView userName, TextView secret, TextView comment,
                              TCredentialPersistence persistence, TCredentialType type = GenericCredential);
  // Nothing when there is none. What can't be read is raised.
  static Ref<TCredentialWrapper> ReadCredential(TextView applicationName,
                                                TCredentialType type = GenericCredential);
  static void DeleteCredential(TextView applicationName, TCredentialType type = GenericCredential);
};

}  // namespace Orvane
