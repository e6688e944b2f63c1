#pragma once

#include "Runtime/DateTime.h"

namespace Orvane {

// One test, as the actions that run test programs report it.
struct TPMUnitTestResult {
  bool Result = false;  // it passed
  bool Executed = false;
  Text Name;
  Text Message;  // why it failed
  Text StackTrace;
  int64_t Time = 0;
  TDateTime StartTime, EndTime;

  Text AsXmlString() const;
};
using TPMArrayOfNUnitTestResult = std::vector<TPMUnitTestResult>;

struct TPMUnitTestRun {
  Text Name;
  int32_t TotalRun = 0;  // all, also those that were not executed
  int32_t TotalNotRun = 0;
  int32_t TotalPassed = 0;
  int32_t TotalFailed = 0;
  double TotalDuration = 0;  // of the executed ones
  TPMArrayOfNUnitTestResult Results;

  static TPMUnitTestRun GetResultsTotal(TPMArrayOfNUnitTestResult results, TextView name);
  Text AsXmlString() const;
};

}  // namespace Orvane
