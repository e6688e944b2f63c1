#include "Core/ProjectObjects/FileSets/FileSetList.h"

#include "Core/ProjectObjects/ProjectObjectDesignService.h"
#include "Core/Utils/CoreIoC.h"
#include "Runtime/NameSearch.h"

namespace Orvane {

Ref<TPMFileSetList> TPMFileSetDesignServices::GetFileSets() const {
  auto list = Make<TPMFileSetList>();
  if (auto designer = PMProjectObjectDesignServices())
    for (auto& object : designer->GetObjectList(Text(cFileSetCategory))->GetObjects())
      if (auto fileSet = Cast<TPMFileSetObject>(object)) list->Add(fileSet);
  return list;
}

Ref<TPMFileSetDesignServices> FileSetDesignServices() {
  return TCoreIoC::Resolve<TPMFileSetDesignServices>();
}

bool TFileSetCodeCompletion::ShowInCodeCompletion(TextView propertyName) {
  static constexpr TextView hidden[] = {u"BaseDirectory", u"PatternList", u"ExcludePatternList",
                                        u"FilterList"};
  return !IsOneOf(propertyName, hidden);
}

}  // namespace Orvane
