#include "PlugIns/DelphiPackage/Compiler/ConfigurationPlace.h"

#include "Core/Utils/Files/ToolFile.h"
#include "Core/Utils/SecretsInSight.h"
#include "Runtime/Encoding.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

namespace Orvane::Delphi {

using FileSystem::FileExists;

static Text Aside(const Text& file) { return Path::ChangeExtension(file, u".cfb"); }
static Text CopyOf(const Text& file) { return Path::ChangeExtension(file, u".used"); }

// Ours may be private, as a file that replaced it would then be.
static void PutBack(const Text& file) {
  if (FileExists(file)) FileSystem::DeleteFile(file);
  FileSystem::Rename(Aside(file), file);
}

// A run that was cut short has left the user's file aside, and ours in its place: ours is the same as its
// copy. If the user has written a new file since, the older one gets another name.
static void EndEarlierRun(const Text& file) {
  const Text aside = Aside(file), copy = CopyOf(file);
  if (!FileExists(aside)) return;
  const bool isOurs =
      !FileExists(file) || (FileExists(copy) && FileSystem::ReadFile(file) == FileSystem::ReadFile(copy));
  if (isOurs) return PutBack(file);
  int number = 1;
  while (FileExists(aside + IntToText(number))) number++;
  FileSystem::Rename(aside, aside + IntToText(number), TExistingFile::Resists);
}

void PlaceConfiguration(const Text& file, const Text& content) {
  EndEarlierRun(file);
  const Bytes bytes = TEncoding::Ansi().GetBytes(content);
  const bool holdsSecrets = TSecretsInSight::AreIn(content);
  SaveToolFile(CopyOf(file), bytes, holdsSecrets);
  const bool hasFile = FileExists(file);
  if (hasFile) FileSystem::Rename(file, Aside(file));
  try {
    SaveToolFile(file, bytes, holdsSecrets);
  } catch (...) {
    if (hasFile) PutBack(file);
    throw;
  }
}

void RemoveConfiguration(const Text& file, bool keepsCopy) {
  const Text copy = CopyOf(file);
  if (FileExists(file) && keepsCopy) FileSystem::Copy(file, copy);
  if (FileExists(Aside(file))) PutBack(file);
  else if (FileExists(file)) FileSystem::DeleteFile(file);
  if (!keepsCopy && FileExists(copy)) FileSystem::DeleteFile(copy);
}

}  // namespace Orvane::Delphi
