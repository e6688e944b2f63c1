#pragma once

#include "Core/Actions/Design/DesignerHooks.h"
#include "Forms/Control.h"

namespace Orvane {

// A window in front of the designer that waits until it is confirmed or cancelled.
class TDialog : public TObject {
public:
  explicit TDialog(Text caption, int32_t helpContext = 0)
      : Caption(std::move(caption)), HelpContext(helpContext) {}
  TControl& Add(TControlKind kind, TextView caption);
  TControl& AddButton(TextView caption, std::function<void()> click);
  // Applied when the dialog is shown and after every change; too often does no harm.
  void Rule(std::function<void()> apply) { FRules.push_back(std::move(apply)); }
  void ApplyRules();

  const Text Caption;
  const int32_t HelpContext;            // 0: it offers no help
  std::vector<Ref<TControl>> Controls;  // the buttons that close it aren't among them

  // The designer tells which control has the keyboard, and which keys are held down.
  void SetFocus(const TControl* control);
  bool HasFocus(const TControl& control) const { return FFocus == &control; }
  bool IsCtrlDown = false, IsShiftDown = false;

private:
  std::vector<std::function<void()>> FRules;
  const TControl* FFocus = nullptr;
  bool FIsBusy = false;
};

// Shows a dialog, and tells whether the user has confirmed it. A designer assigns the method; without one,
// all are cancelled.
void AssignShowDialogMethod(std::function<bool(TDialog&)> method);
bool ShowDialog(TDialog& dialog);

// Asks for one text, and proposes one. Nothing when the user cancels.
std::optional<Text> AskForText(TextView caption, TextView prompt, const Text& proposal);

// Asks for files, several at once; none when the user cancels.
void AssignSelectFilesMethod(std::function<std::vector<Text>(const TPathDialog&)> method);
std::vector<Text> SelectFiles(TextView title, TextView filter);

// Opens the designer's list of variables.
void AssignShowVariableEditorMethod(std::function<void()> method);
void ShowVariableEditor();

// Messages in front of the designer, which assigns the method. Without one nobody sees them, and questions
// are cancelled.
enum class TAnswer { Yes, No, Cancel };
using TShowMessageFunc = TAnswer(TextView caption, TextView text, bool isQuestion);
void AssignShowMessageMethod(std::function<TShowMessageFunc> method);
TAnswer Ask(TextView caption, TextView question);
void Tell(TextView text);

}  // namespace Orvane
