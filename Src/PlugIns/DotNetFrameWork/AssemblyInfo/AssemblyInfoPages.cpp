#include "Core/ProjectObjects/PropertySetService.h"
#include "Core/ProjectObjects/VersionPropertySets.h"
#include "Core/Scripting/UIFunctions.h"
#include "Core/Utils/Strings/NamedValue.h"
#include "Forms/ValueList.h"
#include "PlugIns/DotNetFrameWork/AssemblyInfo/AssemblyInfoToPropertySet.h"
#include "PlugIns/DotNetFrameWork/AssemblyInfo/UpdateAssemblyInfo.h"
#include "Runtime/Path.h"

namespace Orvane::DotNet {
namespace {

constexpr TextView AssemblyInfoFilter =
    u"AssemblyInfo Files (AssemblyInfo.*)|AssemblyInfo.*|C# Files (*.cs)|*.cs|VB.Net Files (*.vb)|*.vb|J# Files "
    u"(*.jsl)|*.jsl|C++ Files (*.cpp)|*.cpp|Delphi .Net Files (*.pas)|*.pas|All Files (*.*)|*.*";

std::vector<Text> DotNetPropertySets(TPMAction& action) {
  std::vector<Text> names;
  for (auto& set : TPMPropertySetList(ObjectsOf(action), GetDotNetPropertySetStrs()))
    names.push_back(set->GetName());
  return names;
}

// One a line, with a button that browses from the folder of the last.
void AddSourceFiles(PageBuilder& p) {
  TControl& files = p.Memo(u"Selection", u"File(s)");
  p.Note(u"(Place each AssemblyInfo file on a new line.)");
  p.Add(TControlKind::Button, u"Add File...").ButtonClick = [&files, &page = p.Page()] {
    std::vector<Text> lines;
    for (TextView line : SplitLines(files.GetText()))
      if (!line.empty()) lines.emplace_back(line);
    const Text folder = lines.empty() ? Text() : Path::Folder(lines.back());
    const auto chosen =
        TUIFunctions::BrowseForFile(page.GetAction(), folder, Text(AssemblyInfoFilter), u"Select File");
    if (!chosen) return;
    lines.push_back(*chosen);
    files.SetText(Join(lines, CrLf) + Text(CrLf));
  };
}

bool IsNameless(const Text& line) { return Trim(TNamedValue(line).Name).empty(); }

}  // namespace

void AssemblyInfoUpdaterPage(PageBuilder& p) {
  p.Name(u"Options");
  AddSourceFiles(p);
  p.Section(u"Options");
  p.Check(u"BackupFiles", u"Backup files before modifying");
  p.Check(u"Recurse", u"Recurse subdirectories");
  p.Check(u"UpdateOnly", u"Update only (no new attributes)");
  const TControl& version =
      p.Check(u"UpdateAssemblyVersion", u"Update AssemblyVersion attribute from property set:");
  const TControl& fileVersion =
      p.Check(u"UpdateAssemblyFileVersion", u"Update AssemblyFileVersion attribute from property set:");
  TControl& sets = p.NameList(u"PropertySetForVersion", {}, DotNetPropertySets);
  p.Rule([&] { sets.IsEnabled = version.GetChecked() || fileVersion.GetChecked(); });
  p.Check(u"FullyQualifyPropSet", u"Fully Qualify propertyset attributes");
}

void AssemblyInfoAttributesPage(PageBuilder& p) {
  p.Name(u"Attributes");
  TControl& table = AddValueTable(p, {}, u"Attribute");
  table.CellButtonClick = [&table, &page = p.Page()](size_t row) {
    Text value = table.GetRows().at(row)[1];
    if (EditTextField(page.GetAction(), value, true, false, page.GetAction(), 0)) table.SetCell(row, 1, value);
  };
  p.Bind(
      u"Attributes", table, [&table](TPMAction& action) { ShowValues(table, LinesOf(action, u"Attributes")); },
      [&table](TPMAction& action) {
        std::vector<Text> lines = LinesOf(action, u"Attributes");
        TakeValues(table, lines);
        std::erase_if(lines, IsNameless);
        SetLines(action, u"Attributes", lines);
      });
}

void AssemblyInfoToPropertySetPage(PageBuilder& p) {
  p.Name(u"PropertySet from AssemblyInfo");
  p.NameList(u"PropertySetName", u"Property set", DotNetPropertySets);
  p.FileEdit(u"AssemblyInfoPath", u"Select File", AssemblyInfoFilter).Caption = u"AssemblyInfo file";
  p.Check(u"FailIncompleteVersion", u"Fail if a complete AssemblyVersion attribute is not present");
  p.Check(u"FailNoProperties", u"Fail if no properties are assigned");
}

}  // namespace Orvane::DotNet
