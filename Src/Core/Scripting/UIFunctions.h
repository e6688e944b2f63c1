#pragma once

#include "Core/VarLens/StringExpand.h"

namespace Orvane {

// The dialogs for files and folders, which the host shows. An answer is what the user has chosen, or nothing.
struct TUIFunctions {
  // The filter is "Text files|*.txt;*.log|All|*.*".
  static std::optional<Text> BrowseForFile(IStringExpand* expander, const Text& current, const Text& filter = {},
                                           const Text& title = {}, const Text& defaultExtension = {});
  static std::optional<Text> BrowseForDirectory(IStringExpand* expander, const Text& current,
                                                const Text& title = {});
};

}  // namespace Orvane
