#pragma once

#include "Forms/PropertyPage.h"

// What the project page does with the files of a project. Errors are told.
namespace Orvane::Delphi {

void ChooseProject(TPropertyPage& page);
// Takes the icon of the chosen project, its folder and the names of its configurations.
void UseChosenProject(TPropertyPage& page);
// Lists the project's configurations. If the shown one isn't among them, another is chosen; but not while the page
// is being read, when no error is told either.
void ShowConfigurations(TPropertyPage& page, bool isReading = false);

Text FindSettingsFile(TPropertyPage& page);  // of the chosen project; empty when there is none
void LoadProjectSettings(TPropertyPage& page);
void RegenerateManifest(TPropertyPage& page);

}  // namespace Orvane::Delphi
