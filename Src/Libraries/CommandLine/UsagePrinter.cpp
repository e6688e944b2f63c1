/*
 * Writes the usage text line by line through the caller's proc. It holds no state: tab, width and
 * separator are read from the registry whenever they are needed. The program-wide form prints the
 * command list, if there is one, and then passes the default command to the form for a single
 * command, which prints options and examples. Names stand in a left column, and wrapped
 * descriptions start at the tab.
 */
#include "Libraries/CommandLine/OptionsRegistry.h"
#include "Libraries/CommandLine/TextColumns.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Path.h"

#include <algorithm>

namespace Orvane {
namespace {

using TRegistry = TOptionsRegistry;
using TLineProc = TRegistry::TLineProc;

constexpr int LeastDescriptionWidth = 10;

Text ProgramName() {
  // The link leads to the running binary, so the name is that of the file on disk and not what the
  // caller passed as argv[0].
  return LowerAscii(Path::ChangeExtension(Path::Name(FileSystem::Canonical(u"/proc/self/exe")), {}));
}

// What is left for descriptions, without a margin.
int DescriptionWidth(int margin) {
  // The unqualified call is the free function that asks the terminal. Without a terminal it gives
  // INT_MAX, so descriptions then aren't wrapped.
  const int width = TRegistry::GetConsoleWidth() > 0 ? TRegistry::GetConsoleWidth() : GetConsoleWidth();
  // With 40 columns, a tab of 35 and a margin of 1, only 4 would be left; 10 is used instead, and
  // lines may run past the edge.
  return std::max(width - TRegistry::GetDescriptionTab() - margin, LeastDescriptionWidth);
}

// The description stands beside the name, each further line below its first.
void PrintColumns(Text left, const std::vector<Text>& description, const TLineProc& proc) {
  const auto tab = size_t(std::max(TRegistry::GetDescriptionTab(), 0));
  if (description.empty()) return proc(left);
  // This only pads. With a tab of 35, a left part of 40 characters keeps its length and pushes the
  // first description line to the right, while further lines still start at 35.
  if (left.size() < tab) left.resize(tab, u' ');
  proc(left + description[0]);
  for (size_t i = 1; i < description.size(); i++) proc(Text(tab, u' ') + description[i]);
}

Text OptionColumn(const TOptionDefinition& option) {
  // For example, "verbose" with the short name "v" and a value gives " -verbose|-v:<verbose>" when
  // the separator is ":", followed by the mark or two blanks.
  Text column =
      option.GetIsUnnamed() ? Concat({u" <", option.GetShortName(), u">"}) : u" -" + option.GetLongName();
  if (!option.GetIsUnnamed() && !option.GetShortName().empty()) column += u"|-" + option.GetShortName();
  if (option.GetHasValue())
    column += Concat({TRegistry::GetNameValueSeparator(), u"<", option.GetLongName(), u">"});
  return column + (option.GetMarked() ? u" +" : u"  ");
}

void PrintOptions(const TCommandDefImpl& command, const TLineProc& proc) {
  command.EmumerateCommandOptions([&](const Ref<TOptionDefinition>& option) {
    const auto help = WrapText(option->GetHelpText(), DescriptionWidth(1), u"\t ,-");
    PrintColumns(OptionColumn(*option), help, proc);
    // Help that took several lines is set off by an empty line; options with one line of help stay
    // close together.
    if (help.size() > 1) proc({});
  });
}

void PrintExamples(const TStrings& examples, const TLineProc& proc) {
  if (examples.IsEmpty()) return;
  proc({});
  proc(u"Examples :");
  for (auto& example : examples) {
    proc({});
    proc(Concat({u"  ", ProgramName(), u" ", example.String}));
  }
}

}  // namespace

void TOptionsRegistry::PrintUsage(const TLineProc& proc, bool printDefaultUsage) {
  proc({});
  const bool hasCommands = HasCommands();
  if (!hasCommands && printDefaultUsage) {
    proc({});
    proc(Concat({u"Usage : ", ProgramName(), u" [options]"}));
  }
  // Once commands exist, this heading is printed whatever printDefaultUsage says; the flag matters
  // only for a program without commands.
  if (hasCommands) {
    proc(Concat({u"Usage : ", ProgramName(), u" [command] [options]"}));
    proc({});
    proc(u"Commands :");
    EnumerateCommands([&](const Text& name, const Text& description) {
      PrintColumns(u' ' + name, WrapText(description, DescriptionWidth(2), u" -\t"), proc);
      proc({});
    });
  }
  PrintUsage(GetDefaultCommand().GetCommand(), proc);
}

void TOptionsRegistry::PrintUsage(TextView commandName, const TLineProc& proc) {
  if (commandName.empty()) return PrintUsage(proc, true);
  if (const auto command = GetCommandByName(commandName)) PrintUsage(command->GetCommand(), proc);
  else proc(Concat({u"Unknown command : ", commandName}));
}

void TOptionsRegistry::PrintUsage(const Ref<TCommandDefImpl>& command, const TLineProc& proc) {
  if (!command->GetIsDefault()) {
    proc(Concat({u"Usage: ", ProgramName(), u" ", command->GetUsage()}));
    proc({});
    proc(command->GetDescription());
    if (!command->GetHelpText().empty()) {
      proc({});
      proc(command->GetHelpText());
    }
  }
  proc({});
  proc(u"Options:");
  PrintOptions(*command, proc);
  // Options without a command can be used with any, so they follow the command's own. For the
  // default command they have just been printed and would appear twice.
  if (!command->GetIsDefault()) PrintOptions(*GetDefaultCommand().GetCommand(), proc);
  PrintExamples(*command->GetExamples(), proc);
}

}  // namespace Orvane
