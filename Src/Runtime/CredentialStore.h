#pragma once

#include "Runtime/Text.h"

#include <optional>

namespace Orvane {

struct TStoredCredential {
  Text Target;  // what it opens
  int Type = 1;
  Text UserName, Secret, Comment;
};

// User names and secrets of this user, one for each target and type; targets ignore case. They lie enciphered
// in a file that only the user can read, beside its key, so that builds without a desktop have them too.
namespace CredentialStore {
enum class Keep { ThisProcess, OnDisk };
void Write(const TStoredCredential& credential, Keep keep);  // in place of the one there was
std::optional<TStoredCredential> Read(TextView target, int type);
void Delete(TextView target, int type);  // raises EOSError when there is none
}  // namespace CredentialStore

}  // namespace Orvane
