#include "Forms/Dialog.h"

#include "Runtime/Finally.h"

namespace Orvane {
namespace {

std::function<bool(TDialog&)> ShowDialogMethod;
std::function<std::vector<Text>(const TPathDialog&)> SelectFilesMethod;
std::function<void()> ShowVariableEditorMethod;
std::function<TShowMessageFunc> ShowMessageMethod;

}  // namespace

TControl& TDialog::Add(TControlKind kind, TextView caption) {
  TControl& control = *Controls.emplace_back(Make<TControl>(kind, Text(caption), 0));
  control.OnChange = [this] { ApplyRules(); };
  return control;
}

TControl& TDialog::AddButton(TextView caption, std::function<void()> click) {
  TControl& button = Add(TControlKind::Button, caption);
  button.ButtonClick = std::move(click);
  return button;
}

// Changes that a rule makes don't apply the rules again.
void TDialog::ApplyRules() {
  if (FIsBusy) return;
  const Finally done([this] { FIsBusy = false; });
  FIsBusy = true;
  for (auto& apply : FRules) apply();
}

void TDialog::SetFocus(const TControl* control) {
  FFocus = control;
  ApplyRules();
}

void AssignShowDialogMethod(std::function<bool(TDialog&)> method) { ShowDialogMethod = std::move(method); }

bool ShowDialog(TDialog& dialog) {
  dialog.ApplyRules();
  return ShowDialogMethod && ShowDialogMethod(dialog);
}

std::optional<Text> AskForText(TextView caption, TextView prompt, const Text& proposal) {
  auto dialog = Make<TDialog>(Text(caption));
  TControl& edit = dialog->Add(TControlKind::Edit, prompt);
  edit.SetText(proposal);
  return ShowDialog(*dialog) ? std::optional(edit.GetText()) : std::nullopt;
}

void AssignSelectFilesMethod(std::function<std::vector<Text>(const TPathDialog&)> method) {
  SelectFilesMethod = std::move(method);
}

std::vector<Text> SelectFiles(TextView title, TextView filter) {
  if (!SelectFilesMethod) return {};
  return SelectFilesMethod(
      {.Ask = TPathDialog::Kind::OpenFile, .Title = Text(title), .Filter = Text(filter)});
}

void AssignShowVariableEditorMethod(std::function<void()> method) {
  ShowVariableEditorMethod = std::move(method);
}

void ShowVariableEditor() {
  if (ShowVariableEditorMethod) ShowVariableEditorMethod();
}

void AssignShowMessageMethod(std::function<TShowMessageFunc> method) {
  ShowMessageMethod = std::move(method);
}

TAnswer Ask(TextView caption, TextView question) {
  return ShowMessageMethod ? ShowMessageMethod(caption, question, true) : TAnswer::Cancel;
}

void Tell(TextView text) {
  if (ShowMessageMethod) ShowMessageMethod({}, text, false);
}

}  // namespace Orvane
