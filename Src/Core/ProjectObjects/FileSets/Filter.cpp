/*
 * Keeps the known filter types by name and creates filters from those names. A filter class is
 * registered under its title, which is also what a filter reports as its type name, so that name
 * leads back to the class. AddFilter joins the two halves: it asks the registry for a new filter
 * and appends it to the list.
 */
#include "Core/ProjectObjects/FileSets/Filter.h"

#include "Core/Utils/CoreIoC.h"
#include "Runtime/NameSearch.h"

namespace Orvane {

void TPMFileSetFilter::Describe(ClassBuilder<TPMFileSetFilter>& c) {
  c.Base<TSerializableObject>();
  c.Published(u"FilterTypeName", &TPMFileSetFilter::GetTypeName);
}

void TPMFileSetFilterList::Describe(ClassBuilder<TPMFileSetFilterList>& c) {
  c.Base<TSerializableObject>().StoredAs(u"tpmfilesetfilterlist");
  c.Published(u"Count", &TPMFileSetFilterList::GetCount);
  c.Method(u"AddFilter", &TPMFileSetFilterList::AddFilter);
  c.Method(u"GetFilter", &TPMFileSetFilterList::GetItem);
  c.Method(u"Clear", &TPMFileSetFilterList::Clear);
  c.Method(u"Delete", &TPMFileSetFilterList::Delete);
  c.Method(u"IndexOf", &TPMFileSetFilterList::IndexOf);
}

Variant TPMFileSetFilterList::AddFilter(const Text& typeName) {
  auto filter = FileSetFilterRegistry()->CreateFilter(typeName);
  // An unknown type leaves the list as it was and gives the script an empty Variant.
  return filter ? Variant(AddFileSetFilter(filter)) : Variant();
}

const ClassInfo* TPMFileSetFilterRegistry::Find(const TClasses& classes, TextView typeName) {
  const auto* found = FindNamed(classes, typeName, &TClasses::value_type::first);
  return found ? found->second : nullptr;
}

void TPMFileSetFilterRegistry::Add(TClasses& classes, const Text& typeName, const ClassInfo& type) {
  // Keeps a pointer to the class information, which must therefore outlive the registry. A second
  // class with a name already present is dropped silently.
  if (!Find(classes, typeName)) classes.emplace_back(typeName, &type);
}

void TPMFileSetFilterRegistry::RegisterFilter(const ClassInfo& filterClass) {
  Add(FClasses, filterClass.Title(), filterClass);
}

std::vector<Text> TPMFileSetFilterRegistry::GetFilterTypes() const {
  std::vector<Text> names;
  for (auto& [name, type] : FClasses) names.push_back(name);
  return names;
}

Ref<TPMFileSetFilter> TPMFileSetFilterRegistry::CreateFilter(TextView typeName) const {
  const ClassInfo* found = Find(FClasses, typeName);
  // The cast yields null for a class that isn't a filter, which the untemplated RegisterFilter
  // doesn't rule out.
  return found ? Cast<TPMFileSetFilter>(found->Create()) : nullptr;
}

void TPMFileSetFilterRegistry::RegisterFrame(const ClassInfo& filterClass, const ClassInfo& frameClass) {
  // Filed under the title of the filter, not of the frame, so both lists answer to the same type
  // name.
  Add(FFrames, filterClass.Title(), frameClass);
}

const ClassInfo* TPMFileSetFilterRegistry::GetFrameClass(TextView typeName) const {
  return Find(FFrames, typeName);
}

Ref<TPMFileSetFilterRegistry> FileSetFilterRegistry() {
  return TCoreIoC::Resolve<TPMFileSetFilterRegistry>();
}

}  // namespace Orvane
