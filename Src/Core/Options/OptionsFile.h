#pragma once

#include "Runtime/FileSystem.h"
#include "Runtime/IniDocument.h"

#include <mutex>

namespace Orvane {

enum class TPMOptionType { ktUser, ktMachine };  // whose settings

// A settings file as this process sees it: as it was last read, with what was changed here since. Other
// processes save to it too; nobody's changes are lost, save where two change the same value.
class TOptionsFile {
public:
  static TOptionsFile& Of(TPMOptionType type);  // all share it

  TOptionsFile() = default;  // settings that never reach a file
  TOptionsFile(Text path, FileSystem::SaveFor who);
  const Text& Path() const { return FPath; }

  // A look at the settings, or a change of them, for which nobody is called: others wait meanwhile.
  template <class Work> auto Read(Work work) const {
    std::lock_guard lock(FLock);
    return work(FCurrent);
  }
  template <class Work> void Change(Work work) {
    std::lock_guard lock(FLock);
    work(FCurrent);
  }

  void Refresh();  // takes over what others have saved
  // Saves the changes, and those that `edit` makes. When saving fails, the changes of `edit` are undone.
  void Commit(const std::function<void(IniDocument&)>& edit = {});

private:
  void Reread();

  const Text FPath;
  const FileSystem::SaveFor FWho = FileSystem::SaveFor::Readers;
  mutable std::mutex FLock;  // guards both documents
  IniDocument FSaved, FCurrent;
};

// Calls `visit(section, name)` for every value.
template <class Visit> void ForEachValue(const IniDocument& document, Visit visit) {
  TStrings sections, names;
  document.ReadSections(sections);
  for (auto& section : sections) {
    document.ReadSection(section.String, names);
    for (auto& name : names) visit(section.String, name.String);
  }
}

// Repeats in `target` the changes from `before` to `after`, value by value. All other values stay.
void RepeatChanges(const IniDocument& before, const IniDocument& after, IniDocument& target);

}  // namespace Orvane
