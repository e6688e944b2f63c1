#pragma once

#include "Core/ProjectObjects/FileSets/Forward.h"
#include "Core/ProjectObjects/FileSets/PartList.h"
#include "Core/ProjectObjects/Forward.h"
#include "Runtime/FileSystem.h"

namespace Orvane {

// Narrows a file set to the files that pass a test. The title of its class is the name of its type.
class TPMFileSetFilter : public TFileSetPart {
public:
  static void Describe(ClassBuilder<TPMFileSetFilter>& c);

  const Text& GetTypeName() const { return GetClass().Title(); }
  virtual Text GetFilterInfo() const = 0;  // what it does, for users
  // Comes before the tests of each refresh, and stops it when it fails. There may be no action.
  virtual bool Prepare(IPMActionInternal*) { return true; }
  // The folder ends in a separator.
  virtual bool TestMatch(const TFileEntry& file, const Text& folder) const = 0;
};

class TPMFileSetFilterList : public TFileSetPartList<TPMFileSetFilter> {
public:
  static void Describe(ClassBuilder<TPMFileSetFilterList>& c);

  Ref<TPMFileSetFilter> AddFileSetFilter(Ref<TPMFileSetFilter> filter) { return Append(std::move(filter)); }
  Variant AddFilter(const Text& typeName);  // for scripts; nothing when there is no such type
};

// The types of filters that users can choose from.
class TPMFileSetFilterRegistry : public TObject {
public:
  template <std::derived_from<TPMFileSetFilter> T> void RegisterFilter() {
    RegisterFilter(ClassInfo::Of<T>());
  }
  void RegisterFilter(const ClassInfo& filterClass);            // the first of a name stays
  std::vector<Text> GetFilterTypes() const;                     // in the order of their registration
  Ref<TPMFileSetFilter> CreateFilter(TextView typeName) const;  // null when there is no such type

  // The designer's editors of the types.
  void RegisterFrame(const ClassInfo& filterClass, const ClassInfo& frameClass);
  const ClassInfo* GetFrameClass(TextView typeName) const;

private:
  using TClasses = std::vector<std::pair<Text, const ClassInfo*>>;
  static const ClassInfo* Find(const TClasses& classes, TextView typeName);
  static void Add(TClasses& classes, const Text& typeName, const ClassInfo& type);

  TClasses FClasses, FFrames;
};

Ref<TPMFileSetFilterRegistry> FileSetFilterRegistry();

}  // namespace Orvane
