#pragma once

#include "Core/Actions/Action.h"
#include "Forms/FileSelection.h"
#include "Modules/DiscImages/DiscImageModule.h"

#include <map>
#include <set>

namespace Orvane::Discs {

struct TContentRules {
  bool FailIfFilesMissing = true, IncludeHiddenFiles = true, ReportFilesAdded = false;
  bool PreserveFileDateTime = false;
};

// Puts the files that an action names into an image. It ends with the action.
class TImageContent {
public:
  TImageContent(TPMAction& action, IDiscImage& image, const TContentRules& rules)
      : FAction(action), FImage(image), FRules(rules) {}
  void Reserve(TextView place) { FFiles.emplace(place, Text()); }  // for a file that the image has already
  void LeaveOut(const Text& image) { FOldImage = image; }  // one that the new image takes the place of
  // In the image, the files have the same folders as below the base.
  void AddFileSet(const std::vector<Text>& paths, const Text& base);
  void AddSelections(const TStrings& lines);

private:
  void AddMatches(const TFileSelection& selection);
  void AddFolder(const TFileSelection& selection);
  void AddSelectedFile(const TFileSelection& selection);
  // Folders of the image are relative, with "/" between their names.
  enum class TOutcome { Added, PassedOver, Failed };
  TOutcome AddFile(const TExpanded& file, const TExpanded& folder);
  void AddContent(const TExpanded& file, TFileStream& source, const Text& place);
  Ref<TFileStream> Open(const Text& file, const Text& place);
  void ForceImageFolders(TextView folder);
  void TellMissing(const TExpanded& path, TextView complaint = u"Error: ");
  void TellNoMatch(const TExpanded& folder, const TExpanded& mask);
  void StopIfTerminated() const;
  bool IsOldImage(const TExpanded& file) const;

  TPMAction& FAction;
  IDiscImage& FImage;
  const TContentRules& FRules;
  Text FOldImage;
  std::set<Text> FFolders;       // of the image
  std::map<Text, Text> FFiles;  // of the image, with what each was made of
};

}  // namespace Orvane::Discs
