#pragma once

#include "Libraries/CommandLine/CommandDefinition.h"

namespace Orvane {

// What was wrong with a command line, a line for each fault, and the command that the line named.
class TCommandLineParseResult : public TObject {
public:
  bool GetHasErrors() const { return !FErrors.IsEmpty(); }
  Text GetErrorText() const { return FErrors.GetText(); }
  Text GetCommandName() const { return FCommand ? FCommand->GetName() : Text(); }

  void AddError(std::initializer_list<TextView> parts) { FErrors.Add(Concat(parts)); }
  void SetCommand(Ref<TCommandDefImpl> command) { FCommand = std::move(command); }
  const Ref<TCommandDefImpl>& GetCommand() const { return FCommand; }

private:
  TStrings FErrors;
  Ref<TCommandDefImpl> FCommand;
};

// Hands the arguments of one command line to the registered options:
//
//   build --level:3 -v /log:"a b.txt" project
//
// "/" begins an option only when there is one of that name; else it is the root of a path. With a blank as the
// separator, the value is the next argument.
class TCommandLineParser : public TObject {
public:
  explicit TCommandLineParser(TextView nameValueSeparator) : FNameValueSeparator(nameValueSeparator) {}
  Ref<TCommandLineParseResult> Parse();  // those of this process
  Ref<TCommandLineParseResult> Parse(const std::vector<Text>& values);

private:
  // The arguments of the command line, or of a file that it names.
  struct TArguments {
    const std::vector<Text>& Values;
    size_t Next = 0;
    Ref<TCommandDefImpl> Command;
  };
  void ParseValues(const std::vector<Text>& values);
  void TakeOption(const Text& argument, TextView text, TArguments& arguments);
  void TakeWord(const Text& word, TArguments& arguments);
  void TakeOptionFile(const Text& fileName);
  void Invoke(TOptionDefinition& option, TextView name, const Text& value);
  void CheckRequired(const TCommandDefImpl& command);
  void CheckRequiredWords(const TCommandDefImpl& command);

  std::optional<TextView> OptionText(TextView argument, const TCommandDefImpl& command) const;
  Text TakeNextValue(const TOptionDefinition* option, TArguments& arguments) const;
  bool TakesNextArgument() const { return FNameValueSeparator == u" "; }

  const Text FNameValueSeparator;
  Ref<TCommandLineParseResult> FResult;
  size_t FUnnamedIndex = 0;
  int FFileDepth = 0;
};

}  // namespace Orvane
