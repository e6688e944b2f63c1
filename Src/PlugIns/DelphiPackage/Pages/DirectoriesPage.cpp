/*
 * Builds the page with the output folders, search paths, defines and unit scopes of a compiler
 * action. DirectoriesPage adds the controls in groups and then gives each edit a hint with its
 * variables expanded. When the target changes, FollowTarget adapts the library path and the
 * framework and has the namespace prefixes worked out again. AddSearchPaths has to run before
 * AddNamespaces, which looks up the library path control by name.
 */
#include "Forms/Dialog.h"
#include "Forms/EditPath.h"
#include "PlugIns/DelphiPackage/IDE/DelphiOptions.h"
#include "PlugIns/DelphiPackage/IDE/IDEVariables.h"
#include "PlugIns/DelphiPackage/Pages/CompilerPages.h"
#include "PlugIns/DelphiPackage/Pages/SettingsSource.h"
#include "PlugIns/DelphiPackage/Pages/ShownValues.h"

#include <algorithm>

namespace Orvane::Delphi {
namespace {

// The path that counts as unchanged by the user: FollowTarget compares with it, and the reload
// button brings it back.
Text UsualLibraryPath(const TShownTarget& target) {
  return GetDelphiLibraryPath(target.Version, target.Platform);
}

void AddOutputFolders(PageBuilder& p) {
  const auto add = [&](TextView property, TextView caption, TextView hint) {
    TControl& folder = p.FolderEdit(property, u"Select Directory");
    folder.Caption = caption;
    folder.Hint = hint;
  };
  add(u"OutputDir", u"&Output directory :", u"Output Directory");
  add(u"UnitOutputDir", u"&Unit output directory :", u"Unit Output Directory");
  add(u"BPLOutputDir", u"&BPL output directory :", u"Package Output Directory");
  add(u"DCPOutputDir", u"DC&P output directory :", u"DCP Output Directory");
}

// A text that builds may take from the project or the IDE instead. It is stored all the same.
void AddReplaceable(PageBuilder& p, TControl& text, TextView property, TextView caption) {
  const TControl& isReplaced = p.Check(property, caption);
  // Only the editing is blocked; the text stays in the control while the box is ticked.
  p.Rule([&] { text.IsEnabled = !isReplaced.GetChecked(); });
}

void AddSearchPaths(PageBuilder& p) {
  TControl& search =
      AddPathEdit(p, u"SearchPath", u"&Search path :", {.Caption = u"Search Path", .Title = u"Search Paths"});
  search.Hint = u"Search Path";
  AddReplaceable(p, search, u"AlwaysUseDOFSearchPath", u"Always use search path from project settings File");

  TControl& library = AddPathEdit(p, u"LibraryPath", u"Library path :",
                                  {.Caption = u"Library Path", .Title = u"Library Paths"});
  library.Hint = u"Library Path";
  library.SecondButtonClick = [&, &page = p.Page()] {
    // Asks first, because the reload overwrites whatever the user has entered.
    if (Ask(u"Confirm", u"Reload Library Path?") == TAnswer::Yes)
      library.SetText(UsualLibraryPath(ShownTarget(page)));
  };
  AddReplaceable(p, library, u"AlwaysUseDelphiLibraryPath", u"Use global delphi library path");

  TControl& conditionals = p.Edit(u"Conditionals", u"&Conditional defines :");
  conditionals.Hint = u"Conditional Defines";
  AddReplaceable(p, conditionals, u"AlwaysUseConditionalsFromDOF",
                 u"Use conditionals from project settings file");
}

// The library path follows the target unless the user has changed it; unit scopes always do.
void FollowTarget(PageBuilder& p, TControl& library, TControl& framework,
                  const std::function<void()>& showNamespaces) {
  // The function is captured by copy, because the parameter may refer to a temporary that is gone
  // when the target changes. The controls belong to the page and are captured by reference.
  WhenTargetChanges(p, [&, showNamespaces](const TShownTarget& from, const TShownTarget& to) {
    // Compares with the usual path of the previous target, ignoring case. A path that differs from
    // it counts as the user's own and is kept.
    if (library.GetText().empty() || SameText(library.GetText(), UsualLibraryPath(from)))
      library.SetText(UsualLibraryPath(to));
    // Relies on the order of TPlatform, in which the Windows platforms come first and Win64x is
    // the last of them.
    const bool isWindows = to.Platform <= TPlatform::Win64x;
    // A change of the version alone leaves the framework as it is. Moving to a platform other than
    // Windows always gives FMX; moving to a Windows platform replaces only FMX, so None stays
    // None.
    if (from.Platform != to.Platform && (!isWindows || framework.GetText() == u"FMX"))
      framework.SetText(isWindows ? u"VCL" : u"FMX");
    // Comes last because the prefixes depend on the framework that may just have been set.
    if (to.Version >= TCompilerVersion::DelphiXE2) showNamespaces();
  });
}

void AddNamespaces(PageBuilder& p) {
  TPropertyPage& page = p.Page();
  const auto addNames = [&](TextView property, TextView caption, const Text& title) -> TControl& {
    return AddPathEdit(p, property, caption,
                       {.Caption = title, .Title = title, .Options = TPMPathEditOptions::NoButton});
  };
  addNames(u"UnitAliases", u"Unit &aliases :", u"Unit Aliases");
  TControl& namespaces = addNames(u"NamespacePrefixes", u"Namespace prefixes :", u"NameSpace Prefixes");
  p.Edit(u"DefaultNamespace", u"Default namespace :");
  TControl& framework = p.Choice(u"FrameworkType", {u"None", u"VCL", u"FMX"}, u"Framework :");
  p.Rule([&] { framework.IsVisible = ShownTarget(page).Version >= TCompilerVersion::DelphiXE2; });
  const auto showNamespaces = [&] {
    const TShownTarget target = ShownTarget(page);
    // The index is -1 when nothing is selected, which is treated as the first choice. The choices
    // have to stay in the order of TFrameWorkType, since the index is cast to it.
    const auto type = TFrameWorkType(std::max(framework.GetItemIndex(), 0));
    // Replaces the whole text, including prefixes that the user has typed, each time the framework
    // changes or the target changes to DelphiXE2 or later.
    namespaces.SetText(GetNamespacePrefixes(target.Version, target.Platform, type));
  };
  p.WhenChanged(framework, showNamespaces);
  FollowTarget(p, page.Find(u"LibraryPath"), framework, showNamespaces);
}

}  // namespace

void DirectoriesPage(PageBuilder& p) {
  TPropertyPage& page = p.Page();
  p.Name(u"Directories");
  const TSettingsOfProject settings(p, TPMUseProjectSetting::usDirectories);
  p.PropertiesOf(CompilerOptionsOf);
  AddOutputFolders(p);
  AddSearchPaths(p);
  AddNamespaces(p);
  // Has to come after all controls are added, since it reaches only those that the page already
  // holds.
  for (auto& control : page.GetControls())
    if (control->Kind == TControlKind::Edit)
      control->HintOfText = [&page, &text = control->GetText()] {
        return TDelphiVariables::ExpandVariables(ShownTarget(page).Version, text);
      };
}

}  // namespace Orvane::Delphi
