#pragma once

#include "Core/CustomActions/ActionDef.h"

namespace Orvane {

// The description of an action by the format of its definition: "Zip {Source}{? Encrypt: with a password?}".
Text FormatDescription(const TPMUserActionDef& definition, const TPropertyStore& properties);

}  // namespace Orvane
