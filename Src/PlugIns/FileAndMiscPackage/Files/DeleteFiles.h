#pragma once

#include "Core/Actions/Action.h"
#include "Forms/PropertyPage.h"
#include "Runtime/FileSystem.h"

namespace Orvane::Files {

// Deletes the files of one folder that match a mask.
class TDeleteFilesAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TDeleteFilesAction>& c);
  bool Execute() override;

private:
  void Delete(const TExpanded& file, TFileAttributes attributes);

  Text FFileSpec;
  bool FDeleteReadOnly = false, FDeleteHidden = false, FFailIfNoFile = true;
};
void DeleteFilesPage(PageBuilder& p);

// Deletes all that is in a folder, but not the folder itself.
class TCleanDirectoryAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TCleanDirectoryAction>& c);
  bool Execute() override;

private:
  Text FDirectory;
  bool FFailIfNoDirectory = true, FEnableDelay = false;
};
void CleanDirectoryPage(PageBuilder& p);

}  // namespace Orvane::Files
