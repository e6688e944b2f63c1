#pragma once

#include "Core/ProjectObjects/FileSets/FileSet.h"

namespace Orvane {

class TPMFileSetList : public TObject {
public:
  void Add(Ref<IPMFileSet> fileSet) { FItems.push_back(std::move(fileSet)); }
  int GetCount() const { return int(FItems.size()); }
  const Ref<IPMFileSet>& GetItem(int index) const;      // raises EListError outside the list
  Ref<IPMFileSet> FindByName(TextView name) const;  // null when there is none

private:
  std::vector<Ref<IPMFileSet>> FItems;
};

// The file sets of the project that is being edited; none outside the designer.
class TPMFileSetDesignServices : public TObject {
public:
  Ref<IPMFileSetList> GetFileSets() const;
};

struct TCoreFileSets {
  static Ref<IPMFileSetDesignServices> DesignService();
  static Ref<IPMFileSetFilterRegistry> FilterRegistry();
};

// What the designer offers behind the name of a file set.
struct TFileSetCodeCompletion {
  static bool IsFileSetClass(const ClassInfo& type) { return &type == &ClassInfo::Of<TPMFileSetObject>(); }
  static bool ShowInCodeCompletion(TextView propertyName);
};

}  // namespace Orvane
