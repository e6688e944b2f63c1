#include "PlugIns/FileAndMiscPackage/Texts/FileVersion.h"

#include "Core/Actions/Complaints.h"
#include "Core/Actions/Design/PropertyEditors.h"
#include "Forms/TextRows.h"
#include "Forms/ValueList.h"
#include "Runtime/FileSystem.h"
#include "Runtime/RegularExpression.h"

namespace Orvane::Files {
namespace {

// Names are known as they are spelled here; but the two versions also in any other way that people write them.
Text VersionText(const Text& file, const TVersionRec& version, const Text& name) {
  static constexpr std::pair<TextView, Text TVersionRec::*> known[] = {
      {u"FileVersion", &TVersionRec::FileVersion},
      {u"ProductVersion", &TVersionRec::ProductVersion},
      {u"CompanyName", &TVersionRec::CompanyName},
      {u"ProductName", &TVersionRec::ProductName},
      {u"FileDescription", &TVersionRec::FileDescription},
      {u"LegalCopyright", &TVersionRec::LegalCopyright},
      {u"LegalTrademarks", &TVersionRec::LegalTrademarks},
      {u"InternalName", &TVersionRec::InternalName},
      {u"OriginalFilename", &TVersionRec::OriginalFilename},
      {u"Comments", &TVersionRec::Comments},
      {u"Signature", &TVersionRec::Signature},
  };
  for (auto [spelling, member] : known)
    if (name == spelling) return version.*member;
  static const TRegularExpression fileVersion(u"file\\s*version", {RegExOption::IgnoreCase});
  static const TRegularExpression productVersion(u"product\\s*version", {RegExOption::IgnoreCase});
  if (fileVersion.IsMatch(name)) return version.FileVersion;
  if (productVersion.IsMatch(name)) return version.ProductVersion;
  return TVersionInfo::GetCustomValue(file, name);
}

}  // namespace

void TPMExtractFileVerInfoAction::Describe(ClassBuilder<TPMExtractFileVerInfoAction>& c) {
  using T = TPMExtractFileVerInfoAction;
  c.Base<TPMAction>().Title(u"Extract Version Info").HelpPage(3280, u"Plugins\\ExtractFileVersion.html");
  c.Published(u"FileName", &T::FFileName);
  c.Published(u"VerInfoList", &T::FVerInfoList);
  c.Published(u"IgnoreIfNotFound", &T::FIgnoreIfNotFound).Default();
  c.Published(u"IgnoreVerBlockMissing", &T::FIgnoreVerBlockMissing).Default();
  c.Required(u"File Name", u"Filename has not been set", &T::FFileName);
  c.Captions({u"FileName=Filename", u"VerInfoList=Version Info List", u"IgnoreIfNotFound=Ignore If Not Found"});
  c.Help({u"FileName=The name of the file to query for version information",
          u"VerInfoList=Name=Value pairs of the information to retrieve and the variable to set. The names are "
          u"those of the file: FileVersion, ProductVersion, CompanyName ...",
          u"IgnoreIfNotFound=Set to true to ignore any version information names that aren't found in the file."});
}

void TPMExtractFileVerInfoAction::RenameVariableReference(const TStrings& newNames) {
  for (int i = 0; i < FVerInfoList.GetCount(); i++)
    if (int index = newNames.IndexOfName(FVerInfoList.GetValueFromIndex(i)); index >= 0)
      FVerInfoList.Set(i, Concat({FVerInfoList.GetName(i), u"=", newNames.GetValueFromIndex(index)}));
}

std::vector<TPMExtractFileVerInfoAction::TField> TPMExtractFileVerInfoAction::GetFields() const {
  std::vector<TField> fields;
  for (int i = 0; i < FVerInfoList.GetCount(); i++)
    if (!Trim(FVerInfoList[i]).empty())
      fields.push_back({FVerInfoList.GetName(i), FVerInfoList.GetValueFromIndex(i)});
  return fields;
}

bool TPMExtractFileVerInfoAction::Execute() {
  const TExpanded file = ExpandRequired(u"Filename", FFileName);
  std::vector<TField> fields = GetFields();
  for (const TField& field : fields)
    if (!IsVariableDefined(field.Variable)) Fail(u"Variable : ", field.Variable, u" - is not defined");
  if (!FileSystem::FileExists(file.Value)) Fail(u"File ", file, u" does not exist", ButThereIs(file));
  if (fields.empty()) Fail(u"No version info fields configured");
  LogInfo(u"Getting file version information for ", file);
  const TVersionRec version = GetVersion(file.Value);
  if (!version.Loaded && !FIgnoreVerBlockMissing) Fail(u"Getting file version information failed");
  if (version.Loaded) ReadFields(fields, file.Value, version);
  for (const TField& field : fields) SetVariable(field.Variable, field.Value);
  LogSuccess(u"Version information successfully retrieved");
  return true;
}

TVersionRec TPMExtractFileVerInfoAction::GetVersion(const Text& file) {
  try {
    return TVersionInfo::GetVersion(file, this, FIgnoreVerBlockMissing ? TStatusTag::Warning : TStatusTag::Error);
  } catch (const Exception& error) {
    LogError(u"GetFileVersionInfo failed : ", ReasonOf(error));
    return {};
  }
}

void TPMExtractFileVerInfoAction::ReadFields(std::vector<TField>& fields, const Text& file,
                                             const TVersionRec& version) {
  bool isComplete = true;
  for (TField& field : fields) {
    field.Value = VersionText(file, version, field.Name);
    if (!field.Value.empty()) LogInfo(field.Name, u" is ", field.Value);
    else SendMessage(Concat({u"Version Information ", field.Name, u" not found"}),
                     FIgnoreIfNotFound ? TStatusTag::Warning : TStatusTag::Error);
    isComplete &= !field.Value.empty();
  }
  if (!isComplete && !FIgnoreIfNotFound) Fail(u"Getting file version information failed");
}

// ---- The page ----

namespace {

// Asks what of the version goes into which variable; a row is the name of each.
bool SelectVariable(TPMAction& action, TGridRow& row) {
  TDialog dialog(u"Edit");
  TControl& information = dialog.Add(TControlKind::Combo, u"File version info");
  information.SetItems({u"CompanyName", u"Company", u"Assembly Version", u"FileVersion", u"File Version",
                        u"ProductVersion", u"Product Version", u"InternalName", u"Internal Name",
                        u"LegalCopyright", u"LegalTradeMarks", u"Legal Trademarks", u"OriginalFileName",
                        u"Original File name", u"ProductName", u"Product Name", u"Comments", u"Language",
                        u"FileDescription"});
  information.SetText(row[0].empty() ? u"CompanyName" : row[0]);
  TControl& variable = dialog.Add(TControlKind::List, u"Save to variable");
  std::vector<Text> names = VariablesToChoose(action, {row[1]});
  names.insert(names.begin(), Text());
  variable.SetItems(names);
  variable.SetItemIndex(IndexOfText(names, row[1]));
  if (!ShowDialog(dialog)) return false;
  row = {information.GetText(), variable.GetText()};
  return true;
}

void AddVersionGrid(PageBuilder& p) {
  TControl& grid = p.Add(TControlKind::Grid, {});
  grid.Columns = {{u"File Version Info"}, {u"Save to Variable"}};
  grid.CellButtonClick = [&grid, &page = p.Page()](size_t row) {
    TGridRow cells = grid.GetRows().at(row);
    if (!page.GetAction() || !SelectVariable(*page.GetAction(), cells)) return;
    for (size_t column = 0; column < cells.size(); column++) grid.SetCell(row, column, cells[column]);
  };
  p.Bind(
      u"VerInfoList", grid,
      [&grid](TPMAction& action) { ShowValues(grid, LinesOf(action, u"VerInfoList")); },
      [&grid](TPMAction& action) {
        std::vector<Text> lines = LinesOf(action, u"VerInfoList");
        TakeValues(grid, lines);
        SetLines(action, u"VerInfoList", lines);
      });
  TControl& add = p.Add(TControlKind::Button, u"Add");
  add.Hint = u"Add Row";
  add.ButtonClick = [&grid] {
    auto rows = grid.GetRows();
    rows.emplace_back(2);
    grid.SetRows(rows);
  };
  TControl& remove = p.Add(TControlKind::Button, u"Delete");
  remove.Hint = u"Delete Row";
  remove.ButtonClick = [&grid] { DeleteSelectedRows(grid); };
  p.Rule([&] { remove.IsEnabled = grid.GetSelectedRow() >= 0; });
}

}  // namespace

void FileVersionPage(PageBuilder& p) {
  p.Section(u"File");
  p.FileEdit(u"FileName", u"Select File", u"Win32 and .Net Executables (*.exe, *.dll, *.ocx)|*.exe;*.dll;*.ocx")
      .Hint = u"Select File";
  p.Section(u"Version/File information");
  AddVersionGrid(p);
  p.Section(u"Options");
  p.Check(u"IgnoreIfNotFound", u"Ignore version information fields that aren't found");
  p.Check(u"IgnoreVerBlockMissing", u"Ignore missing version info block");
}

}  // namespace Orvane::Files
