#include "Core/BuiltInActions/Misc/DelayAction.h"

#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane {

void TPMDelayAction::Describe(ClassBuilder<TPMDelayAction>& c) {
  c.Base<TPMAction>().StoredAs(u"action.delay").Title(u"Delay").Keywords(u"Wait Pause Sleep");
  c.HelpPage(2930, u"Delay.html");
  c.Published(u"Delay", &TPMDelayAction::FDelay).Default();
  c.Help({u"Delay=The period in ms to wait"});
}

Text TPMDelayAction::GetFormattedDescription() const {
  static constexpr std::pair<uint32_t, TextView> units[] = {
      {3'600'000, u" hour"}, {60'000, u" minute"}, {1000, u" second"}};
  for (auto& [length, name] : units)
    if (FDelay > 0 && FDelay % length == 0)
      return Concat({u"Delay ", IntToText(FDelay / length), name, FDelay == length ? u"" : u"s"});
  return Concat({u"Delay ", IntToText(FDelay), u"ms"});
}

bool TPMDelayAction::Execute() {
  LogInfo(GetDescription());
  SendProgress(u"Delaying...", 0);
  const uint32_t slice = std::max(100u, FDelay / 100);
  for (uint32_t elapsed = 0; elapsed < FDelay;) {
    const uint32_t part = std::min(slice, FDelay - elapsed);
    if (!Sleep(part)) Fail(u"Action Terminated by user");
    elapsed += part;
    SendProgress(u"Delaying...", int32_t((uint64_t(elapsed) * 200 + FDelay) / (uint64_t(FDelay) * 2)));
  }
  LogSuccess(u"Delay expired, continuing run");
  return true;
}

}  // namespace Orvane
