#include "Core/Actions/UnitTestReport.h"

#include "Core/BuildContext/HalyardContext.h"
#include "Runtime/Numbers.h"

namespace Orvane {

void SendUnitTestMetrics(TPMAction& action, const TPMUnitTestRun& run) {
  const Text category = u"Unit_Tests";
  action.SendMetricString(category, u"Test_Results", run.AsXmlString(), false);
  action.SendMetricString(category, u"Test_Run_Name", run.Name, false);
  action.SendMetricInt(category, u"Tests_Successful", run.TotalPassed, false);
  action.SendMetricInt(category, u"Tests_Failed", run.TotalFailed, false);
  action.SendMetricInt(category, u"Tests_Not_Run", run.TotalNotRun, false);
  action.SendMetricInt(category, u"Tests_Run_Time", int32_t(int64_t(run.TotalDuration)), false);
}

void THalyardTestImport::Describe(ClassBuilder<THalyardTestImport>& c) {
  using T = THalyardTestImport;
  c.Published(u"HalyardRegisterResults", &T::RegisterResults).Default();
  c.Published(u"HalyardFailIfTestsFail", &T::FailIfTestsFail).Default();
  c.Published(u"HalyardFailIfTestsError", &T::FailIfTestsError).Default();
  c.Published(u"HalyardQuiet", &T::Quiet).Default();
  c.Published(u"HalyardVerbose", &T::Verbose).Default();
  c.Help({u"HalyardRegisterResults=Gives the results to the build server. This and the other settings of the "
          u"server count only in hosts that load what it writes",
          u"HalyardFailIfTestsFail=The build fails on the server when a test fails",
          u"HalyardFailIfTestsError=The build fails on the server when a test can't be run",
          u"HalyardQuiet=The server tells less of the import",
          u"HalyardVerbose=The server tells more of the import"});
}

bool THalyardTestImport::IsWanted() const {
  return RegisterResults && HalyardContext()->GetIsRunningUnderHalyard();
}

void THalyardTestImport::Announce(TPMAction& action, TextView resultType, const TExpanded& file) const {
  const auto flag = [](bool value) { return LowerAscii(BoolToText(value)); };
  action.LogInfo(u"@@halyard[importUnitTestResults type='", resultType, u"' filePatterns='", file,
                 u"' failIfTestFails='", flag(FailIfTestsFail), u"' failIfTestErrors='", flag(FailIfTestsError),
                 u"' quiet='", flag(Quiet), u"' verbose='", flag(Verbose), u"']");
}

}  // namespace Orvane
