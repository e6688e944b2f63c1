#include "Core/Scripting/UIFunctions.h"

#include "Core/Actions/Design/DesignerHooks.h"

namespace Orvane {

std::optional<Text> TUIFunctions::BrowseForFile(IStringExpand* expander, const Text& current, const Text& filter,
                                                const Text& title, const Text& defaultExtension) {
  return SelectPath({.Ask = TPathDialog::Kind::OpenFile,
                     .Title = title,
                     .DefaultExtension = defaultExtension,
                     .Filter = filter,
                     .Path = StartOfBrowsing(expander, current),
                     .IsExtensionFixed = !defaultExtension.empty()});
}

std::optional<Text> TUIFunctions::BrowseForDirectory(IStringExpand* expander, const Text& current,
                                                     const Text& title) {
  return SelectPath(
      {.Ask = TPathDialog::Kind::Folder, .Title = title, .Path = StartOfBrowsing(expander, current)});
}

}  // namespace Orvane
