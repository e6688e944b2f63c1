#pragma once

#include "Runtime/Text.h"

#include <vector>

namespace Orvane::HelpAndManual {

struct TStatistic {
  Text Name;
  int32_t Value;
};

// What the help compilers and the indexer say of their work in the output.
std::vector<TStatistic> StatisticsIn(const Text& output);
int32_t CountWarnings(const Text& output);

}  // namespace Orvane::HelpAndManual
