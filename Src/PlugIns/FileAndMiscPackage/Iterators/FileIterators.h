#pragma once

#include "Core/Actions/FolderTree.h"
#include "Core/Actions/ItemIterator.h"
#include "Core/ProjectObjects/FileSets/Types.h"
#include "Forms/PropertyPage.h"
#include "Runtime/FileSystem.h"

namespace Orvane::Files {

// The base of loops over paths. A path is secret if the setting that it is found by is.
class TPathIterator : public TItemIterator {
protected:
  TValueTraits GetValueTraits() const override {
    return {.IsSecret = FIsSecret, .IsLiteral = true, .FileNames = TFileNames::One};
  }
  void WarnIfMissing(const TExpanded& path);  // the loop makes no pass then
  void LogItems() { LogInfo(TExpanded(Join(FItems, CrLf), GetValueTraits())); }

  bool FIsSecret = false;
};

// Runs its children for each file that matches, or for each of a set.
class TFileIterator : public TPathIterator {
public:
  static void Describe(ClassBuilder<TFileIterator>& c);
  Text GetFormattedDescription() const override;

protected:
  bool BeforeFirstIteration() override;
  void AfterEachIteration() override;
  void AfterLastIteration() override;

private:
  void SetRecurse(bool value);
  void SetIncludeFilePath(bool value);
  void SetIncludeRelativePath(bool value);
  int32_t GetFileCount() const { return int32_t(FItems.size()); }
  int32_t GetFileIndex() const { return GetCurrentIteration() - 1; }

  std::vector<Text> FindFiles(const TFileSpec& spec);
  bool IsWanted(const TFileEntry& entry) const;
  std::vector<Text> ReadFileSet(bool refreshes);
  void TakeChangesOfFileSet();

  Text FFileSpec, FFileSetName;
  bool FRecurse = false, FIncludeFilePath = true, FIncludeRelativePath = false;
  bool FFindAnyFile = false, FStrictExtensionMatch = false;
  bool FUseFileSet = false, FFileSetRefreshBefore = true, FFileSetRefreshAfterEach = false;
  TIncludedAttributes FIncludedAttributes = TIncludedAttributes::FilesAndDirectories;
};
void FileIteratorPage(PageBuilder& p);

// Runs its children for each folder in a folder.
class TFolderIterator : public TPathIterator {
public:
  static void Describe(ClassBuilder<TFolderIterator>& c);

protected:
  bool BeforeFirstIteration() override;

private:
  TVariableName GetVariableName() const;
  void SetVariableName(const TVariableName& value) { SetPMVariable(value); }
  void SetRecurse(bool value);
  void SetIncludeFolderPath(bool value);
  void AddFoldersIn(const Text& folder, std::vector<Text>& folders) const;

  Text FStartingFolder;
  bool FRecurse = false, FIncludeFolderPath = true, FIncludeHiddenSystem = false;
};
void FolderIteratorPage(PageBuilder& p);

}  // namespace Orvane::Files
