#pragma once

#include "Forms/PropertyPage.h"

namespace Orvane::Delphi {

// A list of languages for a property that holds the number of one, as version resources do, with that number
// beside it.
TControl& AddLocaleChoice(PageBuilder& p, TextView property, TextView caption);

Text NameOfLocale(int64_t number);  // as the list has it; empty for one that isn't there

}  // namespace Orvane::Delphi
