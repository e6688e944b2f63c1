#include "Core/Actions/ToolPlace.h"

#include "Core/Actions/Action.h"

namespace Orvane {

Text PlaceOfTool(const TPMOptionsObject& options, TextView option) {
  const Text place = options.GetClass().PropertyNamed(option).GetText(options);
  if (!Trim(place).empty()) return place;
  Fail(u"Target executable not specified. Set ", options.PlaceOf(option));
}

}  // namespace Orvane
