/*
 * Wraps file sets for scripts and package-defined actions, and offers a list and a service to find
 * and acquire them. A wrapper holds nothing but a reference to its file set, so two wrappers of
 * the same file set show the same state. The service builds its lists anew for a call, so a list
 * that a script keeps doesn't gain file sets that are added to the project later.
 */
#pragma once

#include "Core/ProjectObjects/FileSets/FileSet.h"
#include "Core/ProjectObjects/ObjectsOfKind.h"
#include "Core/ProjectObjects/ProjectObjectService.h"

namespace Orvane {

// A file set as scripts and package-defined actions use it.
class TPMFileSetWrapperImpl : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TPMFileSetWrapperImpl>& c);
  explicit TPMFileSetWrapperImpl(Ref<TPMFileSetObject> fileSet) : FFileSet(std::move(fileSet)) {}

  const Ref<TPMFileSetObject>& GetFileSet() const { return FFileSet; }
  void Refresh() { FFileSet->Refresh(); }
  Text GetName() const { return FFileSet->GetName(); }
  Text GetExpandedBaseDirectory() const { return FFileSet->GetExpandedBaseDirectory(); }
  int GetCount() const { return FFileSet->GetCount(); }
  bool IsEmpty() const { return GetCount() == 0; }
  int64_t GetTotalSize() const { return FFileSet->GetTotalSize(); }
  Text GetFileName(int index) const { return FFileSet->GetFileName(index); }
  Text GetFileList() const { return FFileSet->GetFileListAsString(); }
  // Quoting and separator come from the caller here, where GetFileList leaves both to the file
  // set.
  Text GetFileListEx(TFileSetQuoteType quoting, TFileSetSepType separator) const {
    return FFileSet->GetFileListAsString(quoting, separator);
  }
  TFileSetSepType GetOutputSeparator() const { return FFileSet->GetOutputSeparator(); }
  // Writes through to the shared file set, so other wrappers of it show the new separator too.
  void SetOutputSeparator(TFileSetSepType separator) { FFileSet->SetOutputSeparator(separator); }
  TFileSetQuoteType GetOutputQuoting() const { return FFileSet->GetOutputQuoting(); }
  void SetOutputQuoting(TFileSetQuoteType quoting) { FFileSet->SetOutputQuoting(quoting); }

protected:
  // Has to be spelled like the name under which Describe registers GetFileName.
  TextView GetDefaultMember() const override { return u"FileName"; }

private:
  // A wrapper stays with one file set for life. The methods use it unchecked, so it must not be
  // null.
  const Ref<TPMFileSetObject> FFileSet;
};

class TPMFileSetListImpl : public TObjectsOfKind<TPMFileSetWrapperImpl> {
public:
  static void Describe(ClassBuilder<TPMFileSetListImpl>& c);
  Ref<TPMFileSetWrapperImpl> GetFileSet(int index) const;  // nothing outside the list

protected:
  TextView GetDefaultMember() const override { return u"FileSets"; }
};

// How scripts and package-defined actions reach the file sets of their project.
class TPMFileSetServiceImpl : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TPMFileSetServiceImpl>& c);
  TPMFileSetServiceImpl(Ref<TPMProjectObjectList> ownObjects, Ref<TPMProjectObjectServiceImpl> objects)
      : FOwnObjects(std::move(ownObjects)), FObjects(std::move(objects)) {}

  Ref<TPMFileSetListImpl> GetFileSetList() const;                // without those of the root project
  Ref<TPMFileSetWrapperImpl> GetFileSetByName(const Text& name) const;  // nothing where there is none
  Ref<TPMFileSetWrapperImpl> GetFileSetByIndex(int index) const;
  // Counts as GetFileSetByIndex does, over the objects in sight, and not as the list from
  // GetFileSetList.
  int GetFileSetIndex(const Text& name) const;  // -1 where there is none

  // Takes the file set for this thread alone, until it is released.
  Ref<TPMFileSetWrapperImpl> AquireFileSetByName(const Text& name) { return Aquire(GetFileSetByName(name)); }
  // Null when the index is outside the list or the service hands out no file set; there is nothing
  // to release then.
  Ref<TPMFileSetWrapperImpl> AquireFileSetByIndex(int index) { return Aquire(GetFileSetByIndex(index)); }
  void ReleaseFileSet(const Ref<TPMFileSetWrapperImpl>& fileSet);

private:
  Ref<TPMFileSetListImpl> GetAll() const;
  Ref<TPMFileSetWrapperImpl> Aquire(const Ref<TPMFileSetWrapperImpl>& fileSet);

  // Feeds GetFileSetList alone; lookups and acquiring go through FObjects.
  const Ref<TPMProjectObjectList> FOwnObjects;
  const Ref<TPMProjectObjectServiceImpl> FObjects;
};

}  // namespace Orvane
