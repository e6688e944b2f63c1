#include "PlugIns/FileAndMiscPackage/Settings/Registry.h"

#include "Core/Actions/Design/PropertyEditors.h"
#include "Core/Actions/Complaints.h"
#include "Runtime/Numbers.h"

namespace Orvane::Files {

// ---- What they have in common ----

void TCustomRegAction::Describe(ClassBuilder<TCustomRegAction>& c) {
  using T = TCustomRegAction;
  c.Base<TPMAction>();
  c.Published(u"RegRoot", &T::FRegRoot).Default();
  c.Published(u"RegKey", &T::FRegKey);
  c.Published(u"RegValType", &T::FRegValType).Default();
  c.Published(u"RegValueName", &T::FRegValueName);
  c.Published(u"Read64BitKey", &T::FRead64BitKey).Default();
  c.Required(u"Registry Key", u"Registry Key has not been set", &T::FRegKey);
  c.Captions({u"[Registry]", u"RegRoot=Root", u"RegKey=Key Name", u"RegValType=Value Type",
              u"RegValueName=Value Name", u"Read64BitKey=Read 64-bit Key"});
  c.Help({u"Read64BitKey=Read the 64-bit key if running a 64-bit operating system"});
}

Text TCustomRegAction::GetFormattedDescription() const {
  static constexpr TextView roots[] = {u"HKCR", u"HKCU", u"HKLM", u"HKU", u"HKPD", u"HKCC", u"HKD"};
  const uint32_t index = FRegRoot - 0x80000000;
  const TextView root = index < std::size(roots) ? roots[index] : TextView();
  return Concat({GetActionName(), u" [ ", root, u"\\", FRegKey, GetExtraDescription(), u" ]"});
}

Text TCustomRegAction::GetCopyRight() const {
  return Concat({TPMAction::GetCopyRight(), CrLf, CrLf, u"Registry actions", CrLf, u"A part of the file actions"});
}

bool TCustomRegAction::Execute() {
  const auto expand = [this](const Text& setting) {
    return TryOrFail(u"Error Expanding String property : ", [&] { return ExpandText(setting); });
  };
  const TExpanded path = expand(FRegKey), valueName = expand(FRegValueName);
  const TRegistryKey key = TryOrFail({}, [&] { return Open(path); });
  if (key.GetPath().empty()) Fail(u"Registry Key is empty");  // that would be all there is below the root
  if (!key.Exists()) {
    if (!MayCreateKey()) Fail(u"Key does not exist : [", path, u"]");
    key.Create();
  }
  DoRegAction(key, valueName);
  return true;
}

// Tools are installed in the 64-bit view, which older projects don't know of.
TRegistryKey TCustomRegAction::Open(const TExpanded& path) const {
  const TRegistryRoot root = TryOrFail({}, [&] { return RegistryRootOf(FRegRoot); });
  const auto open = [&](TRegistryView view) { return TRegistryKey(root, path.Value, view); };
  const TRegistryKey key = open(FRead64BitKey ? TRegistryView::Bits64 : TRegistryView::Bits32);
  return key.Exists() || !MayReadOtherView() ? key : open(TRegistryView::Bits64);
}

// ---- Read ----

void TReadRegValueAction::Describe(ClassBuilder<TReadRegValueAction>& c) {
  c.Base<TCustomRegAction>().Title(u"Read Registry Value").HelpPage(1260, u"Plugins\\ReadRegValue.html");
  c.Published(u"PMVariable", &TReadRegValueAction::FPMVariable);
  c.Captions({u"PMVariable=Variable"});
}

void TReadRegValueAction::DoRegAction(const TRegistryKey& key, const TExpanded& valueName) {
  if (!IsVariableDefined(FPMVariable)) Fail(u"Variable : ", FPMVariable, u" is not defined");
  const Variant value = Read(key, valueName);
  SetVariable(FPMVariable, value);
  LogInfo(u"Read Value : ", IsVariableSecret(FPMVariable) ? Text(cHiddenSecret) : value.ToText());
}

Variant TReadRegValueAction::Read(const TRegistryKey& key, const TExpanded& valueName) {
  const auto value = key.Read(valueName.Value);
  const bool wantsText = FRegValType == TRegValueType::rtString || FRegValType == TRegValueType::rtExpandString;
  if (!value && wantsText) return LogWarning(u"There is no value named ", valueName), Text();
  if (!value) Fail(u"There is no value named ", valueName);
  if (wantsText) {
    if (const auto* text = std::get_if<Text>(&*value)) return *text;
    if (const auto* text = std::get_if<ExpandableText>(&*value)) return text->Value;
  } else if (const auto* number = std::get_if<uint32_t>(&*value)) {
    if (FRegValType == TRegValueType::rtInteger) return int32_t(*number);
    if (FRegValType == TRegValueType::rtBoolean) return *number != 0;
    return *number;
  }
  Fail(u"The value ", valueName, u" is of another type");
}

// ---- Set ----

void TSetRegValueAction::Describe(ClassBuilder<TSetRegValueAction>& c) {
  c.Base<TCustomRegAction>().Title(u"Set Registry Value").HelpPage(1260, u"Plugins\\SetRegValue.html");
  c.Published(u"RegValue", &TSetRegValueAction::FRegValue);
  c.Published(u"AllowCreateKey", &TSetRegValueAction::FAllowCreateKey).Default();
  c.Captions({u"RegValue=Value", u"AllowCreateKey=AllowCreate"});
}

void TSetRegValueAction::DoRegAction(const TRegistryKey& key, const TExpanded& valueName) {
  constexpr TextView complaint = u"Error expanding Value : ";
  const TExpanded text = TryOrFail(complaint, [&] { return ExpandText(FRegValue); });
  RegistryValue value;
  try {
    value = Convert(text.Value);
  } catch (const Exception& error) {
    Fail(complaint, MessageOf(error, text.IsSecret()));
  }
  key.Write(valueName.Value, value);
  LogSuccess(u"Set Value ", valueName, u" to : ", text);
}

// A negative number stands for its bits. A number that needs more than 32 bits is refused, as some would be
// lost.
static uint32_t ToDWord(int64_t number) {
  if (number >= INT32_MIN && number <= int64_t(UINT32_MAX)) return uint32_t(number);
  throw EConvertError(IntToText(number) + u" doesn't fit into 32 bits");
}

RegistryValue TSetRegValueAction::Convert(const Text& value) const {
  switch (FRegValType) {
    case TRegValueType::rtInteger: return uint32_t(TextToInt32(value));
    case TRegValueType::rtDWord: return ToDWord(TextToInt(value));
    case TRegValueType::rtBoolean: return uint32_t(TextToBool(value));
    case TRegValueType::rtExpandString: return ExpandableText{value};
    default: return value;
  }
}

// ---- Delete ----

void TDeleteRegValueAction::Describe(ClassBuilder<TDeleteRegValueAction>& c) {
  using T = TDeleteRegValueAction;
  c.Base<TCustomRegAction>().Title(u"Delete Registry Key/Value").HelpPage(1260, u"Plugins\\DeleteRegValue.html");
  c.Published(u"DeleteKey", &T::FDeleteKey).Default();
  c.Published(u"Recursive", &T::FRecursive).Default();
  c.Required(u"Registry Value", u"Registry Value name has not been set",
             [](const T& t) { return t.FDeleteKey || !t.FRegValueName.empty(); });
}

void TDeleteRegValueAction::DoRegAction(const TRegistryKey& key, const TExpanded& valueName) {
  if (FDeleteKey) return DeleteKey(key);
  if (!key.HasValue(valueName.Value)) Fail(u"Error Deleting Value ", valueName, u" - Value does not exist");
  TryOrFail(Concat({u"Error Deleting Value ", valueName.Shown(), u" : "}),
            [&] { key.DeleteValue(valueName.Value); });
  LogSuccess(u"Deleted Value ", valueName);
}

void TDeleteRegValueAction::DeleteKey(const TRegistryKey& key) {
  LogInfo(u"Deleting key ", key.GetPath(), u"...");
  if (!FRecursive && !key.KeyNames().empty())
    Fail(
        u"The key cannot be deleted as it contains subkeys. Enable recursion to delete all child keys and "
        u"values.");
  const bool isDeleted = TryOrFail(u"Failed to delete key. ", [&] { return key.DeleteWithSubkeys(); });
  if (!isDeleted) Fail(u"Failed to delete key. An unknown error occurred.");
  LogSuccess(u"Key deleted");
}

// ---- Designers ----

namespace {

std::vector<Text> RegistryRootNames() {
  std::vector<Text> names;
  for (int i = 0; i < EnumInfo::Of<TRegistryRoot>().Count(); i++)
    names.push_back(EnumInfo::Of<TRegistryRoot>().NameOf(i));
  return names;
}

class TRegRootPropertyEditor : public TPropertyEditor {
public:
  using TPropertyEditor::TPropertyEditor;
  Kind GetKind() const override { return Kind::ValueList; }
  std::vector<Text> GetValues() const override { return RegistryRootNames(); }
  Text GetValue() const override {
    for (int i = 0; const Text& name : RegistryRootNames())
      if (NumberOf(TRegistryRoot(i++)) == FProperty.GetValue(*FObject).ToInt()) return name;
    return {};
  }
  void SetValue(const Text& value) override {
    for (int i = 0; const Text& name : RegistryRootNames())
      if (const uint32_t number = NumberOf(TRegistryRoot(i++)); name == value)
        FProperty.SetValue(*FObject, number);
  }
};

void AddRegistryRoots(PageBuilder& p) {
  PageBuilder::TNumberedItems roots;
  for (int i = 0; const Text& name : RegistryRootNames()) roots.emplace_back(name, NumberOf(TRegistryRoot(i++)));
  p.NumberChoice(u"RegRoot", roots, u"Registry root:");
}

// What all three pages begin with; gives back the control of the value's name.
TControl& AddRegistryControls(PageBuilder& p) {
  p.Name(u"Registry");
  p.Section(u"Options");
  AddRegistryRoots(p);
  p.Edit(u"RegKey", u"Registry key:");
  TControl& name = p.Edit(u"RegValueName", u"Registry value name:");
  p.Check(u"Read64BitKey", u"Use 64-bit registry");
  return name;
}

void AddRegistryTypes(PageBuilder& p) {
  p.Choice(u"RegValType", {u"Integer", u"String", u"DWord", u"Boolean", u"ExpandString"}, u"Registry value type:");
}

}  // namespace

void RegisterRegistryEditors() {
  RegisterPropertyEditor<TVariableName, TReadRegValueAction, TVariablesListPropertyEditor>(u"PMVariable");
  RegisterPropertyEditor<uint32_t, TCustomRegAction, TRegRootPropertyEditor>(u"RegRoot");
}

void ReadRegistryValuePage(PageBuilder& p) {
  AddRegistryControls(p);
  AddRegistryTypes(p);
  p.VariableList(u"PMVariable", u"Read into variable:", PageBuilder::Unset::ShowsFirst);
}

void SetRegistryValuePage(PageBuilder& p) {
  AddRegistryControls(p);
  AddRegistryTypes(p);
  p.Edit(u"RegValue", u"New Value");
  p.Check(u"AllowCreateKey", u"Allow create key");
}

void DeleteRegistryValuePage(PageBuilder& p) {
  TControl& name = AddRegistryControls(p);
  const TControl& deletesKey = p.Check(u"DeleteKey", u"Delete Key");
  p.EnabledWhile(p.Check(u"Recursive", u"Recursive"), deletesKey);
  p.Rule([&] { name.IsEnabled = !deletesKey.GetChecked(); });
}

}  // namespace Orvane::Files
