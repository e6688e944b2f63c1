#pragma once

#include "Runtime/Text.h"

#include <vector>

namespace Orvane {

// The measurements that builds report, by category. Scripts have a constant for each name: mcUnitTests,
// mnTestsFailed. People see names without the "_" between their words, which are stored with it.
class TPMMetricsRegistry {
public:
  struct TMetric {
    Text Name;
    bool Flag = false;  // kept for hosts
  };

  void RegisterMetricCategory(const Text& category) { CategoryOf(category); }
  void RegisterMetric(const Text& category, const Text& metric, bool flag);  // the first flag counts
  bool IsRegisteredMetric(TextView category, TextView metric) const;
  std::vector<Text> GetMetricCategories() const;
  std::vector<TMetric> GetMetrics(TextView category, bool displayNames) const;

  static Text MetricDisplayName(TextView name);
  static Text MetricStoredName(TextView displayName);

private:
  struct TCategory {
    Text Name;
    std::vector<TMetric> Metrics;
  };
  TCategory& CategoryOf(const Text& name);

  std::vector<TCategory> FCategories;
};

TPMMetricsRegistry& PMMetricsRegistry();  // the one of the process
void RegisterMetrics();                   // the usual ones, for hosts that offer them

}  // namespace Orvane
