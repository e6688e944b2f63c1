#pragma once

#include "Core/Utils/Xml/UnitTestRun.h"

namespace Orvane {

class TXmlDocument;

// What a test runner has written in the layout of NUnit 2 or 3. The tests are told as if they had run one after
// the other, from the given time on; without one, from that in the file. A file that is missing or of another
// kind, such as one that a style sheet has made, has no results. A test that doesn't say how it went raises.
TPMArrayOfNUnitTestResult LoadNUnitResultsFile(TextView fileName, TDateTime start = {});
// The same of a report that was read already. Whatever its root is called, each "test-case" in it counts:
// other test runners write the layout of NUnit 2, too.
TPMArrayOfNUnitTestResult ReadNUnitResults(const TXmlDocument& document, TDateTime start = {});

}  // namespace Orvane
