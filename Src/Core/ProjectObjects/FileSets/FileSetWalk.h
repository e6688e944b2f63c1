#pragma once

#include "Core/ProjectObjects/FileSets/FilePattern.h"
#include "Core/ProjectObjects/FileSets/Types.h"
#include "Core/ProjectObjects/Forward.h"
#include "Runtime/FileSystem.h"

#include <functional>
#include <unordered_map>

namespace Orvane {

struct TIncludePattern {
  TFilePattern Pattern;
  bool Recurse;
  TIncludedAttributes Included;
};

// Finds the files of a set, each once, however many patterns include it. A folder is read once for all
// patterns, and nothing is asked about files that don't match. Linked folders are found, but not entered.
class TFileSetWalk {
public:
  using TFoundProc = std::function<void(const Text& folder, const Text& name)>;

  struct TOptions {
    Text BaseFolder;
    std::vector<TFilePattern> Excluded;
    bool EntersHiddenFolders = false;     // and those of the system
    IPMActionInternal* Action = nullptr;  // may stop the walk, and is told what is left out
  };
  TFileSetWalk(TOptions options, TFoundProc found) : FOptions(std::move(options)), FFound(std::move(found)) {}

  void Find(const TIncludePattern& include);

private:
  struct TItem : TFileName {
    bool IsEnterable = false;
    bool IsDone = false;  // found or excluded before, or reported
    bool IsToldLink = false;
  };
  using TItems = std::vector<TItem>;

  // A folder by its path and as patterns see it: "\" is where the walk began, "\a\b\" lies below that.
  void Walk(const TIncludePattern& include, const Text& folder, const Text& relative);
  void Collect(const TIncludePattern& include, const Text& folder, const Text& relative);
  TItems& ItemsOf(const Text& folder);
  TItems ReadItems(const Text& folder) const;
  bool IsEnterable(const Text& folder, const TFileName& item) const;
  bool IsDirectoryExcluded(TextView relative) const;
  std::vector<TextView> MasksExcludedIn(TextView folderInBase) const;
  bool IsStopped() const;
  void ReportUnreachable(const Text& folder, TItem& item) const;
  void ReportLinkedFolder(const Text& folder, TItem& item) const;

  const TOptions FOptions;
  const TFoundProc FFound;
  Text FStart;  // the folder in which the present walk began
  std::unordered_map<Text, TItems> FFolders;
};

}  // namespace Orvane
