#pragma once

#include "Forms/Dialog.h"
#include "Forms/PropertyPage.h"

// A table of names and values, for lines such as "Title=My Docs", with buttons to add and delete rows.
namespace Orvane {

// A table that stands for a property.
TControl& AddValueList(PageBuilder& p, TextView property, TextView caption);

// A table for pages that fill it themselves.
TControl& AddValueTable(PageBuilder& p, TextView caption, TextView nameTitle = u"Name");
TControl& AddValueTable(TDialog& dialog, TextView nameTitle);
void ShowValues(TControl& table, const std::vector<Text>& lines);
void TakeValues(const TControl& table, std::vector<Text>& lines);  // as they were if nobody has changed them

}  // namespace Orvane
