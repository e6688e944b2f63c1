#include "Libraries/CommandLine/CommandLineParser.h"

#include "Libraries/CommandLine/OptionsRegistry.h"
#include "Runtime/Encoding.h"
#include "Runtime/FileSystem.h"

namespace Orvane {
namespace {

constexpr int MaximumFileDepth = 10;

Ref<TOptionDefinition> FindOption(TextView name, const TCommandDefImpl& command) {
  auto option = command.TryGetOption(name);
  return option ? option : TOptionsRegistry::GetDefaultCommand().GetCommand()->TryGetOption(name);
}

TextView WithoutQuotes(TextView value) {
  constexpr TextView quotes = u"\"'";
  const bool isQuoted = value.size() >= 2 && quotes.find(value.front()) != TextView::npos &&
                        quotes.find(value.back()) != TextView::npos;
  return isQuoted ? value.substr(1, value.size() - 2) : value;
}

std::vector<Text> ReadArguments(const Text& fileName) {
  const Bytes content = FileSystem::ReadFile(fileName);
  const TEncoding& encoding = TEncoding::Detect(content);
  const size_t mark = BytesView(content).starts_with(encoding.Preamble()) ? encoding.Preamble().size() : 0;
  const Text text = encoding.GetString(BytesView(content).substr(mark));
  const auto lines = SplitLines(text);
  return {lines.begin(), lines.end()};
}

}  // namespace

Ref<TCommandLineParseResult> TCommandLineParser::Parse() {
  auto arguments = Split(FromUtf8(FileSystem::ReadFile(u"/proc/self/cmdline")), u'\0');
  arguments.pop_back();  // there is a zero behind the last one too
  arguments.erase(arguments.begin());
  return Parse(arguments);
}

Ref<TCommandLineParseResult> TCommandLineParser::Parse(const std::vector<Text>& values) {
  FResult = Make<TCommandLineParseResult>();
  ParseValues(values);
  const auto& defaults = *TOptionsRegistry::GetDefaultCommand().GetCommand();
  CheckRequired(defaults);
  CheckRequiredWords(defaults);
  if (const auto& command = FResult->GetCommand()) {
    CheckRequiredWords(*command);
    CheckRequired(*command);
  }
  return FResult;
}

void TCommandLineParser::ParseValues(const std::vector<Text>& values) {
  TArguments arguments{.Values = values, .Command = TOptionsRegistry::GetDefaultCommand().GetCommand()};
  while (arguments.Next < values.size()) {
    const Text& argument = values[arguments.Next++];
    if (argument.empty()) continue;
    if (const auto option = OptionText(argument, *arguments.Command)) TakeOption(argument, *option, arguments);
    else TakeWord(argument, arguments);
  }
}

// What stands behind the mark that makes this argument an option, if it is one.
std::optional<TextView> TCommandLineParser::OptionText(TextView argument,
                                                       const TCommandDefImpl& command) const {
  if (argument.starts_with(u"--")) return argument.substr(2);
  if (argument.starts_with(u'-') || argument.starts_with(u'@')) return argument.substr(1);
  if (!argument.starts_with(u'/')) return std::nullopt;
  const TextView text = argument.substr(1);
  return FindOption(text.substr(0, text.find(FNameValueSeparator)), command) ? std::optional(text) : std::nullopt;
}

void TCommandLineParser::TakeWord(const Text& word, TArguments& arguments) {
  if (arguments.Command->GetIsDefault()) {
    if (const auto command = TOptionsRegistry::GetCommandByName(word)) {
      arguments.Command = command->GetCommand();
      FResult->SetCommand(arguments.Command);
      FUnnamedIndex = 0;
      return;
    }
  }
  const auto& options = arguments.Command->GetUnNamedOptions();
  if (FUnnamedIndex == options.size()) return FResult->AddError({u"Unknown option : ", word});
  TOptionDefinition& option = *options[FUnnamedIndex++];
  Invoke(option, option.GetShortName(), word);
}

void TCommandLineParser::TakeOption(const Text& argument, TextView text, TArguments& arguments) {
  const size_t nameEnd = TakesNextArgument() ? TextView::npos : text.find(FNameValueSeparator);
  const TextView name = text.substr(0, nameEnd);
  const auto option = FindOption(name, *arguments.Command);
  Text value;
  if (TakesNextArgument()) value = TakeNextValue(option.Get(), arguments);
  else if (nameEnd != TextView::npos) value = WithoutQuotes(text.substr(nameEnd + FNameValueSeparator.size()));

  if (!option) return FResult->AddError({u"Unknown command line option : ", argument});
  if (option->GetHasValue() && value.empty())
    return FResult->AddError(
        {u"Option [", name, u"] expected a following ", FNameValueSeparator, u"<value> but none was found"});
  Invoke(*option, name, value);
  if (option->GetIsOptionFile()) TakeOptionFile(value);
}

// An option that can do without a value takes only one that can't be anything else.
Text TCommandLineParser::TakeNextValue(const TOptionDefinition* option, TArguments& arguments) const {
  if (arguments.Next == arguments.Values.size()) return {};
  const Text& next = arguments.Values[arguments.Next];
  if (OptionText(next, *arguments.Command) || (option && !option->GetHasValue() && !IsBoolean(next))) return {};
  arguments.Next++;
  return next;
}

void TCommandLineParser::Invoke(TOptionDefinition& option, TextView name, const Text& value) {
  try {
    option.Invoke(value);
  } catch (const Exception& error) {
    FResult->AddError({u"Error setting option : ", name, u" to ", value, u" : ", error.Message()});
  }
}

void TCommandLineParser::TakeOptionFile(const Text& fileName) {
  if (!FileSystem::FileExists(fileName))
    return FResult->AddError({u"Parameter File [", fileName, u"] does not exist"});
  FFileDepth++;
  try {
    if (FFileDepth > MaximumFileDepth) throw Exception(u"Parameter files name each other too deeply");
    ParseValues(ReadArguments(fileName));
  } catch (const Exception& error) {
    FResult->AddError({u"Error parsing Parameter File [", fileName, u"] : ", error.Message()});
  }
  FFileDepth--;
}

void TCommandLineParser::CheckRequired(const TCommandDefImpl& command) {
  for (auto& option : command.GetRegisteredOptions())
    if (option->GetRequired() && !option->GetWasFound())
      FResult->AddError({u"Required option [", option->GetLongName(), u"] was not specified"});
}

// Only the first missing word is told: the others would have stood behind it.
void TCommandLineParser::CheckRequiredWords(const TCommandDefImpl& command) {
  for (auto& option : command.GetUnNamedOptions()) {
    if (!option->GetRequired() || option->GetWasFound()) continue;
    return FResult->AddError({u"Required parameter <", option->GetShortName(), u"> was not specified"});
  }
}

}  // namespace Orvane
