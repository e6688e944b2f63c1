#include "PlugIns/DelphiPackage/Pages/ShownValues.h"

#include "PlugIns/DelphiPackage/Settings/CompilerChoices.h"

namespace Orvane::Delphi {

// A list without a choice doesn't count: the action may have a value that can't be chosen.
static Text ShownText(TPropertyPage& page, TextView property) {
  for (const TPropertyPage* each : page.GetPages())
    if (const TControl* control = each->FindFor(property)) return control->GetText();
  return {};
}

TShownTarget ShownTarget(TPropertyPage& page) {
  TShownTarget target;
  if (const auto* action = dynamic_cast<const TDelphiCompilerAction*>(page.GetAction()))
    target = {action->GetDelphiVersion(), action->GetPlatform()};
  const Text title = ShownText(page, u"DelphiVersion"), platform = ShownText(page, u"Platform");
  for (auto& [each, version] : DelphiChoices())
    if (each == title) target.Version = TCompilerVersion(version);
  if (const auto known = EnumInfo::Of<TPlatform>().Find(platform)) target.Platform = TPlatform(*known);
  return target;
}

void WhenTargetChanges(PageBuilder& p, std::function<void(const TShownTarget&, const TShownTarget&)> react) {
  const auto latest = std::make_shared<TShownTarget>();
  p.AfterReading([latest, &page = p.Page()] { *latest = ShownTarget(page); });
  p.Rule([latest, &page = p.Page(), react = std::move(react)] {
    const TShownTarget target = ShownTarget(page);
    if (target != *latest) react(std::exchange(*latest, target), target);
  });
}

void FollowedByOtherPages(PageBuilder& p, const TControl& control) {
  p.WhenChanged(control, [&page = p.Page()] {
    for (TPropertyPage* other : page.GetPages())
      if (other != &page) other->OnPageActivate();
  });
}

void ChangeShownValues(TPropertyPage& page, const std::function<void(TDelphiCompilerAction&)>& change) {
  const auto shown = Cast<TDelphiCompilerAction>(page.GetAction()->CloneAction(false, nullptr, true));
  for (TPropertyPage* each : page.GetPages()) each->WriteActionData(shown);
  change(*shown);
  for (TPropertyPage* each : page.GetPages()) each->ShowValuesOf(*shown);
}

}  // namespace Orvane::Delphi
