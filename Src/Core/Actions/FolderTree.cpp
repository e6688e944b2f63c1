#include "Core/Actions/FolderTree.h"

#include "Core/Actions/OtherLetters.h"
#include "Runtime/LineBreaks.h"
#include "Runtime/Path.h"

#include <cerrno>

namespace Orvane {
namespace {

void CheckName(bool isReachable, const Text& path) {
  if (!isReachable) Fail(u"The name of a file can't be used : ", path);
}

// Nothing when the folder isn't there. A folder that can't be read raises: its files would be missing later.
template <class List> auto UnlessMissing(List list) -> decltype(list()) {
  try {
    return list();
  } catch (const EOSError& refusal) {
    if (refusal.Code() != ENOENT && refusal.Code() != ENOTDIR) throw;
    return {};
  }
}

std::vector<TFileEntry> EntriesOf(const Text& folder, const TFileSpec& spec) {
  if (!spec.IsName) return UnlessMissing([&] { return FileSystem::List(folder, spec.Mask); });
  if (spec.Mask.empty() || spec.Mask == u"." || spec.Mask == u"..") return {};
  return UnlessMissing([&] {
    const Text path = Path::Join(folder, spec.Mask);
    const auto entry = FileSystem::Find(path);
    if (!entry) FileSystem::GetAttributes(path);  // raises: perhaps its folder can't be entered
    return entry ? std::vector{*entry} : std::vector<TFileEntry>();
  });
}

class TWalk {
public:
  TWalk(TPMAction& action, const TFileSpec& spec, const TWalkOptions& options,
        const std::function<void(const Text&, const TFileEntry&)>& visit)
      : FAction(action), FSpec(spec), FOptions(options), FVisit(visit) {}

  void Visit(const Text& below) {
    const Text folder = below.empty() ? FSpec.Folder.Value : Path::Join(FSpec.Folder.Value, below);
    for (const TFileEntry& entry : Read(below, [&] { return EntriesOf(folder, FSpec); })) {
      FAction.FailIfStopped();
      const Text path = Path::Join(below, entry.Name);
      CheckName(entry.IsReachable, FSpec.PathOf(path).Shown());
      FVisit(path, entry);
    }
    if (!FOptions.Recurses) return;
    for (const TFileName& item : Read(below, [&] { return SubfoldersOf(folder, FOptions.EntersHidden); })) {
      FAction.FailIfStopped();
      const Text path = Path::Join(below, item.Name);
      CheckName(item.IsReachable, FSpec.PathOf(path).Shown());
      if (item.IsLink)
        FAction.LogWarning(u"Linked folder isn't entered : ", FSpec.PathOf(path));
      else if (!FOptions.MayEnter || Read(path, [&] { return FOptions.MayEnter(Path::Join(folder, item.Name)); }))
        Visit(path);
    }
  }

private:
  // Reads a folder; an error names the folder, as there may be many.
  template <class Work> auto Read(const Text& below, Work work) const -> decltype(work()) {
    try {
      return work();
    } catch (const EOSError& refusal) {
      Fail(u"Cannot read folder \"", FSpec.PathOf(below), u"\": ", ReasonOf(refusal));
    }
  }

  TPMAction& FAction;
  const TFileSpec& FSpec;
  const TWalkOptions& FOptions;
  const std::function<void(const Text&, const TFileEntry&)>& FVisit;
};

void PrepareRetry(TPMAction& action, const EOSError& refusal, int64_t pause) {
  action.LogWarning(ReasonOf(refusal), u" : Retrying..");
  action.Sleep(pause);
}

}  // namespace

// ---- Finding ----

// No mask means a line break at its end: that of a program's output has come with a variable.
static Text MaskOf(const Text& spec) {
  const Text mask = Path::Name(spec);
  return TFileSpec::HasWildcards(mask) ? Text(WithoutLastLineBreaks(mask)) : mask;
}

TFileSpec::TFileSpec(const TExpanded& spec, TextView written)
    : Folder(spec.Changed(Path::Folder)),
      Mask(MaskOf(spec.Value)),
      IsName(!HasWildcards(Mask) || (!HasWildcards(written) && FileSystem::Find(spec.Value, false))),
      FHidesNames(MaskOf(spec.Shown()) != Mask) {}

TExpanded TFileSpec::PathOf(TextView below) const { return PathIn(Folder, below); }

TExpanded TFileSpec::PathIn(const TExpanded& other, TextView below) const {
  TExpanded path = other.Changed([&](const Text& folder) { return Path::Join(folder, below); });
  if (FHidesNames) path.Masked = Path::Join(other.Shown(), cHiddenSecret);
  return path;
}

TExpanded TFileSpec::Place() const { return IsName ? PathOf(Mask) : Folder; }

TExpanded WithoutStrayBlanks(const TExpanded& path) {
  return FileSystem::Find(path.Value, false) ? path : path.Changed(Trim);
}

void ForEachMatch(TPMAction& action, const TFileSpec& spec, const TWalkOptions& options,
                  const std::function<void(const Text&, const TFileEntry&)>& visit) {
  bool found = false;
  const std::function<void(const Text&, const TFileEntry&)> noteAndVisit = [&](auto& below, auto& entry) {
    found = true;
    visit(below, entry);
  };
  TWalk(action, spec, options, noteAndVisit).Visit({});
  if (!found) WarnOfOtherLetters(action, spec.Place());
}

std::vector<TFileName> SubfoldersOf(const Text& folder, bool withHidden) {
  std::vector<TFileName> items = UnlessMissing([&] { return FileSystem::ListNames(folder); });
  std::erase_if(items, [&](const TFileName& item) {
    if (!item.IsDirectory) return true;
    if (withHidden || !item.IsReachable) return false;
    const auto entry = FileSystem::Find(Path::Join(folder, item.Name));
    return entry && entry->IsHiddenOrSystem();
  });
  return items;
}

// ---- Deleting ----

int32_t EmptyFolder(TPMAction& action, const Text& folder, TDeletionOptions options) {
  // Nobody wants to empty the root folder, but "%Output%/" means it when the variable is empty.
  if (FileSystem::Canonical(folder) == u"/") Fail(u"The root folder can't be emptied.");
  options.Tell = [&action, tell = std::move(options.Tell)](TDeletionStep step, const Text& below) {
    if (step == TDeletionStep::EntersFolder || step == TDeletionStep::DeletesFile) action.FailIfStopped();
    if (tell) tell(step, below);
  };
  options.BeforeRetry = [&](const EOSError& refusal) { PrepareRetry(action, refusal, cPauseBeforeRetry); };
  return FileSystem::DeleteContent(folder, options);
}

void DeleteFolder(TPMAction& action, const Text& folder, int64_t pause) {
  try {
    FileSystem::DeleteDirectory(folder);
  } catch (const EOSError& refusal) {
    PrepareRetry(action, refusal, pause);
    if (FileSystem::DirectoryExists(folder)) FileSystem::DeleteDirectory(folder);
  }
}

}  // namespace Orvane
