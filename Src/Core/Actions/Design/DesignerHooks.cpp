#include "Core/Actions/Design/DesignerHooks.h"

namespace Orvane {

std::function<std::optional<Text>(const TPathDialog&)> SelectPathMethod;
std::function<void(const Text& page)> PMShowActionPropertiesMethod;
std::function<TEditTextFieldFunc> EditTextFieldFunc;

bool EditTextField(TObject* owner, Text& value, bool usePercentSigns, bool useCurrentForEvaluation,
                   IStringExpand* expander, int32_t cursorPosition) {
  return EditTextFieldFunc &&
         EditTextFieldFunc(owner, value, usePercentSigns, useCurrentForEvaluation, expander, cursorPosition);
}

}  // namespace Orvane
