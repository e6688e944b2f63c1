#include "Core/Options/OptionsFile.h"

#include "Core/Utils/Files/WellKnownFiles.h"
#include "Runtime/FileMutex.h"
#include "Runtime/Path.h"

namespace Orvane {

TOptionsFile& TOptionsFile::Of(TPMOptionType type) {
  using enum FileSystem::SaveFor;
  if (type == TPMOptionType::ktUser) {
    static auto& ofUser = *new TOptionsFile(GetProductUserIniFileName(), Owner);
    return ofUser;
  }
  static auto& ofMachine = *new TOptionsFile(GetProductIniFileName(), Readers);
  return ofMachine;
}

TOptionsFile::TOptionsFile(Text path, FileSystem::SaveFor who) : FPath(std::move(path)), FWho(who) {
  Reread();
}

void TOptionsFile::Refresh() {
  std::lock_guard lock(FLock);
  Reread();
}

// Needs no lock of the file: whoever saves replaces it as a whole.
void TOptionsFile::Reread() {
  IniDocument saved = IniDocument::Load(FPath);
  IniDocument current = saved;
  RepeatChanges(FSaved, FCurrent, current);
  FSaved = std::move(saved);
  FCurrent = std::move(current);
}

void TOptionsFile::Commit(const std::function<void(IniDocument&)>& edit) {
  if (FPath.empty()) return;
  TFileMutex mutex;
  mutex.TimeOut = 20'000;
  mutex.Acquire(FPath);
  std::lock_guard lock(FLock);
  Reread();
  IniDocument next = FCurrent;
  if (edit) edit(next);
  Bytes content = next.ToBytes();
  if (content != FSaved.ToBytes()) {
    FileSystem::CreateDirectories(Path::Folder(FPath), FWho);
    FileSystem::Save(FPath, content, FWho);
  }
  FSaved = next;
  FCurrent = std::move(next);
}

void RepeatChanges(const IniDocument& before, const IniDocument& after, IniDocument& target) {
  ForEachValue(before, [&](const Text& section, const Text& name) {
    if (!after.ValueExists(section, name)) target.DeleteKey(section, name);
  });
  ForEachValue(after, [&](const Text& section, const Text& name) {
    Text value = after.ReadWritten(section, name);
    if (!before.ValueExists(section, name) || before.ReadWritten(section, name) != value)
      target.WriteString(section, name, value);
  });
  TStrings sections, left;
  before.ReadSections(sections);
  for (auto& section : sections) {
    target.ReadSection(section.String, left);
    if (left.IsEmpty() && !after.SectionExists(section.String)) target.EraseSection(section.String);
  }
}

}  // namespace Orvane
