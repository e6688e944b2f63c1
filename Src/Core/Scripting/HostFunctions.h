#pragma once

#include "Runtime/Text.h"

#include <functional>

namespace Orvane {

// What a host with windows does for scripts and actions. Without it, scripts that ask a person something are
// given the default answer, and what they show goes to the log.
struct THostFunctions {
  std::function<int32_t(const Text& text, const Text& title, uint32_t style)> ShowMessageBoxMethod = {};
  // The text that a person enters; empty when the dialog is cancelled.
  std::function<Text(const Text& text, const Text& title, const Text& initial)> ShowInputBoxMethod = {};
  std::function<void(const Text& caption)> SetCaptionMethod = {};
  std::function<void(int32_t total)> SetEstimatedProgressTotalMethod = {};
  std::function<void(const Text& status)> SetBuildStatusMethod = {};
  std::function<void(const Text& status, bool setColour, uint32_t colour, bool setBold, bool isBold)>
      SetBuildStatusMethodEx = {};
  std::function<void()> SaveProjectFromScriptMethod = {};
  std::function<void(const Text& value)> PMCopyToClipBoardMethod = {};
  std::function<Text()> PMGetClipBoardTextMethod = {};
};
void AssignHostFunctions(THostFunctions functions);  // once, at the start of the host
const THostFunctions& HostFunctions();

}  // namespace Orvane
