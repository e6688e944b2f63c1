#pragma once

#include "Libraries/CommandLine/CommandLineParser.h"

#include <optional>

namespace Orvane {

// The commands and options of this program. A host declares them, and then lets the command line be read:
//
//   TOptionsRegistry::RegisterOption(u"verbose", u"v", u"tell more", options.Verbose);
//   auto result = TOptionsRegistry::Parse();
//
// It is for one thread alone.
class TOptionsRegistry {
public:
  using TLineProc = std::function<void(const Text& line)>;

  // Options without a command, which stand behind any.
  static Ref<TOptionDefinition> RegisterOption(Text longName, Text shortName, Text helpText, TOptionTarget target);
  static Ref<TOptionDefinition> RegisterUnNamedOption(Text name, Text helpText, TOptionTarget target);
  static Ref<TOptionDefinition> RegisterOptionFile(Text longName, Text shortName, Text helpText);

  static TCommandDefinition RegisterCommand(const Text& name, Text alias, Text description, Text helpString,
                                            Text usage, bool visible = true);
  static std::optional<TCommandDefinition> GetCommandByName(TextView name);
  static const TCommandDefinition& GetDefaultCommand();
  static void Clear();

  // Bad input never raises: the result tells of it.
  static Ref<TCommandLineParseResult> Parse();
  static Ref<TCommandLineParseResult> Parse(const std::vector<Text>& values);

  // The usage, line by line: of the program, or of a command.
  static void PrintUsage(const TLineProc& proc, bool printDefaultUsage = true);
  static void PrintUsage(TextView commandName, const TLineProc& proc);
  static void PrintUsage(const Ref<TCommandDefImpl>& command, const TLineProc& proc);

  // The visible commands, in the order of their names.
  static void EnumerateCommands(const std::function<void(const Ref<TCommandDefImpl>&)>& proc);
  static void EnumerateCommands(const std::function<void(const Text& name, const Text& description)>& proc);
  // These raise for a command that isn't there.
  static void EmumerateCommandOptions(TextView commandName,
                                      const std::function<void(const Ref<TOptionDefinition>&)>& proc);
  static void EmumerateCommandOptions(
      TextView commandName,
      const std::function<void(const Text& longName, const Text& shortName, const Text& help)>& proc);

  static void SetNameValueSeparator(Text value);  // ":"; after a blank, the value is the next argument
  static void SetDescriptionTab(int column);      // where descriptions begin
  static void SetConsoleWidth(int width);         // 0: as wide as the console is
  static const Text& GetNameValueSeparator();
  static int GetDescriptionTab();
  static int GetConsoleWidth();

private:
  static bool HasCommands();
};

}  // namespace Orvane
