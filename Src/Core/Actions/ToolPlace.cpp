#include "Core/Actions/ToolPlace.h"

#include "Core/Actions/Action.h"

namespace Orvane {

Text PlaceOfTool(const TPMOptionsObject& options, TextView option) {
  const Text place = options.GetClass().PropertyNamed(option).GetText(options);
  if (!Trim(place).empty()) return place;
  const TOptionInfo& info = options.GetInfo();
  Fail(u"Target executable not specified. Set ", option, u" in section [", info.OptionKey, u"] of ",
       TOptionsFile::Of(info.OptionType).Path());
}

}  // namespace Orvane
