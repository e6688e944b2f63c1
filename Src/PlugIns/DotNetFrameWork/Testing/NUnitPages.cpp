/*
 * Lays out the pages on which the NUnit action and the paths of its runners are set. Most controls
 * are bound to a property by name alone; the framework list has its own code for loading and
 * storing. Controls that do not apply are disabled or hidden by rules, which leave the stored
 * properties as they are. The handlers refer to controls after these functions have returned, so
 * the controls must outlive them.
 */
#include "Core/Scripting/Managed/DotNetFrameworks.h"
#include "PlugIns/DotNetFrameWork/Testing/NUnit.h"

namespace Orvane::DotNet {
namespace {

void AddTestFiles(PageBuilder& p) {
  p.Section(u"Tests");
  // Both radio buttons write the same property, one as True and the other as False, and each also
  // enables the fields that belong to it.
  const TControl& usesProject = p.Radio(u"UseProjectFile", u"True", u"NUnit project file");
  p.EnabledWhile(p.FileEdit(u"ProjectFile", u"Select File", u"NUnit Project (*.nunit)|*.nunit|All Files|*.*"),
                 usesProject);
  const TControl& usesAssemblies = p.Radio(u"UseProjectFile", u"False", u"Assemblies");
  // An entry line bound to no property: what is typed or browsed here counts only once the second
  // button has moved it into the list.
  TControl& next = p.Add(TControlKind::Edit, {});
  next.ButtonClick = p.Browse(next, [](const Text& path) {
    return TPathDialog{.Ask = TPathDialog::Kind::OpenFile,
                       .Title = u"Select File",
                       .Filter = u"Assemblies (*.dll, *.exe)|*.dll;*.exe|All Files|*.*",
                       .Path = path};
  });
  TControl& assemblies = p.Memo(u"Assemblies");
  next.SecondButtonClick = [&] {  // takes it over into the list
    const Text& listed = assemblies.GetText();
    // A break is added only if the last line lacks one. "a.dll" and "b.dll" thus become two lines,
    // while a list that already ends with a break gets no blank line in between.
    const bool needsBreak = !listed.empty() && !listed.ends_with(u'\n');
    assemblies.SetText(Concat({listed, needsBreak ? CrLf : TextView(), next.GetText(), CrLf}));
    next.SetText({});
  };
  for (TControl* control : {&next, &assemblies}) p.EnabledWhile(*control, usesAssemblies);
}

// Each version once, in the order of the machine's list.
std::vector<Text> InstalledFrameworks() {
  std::vector<Text> versions;
  // Several entries of the machine's list can carry the same version, so a version is added only
  // when it is not found yet.
  for (auto& framework : DotNetFrameWorkInfoService().GetFrameWorks())
    if (IndexOfText(versions, framework->FrameWorkVersion) < 0) versions.push_back(framework->FrameWorkVersion);
  return versions;
}

// Proposes the last one; nothing is stored unless the box is ticked.
void AddFrameworkChoice(PageBuilder& p) {
  const TControl& isSet = p.Check(u"SetFrameworkVer", u"Set framework version");
  TControl& versions = p.Add(TControlKind::List, {});
  p.EnabledWhile(versions, isSet);
  p.Bind(
      u"FrameworkVer", versions,
      [&versions](TPMAction& action) {
        const Text stored = action.GetClass().PropertyNamed(u"FrameworkVer").GetText(action);
        // The stored version is included even if this machine does not have it, so that opening
        // the page elsewhere does not lose it.
        const std::vector<Text> items = Including(InstalledFrameworks(), {stored});
        versions.SetItems(items);
        // With nothing stored the last item is proposed: index 2 of three. The size is cast before
        // 1 is taken off, so an empty list gives -1 and not a huge unsigned number.
        versions.SetItemIndex(stored.empty() ? int32_t(items.size()) - 1 : IndexOfText(items, stored));
      },
      [&](TPMAction& action) {
        // An unticked box stores an empty text, so the proposal is made anew when the page is next
        // loaded.
        action.GetClass()
            .PropertyNamed(u"FrameworkVer")
            .SetText(action, isSet.GetChecked() ? versions.GetText() : Text());
      });
}

}  // namespace

void NUnitFilesPage(PageBuilder& p) {
  p.Name(u"NUnit Files");
  AddTestFiles(p);
  p.Section(u"Results");
  p.FileEdit(u"XMLOutputFile", u"Select File", u"XML Files (*.xml)|*.xml|All Files|*.*").Caption =
      u"XML output file";
  p.FileEdit(u"TransformFile", u"Select File", u"Transform Files (*.xslt)|*.xslt|All Files|*.*").Caption =
      u"Transform file";
  p.Note(u"The  options below only apply when Pellmar is being run from Halyard CI");
  const TControl& registers = p.Check(u"HalyardRegisterResults", u"Register Test results with Halyard CI");
  constexpr std::pair<TextView, TextView> details[] = {
      {u"HalyardFailIfTestsFail", u"Fail CI Action if tests fail"},
      {u"HalyardFailIfTestsError", u"Fail CI Action if tests error"},
      {u"HalyardQuiet", u"Quiet"},
      {u"HalyardVerbose", u"Verbose"}};
  // The four details matter only when results are registered, so they follow that box.
  for (auto& [property, caption] : details) p.EnabledWhile(p.Check(property, caption), registers);
}

void NUnitActionOptionsPage(PageBuilder& p) {
  p.Name(u"NUnit Options");
  // The captions must stay in the order of TNUnitVersion, because the rule below compares the
  // index with the enum.
  const TControl& version = p.Choice(u"NUnitVersion", {u"NUnit 2.6", u"NUnit 3.0"}, u"Version");
  p.Edit(u"Fixture", u"Fixture");
  p.Check(u"NoLogo", u"Don't display logo");
  TControl& showsXml = p.Check(u"XMLToConsole", u"Display XML in output");
  p.Edit(u"ProjectConfig", u"Project configuration");
  p.Check(u"FailIfNoTests", u"Fail if no tests run");
  TControl& noThreads = p.Check(u"NoThread", u"No threads");
  AddFrameworkChoice(p);
  p.Check(u"NoShadow", u"Disable shadow copy");

  TControl& heading = p.Note(u"Categories");
  TControl& all = p.Radio(u"CategoryMaskType", u"None", u"All");
  TControl& included = p.Radio(u"CategoryMaskType", u"Include", u"Include");
  TControl& excluded = p.Radio(u"CategoryMaskType", u"Exclude", u"Exclude");
  TControl& categories = p.Edit(u"CategoryMask");
  TControl& condition = p.Edit(u"WhereExpression", u"Where clause");
  // The mask means something only with Include or Exclude; with All the command line leaves it
  // out.
  p.Rule([&] { categories.IsEnabled = included.GetChecked() || excluded.GetChecked(); });
  // The vector is captured by value: a local one would be gone when the rule runs later, whereas
  // the controls it points to still exist. It holds the settings that the 3.0 command line does
  // not use, and the where clause is shown in their place. A new option for one version only
  // belongs in this rule too.
  p.Rule([&, ofVersion2 = std::vector{&showsXml, &noThreads, &heading, &all, &included, &excluded, &categories}] {
    const bool isVersion2 = version.GetItemIndex() == int32_t(TNUnitVersion::Version26);
    for (TControl* control : ofVersion2) control->IsVisible = isVersion2;
    condition.IsVisible = !isVersion2;
  });
}

// Each version has its own path, so both runners can be set up side by side and the action picks
// one by its NUnitVersion.
void NUnitOptionsPage(PageBuilder& p) {
  p.Section(u"NUnit location");
  p.FileEdit(u"NUnitLocation", u"Select File", u"NUnit 2.6 (nunit-console.exe)|nunit-console.exe").Caption =
      u"Version 2.6";
  p.FileEdit(u"NUnit30Location", u"Select File", u"NUnit 3.0 (nunit-console.exe)|nunit3-console.exe").Caption =
      u"Version 3.0";
}

}  // namespace Orvane::DotNet
