#pragma once

#include "Core/Actions/Action.h"

namespace Orvane {

// Reports measurements to the log. Hosts that offer metrics register it: RegisterMetricsActions.
class TPMSetMetricsAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TPMSetMetricsAction>& c);
  Text GetFormattedDescription() const override;
  bool Execute() override;

private:
  struct TMetric;
  static TMetric Parse(TextView line);
  void Send(const TMetric& metric);

  TStrings FMetricsList;
};

void RegisterMetricsActions();

}  // namespace Orvane
