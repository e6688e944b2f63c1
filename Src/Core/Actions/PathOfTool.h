#pragma once

#include "Core/Options/OptionsService.h"

namespace Orvane {

// Where a tool is, as an option says. Without it, the action fails, and names the option.
Text PathOfTool(const TPMOptionsObject& options, TextView option);
template <class TOptions> Text PathOfTool(TextView option) { return PathOfTool(*Options<TOptions>(), option); }

}  // namespace Orvane
