#pragma once

#include "Core/Actions/ActionService.h"

namespace Orvane {

// The pages of the reference. They say what classes say of themselves, and what stands in the texts of this
// folder. Those are compared with the classes: no page is written while one of them lacks something.
Text MainPage(const std::vector<TBuildActionCategory>& categories);
Text CategoryPage(const TBuildActionCategory& category);
Text ProjectPage();
Text OptionsPage();
Text ScriptsPage();
Text VariablesPage();

// The text of a file of this folder.
Text TextBesideTool(TextView name);

}  // namespace Orvane
