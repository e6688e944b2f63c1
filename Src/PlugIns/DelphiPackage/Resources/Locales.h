#pragma once

#include "Forms/PropertyPage.h"

namespace Orvane::Delphi {

// Languages by the numbers that version resources have for them.
std::vector<std::pair<Text, int64_t>> LocaleChoices();

// A list of languages for a property that holds the number of one, as version resources do, with that number
// beside it.
TControl& AddLocaleChoice(PageBuilder& p, TextView property, TextView caption);

}  // namespace Orvane::Delphi
