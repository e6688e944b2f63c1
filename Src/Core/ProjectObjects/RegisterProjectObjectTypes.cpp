#include "Core/ProjectObjects/RegisterProjectObjectTypes.h"

#include "Core/ProjectObjects/ProjectObjectDesignService.h"
#include "Runtime/ClassInfo.h"

namespace Orvane {

void RegisterProjectObjectTypes() {
  ClassInfo::Of<TPMProjectObjectList>();
  ClassInfo::Of<TPMProjectObjectServiceImpl>();
  ClassInfo::Of<TPMProjectObjectDesignServiceImpl>();
}

}  // namespace Orvane
