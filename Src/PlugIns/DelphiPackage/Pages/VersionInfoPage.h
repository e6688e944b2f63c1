#pragma once

#include "Core/ProjectObjects/VersionInfoContainer.h"
#include "Forms/PropertyPage.h"

namespace Orvane::Delphi {

// The version that a compiled program gets. The action has a property for each value.
void VersionInfoPage(PageBuilder& p);
// Puts what was read from a project into the controls; the action gets it with the rest of the page.
void ShowVersionInfo(const TPropertyPage& page, const TVersionInfoContainer& info);

}  // namespace Orvane::Delphi
