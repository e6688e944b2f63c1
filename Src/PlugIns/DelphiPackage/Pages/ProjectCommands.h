#pragma once

#include "Forms/PropertyPage.h"

// What the project page does with the files of a project. Errors are told.
namespace Orvane::Delphi {

void ChooseProject(TPropertyPage& page);
// Takes the icon of the chosen project, its folder and the names of its configurations.
void UseChosenProject(TPropertyPage& page);
// The names of its configurations. Another one is chosen when the project hasn't got the present one, unless the
// page is just being read: then nothing changes but the list, and no error is told.
void ShowConfigurations(TPropertyPage& page, bool isReading = false);

Text FindSettingsFile(TPropertyPage& page);  // of the chosen project; empty when there is none
void LoadProjectSettings(TPropertyPage& page);
void RegenerateManifest(TPropertyPage& page);

}  // namespace Orvane::Delphi
