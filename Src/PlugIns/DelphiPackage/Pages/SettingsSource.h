#pragma once

#include "Forms/PropertyPage.h"
#include "PlugIns/DelphiPackage/Projects/ProjectSettings.h"

namespace Orvane::Delphi {

// A check box by which a group of settings is taken from the project at each build. The pages with these settings
// follow it.
TControl& AddSettingsSource(PageBuilder& p, TPMUseProjectSetting group, TextView caption);

// As the project page shows it; without that page, as the action has it.
bool IsFromProject(const TPropertyPage& page, TPMUseProjectSetting group);

// Stands at the beginning of a page with such settings: while they are taken from the project, nothing on the page can
// be changed, and a line says why.
//
//   void LinkerPage(PageBuilder& p) {
//     p.Name(u"Linker");
//     const TSettingsOfProject settings(p, TPMUseProjectSetting::usLinker);
//     p.Check(…);
//   }
class TSettingsOfProject {
public:
  TSettingsOfProject(PageBuilder& p, TPMUseProjectSetting group);
  TSettingsOfProject(const TSettingsOfProject&) = delete;
  ~TSettingsOfProject();

private:
  PageBuilder& FBuilder;
  const TPMUseProjectSetting FGroup;
  TControl& FReason;
  const std::shared_ptr<std::vector<TControl*>> FDisabled = std::make_shared<std::vector<TControl*>>();
};

}  // namespace Orvane::Delphi
