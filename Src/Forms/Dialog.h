#pragma once

#include "Forms/Control.h"

#include <optional>

namespace Orvane {

// A window in front of the designer that waits until it is confirmed or cancelled.
class TDialog : public TObject {
public:
  explicit TDialog(Text caption) : Caption(std::move(caption)) {}
  TControl& Add(TControlKind kind, TextView caption) {
    return *Controls.emplace_back(Make<TControl>(kind, Text(caption), 0));
  }

  const Text Caption;
  std::vector<Ref<TControl>> Controls;  // the buttons that close it aren't among them
};

// Shows a dialog, and tells whether the user has confirmed it. A designer sets it; without one, all are cancelled.
extern std::function<bool(TDialog&)> ShowDialogMethod;
bool ShowDialog(TDialog& dialog);

// Asks for one text, and proposes one. Nothing when the user cancels.
std::optional<Text> AskForText(TextView caption, TextView prompt, const Text& proposal);

// Messages in front of the designer, which sets the method. Without one nobody sees them, and questions are
// cancelled.
enum class TAnswer { Yes, No, Cancel };
extern std::function<TAnswer(TextView caption, TextView text, bool isQuestion)> ShowMessageMethod;
TAnswer Ask(TextView caption, TextView question);
void Tell(TextView text);

}  // namespace Orvane
