#include "PlugIns/CDBurner2/DiscTool.h"

#include "Core/Process/Process.h"
#include "Core/Utils/Files/PathUtils.h"
#include "Runtime/CommandLine.h"
#include "Runtime/Numbers.h"
#include "Runtime/RegularExpression.h"

#include <algorithm>
#include <optional>

namespace Orvane::Discs {
namespace {

std::optional<int32_t> PercentIn(const Text& line) {
  static const TRegularExpression percent(u"UPDATE : .*?(\\d+)(?:\\.\\d+)?% done"),
      share(u"UPDATE : +(\\d+) of +(\\d+) ");
  if (const TMatch match = percent.Match(line); match.GetSuccess())
    return int32_t(TextToInt(match.GetGroup(1).GetValue()));
  const TMatch match = share.Match(line);
  if (!match.GetSuccess()) return std::nullopt;
  const int64_t all = std::max<int64_t>(TextToInt(match.GetGroup(2).GetValue()), 1);
  return int32_t(TextToInt(match.GetGroup(1).GetValue()) * 100 / all);
}

// xorriso tells much and marks what has failed; genisoimage, when it is quiet, tells nothing else.
Text ComplaintIn(const Text& errors) {
  if (const TMatch match = RegEx::Match(errors, u" : (?:FAILURE|FATAL) : (.*)"); match.GetSuccess())
    return match.GetGroup(1).GetValue();
  return errors.starts_with(u"xorriso ") ? Text() : Text(Trim(errors));
}

}  // namespace

TDiscTool::TReport TDiscTool::Run(const std::vector<Text>& arguments, const TTellPercent& tell) const {
  Text tool, commandLine = FFirstArgument, errors;
  if (!TPathUtils::SearchPath({}, FName, tool))
    throw Exception(
        Concat({u"The program ", FName, u", which writes discs and their images, isn't installed."}));
  for (const Text& argument : arguments) commandLine += u" " + QuoteArgument(argument);
  auto process = Make<TPMProcess>();
  process->SetExecutable(tool);
  process->SetParams(commandLine);
  process->SetTerminateEvent(FStop);
  TReport report;
  report.ExitCode = process->Execute([&](const Text& line, bool isError) {
    if (!isError) report.Output += line + u"\n";
    else if (const auto percent = PercentIn(line); !percent) errors += line + u"\n";
    else if (tell) tell(*percent);
  });
  report.Complaint = ComplaintIn(errors);
  if (report.Complaint.empty())
    report.Complaint = Concat({FName, u" has ended with exit code ", IntToText(report.ExitCode)});
  return report;
}

Text TDiscTool::RunOrRaise(const std::vector<Text>& arguments, const TTellPercent& tell) const {
  TReport report = Run(arguments, tell);
  if (report.ExitCode != 0) throw Exception(report.Complaint);
  return std::move(report.Output);
}

}  // namespace Orvane::Discs
