#include "Core/Actions/Run/OutputMonitor.h"

#include "Core/Actions/Action.h"
#include "Core/Utils/Strings/WordEdges.h"
#include "Runtime/LineBreaks.h"
#include "Runtime/Numbers.h"

namespace Orvane {

void TPMActionOutputMonitor::Describe(ClassBuilder<TPMActionOutputMonitor>& c) {
  c.Base<TSerializableObject>().StoredAs(u"tpmactionoutputmonitor");
  c.Published(u"MatchMode", &TPMActionOutputMonitor::FMatchMode);
  c.Published(u"Behaviour", &TPMActionOutputMonitor::FBehaviour);
  c.Published(u"MatchString", &TPMActionOutputMonitor::FMatchString);
  c.Published(u"CaseSensitive", &TPMActionOutputMonitor::FCaseSensitive);
  c.Published(u"WholeWords", &TPMActionOutputMonitor::FWholeWords);
  c.Published(u"VariableName", &TPMActionOutputMonitor::FVariableName);
  c.Help({u"MatchMode=How MatchString is read: as it is, with * and ?, or as a regular expression",
          u"Behaviour=What happens when a line matches",
          u"MatchString=What a line must have",
          u"VariableName=For the behaviours that end in Variable"});
  c.Needs({u"VariableName=Behaviour"});
}

bool TPMActionOutputMonitor::KeepsText() const {
  using enum TMonitorBehaviour;
  return FBehaviour == mbFirstMatchToVariable || FBehaviour == mbLastMatchToVariable ||
         FBehaviour == mbAllMatchesToVariable;
}

// ---- What it sees ----

bool TPMActionOutputMonitor::MonitorOutput(TPMAction& action, Text& message, TStatusTag& tag) {
  tag = TStatusTag::Information;
  if (!FWatch.Error.empty()) return true;
  try {
    PreparePattern(action);
    if (message.find(CrLf) == Text::npos) return MonitorLine(action, message, tag);
    Text remaining;
    for (TextView line : SplitLines(message))
      if (MonitorLine(action, line, tag)) remaining.append(line).append(CrLf);
    message = std::move(remaining);
    return !message.empty();
  } catch (const std::exception& error) {
    FWatch.Error = MessageOf(error);
    return true;
  }
}

void TPMActionOutputMonitor::PreparePattern(const TPMAction& action) {
  // No line has a line break in it, but the output of a program that a variable holds.
  const Text expanded(WithoutLastLineBreaks(action.ExpandExpression(FMatchString)));
  if (FWatch.Pattern && expanded == FWatch.MatchString) return;
  const bool isRegex = FMatchMode == TMonitorMatchMode::mmRegex;
  const bool hasWildcards = FMatchMode == TMonitorMatchMode::mmWildcard;
  Text pattern = isRegex ? expanded : RegEx::Escape(expanded, hasWildcards);
  if (FWholeWords && !isRegex)
    pattern = Concat({u"(*UCP)", EdgeOfWord(expanded, true, hasWildcards), pattern,
                      EdgeOfWord(expanded, false, hasWildcards)});
  FWatch.Pattern.emplace(pattern, FCaseSensitive ? RegExOptions() : RegExOptions{RegExOption::IgnoreCase});
  FWatch.MatchString = expanded;
}

bool TPMActionOutputMonitor::MonitorLine(TPMAction& action, TextView line, TStatusTag& tag) {
  using enum TMonitorBehaviour;
  if (line.empty()) return true;
  if (auto matches = FWatch.Pattern->Matches(line); !matches.empty())
    return HandleMatch(action, line, matches, tag);
  if (FBehaviour == mbFailIfNotFound) tag = TStatusTag::Error;
  if (FBehaviour == mbSucceedIfNotFound) tag = TStatusTag::Success;
  return FBehaviour != mbSuppressNonMatching;
}

bool TPMActionOutputMonitor::HandleMatch(TPMAction& action, TextView line, const std::vector<TMatch>& matches,
                                         TStatusTag& tag) {
  using enum TMonitorBehaviour;
  auto found = [&](const TMatch& match) {
    return FMatchMode == TMonitorMatchMode::mmRegex ? match.GetValue() : Text(line);
  };
  bool isFirst = FWatch.MatchCount == 0;
  FWatch.MatchCount += int32_t(matches.size());
  switch (FBehaviour) {
    case mbFailIfFound:
    case mbSucceedIfNotFound: tag = TStatusTag::Error; return true;
    case mbSucceedIfFound:
    case mbFailIfNotFound: tag = TStatusTag::Success; return true;
    case mbSuppress: return false;
    case mbSuppressNonMatching: return true;
    case mbTerminateIfFound:
      if (!FWatch.HasTerminateFailed) return Terminate(action, line), false;
      tag = TStatusTag::Error;
      return true;
    case mbFirstMatchToVariable:
      if (isFirst) FWatch.Captured = found(matches.front());
      break;
    case mbLastMatchToVariable: FWatch.Captured = found(matches.back()); break;
    case mbAllMatchesToVariable:
      for (const TMatch& match : matches) {
        if (!FWatch.Captured.empty()) FWatch.Captured += CrLf;
        FWatch.Captured += found(match);
      }
      break;
    case mbMatchCountToVariable: break;
  }
  tag = TStatusTag::Information;
  return true;
}

void TPMActionOutputMonitor::Terminate(TPMAction& action, TextView line) {
  action.LogError(line);
  if (action.GetCanTerminate()) return action.TerminateAction();
  action.LogError(u"Output Monitor Error : Cannot terminate this action.");
  FWatch.HasTerminateFailed = true;
}

// ---- What follows from it ----

bool TPMActionOutputMonitor::GetResult(bool result, TPMAction& action) const {
  using enum TMonitorBehaviour;
  bool isFound = FWatch.MatchCount > 0;
  Text quoted = Concat({u"\"", FMatchString, u"\""}), count = IntToText(FWatch.MatchCount);
  auto fail = [&](TextView start, TextView end) {
    action.LogError(start, quoted, end);
    return false;
  };
  auto succeed = [&](TextView end) {
    action.LogSuccess(u"Output Monitor : Succeeding because ", quoted, end);
    return true;
  };
  auto keep = [&](const Variant& value, std::initializer_list<TextView> message) {
    if (!action.IsVariableDefined(FVariableName)) {
      action.LogWarning(u"Output Monitor : There is no variable \"", FVariableName, u"\" to write to");
      return result;
    }
    action.LogInfo(u"Output Monitor : ", Concat(message), u" written to variable ", FVariableName);
    action.SetVariable(FVariableName, value, {.IsLiteral = true});
    return result;
  };

  if (!FWatch.Error.empty()) {
    action.LogError(u"Output Monitor : An error occurred while monitoring output : ", FWatch.Error);
    return false;
  }
  constexpr TextView failing = u"Output Monitor : Failing because ";
  switch (FBehaviour) {
    case mbFailIfFound: return isFound ? fail(failing, u" found.") : result;
    case mbFailIfNotFound: return isFound ? result : fail(failing, u" not found.");
    case mbSucceedIfFound: return isFound ? succeed(u" found") : result;
    case mbSucceedIfNotFound: return isFound ? result : succeed(u" not found");
    case mbSuppress:
    case mbSuppressNonMatching: return result;
    case mbTerminateIfFound:
      if (!isFound) return result;
      if (FWatch.HasTerminateFailed) return fail(failing, u" found. Unable to terminate action.");
      return fail(u"Ouptut Monitor : Terminated because ", u" found.");  // as logs are searched for it
    case mbFirstMatchToVariable:
    case mbLastMatchToVariable:
      return isFound ? keep(FWatch.Captured, {u"Matching string for ", quoted}) : result;
    case mbAllMatchesToVariable:
      return isFound ? keep(FWatch.Captured, {count, u" matches for ", quoted}) : result;
    case mbMatchCountToVariable:
      return keep(FWatch.MatchCount, {count, u" matches for ", quoted, u". Count"});
  }
  return result;
}

}  // namespace Orvane
