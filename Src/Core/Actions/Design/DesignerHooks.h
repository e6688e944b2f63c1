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
  Text Title;
  Text DefaultExtension;  // ".txt": of new files whose names are typed without one, if the filter has none
  Text Filter;            // "Text files|*.txt;*.log|All files|*.*"
  Text Path;              // where the dialog opens
  bool IsExtensionFixed = false;  // DefaultExtension counts whatever the filter has
  int32_t FilterIndex = 1;  // the filter that is chosen first
  std::function<void(int32_t)> FilterChanged = {};  // called when the user chooses another filter
};
// Nothing when the user cancels. The method answers with what the user has chosen or typed; SelectPath adds the
// ending of the chosen filter to the name of a new file that has none.
using TSelectPathFunc = std::optional<Text>(const TPathDialog&);
void AssignSelectPathMethod(std::function<TSelectPathFunc> method);
TSelectPathFunc SelectPath;
// Where a dialog opens for a path with references: at the innermost folder that they lead to.
Text StartOfBrowsing(IStringExpand* expander, const Text& path);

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
