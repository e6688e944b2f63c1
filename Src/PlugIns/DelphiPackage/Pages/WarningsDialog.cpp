#include "PlugIns/DelphiPackage/Pages/WarningsDialog.h"

#include "Forms/CheckListDialog.h"
#include "Forms/Dialog.h"
#include "PlugIns/DelphiPackage/Projects/SettingValues.h"
#include "Runtime/Encoding.h"
#include "Runtime/FileSystem.h"
#include "Runtime/KnownFolders.h"
#include "Runtime/Numbers.h"

namespace Orvane::Delphi {
namespace {

constexpr int32_t HelpPage = 650;
constexpr TextView WarningStates[] = {u"False", u"True", u"Error"};

// Since Delphi 2009 a warning can be an error. The usual states are as for DisplayCheckListForm.
class TDelphiCompilerWarningsForm : public TDialog {
public:
  TDelphiCompilerWarningsForm(TextView caption, const TStrings& defaults)
      : TDialog(Text(caption), HelpPage), FDefaults(defaults), FGrid(Add(TControlKind::Grid, {})) {
    FGrid.Columns = {
        {u"Warning"},
        {u"Value", TGridColumn::Cells::List, {std::begin(WarningStates), std::end(WarningStates)}}};
    AddButton(u"&Defaults", [this] { LoadDefaults(); });
    LoadDefaults();
  }

  void ApplyChanged(const TStrings& changes) {
    for (int i = 0; i < changes.GetCount(); i++) {
      const int row = FDefaults.IndexOfName(changes.GetName(i));
      const auto state = size_t(TryInt(changes.GetValueFromIndex(i)).value_or(0));
      if (row >= 0 && state < std::size(WarningStates))
        FGrid.SetCell(size_t(row), 1, Text(WarningStates[state]));
    }
  }
  void GetChanged(TStrings& changes) const {
    changes.Clear();
    for (int i = 0; i < FDefaults.GetCount(); i++) {
      const Text& state = FGrid.GetRows()[size_t(i)][1];
      const int number = SameText(state, u"True") ? 1 : SameText(state, u"Error") ? 2 : 0;
      if (number != UsualState(i)) changes.Add(Concat({FDefaults.GetName(i), u"=", IntToText(number)}));
    }
  }

private:
  int UsualState(int index) const {
    const char16_t last = FDefaults[index].empty() ? u'0' : FDefaults[index].back();
    return last == u'1' || last == u'2' ? last - u'0' : 0;
  }
  void LoadDefaults() {
    std::vector<TGridRow> rows;
    for (int i = 0; i < FDefaults.GetCount(); i++) {
      const Text value = FDefaults.GetValueFromIndex(i);
      rows.push_back({value.substr(0, value.rfind(u'|')), Text(WarningStates[UsualState(i)])});
    }
    FGrid.SetRows(std::move(rows));
  }

  const TStrings& FDefaults;
  TControl& FGrid;
};

bool DisplayWarningsForm(TextView caption, const TStrings& defaults, TStrings& changes) {
  auto dialog = Make<TDelphiCompilerWarningsForm>(caption, defaults);
  dialog->ApplyChanged(changes);
  if (!ShowDialog(*dialog)) return false;
  dialog->GetChanged(changes);
  return true;
}

// A designer may bring a list of its own.
void ListUsualWarnings(TCompilerVersion version, TStrings& lines) {
  const Text file = KnownFolders::Installed(u"DelphiCompilerWarnings.txt");
  if (!FileSystem::FileExists(file)) return DescribeWarnings(version, lines);
  const Bytes content = FileSystem::ReadFile(file);
  lines.SetText(TEncoding::Detect(content).GetString(content));
}

constexpr size_t PrefixLength = PrefixFromTriState(TCodeGearTriState::wsFalse).size();

}  // namespace

Text EditCompilerWarnings(TCompilerVersion version, const Text& warnings) {
  TStrings defaults, changes, changed;
  ListUsualWarnings(version, defaults);
  for (TextView line : SplitLines(warnings)) changes.Add(Copy(line, PrefixLength + 1));
  constexpr TextView caption = u"Compiler Warnings";
  const bool isConfirmed = version < TCompilerVersion::Delphi2009
                               ? DisplayCheckListForm(caption, HelpPage, defaults, changes)
                               : DisplayWarningsForm(caption, defaults, changes);
  if (!isConfirmed) return warnings;
  for (int i = 0; i < changes.GetCount(); i++) {
    const auto state = TCodeGearTriState(TryInt(changes.GetValueFromIndex(i)).value_or(0));
    changed.Add(Concat({PrefixFromTriState(state), changes[i]}));
  }
  return changed.GetText();
}

}  // namespace Orvane::Delphi
