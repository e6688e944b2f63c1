#include "Core/Actions/Design/DesignerHooks.h"

namespace Orvane {
namespace {

std::function<TSelectPathFunc> SelectPathMethod;
std::function<TShowActionPropertiesFunc> ShowActionPropertiesMethod;
std::function<TEditTextFieldFunc> EditTextFieldMethod;

}  // namespace

void AssignSelectPathMethod(std::function<TSelectPathFunc> method) { SelectPathMethod = std::move(method); }

std::optional<Text> SelectPath(const TPathDialog& dialog) {
  return SelectPathMethod ? SelectPathMethod(dialog) : std::nullopt;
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
