#pragma once

#include "Core/Actions/Design/DesignerHooks.h"
#include "Runtime/ClassInfo.h"

namespace Orvane {

// How a designer shows and changes one property of an object, in a line of its own. This one shows the value
// as text.
class TPropertyEditor : public TObject {
public:
  enum class Kind { Text, Dialog, ValueList };

  TPropertyEditor(const Ref<TObject>& object, const Property& property)
      : FObject(object), FProperty(property) {}

  virtual Kind GetKind() const { return Kind::Text; }
  virtual Text GetValue() const { return FProperty.GetText(*FObject); }
  virtual void SetValue(const Text& value) { FProperty.SetText(*FObject, value); }
  virtual void Edit() {}                                      // opens the dialog
  virtual std::vector<Text> GetValues() const { return {}; }  // what the list offers

protected:
  const Ref<TObject> FObject;
  const Property& FProperty;
};

// For values that are objects: there is no text to show, and none to put in their place.
class TMyClassProperty : public TPropertyEditor {
public:
  using TPropertyEditor::TPropertyEditor;
  Text GetValue() const override { return {}; }
  void SetValue(const Text&) override {}
};

// The target that an action calls has a page of its own.
class TActionListPropertyEditor : public TMyClassProperty {
public:
  using TMyClassProperty::TMyClassProperty;
};

// What a designer asks for when the user picks a path.
struct TPathQuestion {
  TPathDialog::Kind Ask = TPathDialog::Kind::OpenFile;
  TextView Title = u"Select File", DefaultExtension = u"*.*", Filter = u"All Files(*.*)";
};

// The name of a file or a folder, which the user picks. RegisterFileEditor gives one to a property.
class TFileNameEdit : public TPropertyEditor {
public:
  TFileNameEdit(const Ref<TObject>& object, const Property& property, const TPathQuestion& question)
      : TPropertyEditor(object, property), FQuestion(question) {}
  Kind GetKind() const override { return Kind::Dialog; }
  void Edit() override;

private:
  const TPathQuestion FQuestion;
};

// A value that is edited on a page of its own, whose name it is.
class TShowActionPropertiesEditor : public TPropertyEditor {
public:
  using TPropertyEditor::TPropertyEditor;
  Kind GetKind() const override { return Kind::Dialog; }
  void Edit() override;
  void SetValue(const Text&) override {}
};

// The variables that editors offer to write to. Variables of the environment aren't offered, since the change
// would reach other actions and later builds; but those that are `chosen` already stay.
std::vector<Text> VariablesToChoose(IStringExpand& user, const std::vector<Text>& chosen);

// The name of a variable that the object can write to.
class TVariablesListPropertyEditor : public TPropertyEditor {
public:
  using TPropertyEditor::TPropertyEditor;
  Kind GetKind() const override { return Kind::ValueList; }
  std::vector<Text> GetValues() const override { return GetValuesWith(GetValue()); }
  void SetValue(const Text& value) override;  // another name becomes the first of the list

private:
  std::vector<Text> GetValuesWith(const Text& chosen) const;
};

// ---- Which property has which ----

using TPropertyEditorClass =
    std::function<Ref<TPropertyEditor>(const Ref<TObject>& object, const Property& property)>;
void RegisterPropertyEditor(const TypeInfo& type, const ClassInfo& objectClass, TextView propertyName,
                            TPropertyEditorClass editor);

// For a property of the class T and of those that derive from it; without a name, for all that hold a V.
template <class V, class T, std::derived_from<TPropertyEditor> Editor>
void RegisterPropertyEditor(TextView propertyName = {}) {
  RegisterPropertyEditor(ValueType<V>::Info(), ClassInfo::Of<T>(), propertyName,
                         [](const Ref<TObject>& object, const Property& property) {
                           return Ref<TPropertyEditor>(Make<Editor>(object, property));
                         });
}

//   RegisterFileEditor<TReadIniFileAction>(u"IniFile", {.Title = u"Select File", .Filter = u"Ini files|*.ini"});
template <class T> void RegisterFileEditor(TextView propertyName, const TPathQuestion& question = {}) {
  RegisterPropertyEditor(ValueType<Text>::Info(), ClassInfo::Of<T>(), propertyName,
                         [question](const Ref<TObject>& object, const Property& property) {
                           return Ref<TPropertyEditor>(Make<TFileNameEdit>(object, property, question));
                         });
}
template <class T> void RegisterFolderEditor(TextView propertyName, TextView title = u"Select Directory") {
  RegisterFileEditor<T>(propertyName,
                        {.Ask = TPathDialog::Kind::Folder, .Title = title, .DefaultExtension = {}, .Filter = {}});
}

// The latest that fits.
Ref<TPropertyEditor> NewPropertyEditor(const Ref<TObject>& object, const Property& property);

}  // namespace Orvane
