#include "Core/Process/TimeoutMonitor.h"

#include <gtest/gtest.h>

using namespace Orvane;

TEST(TimeoutMonitorThreads, TellTheirTargetUnlessTheyAreEndedBefore) {
  struct Target : TObject, IPMTimeoutTarget {
    Target(int32_t minutes, Event& timedOut, Event& gone)
        : Minutes(minutes), TimedOut(timedOut), Gone(gone) {}
    ~Target() override { Gone.Set(); }
    int32_t GetTimeoutMinutes() override { return Minutes; }
    void OnTimeout() override { TimedOut.Set(); }
    int32_t Minutes;
    Event &TimedOut, &Gone;
  };
  for (int32_t minutes : {0, 1000}) {
    Event timedOut(Event::Reset::Manual), gone(Event::Reset::Manual);
    TTimeoutMonitorThread monitor(Make<Target>(minutes, timedOut, gone));
    if (minutes == 0) timedOut.Wait();
    else monitor.DoTerminate();
    gone.Wait();
    EXPECT_EQ(timedOut.IsSet(), minutes == 0);
  }
}
