#pragma once

#include "Forms/Control.h"

namespace Orvane {

// A grid with one column is a list whose texts may be empty, or there twice.
std::vector<Text> TextsOf(const TControl& grid);
void SetTexts(TControl& grid, const std::vector<Text>& texts, int32_t selectedRow = -1);

void DeleteSelectedRows(TControl& grid);  // of any grid; none is selected then

}  // namespace Orvane
