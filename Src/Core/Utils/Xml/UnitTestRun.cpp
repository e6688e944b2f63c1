#include "Core/Utils/Xml/UnitTestRun.h"

#include "Core/Utils/Xml/XmlHelper.h"
#include "Runtime/Format.h"

namespace Orvane {
namespace {

Text XmlBool(bool value) { return value ? u"true" : u"false"; }
Text XmlMoment(TDateTime value) { return FormatDateTime(u"yyyy-mm-dd'T'hh:nn:ss.zzz", value); }

}  // namespace

Text TPMUnitTestResult::AsXmlString() const {
  return Format(
      u"<PMUnitTestResult Name=\"%s\" Executed=\"%s\" Result=\"%s\" Time=\"%d\" StartTime=\"%s\" "
      u"EndTime=\"%s\"> <Message><![CDATA[%s]]></Message> <StackTrace><![CDATA[%s]]></StackTrace>"
      u"</PMUnitTestResult>",
      {EscapeForXML(Name, true, false), XmlBool(Executed), XmlBool(Result), Time, XmlMoment(StartTime),
       XmlMoment(EndTime), EscapeForXML(Message, false, true), EscapeForXML(StackTrace, false, true)});
}

TPMUnitTestRun TPMUnitTestRun::GetResultsTotal(TPMArrayOfNUnitTestResult results, TextView name) {
  TPMUnitTestRun run{.Name = Text(name), .Results = std::move(results)};
  for (const TPMUnitTestResult& result : run.Results) {
    run.TotalRun++;
    (!result.Executed ? run.TotalNotRun : result.Result ? run.TotalPassed : run.TotalFailed)++;
    if (result.Executed) run.TotalDuration += double(result.Time);
  }
  return run;
}

Text TPMUnitTestRun::AsXmlString() const {
  Text xml = Format(
      u"<PMUnitTestRun Name=\"%s\" TotalRun=\"%d\" TotalNotRun=\"%d\" TotalPassed=\"%d\" "
      u"TotalFailed=\"%d\" TotalDuration=\"%g\"><Results>",
      {EscapeForXML(Name, true, false), TotalRun, TotalNotRun, TotalPassed, TotalFailed, TotalDuration});
  for (const TPMUnitTestResult& result : Results) xml += result.AsXmlString();
  return xml + u"</Results></PMUnitTestRun>";
}

}  // namespace Orvane
