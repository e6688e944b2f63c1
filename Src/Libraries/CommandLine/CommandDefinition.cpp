#include "Libraries/CommandLine/CommandDefinition.h"

#include <algorithm>

namespace Orvane {

TOptionDefinition::TOptionDefinition(TOptionKind kind, Text longName, Text shortName, Text helpText,
                                     TOptionTarget target)
    : FKind(kind), FLongName(std::move(longName)), FShortName(std::move(shortName)),
      FHelpText(std::move(helpText)), FTarget(std::move(target)) {}

Ref<TOptionDefinition> TOptionDefinition::Required() {
  FRequired = true;
  return this;
}

Ref<TOptionDefinition> TOptionDefinition::Marked() {
  FMarked = true;
  return this;
}

void TOptionDefinition::Invoke(const Text& value) {
  FWasFound = true;
  FTarget.Set(value);
}

TCommandDefImpl::TCommandDefImpl(TTexts texts, bool visible, bool isDefault)
    : FTexts(std::move(texts)), FVisible(visible), FIsDefault(isDefault) {}

void TCommandDefImpl::AddOption(const Ref<TOptionDefinition>& option) {
  if (option->GetIsUnnamed()) {
    FUnnamedOptions.push_back(option);
    return;
  }
  FRegisteredOptions.push_back(option);
  FOptionsLookup[option->GetLongName()] = option;
  if (!option->GetShortName().empty()) FOptionsLookup[option->GetShortName()] = option;
}

Ref<TOptionDefinition> TCommandDefImpl::TryGetOption(TextView name) const {
  const auto found = FOptionsLookup.find(name);
  return found == FOptionsLookup.end() ? nullptr : found->second;
}

void TCommandDefImpl::Clear() {
  FOptionsLookup.clear();
  FUnnamedOptions.clear();
  FRegisteredOptions.clear();
}

TOptionList TCommandDefImpl::GetAllRegisteredOptions() const {
  TOptionList options = FUnnamedOptions;
  options.insert(options.end(), FRegisteredOptions.begin(), FRegisteredOptions.end());
  return options;
}

void TCommandDefImpl::EmumerateCommandOptions(
    const std::function<void(const Ref<TOptionDefinition>&)>& proc) const {
  TOptionList options = GetAllRegisteredOptions();
  std::ranges::stable_sort(options, [](const auto& a, const auto& b) {
    return CompareText(a->GetLongName(), b->GetLongName()) < 0;
  });
  for (auto& option : options) proc(option);
}

void TCommandDefImpl::EmumerateCommandOptions(
    const std::function<void(const Text&, const Text&, const Text&)>& proc) const {
  EmumerateCommandOptions([&](const Ref<TOptionDefinition>& option) {
    proc(option->GetLongName(), option->GetShortName(), option->GetHelpText());
  });
}

Ref<TOptionDefinition> TCommandDefinition::RegisterOption(Text longName, Text shortName, Text helpText,
                                                          TOptionTarget target) const {
  auto option = Make<TOptionDefinition>(TOptionKind::Named, std::move(longName), std::move(shortName),
                                        std::move(helpText), std::move(target));
  FCommandDef->AddOption(option);
  return option;
}

Ref<TOptionDefinition> TCommandDefinition::RegisterUnNamedOption(Text name, Text helpText,
                                                                 TOptionTarget target) const {
  auto option = Make<TOptionDefinition>(TOptionKind::Unnamed, Text(), std::move(name), std::move(helpText),
                                        std::move(target));
  FCommandDef->AddOption(option);
  return option;
}

Ref<TOptionDefinition> TCommandDefinition::RegisterOptionFile(Text longName, Text shortName, Text helpText) const {
  auto option = Make<TOptionDefinition>(TOptionKind::OptionFile, std::move(longName), std::move(shortName),
                                        std::move(helpText), [](const Text&) {});  // the parser reads it
  FCommandDef->AddOption(option);
  return option;
}

}  // namespace Orvane
