/*
 * Keeps track of which groups of settings come from the project file and locks the pages that show
 * them. AddSettingsSource binds a check box to one bit of the action's UseProjectSettings, and
 * IsFromProject reads it from any page. TSettingsOfProject adds one rule when made and one when
 * destroyed; the two share a list of the controls that were locked.
 */
#include "PlugIns/DelphiPackage/Pages/SettingsSource.h"

namespace Orvane::Delphi {
namespace {

Text NameOfGroup(TPMUseProjectSetting group) {
  return EnumInfo::Of<TPMUseProjectSetting>().NameOf(int64_t(group));
}

TPMUseProjectSettings SourcesOf(const TPMAction& action) {
  // An action without this property takes nothing from the project.
  const Property* property = action.GetClass().FindProperty(u"UseProjectSettings");
  return TPMUseProjectSettings::FromBits(property ? uint64_t(property->GetValue(action).ToInt()) : 0);
}

}  // namespace

bool IsFromProject(const TPropertyPage& page, TPMUseProjectSetting group) {
  // The box on the other page may hold a change not yet stored, so it goes before the action's
  // value.
  if (const TControl* check = page.FindOnOtherPage(NameOfGroup(group))) return check->GetChecked();
  return page.GetAction() && SourcesOf(*page.GetAction()).Contains(group);
}

// The check box has the name of the group, by which other pages find it.
TControl& AddSettingsSource(PageBuilder& p, TPMUseProjectSetting group, TextView caption) {
  TControl& check = p.Add(TControlKind::Check, caption);
  p.Bind(
      NameOfGroup(group), check,
      [=, &check](TPMAction& action) { check.SetChecked(SourcesOf(action).Contains(group)); },
      [=, &check](TPMAction& action) {
        // The other bits are read afresh, because each box writes to the same number: from binary
        // 101, unticking the box for 100 leaves 001.
        const uint64_t bit = TPMUseProjectSettings{group}.Bits(), others = SourcesOf(action).Bits() & ~bit;
        action.GetClass()
            .PropertyNamed(u"UseProjectSettings")
            .SetValue(action, others | (check.GetChecked() ? bit : 0));
      });
  return check;
}

// Rules between the two may enable what they like.
TSettingsOfProject::TSettingsOfProject(PageBuilder& p, TPMUseProjectSetting group)
    : FBuilder(p),
      FGroup(group),
      FReason(p.Note(
          u"This page is disabled,  settings will be loaded from the project file (see Project tab.)")) {
  // Undoes the last lock first. Controls without a rule of their own would otherwise stay disabled
  // for good.
  p.Rule([disabled = FDisabled] {
    for (TControl* control : *disabled) control->IsEnabled = true;
    disabled->clear();
  });
}

TSettingsOfProject::~TSettingsOfProject() {
  FBuilder.Rule([&page = FBuilder.Page(), &reason = FReason, group = FGroup, disabled = FDisabled] {
    reason.IsVisible = IsFromProject(page, group);
    if (!reason.IsVisible) return;
    // Records only what is enabled now, so a control that its own rule has disabled isn't switched
    // on by the next unlocking. The reason stays enabled, as it explains the lock.
    for (auto& control : page.GetControls())
      if (control->IsEnabled && control != &reason) {
        control->IsEnabled = false;
        disabled->push_back(control.Get());
      }
  });
}

}  // namespace Orvane::Delphi
