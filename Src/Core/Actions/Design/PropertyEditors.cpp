#include "Core/Actions/Design/PropertyEditors.h"

#include "Core/VarLens/StringExpand.h"
#include "Runtime/NameSearch.h"

#include <algorithm>

namespace Orvane {
namespace {

struct RegisteredEditor {
  Text TypeName;
  const ClassInfo* ObjectClass;
  Text PropertyName;
  TPropertyEditorClass Create;
};
std::vector<RegisteredEditor>& RegisteredEditors() {
  static auto& editors = *new std::vector<RegisteredEditor>;
  return editors;
}

}  // namespace

void TFileNameEdit::Edit() {
  const auto& [ask, title, extension, filter] = FQuestion;
  const Text start = StartOfBrowsing(Supports<IStringExpand>(FObject).Get(), GetValue());
  const auto chosen = SelectPath({ask, Text(title), Text(extension), Text(filter), start});
  if (chosen) SetValue(*chosen);
}

void TShowActionPropertiesEditor::Edit() {
  ShowActionProperties(GetValue());
}

std::vector<Text> VariablesToChoose(IStringExpand& user, const std::vector<Text>& chosen) {
  using enum TVariableScope;
  TStrings names, ofProject;
  user.GetVariablesList(names, true);
  user.GetVariablesList(ofProject, true, {vtLocal, vtParameters, vtProject});
  std::vector<Text> offered = names.Texts();
  const auto isWanted = [&](const Text& name) { return ofProject.Contains(name) || IsOneOf(name, chosen); };
  std::erase_if(offered, std::not_fn(isWanted));
  return offered;
}

std::vector<Text> TVariablesListPropertyEditor::GetValuesWith(const Text& chosen) const {
  auto user = Supports<IStringExpand>(FObject);
  return user ? VariablesToChoose(*user, {chosen}) : std::vector<Text>();
}

void TVariablesListPropertyEditor::SetValue(const Text& value) {
  std::vector<Text> values = GetValuesWith(value);
  const bool isListed = IsOneOf(value, values);
  TPropertyEditor::SetValue(isListed ? value : values.empty() ? Text() : values.front());
}

void RegisterPropertyEditor(const TypeInfo& type, const ClassInfo& objectClass, TextView propertyName,
                            TPropertyEditorClass editor) {
  RegisteredEditors().push_back({type.Name, &objectClass, Text(propertyName), std::move(editor)});
}

Ref<TPropertyEditor> NewPropertyEditor(const Ref<TObject>& object, const Property& property) {
  const ClassInfo& objectClass = object->GetClass();
  auto& editors = RegisteredEditors();
  auto fits = std::find_if(editors.rbegin(), editors.rend(), [&](const RegisteredEditor& editor) {
    return (editor.PropertyName.empty() || SameText(editor.PropertyName, property.Name())) &&
           editor.TypeName == property.Type().Name && objectClass.IsA(*editor.ObjectClass);
  });
  if (fits != editors.rend()) return fits->Create(object, property);
  if (property.Kind() == TypeKind::Class) return Make<TMyClassProperty>(object, property);
  return Make<TPropertyEditor>(object, property);
}

}  // namespace Orvane
