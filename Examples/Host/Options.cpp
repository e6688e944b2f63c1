#include "Options.h"

#include "Libraries/CommandLine/OptionsRegistry.h"

#include <cstdio>

namespace Orvane::Host {
namespace {

constexpr const char* Legend = R"(
Options with + can be given several times. Two hyphens do as well as one.

Each level is indented by two blanks:
  == NAME           a target starts
  > ACTION: TITLE   an action starts
  I S W E D         what it says: information, success, warning, error, debug;
  .                 further lines of the same text
  { TITLE  }        a group of messages begins, ends
  < STATUS          the action has ended
Actions that run at the same time have their names in front of each line: "Server | ".
At the end: == Succeeded, == Failed or == Stopped, and NAME=VALUE for each --show.

The log of Build.pmp8 is Build.pml8 beside it, or in the folder that Build.pmlcfg names for this
machine and user.

Ctrl+C stops the run and ends the program that it has started. A second one ends everything at once.

Exit codes: 0 succeeded, 1 failed, 8 stopped by the user; 2 wrong arguments, 3 no such project,
5 the output can't be written, 7 the engine failed, 9 the project can't be loaded,
10 the engine can't be built, 12 a package can't be loaded, 14 a variable can't be set or shown,
21 values for the next run can't be saved, 23 the target has no actions.
)";

std::pair<Text, Text> SplitSetting(const Text& setting) {
  const size_t equals = setting.find(u'=');
  if (equals == Text::npos || equals == 0) throw EInvalidOption(u"It needs NAME=VALUE");
  return {setting.substr(0, equals), setting.substr(equals + 1)};
}

void Declare(TOptions& options) {
  using TRegistry = TOptionsRegistry;
  const auto setVariable = [&](const Text& setting) { options.Variables.push_back(SplitSetting(setting)); };
  TRegistry::SetNameValueSeparator(u" ");
  TRegistry::SetDescriptionTab(26);
  TRegistry::RegisterUnNamedOption(u"project", u"the project to run", options.Project);
  TRegistry::RegisterOption(u"help", u"h", u"print this", options.Help);
  TRegistry::RegisterOption(u"target", u"", u"run this target, not the default one", options.Targets)->Marked();
  TRegistry::RegisterOption(u"set", u"", u"NAME=VALUE: set a variable before the run", setVariable)->Marked();
  TRegistry::RegisterOption(u"show", u"", u"print this variable after the run", options.Shown)->Marked();
  TRegistry::RegisterOption(u"packages", u"", u"a folder with further action packages", options.PackageFolders)
      ->Marked();
}

}  // namespace

const TOptions& ReadOptions(const std::vector<Text>& arguments) {
  static TOptions options;
  Declare(options);
  const auto result = TOptionsRegistry::Parse(arguments);
  if (options.Help) return options;
  if (result->GetHasErrors()) throw EInvalidOption(ReplaceAll(Trim(result->GetErrorText()), CrLf, u"\n"));
  if (options.Project.empty()) throw EInvalidOption(u"Which project?");
  return options;
}

void PrintHelp() {
  puts("Runs a project and tells what happens.\n\n  ./run PROJECT [OPTION]...");
  TOptionsRegistry::PrintUsage(TOptionsRegistry::GetDefaultCommand().GetCommand(),
                               [](const Text& line) { puts(ToUtf8(line).c_str()); });
  fputs(Legend, stdout);
}

}  // namespace Orvane::Host
