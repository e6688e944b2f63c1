#pragma once

#include "Runtime/Object.h"
#include "Runtime/Text.h"

#include <functional>
#include <optional>

namespace Orvane {

class IStringExpand;

// What a designer does for the editors of properties. It sets these once at its start; without it they do
// nothing.

struct TPathDialog {
  enum class Kind { OpenFile, SaveFile, Folder };
  Kind Ask;
  Text Title, DefaultExtension, Filter;
  Text Path;  // at which it opens
  int32_t FilterIndex = 1;  // the filter that is chosen first
  std::function<void(int32_t)> FilterChanged = {};  // is told when the user chooses another
};
// Nothing when the user cancels.
extern std::function<std::optional<Text>(const TPathDialog&)> SelectPathMethod;

// Opens the properties of the selected action, on the page of that name.
extern std::function<void(const Text& page)> PMShowActionPropertiesMethod;

// Opens a text in a window of its own; false when the user cancels.
using TEditTextFieldFunc = bool(TObject* owner, Text& value, bool usePercentSigns,
                                bool useCurrentForEvaluation, IStringExpand* expander,
                                int32_t cursorPosition);
extern std::function<TEditTextFieldFunc> EditTextFieldFunc;
TEditTextFieldFunc EditTextField;

}  // namespace Orvane
