#pragma once

#include "Libraries/CommandLine/OptionTarget.h"
#include "Runtime/NameMap.h"
#include "Runtime/Object.h"
#include "Runtime/Strings.h"

namespace Orvane {

class TCommandDefImpl;
class TOptionDefinition;

enum class TOptionKind {
  Named,
  Unnamed,     // a plain word, found by its place among the others
  OptionFile,  // names a file with further arguments, one a line
};

// Hosts get these from the Register… functions, and add to them:
//
//   command.RegisterOption(u"level", u"l", u"how much is said", options.Level)->Required();
class TOptionDefinition : public TObject {
public:
  TOptionDefinition(TOptionKind kind, Text longName, Text shortName, Text helpText, TOptionTarget target);

  Ref<TOptionDefinition> Required();
  Ref<TOptionDefinition> Marked();  // a "+" in the usage, whose meaning is the host's

  const Text& GetLongName() const { return FLongName; }
  const Text& GetShortName() const { return FShortName; }  // how messages call an unnamed option
  const Text& GetHelpText() const { return FHelpText; }
  bool GetHasValue() const { return FKind != TOptionKind::Unnamed && FTarget.NeedsValue(); }
  bool GetRequired() const { return FRequired; }
  bool GetMarked() const { return FMarked; }
  bool GetIsOptionFile() const { return FKind == TOptionKind::OptionFile; }
  bool GetIsUnnamed() const { return FKind == TOptionKind::Unnamed; }

  void Invoke(const Text& value);
  bool GetWasFound() const { return FWasFound; }

private:
  const TOptionKind FKind;
  const Text FLongName, FShortName, FHelpText;
  const TOptionTarget FTarget;
  bool FRequired = false, FMarked = false, FWasFound = false;
};

using TOptionList = std::vector<Ref<TOptionDefinition>>;

// A command and its options.
class TCommandDefImpl : public TObject {
public:
  struct TTexts {
    Text Name, Alias, Description, HelpText, Usage;
  };
  explicit TCommandDefImpl(TTexts texts, bool visible, bool isDefault = false);

  const Text& GetName() const { return FTexts.Name; }
  const Text& GetAlias() const { return FTexts.Alias; }
  const Text& GetDescription() const { return FTexts.Description; }
  const Text& GetHelpText() const { return FTexts.HelpText; }
  const Text& GetUsage() const { return FTexts.Usage; }
  bool GetVisible() const { return FVisible; }
  bool GetIsDefault() const { return FIsDefault; }
  Ref<TStrings> GetExamples() { return {&FExamples, *this}; }

  void AddOption(const Ref<TOptionDefinition>& option);
  Ref<TOptionDefinition> TryGetOption(TextView name) const;  // by either name; nothing when there is none
  bool HasOption(TextView name) const { return bool(TryGetOption(name)); }
  void Clear();  // all options

  const TOptionList& GetRegisteredOptions() const { return FRegisteredOptions; }
  const TOptionList& GetUnNamedOptions() const { return FUnnamedOptions; }
  TOptionList GetAllRegisteredOptions() const;  // the unnamed ones first
  // In the order of their long names.
  void EmumerateCommandOptions(const std::function<void(const Ref<TOptionDefinition>&)>& proc) const;
  void EmumerateCommandOptions(
      const std::function<void(const Text& longName, const Text& shortName, const Text& help)>& proc) const;

private:
  const TTexts FTexts;
  const bool FVisible, FIsDefault;
  NameMap<Ref<TOptionDefinition>> FOptionsLookup;
  TOptionList FUnnamedOptions, FRegisteredOptions;
  TStrings FExamples;
};

// A command as hosts see it, who declare its options here.
class TCommandDefinition {
public:
  explicit TCommandDefinition(Ref<TCommandDefImpl> command) : FCommandDef(std::move(command)) {}

  const Text& GetName() const { return FCommandDef->GetName(); }
  const Text& GetAlias() const { return FCommandDef->GetAlias(); }
  const Text& GetDescription() const { return FCommandDef->GetDescription(); }
  const Text& GetUsage() const { return FCommandDef->GetUsage(); }
  Ref<TStrings> GetExamples() const { return FCommandDef->GetExamples(); }
  bool HasOption(TextView name) const { return FCommandDef->HasOption(name); }
  const Ref<TCommandDefImpl>& GetCommand() const { return FCommandDef; }

  Ref<TOptionDefinition> RegisterOption(Text longName, Text shortName, Text helpText, TOptionTarget target) const;
  Ref<TOptionDefinition> RegisterUnNamedOption(Text name, Text helpText, TOptionTarget target) const;
  Ref<TOptionDefinition> RegisterOptionFile(Text longName, Text shortName, Text helpText) const;

private:
  Ref<TCommandDefImpl> FCommandDef;
};

}  // namespace Orvane
