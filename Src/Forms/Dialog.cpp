#include "Forms/Dialog.h"

#include "Runtime/Finally.h"

namespace Orvane {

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

// What a rule changes asks for no others.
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

std::function<bool(TDialog&)> ShowDialogMethod;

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

std::function<std::vector<Text>(const TPathDialog&)> SelectFilesMethod;

std::vector<Text> SelectFiles(TextView title, TextView filter) {
  if (!SelectFilesMethod) return {};
  return SelectFilesMethod(
      {.Ask = TPathDialog::Kind::OpenFile, .Title = Text(title), .Filter = Text(filter)});
}

std::function<void()> ShowVariableEditorMethod;

void ShowVariableEditor() {
  if (ShowVariableEditorMethod) ShowVariableEditorMethod();
}

std::function<TAnswer(TextView caption, TextView text, bool isQuestion)> ShowMessageMethod;

TAnswer Ask(TextView caption, TextView question) {
  return ShowMessageMethod ? ShowMessageMethod(caption, question, true) : TAnswer::Cancel;
}

void Tell(TextView text) {
  if (ShowMessageMethod) ShowMessageMethod({}, text, false);
}

}  // namespace Orvane
