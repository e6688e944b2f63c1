#include "Forms/Dialog.h"

namespace Orvane {

std::function<bool(TDialog&)> ShowDialogMethod;

bool ShowDialog(TDialog& dialog) { return ShowDialogMethod && ShowDialogMethod(dialog); }

std::optional<Text> AskForText(TextView caption, TextView prompt, const Text& proposal) {
  auto dialog = Make<TDialog>(Text(caption));
  TControl& edit = dialog->Add(TControlKind::Edit, prompt);
  edit.SetText(proposal);
  return ShowDialog(*dialog) ? std::optional(edit.GetText()) : std::nullopt;
}

std::function<TAnswer(TextView caption, TextView text, bool isQuestion)> ShowMessageMethod;

TAnswer Ask(TextView caption, TextView question) {
  return ShowMessageMethod ? ShowMessageMethod(caption, question, true) : TAnswer::Cancel;
}

void Tell(TextView text) {
  if (ShowMessageMethod) ShowMessageMethod({}, text, false);
}

}  // namespace Orvane
