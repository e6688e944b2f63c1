#include "Core/Utils/Crypto/CredentialManager.h"

#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"

namespace Orvane {
namespace {

constexpr size_t LongestSecret = 2560 / sizeof(char16_t);
constexpr size_t LongestComment = 255;

void Require(TextView value, const char16_t* message) {
  if (value.empty()) throw EArgumentNilException(message);
}

}  // namespace

Text TCredentialWrapper::ToString() const {
  return Concat({u"CredentialType: ", IntToText(FCredential.Type), u", ApplicationName: ", FCredential.Target,
                 u", UserName: ", FCredential.UserName, u", Comment: ", FCredential.Comment});
}

void TCredentialManager::WriteCredential(TextView applicationName, TextView userName, TextView secret,
                                         TCredentialPersistence persistence, TCredentialType type) {
  WriteCredential(applicationName, userName, secret, {}, persistence, type);
}

void TCredentialManager::WriteCredential(TextView applicationName, TextView userName, TextView secret,
                                         TextView comment, TCredentialPersistence persistence,
                                         TCredentialType type) {
  Require(applicationName, u"applicationName is required");
  Require(userName, u"userName is required");
  Require(secret, u"secret is required");
  if (secret.size() > LongestSecret)
    throw EArgumentOutOfRangeException(u"The secret message has exceeded 2560 bytes.");
  if (comment.size() > LongestComment)
    throw EArgumentOutOfRangeException(u"The comment message has exceeded 256 characters.");
  CredentialStore::Write({Text(applicationName), type, Text(userName), Text(secret), Text(comment)},
                         persistence == TCredentialPersistence::Session ? CredentialStore::Keep::ThisProcess
                                                                        : CredentialStore::Keep::OnDisk);
}

Ref<TCredentialWrapper> TCredentialManager::ReadCredential(TextView applicationName, TCredentialType type) {
  auto found = CredentialStore::Read(applicationName, type);
  return found ? Make<TCredentialWrapper>(std::move(*found)) : nullptr;
}

void TCredentialManager::DeleteCredential(TextView applicationName, TCredentialType type) {
  Require(applicationName, u"applicationName is required");
  CredentialStore::Delete(applicationName, type);
}

}  // namespace Orvane
