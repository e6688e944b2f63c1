#pragma once

#include "Runtime/Text.h"

#include <memory>
#include <optional>
#include <set>
#include <sys/types.h>

namespace Orvane {

// A window that wants an answer, such as a message box.
struct TDialogWindow {
  uint32_t ID;  // another one may get it when this one is gone
  pid_t Process;
  Text Title;
  bool operator==(const TDialogWindow&) const = default;
};

// What the environment of programs says of their display, in DISPLAY and XAUTHORITY.
struct TDisplayAddress {
  Text Name, KeyFile;  // such as ":99"; empty where the usual one counts
  auto operator<=>(const TDisplayAddress&) const = default;
};

// A display of X11.
class IDisplay {
public:
  virtual ~IDisplay() = default;
  virtual std::optional<TDialogWindow> FindDialog(const std::set<pid_t>& processes) = 0;  // the uppermost of theirs
  virtual void AskToClose(const TDialogWindow& dialog) = 0;  // as window managers do when somebody closes it
};

// The module `Orvane.Dialogs`, whose function "Dialogs" gives this. It is loaded only when a program that is watched
// stands idle, and has a display.
struct DialogFunctions {
  std::unique_ptr<IDisplay> (*Open)(const TDisplayAddress& address);  // null when that doesn't let us in
};

}  // namespace Orvane
