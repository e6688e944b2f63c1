#pragma once

#include "Forms/PropertyPage.h"

// What the project page does with the files of a project. Errors are told.
namespace Orvane::Delphi {

void ChooseProject(TPropertyPage& page);
// Takes the icon of the chosen project, its folder and the names of its configurations.
void UseChosenProject(TPropertyPage& page);
// Another name is chosen when the project hasn't got the present one.
void ShowConfigurations(TPropertyPage& page);

Text FindSettingsFile(TPropertyPage& page);  // of the chosen project; empty when there is none
void LoadProjectSettings(TPropertyPage& page);
void RegenerateManifest(TPropertyPage& page);

}  // namespace Orvane::Delphi
