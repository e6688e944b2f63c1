#pragma once

#include "Core/ProjectObjects/FileSets/FileSet.h"
#include "Core/ProjectObjects/ObjectsOfKind.h"

namespace Orvane {

class TPMFileSetList : public TObjectsOfKind<TPMFileSetObject> {};

// The file sets of the project that is being edited; none outside the designer.
class TPMFileSetDesignServices : public TObject {
public:
  Ref<TPMFileSetList> GetFileSets() const;
};

Ref<TPMFileSetDesignServices> FileSetDesignServices();

// What the designer offers behind the name of a file set.
struct TFileSetCodeCompletion {
  static bool IsFileSetClass(const ClassInfo& type) { return &type == &ClassInfo::Of<TPMFileSetObject>(); }
  static bool ShowInCodeCompletion(TextView propertyName);
};

}  // namespace Orvane
