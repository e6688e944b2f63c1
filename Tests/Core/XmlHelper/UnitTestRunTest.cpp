/*
 * Pins down the totals that GetResultsTotal computes and the exact text that AsXmlString writes,
 * then has the XML parser read that text back.
 */
#include "Core/Utils/Xml/UnitTestRun.h"
#include "Runtime/Xml.h"

#include <gmock/gmock.h>

using namespace Orvane;

TEST(UnitTestRun, TotalsAndXmlAreExact) {
  TDateTime start = EncodeDateTime({2014, 3, 7, 9, 5, 1, 250});
  // The third result was not executed, so it counts as not run and its 70 stays out of the
  // duration: 100 + 50 = 150.
  auto run = TPMUnitTestRun::GetResultsTotal(
      {{.Result = true, .Executed = true, .Name = u"a\"b", .Time = 100, .StartTime = start, .EndTime = start},
       {.Executed = true, .Message = u"<%s>]]]>", .StackTrace = u"\x1B", .Time = 50},
       {.Time = 70}},
      u"r&d");
  EXPECT_EQ(run.TotalDuration, 150);
  run.TotalDuration = 1.5;
  // The totals are stored, not recounted on writing: TotalRun stays 3 with two results left.
  run.Results.resize(2);
  Text xml = run.AsXmlString();
  // Within CDATA the run ]]]> shrinks to ]>, as it would otherwise end the section early, and the
  // control character becomes a blank. Unset times appear as day zero of TDateTime, 1899-12-30.
  EXPECT_EQ(
      xml,
      u"<PMUnitTestRun Name=\"r&amp;d\" TotalRun=\"3\" TotalNotRun=\"1\" TotalPassed=\"1\" TotalFailed=\"1\" "
      u"TotalDuration=\"1.5\"><Results>"
      u"<PMUnitTestResult Name=\"a&quot;b\" Executed=\"true\" Result=\"true\" Time=\"100\" "
      u"StartTime=\"2014-03-07T09:05:01.250\" EndTime=\"2014-03-07T09:05:01.250\"> "
      u"<Message><![CDATA[]]></Message> <StackTrace><![CDATA[]]></StackTrace></PMUnitTestResult>"
      u"<PMUnitTestResult Name=\"\" Executed=\"true\" Result=\"false\" Time=\"50\" "
      u"StartTime=\"1899-12-30T00:00:00.000\" EndTime=\"1899-12-30T00:00:00.000\"> "
      u"<Message><![CDATA[<%s>]>]]></Message> <StackTrace><![CDATA[ ]]></StackTrace></PMUnitTestResult>"
      u"</Results></PMUnitTestRun>");
  EXPECT_TRUE(Make<TXmlDocument>()->LoadText(xml));
}
