#pragma once

#include "Core/CustomActions/Definitions/DefinitionTypes.h"

namespace Orvane {

// What stands before and behind the text of a script for it to be a procedure.
struct TScriptFrame {
  Text Header, Footer;
};

// The text of a script. It remembers that it has passed its check, until it changes.
class TPMScriptCode {
public:
  const Text& GetText() const { return FText; }
  void SetText(TextView value);

  // Adds a message when the script can't be compiled. The message calls the script by this name.
  void Validate(TextView name, const TScriptFrame& frame, TextView language,
                std::vector<Text>& messages) const;

private:
  Text FText;
  mutable Text FValidLanguage;  // in which it has passed
};

// A parameter of an event, or of a script.
struct TPMUserActionScriptParamDef {
  static constexpr TextView Kind = u"Parameter";
  Text Name;
  TPMEventParamType ParamType = TPMEventParamType::ptIn;
};

// A script of an action or of a page: what runs at the event after which it is named, or, if it stands alone,
// what all others may use.
struct TPMUserScriptDef {
  Text Name;
  TPMScriptType ScriptType = TPMScriptType::stFunction;
  std::vector<TPMUserActionScriptParamDef> Params = {};
  TPMScriptCode Code = {};

  void Validate(TextView language, std::vector<Text>& messages) const;
};

}  // namespace Orvane
