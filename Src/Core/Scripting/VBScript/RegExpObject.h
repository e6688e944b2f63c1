#pragma once

#include "Runtime/ScriptObject.h"

namespace Orvane::VBScript {

// `New RegExp`
Ref<TObject> NewRegExp();

}  // namespace Orvane::VBScript
