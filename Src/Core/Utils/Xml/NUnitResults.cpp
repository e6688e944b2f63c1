#include "Core/Utils/Xml/NUnitResults.h"

#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Xml.h"

#include <cmath>

namespace Orvane {
namespace {

// Runners write seconds, some with the decimal separator of their machine.
int64_t MillisecondsOf(const Text& seconds) {
  const double milliseconds = TryDouble(ReplaceAll(seconds, u",", u".")).value_or(0) * 1000;
  return std::abs(milliseconds) < INT32_MAX ? std::llrint(milliseconds) : 0;
}

// ---- What differs between the versions ----

struct TNUnitLayout {
  TextView Root;
  TDateTime (*StartOf)(const TXmlNode& root);
  void (*ReadOutcome)(const TXmlNode& test, TPMUnitTestResult& result);
  TextView Duration;
};

TDateTime StartOfNUnit2(const TXmlNode& root) {
  return TryDateTime(Concat({root.GetAttribute(u"date"), u" ", root.GetAttribute(u"time")})).value_or(Now());
}
void ReadNUnit2Outcome(const TXmlNode& test, TPMUnitTestResult& result) {
  result.Executed = TextToBool(test.GetAttribute(u"executed"));
  result.Result = result.Executed && TextToBool(test.GetAttribute(u"success"));
}

TDateTime StartOfNUnit3(const TXmlNode& root) {
  const Text start = root.GetAttribute(u"start-time");  // "2024-03-05 10:20:30Z"
  if (!start.ends_with(u'Z')) return TryDateTime(start).value_or(Now());
  return ToLocal(TryDateTime(TextView(start).substr(0, start.size() - 1)).value_or(UtcNow()));
}
void ReadNUnit3Outcome(const TXmlNode& test, TPMUnitTestResult& result) {
  const Text outcome = test.GetAttribute(u"result");
  result.Executed = test.GetAttribute(u"runstate") == u"Runnable" && outcome != u"Skipped";
  result.Result = result.Executed && outcome == u"Passed";
}

constexpr TNUnitLayout NUnit2 = {u"test-results", StartOfNUnit2, ReadNUnit2Outcome, u"time"},
                       NUnit3 = {u"test-run", StartOfNUnit3, ReadNUnit3Outcome, u"duration"};

// ---- Reading ----

TPMUnitTestResult ReadNUnitTest(const TXmlNode& test, const TNUnitLayout& layout, TDateTime start) {
  TPMUnitTestResult result{.Name = test.GetAttribute(u"name")};
  layout.ReadOutcome(test, result);
  if (!result.Executed) return result;
  result.Time = MillisecondsOf(test.GetAttribute(layout.Duration));
  result.StartTime = start;
  result.EndTime = start + double(result.Time) / MillisecondsPerDay;
  if (result.Result) return result;
  const TXmlNode failure = test.Child(u"failure");
  result.Message = Trim(failure.ChildText(u"message"));
  result.StackTrace = Trim(failure.ChildText(u"stack-trace"));
  return result;
}

TPMArrayOfNUnitTestResult ReadNUnitTests(const TXmlNode& root, const TNUnitLayout& layout, TDateTime start) {
  TPMArrayOfNUnitTestResult results;
  for (auto& test : root.SelectNodes(u"//test-case")) {
    const TPMUnitTestResult& result = results.emplace_back(ReadNUnitTest(test, layout, start));
    if (result.Executed) start = result.EndTime;
  }
  return results;
}

}  // namespace

TPMArrayOfNUnitTestResult LoadNUnitResultsFile(TextView fileName, TDateTime start) {
  TXmlDocument document;
  if (!FileSystem::FileExists(fileName) || !document.LoadFile(fileName)) return {};
  const Text root = document.Root().Name();
  const bool isOfNUnit = root == NUnit2.Root || root == NUnit3.Root;
  return isOfNUnit ? ReadNUnitResults(document, start) : TPMArrayOfNUnitTestResult();
}

TPMArrayOfNUnitTestResult ReadNUnitResults(const TXmlDocument& document, TDateTime start) {
  const TXmlNode root = document.Root();
  const TNUnitLayout& layout = root.Name() == NUnit3.Root ? NUnit3 : NUnit2;
  return ReadNUnitTests(root, layout, start != 0 ? start : layout.StartOf(root));
}

}  // namespace Orvane
