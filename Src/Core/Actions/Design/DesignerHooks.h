#pragma once

#include "Runtime/Object.h"
#include "Runtime/Text.h"

#include <functional>
#include <optional>

namespace Orvane {

class IStringExpand;

// What a designer does for the editors of properties. It assigns these methods once at its start; without
// them, the functions below do nothing.

struct TPathDialog {
  enum class Kind { OpenFile, SaveFile, Folder };
  Kind Ask;
  Text Title, DefaultExtension, Filter;
  Text Path;  // at which it opens
  int32_t FilterIndex = 1;  // the filter that is chosen first
  std::function<void(int32_t)> FilterChanged = {};  // is told when the user chooses another
};
// Nothing when the user cancels.
using TSelectPathFunc = std::optional<Text>(const TPathDialog&);
void AssignSelectPathMethod(std::function<TSelectPathFunc> method);
TSelectPathFunc SelectPath;

// Opens the properties of the selected action, on the page of that name.
using TShowActionPropertiesFunc = void(const Text& page);
void AssignShowActionPropertiesMethod(std::function<TShowActionPropertiesFunc> method);
TShowActionPropertiesFunc ShowActionProperties;

// Opens a text in a window of its own; false when the user cancels.
using TEditTextFieldFunc = bool(TObject* owner, Text& value, bool usePercentSigns,
                                bool useCurrentForEvaluation, IStringExpand* expander,
                                int32_t cursorPosition);
void AssignEditTextFieldMethod(std::function<TEditTextFieldFunc> method);
TEditTextFieldFunc EditTextField;

}  // namespace Orvane
