#include "Core/ProjectObjects/FileSets/FileSetService.h"

namespace Orvane {
namespace {

std::vector<Ref<IPMFileSet>> FileSetsIn(const IProjectObjectList& objects) {
  std::vector<Ref<IPMFileSet>> fileSets;
  for (auto& object : objects.GetObjects(cFileSetCategory))
    if (auto fileSet = Cast<IPMFileSet>(object)) fileSets.push_back(std::move(fileSet));
  return fileSets;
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
  c.Method(u"FindFileSetByName", &TPMFileSetListImpl::FindFileSetByName);
  c.Method(u"FileSets", &TPMFileSetListImpl::GetFileSet);
}

Ref<IFileSet> TPMFileSetListImpl::FindFileSetByName(const Text& name) const {
  auto found = std::ranges::find_if(FItems, [&](auto& item) { return SameText(item->GetName(), name); });
  return found == FItems.end() ? nullptr : *found;
}

Ref<IFileSet> TPMFileSetListImpl::GetFileSet(int32_t index) const {
  return size_t(index) < FItems.size() ? FItems[size_t(index)] : nullptr;
}

// ---- The service ----

void TPMFileSetServiceImpl::Describe(ClassBuilder<TPMFileSetServiceImpl>& c) {
  c.Method(u"GetFileSetList", &TPMFileSetServiceImpl::GetFileSetList);
  c.Method(u"GetFileSetByName", &TPMFileSetServiceImpl::GetFileSetByName);
  c.Method(u"GetFileSetByIndex", &TPMFileSetServiceImpl::GetFileSetByIndex);
  c.Method(u"GetFileSetIndex", &TPMFileSetServiceImpl::GetFileSetIndex);
}

std::vector<Ref<IPMFileSet>> TPMFileSetServiceImpl::GetFileSets() const {
  auto fileSets = FileSetsIn(*FObjects);
  if (FRootProject)
    for (auto& fileSet : FileSetsIn(*FRootProject->GetProjectObjectList())) fileSets.push_back(std::move(fileSet));
  return fileSets;
}

Ref<IFileSetList> TPMFileSetServiceImpl::GetFileSetList() const {
  auto list = Make<TPMFileSetListImpl>();
  for (auto& fileSet : FileSetsIn(*FObjects)) list->Add(Make<TPMFileSetWrapperImpl>(fileSet));
  return list;
}

Ref<IFileSet> TPMFileSetServiceImpl::GetFileSetByName(const Text& name) const {
  return GetFileSetByIndex(GetFileSetIndex(name));
}

Ref<IFileSet> TPMFileSetServiceImpl::GetFileSetByIndex(int32_t index) const {
  auto fileSets = GetFileSets();
  return size_t(index) < fileSets.size() ? Make<TPMFileSetWrapperImpl>(fileSets[size_t(index)]) : nullptr;
}

int32_t TPMFileSetServiceImpl::GetFileSetIndex(const Text& name) const {
  auto fileSets = GetFileSets();
  auto found = std::ranges::find_if(fileSets, [&](auto& fileSet) { return SameText(fileSet->GetName(), name); });
  return found == fileSets.end() ? -1 : int32_t(found - fileSets.begin());
}

Ref<IFileSet> TPMFileSetServiceImpl::Aquire(const Ref<IFileSet>& fileSet) {
  auto service = FObjectService.Data();
  if (!fileSet || !service) return fileSet;
  auto acquired = Cast<IPMFileSet>(service->AquireProjectObject(fileSet->GetName(), Text(cFileSetCategory)));
  return acquired ? Make<TPMFileSetWrapperImpl>(acquired) : nullptr;
}

void TPMFileSetServiceImpl::ReleaseFileSet(const Ref<IFileSet>& fileSet) {
  if (auto service = FObjectService.Data()) service->ReleaseObject(fileSet->GetFileSet());
}

}  // namespace Orvane
