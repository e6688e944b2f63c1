#pragma once

#include "Runtime/Text.h"

#include <functional>

namespace Orvane {

// What a host with windows does for scripts. It sets these once at its start. Without them, scripts that ask a
// person something are given the default answer, and what they show goes to the log.

extern std::function<int32_t(const Text& text, const Text& title, uint32_t style)> ShowMessageBoxMethod;
// The text that a person enters; empty when the dialog is cancelled.
extern std::function<Text(const Text& text, const Text& title, const Text& initial)> ShowInputBoxMethod;
extern std::function<void(const Text& caption)> SetCaptionMethod;
extern std::function<void(int32_t total)> SetEstimatedProgressTotalMethod;
extern std::function<void(const Text& status)> SetBuildStatusMethod;
extern std::function<void(const Text& status, bool setColour, uint32_t colour, bool setBold, bool isBold)>
    SetBuildStatusMethodEx;
extern std::function<void()> SaveProjectFromScriptMethod;
extern std::function<void(const Text& value)> PMCopyToClipBoardMethod;
extern std::function<Text()> PMGetClipBoardTextMethod;

}  // namespace Orvane
