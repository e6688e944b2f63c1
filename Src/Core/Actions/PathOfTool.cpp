#include "Core/Actions/PathOfTool.h"

#include "Core/Actions/Action.h"

namespace Orvane {

Text PathOfTool(const TPMOptionsObject& options, TextView option) {
  const Text path = options.GetClass().PropertyNamed(option).GetText(options);
  if (!Trim(path).empty()) return path;
  Fail(u"Target executable not specified. Set ", options.WhereToSet(option));
}

}  // namespace Orvane
