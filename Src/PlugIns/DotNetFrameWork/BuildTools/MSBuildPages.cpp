#include <algorithm>

#include "Forms/ValueList.h"
#include "PlugIns/DotNetFrameWork/BuildTools/MSBuild.h"
#include "PlugIns/DotNetFrameWork/BuildTools/MSBuildProject.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

namespace Orvane::DotNet {
namespace {

constexpr TextView ProjectFilter =
    u"MSBuild Files (*.*proj, *.sln)|*.*proj;*.sln|Project Files (*.proj; *.csproj; *.vbproj; *.vjsproj; "
    u"*.wdproj, "
    u"*.vcxproj)|*.proj;*.csproj;*.vbproj;*.vjsproj;*.wdproj;*.vcxproj|Solution Files (*.sln)|*.sln|Text "
    u"Files "
    u"(*.txt)|*.txt|All files|*.*";

// A page asks after each change, so what was read is kept until another file is named.
class TShownProject {
public:
  const TMSBuildProjectInfo& Read(const TPropertyPage& page, const Text& file, bool withImported) {
    const Text path = page.GetAction() ? page.GetAction()->ExpandExpression(file, false) : file;
    if (path == FPath && withImported == FWithImported) return FInfo;
    FPath = path;
    FWithImported = withImported;
    return FInfo = path.empty() ? TMSBuildProjectInfo() : ReadMSBuildProject(path, withImported);
  }

private:
  Text FPath;
  bool FWithImported = false;
  TMSBuildProjectInfo FInfo;
};

void SetItemsOnly(TControl& list, const std::vector<Text>& items) {
  if (list.GetItems() == items) return;
  const Text text = list.GetText();
  list.SetItems(items);
  list.SetText(text);
}

std::vector<Text> NumbersTo(int last, TextView first) {
  std::vector<Text> items = {Text(first)};
  for (int i = 1; i <= last; i++) items.push_back(IntToText(i));
  return items;
}

}  // namespace

void MSBuildProjectPage(PageBuilder& p) {
  p.Name(u"MS Build");
  p.Section(u"MSBuild version");
  std::vector<Text> versions;
  for (int i = 0; i < int(TMSBuildVersion::vUnknown); i++)
    versions.emplace_back(GetMSBuildVersionName(TMSBuildVersion(i)));
  const TControl& version = p.Choice(u"MSBuildVersion", versions);
  Add64BitBox(p, u"Use 64-bit MSBuild");
  p.Section(u"Project file");
  const TControl& project = p.FileEdit(u"BuildFile", u"Select File", ProjectFilter);
  p.Section(u"Targets");
  TControl& targets = p.Combo(u"Targets", {}, u"(Separate multiple targets with semi-colons)");
  const TControl& withImported = p.Check(u"DesignTimeShowAllTargets", u"Show imported targets");
  p.Rule([&, &page = p.Page(), shown = std::make_shared<TShownProject>()] {
    SetItemsOnly(targets, shown->Read(page, project.GetText(), withImported.GetChecked()).Targets);
  });
  p.Section(u"Options");
  p.Choice(u"LogLevel", {u"Quiet", u"Minimal", u"Normal", u"Detailed", u"Diagnostic"}, u"Logging level");
  p.Check(u"NoLogo", u"Suppress display of logo banner");
  p.Check(u"StructuredLogging", u"Structured log output");
  TControl& nodes = p.Check(u"DisableNodeReuse", u"Disable node resuse");
  TControl& processors = p.Choice(u"MaxCPUCount", NumbersTo(10, u"All Available"), u"Max CPUs:");
  p.Rule([&] {
    nodes.IsEnabled = processors.IsEnabled = version.GetItemIndex() >= int32_t(TMSBuildVersion::v35);
  });
}

// Each row of the table has one property; the project's own properties are offered.
void MSBuildPropertiesPage(PageBuilder& p) {
  p.Name(u"Project Properties");
  p.Section(u"Project properties to set");
  TControl& values = AddValueList(p, u"Properties", {});
  values.Columns[0].Caption = u"Property";
  const TControl& withImported = p.Check(u"DesignTimeShowAllProperties", u"Show imported properties");
  TControl& defined = p.Add(TControlKind::List, u"Properties Defined In The Project");
  defined.Hint = u"Double-click a property to add it to the properties to set";
  p.Rule([&, &page = p.Page(), shown = std::make_shared<TShownProject>()] {
    const TControl* project = page.FindOnOtherPage(u"BuildFile");
    if (!project && !page.GetAction()) return;
    const Text file =
        project ? project->GetText()
                : page.GetAction()->GetClass().PropertyNamed(u"BuildFile").GetText(*page.GetAction());
    std::vector<Text> names = shown->Read(page, file, withImported.GetChecked()).Properties;
    std::erase_if(names, [&](const Text& name) {
      return std::ranges::any_of(values.GetRows(), [&](auto& row) { return SameText(row[0], name); });
    });
    SetItemsOnly(defined, names);
    defined.IsEnabled = !names.empty();
  });
  defined.ButtonClick = [&] {
    if (defined.GetText().empty()) return;
    std::vector<TGridRow> rows = values.GetRows();
    std::erase(rows, TGridRow(2));
    rows.push_back({defined.GetText(), {}});
    values.SetRows(rows);
  };
}

}  // namespace Orvane::DotNet
