#include "Core/CustomActions/Definitions/PropertyPageDef.h"

#include "Core/CustomActions/Definitions/DefinitionScripts.h"

namespace Orvane {
namespace {

TPMUserScriptDef PageScript(TPMPropertyPageKind kind, TextView name, TPMScriptType type) {
  switch (kind) {
    case TPMPropertyPageKind::pkAction:
      return {Text(name), type, {{u"Action"}, {u"Page"}, {u"Properties"}}};
    case TPMPropertyPageKind::pkOptions:
      return {Text(name), type, {{u"Page"}, {u"Properties"}}};
    case TPMPropertyPageKind::pkShared:
      return {Text(name), type, {{u"Page"}, {u"Properties"}, {u"Action"}}};
    case TPMPropertyPageKind::pkProxy:
      break;
  }
  return {};
}

}  // namespace

void TPMUserActionControlEventDef::Validate(TextView language, std::vector<Text>& messages) const {
  if (SameText(language, u"PowerShell")) return;  // no engine can check these
  const Text name = ControlName + Name;
  Code.Validate(name, FrameOf(language, TPMScriptType::stProcedure, name, Parameters), language, messages);
}

TPMUserActionPropertyPageDef::TPMUserActionPropertyPageDef(TPMPropertyPageKind kind, Text name)
    : Kind(kind),
      Name(std::move(name)),
      ReadDataScript(PageScript(kind, u"ReadData", TPMScriptType::stProcedure)),
      WriteDataScript(PageScript(kind, u"WriteData", TPMScriptType::stProcedure)),
      ValidateScript(PageScript(kind, u"Validate", TPMScriptType::stFunction)) {}

void TPMUserActionPropertyPageDef::RenameControls(const std::vector<std::pair<Text, Text>>& newNames) {
  for (auto& [from, to] : newNames)
    for (auto& event : ControlEvents)
      if (event.ControlName == from) event.ControlName = to;
}

void TPMUserActionPropertyPageDef::Validate(TextView actionLanguage, std::vector<Text>& messages) const {
  if (IsProxy()) return;
  const TextView language = Kind == TPMPropertyPageKind::pkAction ? actionLanguage : ScriptLanguage;
  if (Trim(Name).empty()) messages.push_back(u"Property Page name is blank");
  for (auto* script : {&ReadDataScript, &WriteDataScript, &ValidateScript})
    script->Validate(language, messages);
  for (auto& event : ControlEvents) event.Validate(language, messages);
}

}  // namespace Orvane
