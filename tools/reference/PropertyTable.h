#pragma once

#include "Forms/PropertyPage.h"
#include "Runtime/ClassInfo.h"

namespace Orvane {

using TPages = std::vector<Ref<TPropertyPage>>;

// The properties that users set; empty when there are none. Those of `toldBefore` are left out. The pages are
// those on which designers show them.
Text PropertyTable(const ClassInfo& type, const ClassInfo* toldBefore, const TPages& pages);

}  // namespace Orvane
