#pragma once

#include "Core/Actions/ItemIterator.h"
#include "Core/ProjectObjects/FileSets/Types.h"
#include "Forms/PropertyPage.h"
#include "Runtime/FileSystem.h"

namespace Orvane::Files {

// Runs its children for each file that matches, or for each of a set.
class TFileIterator : public TItemIterator {
public:
  static void Describe(ClassBuilder<TFileIterator>& c);
  Text GetFormattedDescription() const override;

protected:
  bool BeforeFirstIteration() override;
  Variant GetCurrentValue() override;
  TValueTraits GetValueTraits() const override { return {.IsLiteral = true}; }
  void AfterEachIteration() override;
  void AfterLastIteration() override;

private:
  void SetRecurse(bool value);
  void SetIncludeFilePath(bool value);
  void SetIncludeRelativePath(bool value);
  int32_t GetFileCount() const { return int32_t(FItems.size()); }
  int32_t GetFileIndex() const { return GetCurrentIteration() - 1; }

  std::vector<Text> FindFiles(const Text& spec);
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
class TFolderIterator : public TItemIterator {
public:
  static void Describe(ClassBuilder<TFolderIterator>& c);

protected:
  bool BeforeFirstIteration() override;
  TValueTraits GetValueTraits() const override { return {.IsLiteral = true}; }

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
