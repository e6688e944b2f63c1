#pragma once

#include "Core/Utils/Values/PropertyStore.h"

namespace Orvane {

// The description of an action by a format: "{Action Name} {Source}{? Encrypt: with a password?}". Without one
// it is the name.
Text FormatDescription(TextView format, const Text& actionName, const TPropertyStore& properties);

}  // namespace Orvane
