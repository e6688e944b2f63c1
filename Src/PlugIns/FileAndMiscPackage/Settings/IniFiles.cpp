#include "PlugIns/FileAndMiscPackage/Settings/IniFiles.h"

#include "Core/Actions/Design/PropertyEditors.h"
#include "Core/Actions/Complaints.h"
#include "Runtime/FileSystem.h"
#include "Runtime/IniDocument.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

namespace Orvane::Files {

// ---- What they have in common ----

void TCustomIniFileAction::Describe(ClassBuilder<TCustomIniFileAction>& c) {
  c.Base<TPMAction>();
  c.Published(u"IniFile", &TCustomIniFileAction::FIniFile);
  c.Published(u"Section", &TCustomIniFileAction::FSection);
  c.Required(u"Ini File", u"Ini file has not been set", &TCustomIniFileAction::FIniFile);
  c.Required(u"Section", u"The section has not been set", &TCustomIniFileAction::FSection);
  c.Captions({u"[Ini File]", u"IniFile=Ini File", u"Section=Section"});
  c.Help({u"IniFile=The fully qualified path to the ini file. It needs a folder: ./a.ini"});
}

TExpanded TCustomIniFileAction::ExpandFor(TextView complaint, const Text& setting) {
  return TryOrExplain(*this, Concat({complaint, setting}), [&] { return ExpandText(setting); });
}

TExpanded TCustomIniFileAction::ExpandIniFile(TextView complaint) {
  TExpanded file = ExpandFor(complaint, FIniFile);
  if (Path::Folder(file.Value).empty()) Fail(u"No path to the Ini File specified!");
  return file;
}

TExpanded TCustomIniFileAction::ExpandName(TextView complaint, const Text& setting, TextView what) {
  return TryOrExplain(*this, Concat({complaint, setting}), [&] {
    TExpanded name = ExpandText(setting).Changed(Trim);
    if (name.empty()) throw Exception(Concat({what, u" not specified"}));
    return name;
  });
}

void WarnOfLinesBelow(TPMAction& action, const IniDocument& ini, TextView section, const TExpanded& name) {
  if (ini.GoesOnBelow(section, name.Value))
    action.LogWarning(u"Only the first line of the value ", name, u" counts, not the indented lines below it");
}

namespace {

constexpr TextView UnableToWriteIni = u"Unable to Write to Ini File : ";

void RefuseReadOnlyIni(const TExpanded& file) {
  if (FileSystem::GetAttributes(file.Value).Contains(TFileAttribute::faReadOnly))
    Fail(u"File : ", file, u" is marked as Read Only!");
}

}  // namespace

// ---- Read ----

void TReadIniFileAction::Describe(ClassBuilder<TReadIniFileAction>& c) {
  using T = TReadIniFileAction;
  c.Base<TCustomIniFileAction>().Title(u"Read Ini File", u"IniFile").HelpPage(930, u"Plugins\\ReadIniFile.html");
  c.Published(u"ValueName", &T::FValueName);
  c.Published(u"ValueType", &T::FValueType, &T::SetValueType).Default();
  c.Published(u"VariableName", &T::FVariableName);
  c.Published(u"DefaultValue", &T::FDefaultValue);
  c.Published(u"ExpandVariablesInValue", &T::FExpandVariablesInValue).Default();
  c.Required(u"Value Name", u"The value name has not been set", &T::FValueName);
  c.Required(u"Variable", u"The variable name has not been set", &T::FVariableName);
  c.Captions({u"ValueName=Value Name", u"ValueType=Value Type", u"VariableName=Variable Name",
              u"DefaultValue=Default Value"});
  c.Help({u"DefaultValue=Needed with vtInteger and vtBool; True or False for vtBool"});
}

void TReadIniFileAction::SetValueType(TIniValueType value) {
  FValueType = value;
  if (value != TIniValueType::vtString) FExpandVariablesInValue = false;
}

bool TReadIniFileAction::Execute() {
  if (FVariableName.empty()) Fail(u"The variable name has not been set");
  const TExpanded file = ExpandIniFile(u"Unable to Read from Ini File : ");
  const TExpanded name = ExpandValueName(u"Unable to Read Value from Ini File : ", FValueName);
  const TExpanded section = ExpandSection(u"Unable to Read from Section : ");
  const TExpanded fallback = ExpandFor(u"Unable to use default Value  : ", FDefaultValue);
  CheckDefault(fallback);
  const bool exists = FileSystem::FileExists(file.Value);
  if (!exists) TellMissing(file);
  return TryOrExplain(*this, Concat({u"Unable to Read from Ini File : ", file.Shown()}), [&] {
    const TIniFile ini(file.Value);
    LogInfo(u"Reading from IniFile: ", file, u" Section : ", section, u" ValueName: ", name, u" Default Value : ",
            fallback);
    WarnOfLinesBelow(*this, *ini, section.Value, name);
    if (exists && FDefaultValue.empty() && !ini->ValueExists(section.Value, name.Value))
      LogWarning(u"The file has no value ", name, u" in the section ", section);
    const TExpanded text = ReadText(*ini, section.Value, name.Value, fallback);
    Variant value = text.Value;
    WarnOfUnreadValue(*ini, section.Value, name.Value);
    if (FValueType == TIniValueType::vtBool)  // also as people and saved variables write it: "True"
      value = TryBool(ini->ReadString(section.Value, name.Value))
                  .value_or(ini->ReadBool(section.Value, name.Value, TextToBool(Trim(fallback.Value))));
    if (FValueType == TIniValueType::vtInteger)
      value = ini->ReadInteger(section.Value, name.Value, TextToInt32(fallback.Value));
    const bool isSecret = text.IsSecret() || IsVariableSecret(FVariableName);
    LogInfo(u"New Value : ", isSecret ? Text(cHiddenSecret) : value.ToText());
    SetVariable(FVariableName, value, text.Traits());
    return true;
  });
}

TExpanded TReadIniFileAction::ReadText(const IniDocument& ini, const Text& section, const Text& name,
                                       const TExpanded& fallback) const {
  if (!ini.ValueExists(section, name)) return fallback;
  const Text text = ini.ReadString(section, name);
  return FExpandVariablesInValue ? ExpandText(text) : TExpanded(text);
}

void TReadIniFileAction::WarnOfUnreadValue(const IniDocument& ini, const Text& section, const Text& name) {
  if (FValueType == TIniValueType::vtString || !ini.ValueExists(section, name)) return;
  const Text written = ini.ReadString(section, name);
  const bool isBoolean = FValueType == TIniValueType::vtBool;
  if (!ini.FindInteger(section, name) && !(isBoolean && TryBool(written)))
    LogWarning(name, u" is no ", isBoolean ? u"Boolean" : u"integer", u", so the default value counts: ", written);
}

void TReadIniFileAction::CheckDefault(const TExpanded& fallback) const {
  const TextView text = Trim(fallback.Value);
  if (FValueType == TIniValueType::vtBool && !SameText(text, u"True") && !SameText(text, u"False"))
    Fail(u"Default Value is not True or False and the Value Type is Boolean");
  if (FValueType == TIniValueType::vtInteger && !TryInt32(fallback.Value))
    Fail(u"Default Value : ", fallback, u" : is not an integer and the Value Type is Integer");
}

// A default value may be meant for a missing file, but not for one that is there in other letters.
void TReadIniFileAction::TellMissing(const TExpanded& file) {
  const Text other = ButThereIsAmongFew(file);
  if (FDefaultValue.empty() || !other.empty()) LogWarning(u"There is no ", file, other);
}

// ---- Write ----

void TWriteIniFileAction::Describe(ClassBuilder<TWriteIniFileAction>& c) {
  using T = TWriteIniFileAction;
  c.Base<TCustomIniFileAction>().Title(u"Write Ini File", u"IniFile").HelpPage(940, u"Plugins\\WriteIniFile.html");
  c.Published(u"ValueName", &T::FValueName);
  c.Published(u"ValueType", &T::FValueType).Default();
  c.Published(u"NewValue", &T::FNewValue);
  c.Published(u"AllowCreate", &T::FAllowCreate).Default();
  c.Published(u"DeleteIfBlank", &T::FDeleteIfBlank).Default();
  c.Required(u"Value Name", u"The value name has not been set", &T::FValueName);
  c.Captions(
      {u"ValueName=Value Name", u"ValueType=Value Type", u"NewValue=New Value", u"AllowCreate=AllowCreate"});
  c.Help({u"AllowCreate=Allow the Ini File to be created if it does not exist."});
}

bool TWriteIniFileAction::Execute() {
  const TExpanded file = ExpandIniFile(UnableToWriteIni);
  RefuseLineBreaks(u"Ini File", FIniFile, file);
  const TExpanded value = ExpandFor(u"Unable to Write Value to Ini File : ", FNewValue);
  const TExpanded name = ExpandValueName(u"Unable to Write Value to Ini File : ", FValueName);
  const TExpanded section = ExpandSection(u"Unable to Write to Section : ");
  if (FileSystem::FileExists(file.Value)) RefuseReadOnlyIni(file);
  else if (!FAllowCreate) {
    LogError(UnableToWriteIni, file);
    Fail(u"File does not Exist", ButThereIs(file), u"!");
  }
  WarnOfOtherLetters(*this, file);
  return TryOrExplain(*this, Concat({UnableToWriteIni, file.Shown()}), [&] {
    const Text written = WrittenForm(value);
    const bool isBoolean = FValueType == TIniValueType::vtBool;
    LogInfo(u"Writing to IniFile: ", file, u"Section : ", section, u" ValueName: ", name, u" Value: ",
            value.IsSecret() ? value.Shown() : isBoolean ? BoolToText(written == u"1") : written);
    ChangeIniFile(file.Value, [&](IniDocument& ini) {
      WarnOfLinesBelow(*this, ini, section.Value, name);
      if (FDeleteIfBlank && written.empty()) ini.DeleteKey(section.Value, name.Value);
      else ini.WriteString(section.Value, name.Value, written);
    });
    return true;
  });
}

Text TWriteIniFileAction::WrittenForm(const TExpanded& value) const {
  if (FValueType == TIniValueType::vtString) return value.Value;
  if (FValueType == TIniValueType::vtInteger) {
    if (const auto number = TryInt32(Trim(value.Value))) return IntToText(*number);
    Fail(u"New Value is not an integer : ", value);
  }
  if (const auto flag = TryBool(value.Value)) return *flag ? u"1" : u"0";
  throw Exception(Concat({value.Shown(), u" is not a Boolean value"}));
}

// ---- Erase a section ----

void TEraseIniFileSectionAction::Describe(ClassBuilder<TEraseIniFileSectionAction>& c) {
  c.Base<TCustomIniFileAction>().Title(u"Erase Ini File Section", u"IniFile");
}

bool TEraseIniFileSectionAction::Execute() {
  const TExpanded file = ExpandIniFile(UnableToWriteIni);
  const TExpanded section = ExpandSection(u"Unable to Write to Section : ");
  if (!FileSystem::FileExists(file.Value)) Fail(u"File does not Exist", ButThereIs(file), u"!");
  RefuseReadOnlyIni(file);
  LogInfo(u"Writing to IniFile: ", file, u" - Erasing Section : ", section);
  TryOrExplain(*this, Concat({UnableToWriteIni, file.Shown()}), [&] {
    ChangeIniFile(file.Value, [&](IniDocument& ini) { ini.EraseSection(section.Value); });
  });
  return true;
}

// ---- Designers ----

TControl& IniFileEdit(PageBuilder& p, TextView property, TextView caption) {
  TControl& control = p.Edit(property, caption);
  control.ButtonClick = p.Browse(control, [](const Text& path) {
    return TPathDialog{.Ask = TPathDialog::Kind::OpenFile,
                       .Title = u"Select Ini File",
                       .DefaultExtension = u"*.ini",
                       .Filter = u"Configuration Files(*.ini)|*.ini|All Files|*.*",
                       .Path = path};
  });
  return control;
}

namespace {

bool SaysTrue(TextView text) { return SameText(Trim(text), u"True"); }

// A value that has a control for each type, of which one is seen. Another type takes over what the last one
// showed.
class TIniValueEditor {
public:
  TIniValueEditor(PageBuilder& p, TextView property, TextView caption, TextView hint)
      : FText(p.Add(TControlKind::Edit, caption)),
        FFlag(p.Add(TControlKind::Check, u"False")),
        FNumber(p.Add(TControlKind::Edit, caption)),
        FIsString(p.Radio(u"ValueType", u"vtString", u"String")),
        FIsBoolean(p.Radio(u"ValueType", u"vtBool", u"Boolean")),
        FIsInteger(p.Radio(u"ValueType", u"vtInteger", u"Integer")) {
    FText.Hint = hint;
    const Text name(property);
    p.Bind(
        property, FText, [this, name](TPMAction& action) { Read(action, name); },
        [this, name](TPMAction& action) { action.GetClass().PropertyNamed(name).SetText(action, Value()); });
  }

  const TControl& IsString() const { return FIsString; }

  void Apply() {  // as a rule of the page
    const TControl& wanted = FIsBoolean.GetChecked() ? FFlag : FIsInteger.GetChecked() ? FNumber : FText;
    if (FSeen != &wanted) Convert(wanted);
    FSeen = &wanted;
    for (TControl* control : {&FText, &FFlag, &FNumber}) control->IsVisible = control == &wanted;
    FFlag.Caption = BoolToText(FFlag.GetChecked());
  }

private:
  void Read(const TPMAction& action, TextView property) {
    const Text value = action.GetClass().PropertyNamed(property).GetText(action);
    FText.SetText(value);
    FNumber.SetText(value);
    FFlag.SetChecked(SaysTrue(value));
    FSeen = nullptr;
  }

  Text Value() const {
    if (FIsInteger.GetChecked()) return FNumber.GetText();
    if (!FIsBoolean.GetChecked()) return FText.GetText();
    // A tick can't show a reference, and looking at the page must not delete the reference.
    const bool isAsRead = !FText.GetText().empty() && SaysTrue(FText.GetText()) == FFlag.GetChecked();
    return isAsRead ? FText.GetText() : BoolToText(FFlag.GetChecked());
  }

  void Convert(const TControl& wanted) {
    if (!FSeen) return;  // it has just been read
    const bool flag = FFlag.GetChecked();
    const int64_t number = TryInt(FSeen == &FText ? FText.GetText() : FNumber.GetText()).value_or(0);
    if (&wanted == &FText) FText.SetText(FSeen == &FFlag ? BoolToText(flag) : FNumber.GetText());
    if (&wanted == &FFlag) {
      FFlag.SetChecked(FSeen == &FText ? SaysTrue(FText.GetText()) : number > 0);
      FText.SetText(BoolToText(FFlag.GetChecked()));
    }
    if (&wanted == &FNumber) FNumber.SetText(IntToText(FSeen == &FFlag ? flag : number));
  }

  TControl &FText, &FFlag, &FNumber;
  TControl &FIsString, &FIsBoolean, &FIsInteger;
  const TControl* FSeen = nullptr;
};

class TIniVariableEditor : public TVariablesListPropertyEditor {
public:
  using TVariablesListPropertyEditor::TVariablesListPropertyEditor;
  void SetValue(const Text& value) override { TPropertyEditor::SetValue(value); }  // also one that isn't listed
};

// The page keeps the editor by its rules.
std::shared_ptr<TIniValueEditor> AddIniValueEditor(PageBuilder& p, TextView property, TextView caption,
                                                   TextView hint) {
  auto editor = std::make_shared<TIniValueEditor>(p, property, caption, hint);
  p.Rule([editor] { editor->Apply(); });
  return editor;
}

}  // namespace

void RegisterIniFileEditors() {
  constexpr TPathQuestion iniFile{.Title = u"Select Ini File",
                                  .DefaultExtension = u"*.ini",
                                  .Filter = u"Configuration files(*.ini)|*.ini"};
  RegisterFileEditor<TReadIniFileAction>(u"IniFile", iniFile);
  RegisterFileEditor<TWriteIniFileAction>(u"IniFile", iniFile);
  RegisterPropertyEditor<TVariableName, TReadIniFileAction, TIniVariableEditor>(u"VariableName");
}

void ReadIniFilePage(PageBuilder& p) {
  p.Section(u"IniFile options");
  IniFileEdit(p, u"IniFile", u"Ini file:").Hint = u"Ini File Location";
  p.Edit(u"Section", u"Section:").Hint = u"Section Name";
  p.Edit(u"ValueName", u"Value name:");
  p.VariableList(u"VariableName", u"variable:");
  const auto value = AddIniValueEditor(p, u"DefaultValue", u"Default value:", u"Default Value");
  p.EnabledWhile(p.Check(u"ExpandVariablesInValue", u"Expand variables in value"), value->IsString());
  p.WriteOrder(u"VariableName IniFile Section ValueName ExpandVariablesInValue DefaultValue ValueType");
}

void WriteIniFilePage(PageBuilder& p) {
  EraseIniFileSectionPage(p);
  p.Edit(u"ValueName", u"Value name:").Hint = u"Value Name";
  AddIniValueEditor(p, u"NewValue", u"New value:", u"New Value");
  p.Check(u"AllowCreate", u"Allow file creation");
  p.Check(u"DeleteIfBlank", u"Delete entry if blank");
}

void EraseIniFileSectionPage(PageBuilder& p) {
  p.Section(u"INI file options");
  IniFileEdit(p, u"IniFile", u"INI file:").Hint = u"Ini File Location";
  p.Edit(u"Section", u"Section :").Hint = u"Section Name";
}

}  // namespace Orvane::Files
