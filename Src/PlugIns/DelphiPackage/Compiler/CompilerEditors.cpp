/*
 * Lets a designer show the compiler action's numbers as names and choose its files, folders and
 * search paths in dialogs. The value editors share a base that reads and writes the number through
 * the property, and each of them translates between that number and the text of a list entry in
 * both directions. RegisterCompilerEditors ties the editors to properties by type, class and name,
 * so these have to agree with what the action publishes.
 */
#include "PlugIns/DelphiPackage/Compiler/CompilerEditors.h"

#include "Core/Actions/Design/PropertyEditors.h"
#include "Forms/EditPath.h"
#include "PlugIns/DelphiPackage/Compiler/CompilerAction.h"
#include "PlugIns/DelphiPackage/Resources/Locales.h"
#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane::Delphi {
namespace {

using enum TCompilerVersion;

// Numbers are chosen by their names.
class TNumberEditor : public TPropertyEditor {
public:
  using TPropertyEditor::TPropertyEditor;
  Kind GetKind() const override { return Kind::ValueList; }

protected:
  int64_t GetNumber() const { return FProperty.GetValue(*FObject).ToInt(); }
  void SetNumber(int64_t value) { FProperty.SetValue(*FObject, value); }
};

class TDelphiCompilerVersionEditor : public TNumberEditor {
public:
  using TNumberEditor::TNumberEditor;
  Text GetValue() const override { return Text(CompilerOf(TCompilerVersion(GetNumber())).Title); }
  std::vector<Text> GetValues() const override {
    std::vector<Text> titles;
    // Walks the enumeration by number, which needs its values to run from 0 to Delphi13 without a
    // gap. The list thus follows the order of the numbers.
    for (int64_t version = 0; version <= int64_t(Delphi13); version++)
      if (version != int64_t(BCB7)) titles.emplace_back(CompilerOf(TCompilerVersion(version)).Title);
    return titles;
  }
  void SetValue(const Text& value) override {
    // Compares titles without regard to case. The search stops at Delphi13 even without a match,
    // so an unknown title selects that version. BCB7 is missing from the list but is still found
    // by its title.
    int64_t version = 0;
    while (version < int64_t(Delphi13) && !SameText(CompilerOf(TCompilerVersion(version)).Title, value)) version++;
    SetNumber(version);
  }
};

// "[$0409] English (United States)"
class TDelphiCompilerLocaleEditor : public TNumberEditor {
public:
  using TNumberEditor::TNumberEditor;
  Text GetValue() const override {
    const auto locales = LocaleChoices();
    const auto known = std::ranges::find(locales, GetNumber(), &std::pair<Text, int64_t>::second);
    // A number that isn't among the choices is shown as the first of them, so the list must not be
    // empty. Showing it doesn't change the stored number.
    return TextOf(known == locales.end() ? locales.front() : *known);
  }
  std::vector<Text> GetValues() const override {
    std::vector<Text> texts;
    for (auto& locale : LocaleChoices()) texts.push_back(TextOf(locale));
    return texts;
  }
  void SetValue(const Text& value) override {
    // Takes five characters from the second on: "[$0409] English (United States)" gives "$0409",
    // and the hexadecimal part 0409 becomes 1033. Text that can't be read as a number gives 0.
    const Text number = Copy(value, 2, 5);
    SetNumber(number.starts_with(u'$') ? int64_t(TryHex(Copy(number, 2)).value_or(0)) : TryInt(number).value_or(0));
  }

private:
  static Text TextOf(const std::pair<Text, int64_t>& locale) {
    // SetValue relies on this form, with the number at a fixed place and padded to four digits:
    // 1033 is written as $0409.
    return Concat({u"[$", HexText(uint64_t(locale.second), 4), u"] ", locale.first});
  }
};

// Names for the numbers from 0 on.
template <const auto& Names> class TNameTableEditor : public TNumberEditor {
public:
  using TNumberEditor::TNumberEditor;
  Text GetValue() const override {
    const int64_t number = GetNumber();
    // A number outside the table is shown as empty text instead of reading past its end.
    return number >= 0 && number < int64_t(std::size(Names)) ? Text(Names[number]) : Text();
  }
  std::vector<Text> GetValues() const override { return {std::begin(Names), std::end(Names)}; }
  void SetValue(const Text& value) override {
    const auto found = std::ranges::find(Names, value);
    // The position in the table is the number, so "Public" in MapFileNames stores 2. An unknown
    // name stores 0. Here the case of the letters matters.
    SetNumber(found == std::end(Names) ? 0 : found - std::begin(Names));
  }
};
// Reordering or inserting names would give a new meaning to numbers already stored.
constexpr TextView MapFileNames[] = {u"Off", u"Segments", u"Public", u"Detailed"};
constexpr TextView LinkerOutputNames[] = {u"Generate DCUs", u"Generate C Object Files", u"Generate C++ Object Files"};

class TDelphiSearchPathEditor : public TPropertyEditor {
public:
  using TPropertyEditor::TPropertyEditor;
  Kind GetKind() const override { return Kind::Dialog; }
  void Edit() override {
    // The dialog works on a copy, and the property is written only if EditPath returns true.
    Text path = GetValue();
    if (EditPath(Cast<TPMAction>(FObject), path,
                 {.Caption = u"Search Path", .Title = u"Search Paths", .HelpContext = 650}))
      SetValue(path);
  }
};

}  // namespace

void RegisterCompilerEditors() {
  using T = TDelphiCompilerAction;
  RegisterFileEditor<T>(u"ProjectFile", {.Title = u"Select Project",
                                        .DefaultExtension = u"dpr",
                                        .Filter = u"Delphi Projects (*.dpr)|*.dpr|Delphi Packages (*.dpk)|*.dpk|"
                                                  u"Delphi Units (*.pas)|*.pas"});
  RegisterFileEditor<T>(u"IconFile", {.Title = u"Select Icon",
                                     .DefaultExtension = u"ico",
                                     .Filter = u"Icon Files (*.ico)|*.ico"});
  for (TextView folder : {u"StartingDir", u"DCPOutputDir", u"OutputDir", u"UnitOutputDir", u"BPLOutputDir"})
    RegisterFolderEditor<T>(folder);
  for (TextView path : {u"LibraryPath", u"SearchPath"}) RegisterPropertyEditor<Text, T, TDelphiSearchPathEditor>(path);
  RegisterPropertyEditor<TCompilerVersion, T, TDelphiCompilerVersionEditor>(u"DelphiVersion");
  RegisterPropertyEditor<int32_t, T, TDelphiCompilerLocaleEditor>(u"Locale");
  RegisterPropertyEditor<int32_t, T, TNameTableEditor<MapFileNames>>(u"Mapfile");
  RegisterPropertyEditor<int32_t, T, TNameTableEditor<LinkerOutputNames>>(u"LinkerOutput");
}

}  // namespace Orvane::Delphi
