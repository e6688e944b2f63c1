#include "Core/CustomActions/Definitions/ScriptDef.h"

#include "Core/CustomActions/Definitions/DefinitionScripts.h"

namespace Orvane {

void TPMScriptCode::SetText(TextView value) {
  if (FText == value) return;
  FText = value;
  FValidLanguage.clear();
}

void TPMScriptCode::Validate(TextView name, const TScriptFrame& frame, TextView language,
                             std::vector<Text>& messages) const {
  if (!FValidLanguage.empty() && SameText(FValidLanguage, language)) return;
  if (CheckDefinitionScript(name, frame, FText, language, messages)) FValidLanguage = language;
}

void TPMUserScriptDef::Validate(TextView language, std::vector<Text>& messages) const {
  std::vector<Text> names;
  for (auto& param : Params) names.push_back(param.Name);
  Code.Validate(Name, FrameOf(language, ScriptType, Name, names), language, messages);
}

}  // namespace Orvane
