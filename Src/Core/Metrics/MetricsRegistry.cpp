#include "Core/Metrics/MetricsRegistry.h"

#include "Core/Scripting/ScriptingService.h"

#include <algorithm>

namespace Orvane {

void TPMMetricsRegistry::RegisterMetric(const Text& category, const Text& metric, bool flag) {
  auto& metrics = CategoryOf(category).Metrics;
  if (!std::ranges::count(metrics, metric, &TMetric::Name)) metrics.push_back({metric, flag});
  CoreScriptingService().RegisterConstant(u"mn" + MetricDisplayName(metric), metric);
}

TPMMetricsRegistry::TCategory& TPMMetricsRegistry::CategoryOf(const Text& name) {
  auto found = std::ranges::find(FCategories, name, &TCategory::Name);
  if (found != FCategories.end()) return *found;
  CoreScriptingService().RegisterConstant(u"mc" + MetricDisplayName(name), name);
  return FCategories.emplace_back(name);
}

bool TPMMetricsRegistry::IsRegisteredMetric(TextView category, TextView metric) const {
  return std::ranges::count(GetMetrics(category, false), metric, &TMetric::Name) > 0;
}

std::vector<Text> TPMMetricsRegistry::GetMetricCategories() const {
  std::vector<Text> names;
  for (auto& category : FCategories) names.push_back(category.Name);
  return names;
}

std::vector<TPMMetricsRegistry::TMetric> TPMMetricsRegistry::GetMetrics(TextView category,
                                                                        bool displayNames) const {
  auto found = std::ranges::find(FCategories, category, &TCategory::Name);
  if (found == FCategories.end()) return {};
  auto metrics = found->Metrics;
  if (displayNames)
    for (auto& metric : metrics) metric.Name = MetricDisplayName(metric.Name);
  return metrics;
}

Text TPMMetricsRegistry::MetricDisplayName(TextView name) {
  Text display(name);
  std::erase(display, u'_');
  return display;
}

Text TPMMetricsRegistry::MetricStoredName(TextView displayName) {
  Text stored;
  for (char16_t c : displayName) {
    if (c >= u'A' && c <= u'Z' && !stored.empty()) stored += u'_';
    stored += c;
  }
  return stored;
}

TPMMetricsRegistry& PMMetricsRegistry() {
  static TPMMetricsRegistry registry;
  return registry;
}

void RegisterMetrics() {
  static const struct {
    TextView Category;
    bool Flag;
    std::vector<TextView> Metrics;
  } usual[] = {
      {u"Build_Duration", true, {u"BuildDuration"}},
      {u"Compiler", false, {u"Hints", u"Warnings", u"Errors", u"Lines"}},
      {u"Help_Compilers",
       false,
       {u"Warnings", u"Topics", u"Graphics", u"Notes", u"Local_Links", u"Internet_Links", u"File_Size",
        u"Keywords", u"Files_Indexed", u"Files_Skipped", u"Files_Filtered", u"Files_Downloaded",
        u"Unique_Words", u"Total_Words", u"Ave_Unique_Words_Per_Page", u"Ave_Words_Per_Page", u"Errors",
        u"Total_Bytes"}},
      {u"Unit_Tests", false, {u"Tests_Successful", u"Tests_Failed", u"Tests_Not_Run", u"Tests_Run_Time"}},
      {u"Static_Analysis", false, {u"Messages"}},
      {u"Variables", false, {}},
      {u"Artifacts",
       true,
       {u"File", u"Folder", u"URL", u"Installer", u"Exe_File", u"Zip_File", u"Rar_File", u"Jar_File",
        u"War_File", u"Html_File", u"Txt_File"}},
      {u"Build_Info", true, {u"Custom_Message", u"Build_Version", u"Download_Url", u"Website"}}};
  for (auto& category : usual) {
    PMMetricsRegistry().RegisterMetricCategory(Text(category.Category));
    for (TextView metric : category.Metrics)
      PMMetricsRegistry().RegisterMetric(Text(category.Category), Text(metric), category.Flag);
  }
}

}  // namespace Orvane
