#pragma once

namespace Orvane {

// The functions, constants and objects that every script has.
void RegisterScriptFunctions();

}  // namespace Orvane
