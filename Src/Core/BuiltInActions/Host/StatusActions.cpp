#include "Core/BuiltInActions/Host/StatusActions.h"

#include "Core/Scripting/HostFunctions.h"
#include "Runtime/Numbers.h"

namespace Orvane {

// ---- Estimated progress ----

void TPMSetEstimatedProgressTotalAction::Describe(ClassBuilder<TPMSetEstimatedProgressTotalAction>& c) {
  using T = TPMSetEstimatedProgressTotalAction;
  c.Base<TPMAction>().StoredAs(u"action.setprogress").Title(u"Set Estimated Progress Total (Deprecated)");
  c.HelpPage(6920, u"Plugins\\SetEstimatedProgressTotal.html");
  c.Published(u"EstimatedProgressTotal", &T::FEstimatedProgressTotal);
  c.Help({u"EstimatedProgressTotal=How many steps the run has"});
}

Text TPMSetEstimatedProgressTotalAction::GetFormattedDescription() const {
  return Concat({GetActionName(), u" to ", FEstimatedProgressTotal});
}

bool TPMSetEstimatedProgressTotalAction::Execute() {
  const TExpanded text = ExpandRequired(u"Estimated Progress Total", FEstimatedProgressTotal);
  const auto total = TryInt32(text.Value);
  if (!total) Fail(u"Unable to convert new progress to integer: ", text);
  if (*total < 0) Fail(u"The new progress total must be greater than zero");
  auto& setTotal = HostFunctions().SetEstimatedProgressTotalMethod;
  if (!setTotal) return true;
  setTotal(*total);
  LogInfo(u"Set estimated progress total to ", text);
  return true;
}

// ---- Status ----

void TPMSetBuildStatusMessage::Describe(ClassBuilder<TPMSetBuildStatusMessage>& c) {
  using T = TPMSetBuildStatusMessage;
  c.Base<TPMAction>().StoredAs(u"action.setstatus").Title(u"Set Build Status Message");
  c.HelpPage(6910, u"Plugins\\SetBuildStatusMessage.html");
  c.Published(u"StatusMessage", &T::FStatusMessage);
  c.Published(u"SetBold", &T::FSetBold).Default();
  c.Published(u"IsBold", &T::FIsBold).Default();
  c.Published(u"SetColour", &T::FSetColour).Default();
  c.Published(u"TheColour", &T::FTheColour).Default();
  c.Help({u"StatusMessage=The text",
          u"SetBold=IsBold counts",
          u"IsBold=Shows it in bold",
          u"SetColour=TheColour counts",
          u"TheColour=Red + 256 * green + 65536 * blue"});
}

Text TPMSetBuildStatusMessage::GetFormattedDescription() const {
  return Concat({GetActionName(), u" to \"", FStatusMessage, u"\""});
}

bool TPMSetBuildStatusMessage::Execute() {
  const TExpanded message = Expand(u"Status Message", FStatusMessage);
  if (auto& setStatus = HostFunctions().SetBuildStatusMethodEx) {
    setStatus(message.Shown(), FSetColour, FTheColour, FSetBold, FIsBold);
    LogInfo(u"Set status message to ", message);
  }
  SendMetricString(u"Build_Info", u"Build_Status", message.Shown(), true);
  return true;
}

}  // namespace Orvane
