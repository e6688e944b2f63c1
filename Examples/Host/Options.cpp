#include "Options.h"

namespace Orvane::Host {

const char* const Usage = R"(Runs a project and tells what happens.

  ./run PROJECT [--target NAME]... [--set NAME=VALUE]... [--show NAME]... [--packages FOLDER]

  --target NAME     run this target; without one, the default target runs
  --set NAME=VALUE  give a variable this value before the run
  --show NAME       print the value of a variable after the run
  --packages FOLDER take the action packages from there, not the built ones

Each level is indented by two blanks:
  == NAME           a target starts
  > ACTION: TITLE   an action starts
  I S W E D         what it says: information, success, warning, error, debug;
  .                 further lines of the same text
  { TITLE  }        a group of messages begins, ends
  < STATUS          the action has ended
At the end: == Succeeded, == Failed or == Stopped, and NAME=VALUE for each --show.

The log of each run is kept beside the project, in a file of its name that ends in .pml8; or in
the folder that a file of its name in .pmlcfg says for this machine and user.

Ctrl+C stops the run and ends the program that it has started. A second one ends everything at once.

Exit codes: 0 succeeded, 1 failed, 8 stopped by the user; 2 wrong arguments, 3 no such project,
5 the output can't be written, 7 the engine failed, 9 the project can't be loaded,
12 a package can't be loaded, 14 a variable can't be set, 21 values for the next run can't be saved,
23 the target has no actions.
)";

TOptions ReadOptions(const std::vector<Text>& arguments) {
  TOptions options;
  for (size_t i = 0; i < arguments.size(); i++) {
    const Text& argument = arguments[i];
    auto value = [&] {
      if (++i == arguments.size()) throw EInvalidOption(argument + u" needs a value");
      return arguments[i];
    };
    if (argument == u"--help") options.Help = true;
    else if (argument == u"--target") options.Targets.push_back(value());
    else if (argument == u"--show") options.Shown.push_back(value());
    else if (argument == u"--packages") options.PackageFolder = value();
    else if (argument == u"--set") {
      const Text setting = value();
      const size_t equals = setting.find(u'=');
      if (equals == Text::npos || equals == 0)
        throw EInvalidOption(u"--set needs NAME=VALUE, not " + setting);
      options.Variables.emplace_back(setting.substr(0, equals), setting.substr(equals + 1));
    } else if (argument.starts_with(u"-")) throw EInvalidOption(u"Unknown option " + argument);
    else if (!options.Project.empty()) throw EInvalidOption(u"One project at a time, not also " + argument);
    else options.Project = argument;
  }
  if (options.Project.empty() && !options.Help) throw EInvalidOption(u"Which project?");
  return options;
}

}  // namespace Orvane::Host
