#include "Forms/EditPath.h"

#include "Forms/Dialog.h"
#include "Forms/PathItems.h"
#include "Forms/PropertyPage.h"

namespace Orvane {
namespace {

class TPMPathEdit : public TDialog {
public:
  TPMPathEdit(const Ref<TPMAction>& action, const TPathEditor& editor)
      : TDialog(editor.Caption, editor.HelpContext),
        FEditor(editor),
        FList(Add(TControlKind::Grid, editor.Title)),
        FEntry(Add(TControlKind::Edit, {})),
        FItems({.List = FList,
                .Entry = FEntry,
                .Replace = AddButton(u"Replace", {}),
                .Add = AddButton(u"Add", {}),
                .Delete = AddButton(u"Delete", {}),
                .MoveUp = AddButton(u"Move Up", {}),
                .MoveDown = AddButton(u"Move Down", {})},
               editor.Separator) {
    FList.OnChange = [this] {
      FItems.ListChanged();
      ApplyRules();
    };
    if (editor.Options != TPMPathEditOptions::NoButton) FEntry.ButtonClick = [this] { Browse(); };
    if (action) FEntry.HintOfText = [this, action] { return action->ExpandText(FEntry.GetText()).Shown(); };
    Rule([this] { FItems.EnableButtons(); });
  }
  void SetSearchPath(const Text& path) { FItems.SetPath(path); }
  Text GetSearchPath() const { return FItems.GetPath(); }

private:
  void Browse() {
    const bool asksForFile = FEditor.Options == TPMPathEditOptions::poSelectFile;
    const TPathDialog dialog{.Ask = asksForFile ? TPathDialog::Kind::OpenFile : TPathDialog::Kind::Folder,
                              .Title = asksForFile ? u"Select File" : u"Select Directory",
                              .Filter = asksForFile ? FEditor.FileFilter : Text(),
                              .Path = FEntry.GetText()};
    if (auto chosen = SelectPath(dialog)) FEntry.SetText(*chosen);
  }

  const TPathEditor FEditor;
  TControl &FList, &FEntry;
  TPathItems FItems;
};

}  // namespace

bool EditPath(const Ref<TPMAction>& action, Text& path, const TPathEditor& editor) {
  auto dialog = Make<TPMPathEdit>(action, editor);
  dialog->SetSearchPath(path);
  if (!ShowDialog(*dialog)) return false;
  path = dialog->GetSearchPath();
  return true;
}

TControl& AddPathEdit(PageBuilder& p, TextView property, TextView caption, const TPathEditor& editor) {
  TControl& control = p.Edit(property, caption);
  control.ButtonClick = [&page = p.Page(), &control, editor] {
    Text path = control.GetText();
    if (EditPath(page.GetAction(), path, editor)) control.SetText(path);
  };
  return control;
}

}  // namespace Orvane
