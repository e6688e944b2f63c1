#pragma once

#include "Core/Actions/Action.h"
#include "Forms/PropertyPage.h"
#include "Runtime/TreeDeletion.h"

namespace Orvane::Files {

// The base of actions on one folder.
class TFileOrDirectoryAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TFileOrDirectoryAction>& c);

protected:
  Text FFileOrDirectory;
  bool FForce = false;
};

// The end of an error of an action that makes folders only with Force. Empty when the folder is there.
Text AdviceOnMissingFolder(const TExpanded& folder);

class TCreateDirectoryAction : public TFileOrDirectoryAction {
public:
  static void Describe(ClassBuilder<TCreateDirectoryAction>& c);
  bool Execute() override;
};
void CreateDirectoryPage(PageBuilder& p);

class TDeleteDirectoryAction : public TFileOrDirectoryAction {
public:
  static void Describe(ClassBuilder<TDeleteDirectoryAction>& c);
  Text GetFormattedDescription() const override;
  bool Execute() override;

private:
  void Delete(const TExpanded& folder);
  void DeleteContent(const TExpanded& folder);
  void LogStep(TDeletionStep step, const Text& path);

  bool FDeleteTree = false, FDeleteReadOnly = false, FDeleteHidden = false;
  bool FLogDeletedFiles = false, FEnableDelay = false, FFailIfNoDirectory = false;
};
void DeleteDirectoryPage(PageBuilder& p);

class TPMMoveDirectoryAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TPMMoveDirectoryAction>& c);
  Text GetFormattedDescription() const override;
  bool Execute() override;

private:
  Text FDirectory, FDestinationDirectory;
};
void MoveDirectoryPage(PageBuilder& p);

// Gives a folder or a file a new name where it is.
class TRenameDirAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TRenameDirAction>& c);
  Text GetFormattedDescription() const override;
  bool Execute() override;

private:
  TExpanded ExpandSource() const;
  Text GetTarget(const Text& source, const Text& newName);

  Text FSourceDirectory, FNewDirName, FSourceFile;
  bool FRenameDir = true, FOverWriteExisting = false;
};
void RenameDirectoryPage(PageBuilder& p);

}  // namespace Orvane::Files
