#pragma once

namespace Orvane::Delphi {

// Constants and functions that every script can use.
void RegisterScriptNames();

}  // namespace Orvane::Delphi
