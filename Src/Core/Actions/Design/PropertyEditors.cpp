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
  const auto chosen = SelectPath({ask, Text(title), Text(extension), Text(filter), GetValue()});
  if (chosen) SetValue(*chosen);
}

void TShowActionPropertiesEditor::Edit() {
  ShowActionProperties(GetValue());
}

std::vector<Text> TVariablesListPropertyEditor::GetValues() const {
  TStrings names;
  if (auto expander = Supports<IStringExpand>(FObject)) expander->GetVariablesList(names, true);
  return names.Texts();
}

void TVariablesListPropertyEditor::SetValue(const Text& value) {
  std::vector<Text> values = GetValues();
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
