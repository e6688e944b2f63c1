/*
 * Gives scripts the file sets of a project by picking them out of its object lists and wrapping
 * them. A lookup by name or index builds a fresh list from the objects in sight, whereas
 * GetFileSetList builds one from the project's own objects, so an index into one need not fit the
 * other. Acquiring first looks a file set up, then asks the object service for it by name, and the
 * result has to go back through ReleaseFileSet.
 */
#include "Core/ProjectObjects/FileSets/FileSetService.h"

namespace Orvane {
namespace {

Ref<TPMFileSetListImpl> FileSetsAmong(const std::vector<Ref<TProjectObject>>& objects) {
  auto list = Make<TPMFileSetListImpl>();
  // Objects of other kinds cast to null and are skipped, so an index counts file sets only: behind
  // one object of another kind, two file sets get 0 and 1.
  for (auto& object : objects)
    if (auto fileSet = Cast<TPMFileSetObject>(object)) list->Add(Make<TPMFileSetWrapperImpl>(fileSet));
  return list;
}

}  // namespace

// ---- One file set ----

void TPMFileSetWrapperImpl::Describe(ClassBuilder<TPMFileSetWrapperImpl>& c) {
  using T = TPMFileSetWrapperImpl;
  c.Public(u"Name", &T::GetName);
  c.Public(u"ExpandedBaseDirectory", &T::GetExpandedBaseDirectory);
  c.Public(u"Count", &T::GetCount);
  c.Public(u"IsEmpty", &T::IsEmpty);
  c.Public(u"OutputSeparatorType", &T::GetOutputSeparator, &T::SetOutputSeparator);
  c.Public(u"OutputQuoteType", &T::GetOutputQuoting, &T::SetOutputQuoting);
  c.Method(u"FileName", &T::GetFileName);
  c.Method(u"Refresh", &T::Refresh);
  c.Method(u"GetTotalSize", &T::GetTotalSize);
  c.Method(u"GetFileList", &T::GetFileList);
  c.Method(u"GetFileListEx", &T::GetFileListEx);
}

// ---- A list of them ----

void TPMFileSetListImpl::Describe(ClassBuilder<TPMFileSetListImpl>& c) {
  c.Public(u"Count", &TPMFileSetListImpl::GetCount);
  c.Method(u"FindFileSetByName", &TPMFileSetListImpl::FindByName);
  c.Method(u"FileSets", &TPMFileSetListImpl::GetFileSet);
}

Ref<TPMFileSetWrapperImpl> TPMFileSetListImpl::GetFileSet(int index) const {
  // The -1 of an unknown name ends here as null, so GetFileSetByIndex(GetFileSetIndex(name)) needs
  // no check in between.
  return index >= 0 && index < GetCount() ? GetItem(index) : nullptr;
}

// ---- The service ----

void TPMFileSetServiceImpl::Describe(ClassBuilder<TPMFileSetServiceImpl>& c) {
  c.Method(u"GetFileSetList", &TPMFileSetServiceImpl::GetFileSetList);
  c.Method(u"GetFileSetByName", &TPMFileSetServiceImpl::GetFileSetByName);
  c.Method(u"GetFileSetByIndex", &TPMFileSetServiceImpl::GetFileSetByIndex);
  c.Method(u"GetFileSetIndex", &TPMFileSetServiceImpl::GetFileSetIndex);
}

Ref<TPMFileSetListImpl> TPMFileSetServiceImpl::GetFileSetList() const {
  return FileSetsAmong(FOwnObjects->GetObjects());
}

Ref<TPMFileSetListImpl> TPMFileSetServiceImpl::GetAll() const {
  return FileSetsAmong(FObjects->GetObjectsInSight());
}

Ref<TPMFileSetWrapperImpl> TPMFileSetServiceImpl::GetFileSetByName(const Text& name) const {
  return GetAll()->FindByName(name);
}
Ref<TPMFileSetWrapperImpl> TPMFileSetServiceImpl::GetFileSetByIndex(int index) const {
  return GetAll()->GetFileSet(index);
}
int TPMFileSetServiceImpl::GetFileSetIndex(const Text& name) const { return GetAll()->IndexOfName(name); }

Ref<TPMFileSetWrapperImpl> TPMFileSetServiceImpl::Aquire(const Ref<TPMFileSetWrapperImpl>& fileSet) {
  if (!fileSet) return nullptr;
  // What the service returns gets a new wrapper; null or an object of another class gives null.
  auto acquired =
      Cast<TPMFileSetObject>(FObjects->AquireProjectObject(fileSet->GetName(), Text(cFileSetCategory)));
  return acquired ? Make<TPMFileSetWrapperImpl>(acquired) : nullptr;
}

void TPMFileSetServiceImpl::ReleaseFileSet(const Ref<TPMFileSetWrapperImpl>& fileSet) {
  // Releases the object inside the wrapper, so pass the wrapper that the acquire returned, not
  // null.
  FObjects->ReleaseObject(fileSet->GetFileSet());
}

}  // namespace Orvane
