#include "Runtime/CredentialStore.h"

#include "Runtime/Cipher.h"
#include "Runtime/Encoding.h"
#include "Runtime/Exceptions.h"
#include "Runtime/FileMutex.h"
#include "Runtime/FileSystem.h"
#include "Runtime/KnownFolders.h"
#include "Runtime/Numbers.h"

#include <algorithm>
#include <cerrno>
#include <mutex>

namespace Orvane::CredentialStore {
namespace {

using Credentials = std::vector<TStoredCredential>;

std::mutex& ProcessCredentialsLock() {  // guards the credentials of this process
  static auto& lock = *new std::mutex;
  return lock;
}
Credentials& OfThisProcess() {
  static auto& credentials = *new Credentials;
  return credentials;
}

Text StorePath(TextView name) { return Concat({KnownFolders::UserSettings(), u"/Orvane/", name}); }

Credentials::const_iterator FindIn(const Credentials& credentials, TextView target, int type) {
  return std::ranges::find_if(credentials, [&](const TStoredCredential& each) {
    return each.Type == type && SameText(each.Target, target);
  });
}

bool RemoveFrom(Credentials& credentials, TextView target, int type) {
  auto found = FindIn(credentials, target, type);
  if (found == credentials.end()) return false;
  credentials.erase(found);
  return true;
}

// Each credential is a line: the type, then the texts in Base64, which keeps every character.
Bytes ToLines(const Credentials& credentials) {
  Bytes lines;
  for (const TStoredCredential& each : credentials) {
    lines += std::to_string(each.Type);
    for (const Text* text : {&each.Target, &each.UserName, &each.Secret, &each.Comment})
      lines += ' ' + ToUtf8(ToBase64(TEncoding::Unicode().GetBytes(*text)));
    lines += '\n';
  }
  return lines;
}

Credentials FromLines(BytesView lines) {
  Credentials credentials;
  Text text = FromUtf8(lines);
  for (TextView line : SplitLines(text)) {
    std::vector<Text> fields = Split(line, u' ');
    if (fields.size() != 5) throw Exception(u"The stored credentials are damaged");
    auto textOf = [&](size_t field) { return TEncoding::Unicode().GetString(FromBase64(fields[field])); };
    credentials.push_back({textOf(1), int(TextToInt(fields[0])), textOf(2), textOf(3), textOf(4)});
  }
  return credentials;
}

// The file of all credentials, locked as long as this object lives.
class CredentialFile {
public:
  CredentialFile() { FLock.Acquire(FPath); }

  Credentials Load() const {
    Bytes sealed;
    try {
      sealed = FileSystem::ReadFile(FPath);
    } catch (const EOSError& error) {
      if (error.Code() == ENOENT) return {};
      throw;
    }
    try {
      return FromLines(Unseal(FileSystem::ReadFile(FKeyPath), sealed));
    } catch (const Exception& error) {
      throw Exception(Concat({u"The stored credentials can't be read: ", error.Message(), u". Without its key, ",
                              FPath, u" is lost: delete it, and store the credentials again"}));
    }
  }
  void Save(const Credentials& credentials) const {
    FileSystem::CreateDirectories(StorePath({}), FileSystem::SaveFor::Owner);
    if (!FileSystem::FileExists(FKeyPath))
      FileSystem::Save(FKeyPath, RandomBytes(32), FileSystem::SaveFor::Owner);
    FileSystem::Save(FPath, Seal(FileSystem::ReadFile(FKeyPath), ToLines(credentials)),
                     FileSystem::SaveFor::Owner);
  }

private:
  const Text FPath = StorePath(u"credentials"), FKeyPath = StorePath(u"credentials.key");
  TFileMutex FLock;
};

}  // namespace

void Write(const TStoredCredential& credential, Keep keep) {
  CredentialFile file;
  Credentials stored = file.Load();
  bool changed = RemoveFrom(stored, credential.Target, credential.Type);
  if (keep == Keep::OnDisk) stored.push_back(credential);
  if (changed || keep == Keep::OnDisk) file.Save(stored);
  std::lock_guard guard(ProcessCredentialsLock());
  RemoveFrom(OfThisProcess(), credential.Target, credential.Type);
  if (keep == Keep::ThisProcess) OfThisProcess().push_back(credential);
}

std::optional<TStoredCredential> Read(TextView target, int type) {
  {
    std::lock_guard guard(ProcessCredentialsLock());
    auto found = FindIn(OfThisProcess(), target, type);
    if (found != OfThisProcess().end()) return *found;
  }
  Credentials stored = CredentialFile().Load();
  auto found = FindIn(stored, target, type);
  return found != stored.end() ? std::optional(*found) : std::nullopt;
}

void Delete(TextView target, int type) {
  CredentialFile file;
  Credentials stored = file.Load();
  bool wasStored = RemoveFrom(stored, target, type);
  if (wasStored) file.Save(stored);
  std::lock_guard guard(ProcessCredentialsLock());
  if (!RemoveFrom(OfThisProcess(), target, type) && !wasStored)
    throw EOSError(ENOENT, Concat({u"Cannot delete credential \"", target, u"\""}));
}

}  // namespace Orvane::CredentialStore
