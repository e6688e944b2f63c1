#pragma once

#include "Core/Actions/Action.h"
#include "Core/Utils/Xml/UnitTestRun.h"

// What actions that run unit tests have in common.
namespace Orvane {

// Tells how the tests went, as metrics.
void SendUnitTestMetrics(TPMAction& action, const TPMUnitTestRun& run);

// Whether and how the continuous-integration server takes over the file with the results: settings that an action
// publishes as its own.
struct THalyardTestImport : TObject {
  static void Describe(ClassBuilder<THalyardTestImport>& c);

  bool IsWanted() const;  // and there is such a server
  // The server finds this line in the log.
  void Announce(TPMAction& action, TextView resultType, const TExpanded& file) const;

  bool RegisterResults = false, FailIfTestsFail = false, FailIfTestsError = false;
  bool Quiet = false, Verbose = false;
};

}  // namespace Orvane
