#pragma once

#include "Core/ProjectObjects/FileSets/FileSet.h"
#include "Core/ProjectObjects/ObjectsOfKind.h"
#include "Core/ProjectObjects/ProjectObjectService.h"

namespace Orvane {

// A file set as scripts and package-defined actions use it.
class TPMFileSetWrapperImpl : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TPMFileSetWrapperImpl>& c);
  explicit TPMFileSetWrapperImpl(Ref<IPMFileSet> fileSet) : FFileSet(std::move(fileSet)) {}

  const Ref<IPMFileSet>& GetFileSet() const { return FFileSet; }
  void Refresh() { FFileSet->Refresh(); }
  Text GetName() const { return FFileSet->GetName(); }
  Text GetExpandedBaseDirectory() const { return FFileSet->GetExpandedBaseDirectory(); }
  int GetCount() const { return FFileSet->GetCount(); }
  bool IsEmpty() const { return GetCount() == 0; }
  int64_t GetTotalSize() const { return FFileSet->GetTotalSize(); }
  Text GetFileName(int index) const { return FFileSet->GetFileName(index); }
  Text GetFileList() const { return FFileSet->GetFileListAsString(); }
  Text GetFileListEx(TFileSetQuoteType quoting, TFileSetSepType separator) const {
    return FFileSet->GetFileListAsString(quoting, separator);
  }
  TFileSetSepType GetOutputSeparator() const { return FFileSet->GetOutputSeparator(); }
  void SetOutputSeparator(TFileSetSepType separator) { FFileSet->SetOutputSeparator(separator); }
  TFileSetQuoteType GetOutputQuoting() const { return FFileSet->GetOutputQuoting(); }
  void SetOutputQuoting(TFileSetQuoteType quoting) { FFileSet->SetOutputQuoting(quoting); }

private:
  const Ref<IPMFileSet> FFileSet;
};

class TPMFileSetListImpl : public TObjectsOfKind<IFileSet> {
public:
  static void Describe(ClassBuilder<TPMFileSetListImpl>& c);
  Ref<IFileSet> GetFileSet(int index) const;  // nothing outside the list
};

// How scripts and package-defined actions reach the file sets of their project. A run that has file sets of
// its own sees them in front of those of its root project.
class TPMFileSetServiceImpl : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TPMFileSetServiceImpl>& c);
  TPMFileSetServiceImpl(Ref<IProjectObjectList> objects, Ref<IProjectObjectsOwner> rootProject,
                        const Ref<IProjectObjectService>& objectService)
      : FObjects(std::move(objects)), FRootProject(std::move(rootProject)), FObjectService(objectService) {}

  Ref<IFileSetList> GetFileSetList() const;                // without those of the root project
  Ref<IFileSet> GetFileSetByName(const Text& name) const;  // nothing where there is none
  Ref<IFileSet> GetFileSetByIndex(int index) const;
  int GetFileSetIndex(const Text& name) const;  // -1 where there is none

  // For this thread alone, until it releases the file set.
  Ref<IFileSet> AquireFileSetByName(const Text& name) { return Aquire(GetFileSetByName(name)); }
  Ref<IFileSet> AquireFileSetByIndex(int index) { return Aquire(GetFileSetByIndex(index)); }
  void ReleaseFileSet(const Ref<IFileSet>& fileSet);

private:
  Ref<IFileSetList> GetAll() const;
  Ref<IFileSet> Aquire(const Ref<IFileSet>& fileSet);

  const Ref<IProjectObjectList> FObjects;
  const Ref<IProjectObjectsOwner> FRootProject;
  const WeakRef<IProjectObjectService> FObjectService;
};

}  // namespace Orvane
