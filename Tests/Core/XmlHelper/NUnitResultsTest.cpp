/*
 * Checks that result files of NUnit 2 and NUnit 3 are read into the same kind of list. Told turns
 * a list into text, so one comparison covers names, outcomes, times and order. Files without
 * results must give an empty list and no exception.
 */
#include "Core/Utils/Xml/NUnitResults.h"
#include "Support.h"

#include <gmock/gmock.h>

using namespace Orvane;

namespace {

Text Sample(TextView name) { return Concat({FromUtf8(TEST_FILES_DIR "/"), name}); }

// "name: passed from 10:20:30.000 to 10:20:30.123", a line each.
std::string Told(const TPMArrayOfNUnitTestResult& results) {
  Text told;
  for (auto& test : results) {
    told += test.Name + (!test.Executed ? u": not run" : test.Result ? u": passed" : u": failed");
    // Start and end are told for executed tests only. In the formats the quoted parts are literal
    // text and nn stands for minutes.
    if (test.Executed)
      told += FormatDateTime(u"' from 'hh:nn:ss.zzz", test.StartTime) +
              FormatDateTime(u"' to 'hh:nn:ss.zzz", test.EndTime);
    told += u"\n";
  }
  return ToUtf8(told);
}

}  // namespace

TEST(NUnitResults, AreReadInBothLayouts) {
  const auto second = LoadNUnitResultsFile(Sample(u"NUnit2.xml"));
  EXPECT_EQ(Told(second), "Ledger.Tests.EntryTests.BalancesBothSides: passed from 10:20:30.000 to 10:20:30.123\n"
                          "Ledger.Tests.EntryTests.IsPostedOnce: failed from 10:20:30.123 to 10:20:30.373\n"
                          "Ledger.Tests.EntryTests.RoundsToCents: not run\n");
  // Milliseconds: 10:20:30.373 less 10:20:30.123.
  EXPECT_EQ(second.at(1).Time, 250);
  EXPECT_TRUE(second[1].Message.starts_with(u"Expected: 1")) << ToUtf8(second[1].Message);
  EXPECT_TRUE(second[1].StackTrace.ends_with(u"line 42"));

  // The start time passed in is where the first test begins, and the next begins where the one
  // before it ended: 100 ms, then 200 ms.
  const auto third = LoadNUnitResultsFile(Sample(u"NUnit3.xml"), TextToDateTime(u"2024-01-01 08:00:00"));
  EXPECT_EQ(Told(third), "BalancesBothSides: passed from 08:00:00.000 to 08:00:00.100\n"
                         "IsPostedOnce: failed from 08:00:00.100 to 08:00:00.300\n"
                         "RoundsToCents: not run\nAsksTheBank: not run\n");
  // With no start time passed, the one in the file counts. It comes back as local time, so it is
  // compared in UTC to hold in any time zone.
  const TDateTime start = LoadNUnitResultsFile(Sample(u"NUnit3.xml")).at(0).StartTime;
  EXPECT_EQ(ToUtf8(DateTimeToText(ToUtc(start))), "2024-03-05 10:20:30");
}

TEST(NUnitResults, AreNoneInOtherFiles) {
  TemporaryFolder folder;
  for (const Text& file : {folder.File(u"none"), folder.File(u"empty", ""), folder.File(u"other", "<html/>")})
    EXPECT_TRUE(LoadNUnitResultsFile(file).empty());
}
