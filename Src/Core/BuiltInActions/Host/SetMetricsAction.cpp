#include "Core/BuiltInActions/Host/SetMetricsAction.h"

#include "Core/Actions/Packages/PackageLoadContext.h"
#include "Core/Metrics/MetricsRegistry.h"
#include "Core/Utils/HostHooks.h"
#include "Runtime/Numbers.h"

namespace Orvane {

// A line of the list: "Compiler|Warnings|%Warnings%|0".
struct TPMSetMetricsAction::TMetric {
  Text Category, Name;  // as people see them
  Text Value;
  int32_t Type = 1;  // 0 of a number, 1 of a text
};

void TPMSetMetricsAction::Describe(ClassBuilder<TPMSetMetricsAction>& c) {
  c.Base<TPMAction>().StoredAs(u"action.metrics.record").Title(u"Set Metrics");
  c.Published(u"MetricsList", &TPMSetMetricsAction::FMetricsList);
  c.Hide({u"MetricsList"});
}

TPMSetMetricsAction::TMetric TPMSetMetricsAction::Parse(TextView line) {
  auto fields = Split(line, u'|');
  fields.resize(4);
  return {fields[0], fields[1], fields[2], TryInt32(fields[3]).value_or(1)};
}

Text TPMSetMetricsAction::GetFormattedDescription() const {
  std::vector<Text> metrics;
  for (auto& line : FMetricsList) {
    const TMetric metric = Parse(line.String);
    metrics.push_back(Concat({metric.Category, u" - ", metric.Name}));
  }
  if (metrics.size() > 1)
    for (Text& metric : metrics) metric = Concat({u"(", metric, u")"});
  return Concat({GetActionName(), u" [", Join(metrics, u","), u"]"});
}

bool TPMSetMetricsAction::Execute() {
  if (FMetricsList.IsEmpty()) LogWarning(u"No Metrics to set!");
  for (auto& line : FMetricsList)
    if (!Trim(line.String).empty()) Send(Parse(line.String));
  return true;
}

void TPMSetMetricsAction::Send(const TMetric& metric) {
  const TExpanded value = ExpandRequired(u"Value", metric.Value);
  const Text category = TPMMetricsRegistry::MetricStoredName(metric.Category),
             name = TPMMetricsRegistry::MetricStoredName(metric.Name);
  if (metric.Type == 1) return SendMetricString(category, name, value.Shown(), false);
  if (metric.Type != 0) return;
  if (auto number = TryInt32(value.Value)) return SendMetricInt(category, name, *number, false);
  LogError(u"Error Sending Metric : ", category, u",", name, u",", metric.Value);
  Fail(u"'", value, u"' is not a valid integer value");
}

void RegisterMetricsActions() {
  TPackageLoadContext(IsIDE()).RegisterActions({{u"Misc", ActionClass<TPMSetMetricsAction>, u"HCOMMENT"}});
}

}  // namespace Orvane
