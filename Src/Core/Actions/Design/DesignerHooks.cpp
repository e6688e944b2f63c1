#include "Core/Actions/Design/DesignerHooks.h"

#include "Core/VarLens/StringExpand.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Path.h"

namespace Orvane {
namespace {

std::function<TSelectPathFunc> SelectPathMethod;
std::function<TShowActionPropertiesFunc> ShowActionPropertiesMethod;
std::function<TEditTextFieldFunc> EditTextFieldMethod;

// The masks that the user has chosen, counted from 1, in a filter such as
// "Text files|*.txt;*.log|All files|*.*".
Text MasksOf(const TPathDialog& dialog, int32_t chosen) {
  if (dialog.IsExtensionFixed) return dialog.DefaultExtension;
  const auto parts = Split(dialog.Filter, u'|');
  const size_t place = size_t(chosen) * 2 - 1;
  return place < parts.size() ? parts[place] : dialog.DefaultExtension;
}

// ".txt" for "*.txt;*.log" and for "txt"; empty where all endings are right.
Text FirstEnding(const Text& masks) {
  Text ending = masks.substr(0, masks.find(u';'));
  if (ending.starts_with(u'*')) ending.erase(0, 1);
  if (ending.empty() || ending.find_first_of(u"*?") != Text::npos) return {};
  if (ending.find(u'.') == Text::npos) return u"." + ending;
  return ending[0] == u'.' ? ending : Text();  // else it is the name of a file
}

}  // namespace

void AssignSelectPathMethod(std::function<TSelectPathFunc> method) { SelectPathMethod = std::move(method); }

std::optional<Text> SelectPath(const TPathDialog& dialog) {
  if (!SelectPathMethod) return std::nullopt;
  int32_t filter = dialog.FilterIndex;
  TPathDialog shown = dialog;
  shown.DefaultExtension = FirstEnding(MasksOf(dialog, filter));
  shown.FilterChanged = [&](int32_t index) {
    filter = index;
    if (dialog.FilterChanged) dialog.FilterChanged(index);
  };
  auto chosen = SelectPathMethod(shown);
  const bool isFile = chosen && dialog.Ask != TPathDialog::Kind::Folder;
  if (isFile && Path::Extension(*chosen).empty() && !FileSystem::Find(*chosen))
    *chosen += FirstEnding(MasksOf(dialog, filter));
  return chosen;
}

Text StartOfBrowsing(IStringExpand* expander, const Text& path) {
  if (!expander) return path;
  for (Text known = path; !known.empty(); known = Path::Folder(Path::WithoutSeparator(known))) {
    try {
      return expander->ExpandString(known, true);
    } catch (const std::exception&) {  // a reference has no value: perhaps it is only in the name
    }
  }
  return {};
}

void AssignShowActionPropertiesMethod(std::function<TShowActionPropertiesFunc> method) {
  ShowActionPropertiesMethod = std::move(method);
}

void ShowActionProperties(const Text& page) {
  if (ShowActionPropertiesMethod) ShowActionPropertiesMethod(page);
}

void AssignEditTextFieldMethod(std::function<TEditTextFieldFunc> method) {
  EditTextFieldMethod = std::move(method);
}

bool EditTextField(TObject* owner, Text& value, bool usePercentSigns, bool useCurrentForEvaluation,
                   IStringExpand* expander, int32_t cursorPosition) {
  return EditTextFieldMethod &&
         EditTextFieldMethod(owner, value, usePercentSigns, useCurrentForEvaluation, expander, cursorPosition);
}

}  // namespace Orvane
