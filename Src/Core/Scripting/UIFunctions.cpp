#include "Core/Scripting/UIFunctions.h"

#include "Core/Actions/Design/DesignerHooks.h"
#include "Runtime/Path.h"

namespace Orvane {
namespace {

Text Expanded(IStringExpand* expander, const Text& path) {
  return expander ? expander->ExpandString(path, false) : path;
}

Text FirstMask(const Text& filter) {
  const auto parts = Split(ReplaceAll(filter, u";", u"|"), u'|');
  return parts.size() > 1 ? parts[1] : Text(u"*.*");
}

}  // namespace

std::optional<Text> TUIFunctions::BrowseForFile(IStringExpand* expander, const Text& current, const Text& filter,
                                                const Text& title, const Text& defaultExtension) {
  auto chosen = SelectPath(
      {.Ask = TPathDialog::Kind::OpenFile,
       .Title = title,
       .DefaultExtension = defaultExtension.empty() ? Path::Extension(FirstMask(filter)) : defaultExtension,
       .Filter = filter,
       .Path = Expanded(expander, current)});
  if (chosen && Path::Extension(*chosen).empty())
    if (auto parts = Split(filter, u'|'); parts.size() > 1) *chosen += ReplaceAll(parts[1], u"*", u"");
  return chosen;
}

std::optional<Text> TUIFunctions::BrowseForDirectory(IStringExpand* expander, const Text& current,
                                                     const Text& title) {
  return SelectPath({.Ask = TPathDialog::Kind::Folder, .Title = title, .Path = Expanded(expander, current)});
}

}  // namespace Orvane
