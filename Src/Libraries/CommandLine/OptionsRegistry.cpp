/*
 * Keeps the process-wide table of named commands, one default command for options that belong to
 * none, and three settings for parsing and usage output. Registration comes first; each Parse then
 * builds a new parser with the separator set at that moment, so a later change touches later
 * parses only. Lookup, enumeration and usage output read the same table.
 */
#include "Libraries/CommandLine/OptionsRegistry.h"

namespace Orvane {
namespace {

SortedNameMap<TCommandDefinition>& CommandDefs() {
  // Made at the first call and never deleted, so static initialisers elsewhere can register
  // commands in any order, and nothing that runs at exit meets a destroyed map.
  static auto& commands = *new SortedNameMap<TCommandDefinition>;
  return commands;
}

const Ref<TCommandDefImpl>& CommandOf(TextView name) {
  const auto found = CommandDefs().find(name);
  // An unknown name throws here, while GetCommandByName answers it with nullopt.
  if (found == CommandDefs().end()) throw Exception(Concat({u"Unknown command : ", name}));
  return found->second.GetCommand();
}

Text NameValueSeparator = u":";
int DescriptionTab = 35;
// A negative width works as 0 does: the usage printer takes this value only when it is above 0.
int ConsoleWidth = 0;

}  // namespace

void TOptionsRegistry::SetNameValueSeparator(Text value) { NameValueSeparator = std::move(value); }
void TOptionsRegistry::SetDescriptionTab(int column) { DescriptionTab = column; }
void TOptionsRegistry::SetConsoleWidth(int width) { ConsoleWidth = width; }
const Text& TOptionsRegistry::GetNameValueSeparator() { return NameValueSeparator; }
int TOptionsRegistry::GetDescriptionTab() { return DescriptionTab; }
int TOptionsRegistry::GetConsoleWidth() { return ConsoleWidth; }

Ref<TCommandLineParseResult> TOptionsRegistry::Parse() {
  return Make<TCommandLineParser>(NameValueSeparator)->Parse();
}

Ref<TCommandLineParseResult> TOptionsRegistry::Parse(const std::vector<Text>& values) {
  return Make<TCommandLineParser>(NameValueSeparator)->Parse(values);
}

const TCommandDefinition& TOptionsRegistry::GetDefaultCommand() {
  // This command is not in CommandDefs(), so HasCommands and EnumerateCommands don't count it, and
  // Clear has to empty it separately.
  static const auto& command =
      *new TCommandDefinition(Make<TCommandDefImpl>(TCommandDefImpl::TTexts(), false, true));
  return command;
}

Ref<TOptionDefinition> TOptionsRegistry::RegisterOption(Text longName, Text shortName, Text helpText,
                                                        TOptionTarget target) {
  return GetDefaultCommand().RegisterOption(std::move(longName), std::move(shortName), std::move(helpText),
                                            std::move(target));
}

Ref<TOptionDefinition> TOptionsRegistry::RegisterUnNamedOption(Text name, Text helpText, TOptionTarget target) {
  return GetDefaultCommand().RegisterUnNamedOption(std::move(name), std::move(helpText), std::move(target));
}

Ref<TOptionDefinition> TOptionsRegistry::RegisterOptionFile(Text longName, Text shortName, Text helpText) {
  return GetDefaultCommand().RegisterOptionFile(std::move(longName), std::move(shortName), std::move(helpText));
}

TCommandDefinition TOptionsRegistry::RegisterCommand(const Text& name, Text alias, Text description,
                                                     Text helpString, Text usage, bool visible) {
  const TCommandDefinition command(
      Make<TCommandDefImpl>(TCommandDefImpl::TTexts{name, std::move(alias), std::move(description),
                                                    std::move(helpString), std::move(usage)},
                            visible));
  // emplace leaves an existing entry alone, so when a name is registered twice the second call
  // throws and the first command stays in place.
  if (!CommandDefs().emplace(name, command).second)
    throw EListError(Concat({u"There is a command \"", name, u"\" already"}));
  return command;
}

std::optional<TCommandDefinition> TOptionsRegistry::GetCommandByName(TextView name) {
  const auto found = CommandDefs().find(name);
  return found == CommandDefs().end() ? std::nullopt : std::optional(found->second);
}

bool TOptionsRegistry::HasCommands() { return !CommandDefs().empty(); }

void TOptionsRegistry::Clear() {
  // The default command sits in a static that is never replaced, so it is emptied in place, while
  // named commands are dropped from the table. Separator, tab and width keep their values.
  GetDefaultCommand().GetCommand()->Clear();
  CommandDefs().clear();
}

void TOptionsRegistry::EnumerateCommands(const std::function<void(const Ref<TCommandDefImpl>&)>& proc) {
  // proc runs while the map is being walked, so it must not call Clear.
  for (auto& [name, command] : CommandDefs())
    if (command.GetCommand()->GetVisible()) proc(command.GetCommand());
}

void TOptionsRegistry::EnumerateCommands(const std::function<void(const Text&, const Text&)>& proc) {
  // Goes through the other overload, so hidden commands are left out here too. The lambda's single
  // parameter is what selects that overload.
  EnumerateCommands(
      [&](const Ref<TCommandDefImpl>& command) { proc(command->GetName(), command->GetDescription()); });
}

void TOptionsRegistry::EmumerateCommandOptions(TextView commandName,
                                               const std::function<void(const Ref<TOptionDefinition>&)>& proc) {
  // Visibility isn't looked at here, so the options of a hidden command can be listed by its name.
  CommandOf(commandName)->EmumerateCommandOptions(proc);
}

void TOptionsRegistry::EmumerateCommandOptions(
    TextView commandName, const std::function<void(const Text&, const Text&, const Text&)>& proc) {
  CommandOf(commandName)->EmumerateCommandOptions(proc);
}

}  // namespace Orvane
