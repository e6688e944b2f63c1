#include "PlugIns/FileAndMiscPackage/Files/FileEditors.h"

#include "Core/Actions/Design/PropertyEditors.h"
#include "PlugIns/FileAndMiscPackage/Files/CopyFiles.h"
#include "PlugIns/FileAndMiscPackage/Files/DeleteFiles.h"
#include "PlugIns/FileAndMiscPackage/Files/Directories.h"
#include "PlugIns/FileAndMiscPackage/Files/FileAttributes.h"
#include "PlugIns/FileAndMiscPackage/Files/FileQueries.h"

namespace Orvane::Files {
namespace {

class TFileAttributeEditor : public TPropertyEditor {
public:
  using TPropertyEditor::TPropertyEditor;
  Kind GetKind() const override { return Kind::ValueList; }
  std::vector<Text> GetValues() const override { return {u"Don't Touch", u"Set", u"Clear"}; }
  Text GetValue() const override { return GetValues().at(size_t(FProperty.GetValue(*FObject).ToInt())); }
  void SetValue(const Text& value) override {
    using enum TAttributeSetting;
    FProperty.SetValue(*FObject, int32_t(SameText(value, u"Set")     ? asSet
                                         : SameText(value, u"Clear") ? asClear
                                                                     : asNone));
  }
};

// The choices are on the action's page.
class TTouchFilesDateEditor : public TPropertyEditor {
public:
  using TPropertyEditor::TPropertyEditor;
  Kind GetKind() const override { return Kind::Dialog; }
  void Edit() override {
    ShowActionProperties(u"Details");
  }
  void SetValue(const Text&) override {}
  Text GetValue() const override {
    auto valueOf = [&](TextView name) { return FObject->GetClass().PropertyNamed(name).GetValue(*FObject); };
    const Text date = valueOf(u"TouchDate").ToBool() ? u"ddddd" : u"",
               time = valueOf(u"TouchTime").ToBool() ? u"tt" : u"";
    const Text format(Trim(Concat({date, u" ", time})));
    return format.empty() ? Text() : FormatDateTime(format, valueOf(u"DateTime").ToDateTime());
  }
};

}  // namespace

void RegisterFileEditors() {
  constexpr TPathQuestion anyFile{.Filter = u"All Files(*.*)|*.*"};
  RegisterFileEditor<TFileExistsAction>(u"FileOrDirectory");
  RegisterFolderEditor<TCreateDirectoryAction>(u"FileOrDirectory");
  RegisterFolderEditor<TDeleteDirectoryAction>(u"FileOrDirectory");
  RegisterFileEditor<TDeleteFilesAction>(u"FileSpec", anyFile);
  RegisterFolderEditor<TCleanDirectoryAction>(u"Directory");
  RegisterFileEditor<TCustomCopyFilesAction>(u"FileSpec", anyFile);
  RegisterFileEditor<TCustomCopyFilesAction>(u"Target", anyFile);
  RegisterFileEditor<TSetFileAttributesAction>(u"FileSpec");
  RegisterPropertyEditor<TAttributeSetting, TSetFileAttributesAction, TFileAttributeEditor>();
  RegisterPropertyEditor<Text, TTouchFilesAction, TTouchFilesDateEditor>(u"DateTimeString");
  RegisterFileEditor<TTouchFilesAction>(u"FileSpec");
}

}  // namespace Orvane::Files
