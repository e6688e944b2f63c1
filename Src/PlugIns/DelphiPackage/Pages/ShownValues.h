#pragma once

#include "Forms/PropertyPage.h"
#include "PlugIns/DelphiPackage/Compiler/CompilerAction.h"

// The pages of the compiler action show one thing together: what is chosen on the project page counts on all
// of them at once, before the action has it.
namespace Orvane::Delphi {

struct TShownTarget {
  TCompilerVersion Version{};
  TPlatform Platform{};
  bool operator==(const TShownTarget&) const = default;
};
// The target that the project page shows; without that page, the target of the action.
TShownTarget ShownTarget(TPropertyPage& page);
// Called when the user changes the target, not when a page is given new values to show.
void WhenTargetChanges(PageBuilder& p,
                       std::function<void(const TShownTarget& from, const TShownTarget& to)> react);

// Other pages follow this control of the project page.
void FollowedByOtherPages(PageBuilder& p, const TControl& control);

// Changes what all pages show. The action gets it when the user confirms them.
void ChangeShownValues(TPropertyPage& page, const std::function<void(TDelphiCompilerAction& shown)>& change);

// For the controls of options that are the compiler's own.
inline TObject& CompilerOptionsOf(TObject& action) {
  return *dynamic_cast<TDelphiCompilerAction&>(action).GetOptions();
}

}  // namespace Orvane::Delphi
