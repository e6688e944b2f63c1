#pragma once

#include "Core/Actions/Action.h"

namespace Orvane {

class PageBuilder;
class TControl;

// What is behind the button beside the entry.
enum class TPMPathEditOptions { poSelectDir, poSelectFile, NoButton };

struct TPathEditor {
  Text Caption;  // of the window
  Text Title;    // of the list
  Text FileFilter = {};
  int32_t HelpContext = 0;
  char16_t Separator = u';';
  TPMPathEditOptions Options = TPMPathEditOptions::poSelectDir;
};
// Lets the user edit a text such as "/a;/b" as an ordered list. Nothing changes unless that is confirmed.
bool EditPath(const Ref<TPMAction>& action, Text& path, const TPathEditor& editor);

// A control for a property that holds a list such as "/a;/b", with a button that opens the editor.
TControl& AddPathEdit(PageBuilder& p, TextView property, TextView caption, const TPathEditor& editor);

}  // namespace Orvane
