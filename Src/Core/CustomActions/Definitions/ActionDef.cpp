#include "Core/CustomActions/Definitions/ActionDef.h"

#include "Core/Actions/DefaultActionScripts.h"
#include "Core/CustomActions/Definitions/DefinitionChecks.h"
#include "Core/CustomActions/Definitions/DefinitionScripts.h"
#include "Core/CustomActions/Definitions/NamedDefinitions.h"
#include "Core/CustomActions/Definitions/PackageDef.h"
#include "Core/CustomActions/Running/EventScripts.h"
#include "Core/Variables/Expanded.h"

namespace Orvane {
namespace {

using enum TPMUserActionImplType;

constexpr TextView ActionNameReference = u"{Action Name}";

bool IsWrittenAsScripts(TPMUserActionImplType type) { return type == atScript || type == atRuntimeScript; }

Text ReplaceIgnoringCase(Text text, TextView part, TextView by) {
  for (size_t at = 1; (at = PosText(part, text, at)); at += by.size()) text.replace(at - 1, part.size(), by);
  return text;
}

// What a description shows for a property.
Text ShownDefaultOf(const TPMUserActionPropertyDef& property) {
  if (!property.DefaultValue.empty())
    return property.IsEncrypted ? Text(cHiddenSecret) : property.DefaultValue;
  switch (property.Type) {
    case TPMUserActionPropertyType::ptInteger:
      return u"0";
    case TPMUserActionPropertyType::ptBoolean:
      return u"False";
    case TPMUserActionPropertyType::ptDateTime:
      return Variant(TDateTime(0)).ToText();
    case TPMUserActionPropertyType::ptDouble:
      return u"0.0";
    default:
      return {};
  }
}

TPMUserScriptDef NewCommonScript(TextView language) {
  TPMUserScriptDef script{u"CommonScript", TPMScriptType::stStandalone};
  script.Code.SetText(Concat({CommentTokenOf(language),
                              u"Any script in here is available to the other script events for this action",
                              language == u"PowerShell" ? u", however not the UI events!" : u""}));
  return script;
}

}  // namespace

void TPMUserActionEventDef::Validate(std::vector<Text>& messages) const {
  CheckScriptName(Name, Kind, messages);
}

void TPMUserActionDef::ChangeImplType(TPMUserActionImplType value) {
  if (ActionImplType == value) return;
  ActionImplType = value;
  if (!IsWrittenAsScripts(value)) Scripts.clear();
}

void TPMUserActionDef::ChangeBaseType(TPMUserActionBaseType value) {
  if (BaseType == value && !Scripts.empty()) return;
  BaseType = value;
  ResetScripts();
}

const Text& TPMUserActionDef::GetUIScriptLanguage() const {
  if (ActionImplType == atScript) return ScriptLanguage;
  return UIScriptLanguage.empty() && ActionImplType != atRuntimeScript ? ScriptLanguage : UIScriptLanguage;
}

void TPMUserActionDef::SetUIScriptLanguage(const Text& value) {
  (ActionImplType == atScript ? ScriptLanguage : UIScriptLanguage) = value;
}

// ---- Scripts ----

void TPMUserActionDef::ResetScripts() {
  Scripts.clear();
  if (IsWrittenAsScripts(ActionImplType)) {
    Scripts = EventScriptsOf(BaseType);
    const Text kind = EnumInfo::Of<TPMUserActionBaseType>().NameOf(int64_t(BaseType));
    auto& texts = PMDefaultActionScriptProvider();
    for (auto& script : Scripts)
      script.Code.SetText(texts.GetDefaultScript(ScriptLanguage, kind, script.Name));
  }
  Scripts.push_back(NewCommonScript(ScriptLanguage));
}

void TPMUserActionDef::PutScript(TextView name, TPMScriptType type, TextView text) {
  auto own = std::ranges::find(Scripts, name, &TPMUserScriptDef::Name);
  if (own == Scripts.end()) own = Scripts.insert(own, {Text(name), type, EventParametersOf(BaseType, name)});
  own->Code.SetText(text);
}

Text TPMUserActionDef::GetCommonScriptText() const {
  std::vector<Text> texts;
  for (auto& script : Scripts)
    if (script.ScriptType == TPMScriptType::stStandalone) texts.push_back(script.Code.GetText());
  return Join(texts, CrLf);  // a comment at the end of one mustn't swallow the next
}

// ---- For designers ----

Text TPMUserActionDef::GetDescriptionText() const {
  if (DescriptionFormat.empty()) return Name;
  Text text = ReplaceIgnoringCase(DescriptionFormat, ActionNameReference, Name);
  for (auto& property : Properties)
    text = ReplaceIgnoringCase(text, Concat({u"{", property.Name, u"}"}), ShownDefaultOf(property));
  return ReplaceAll(text, CrLf, u" ");
}

std::vector<const TPMUserActionPropertyPageDef*> TPMUserActionDef::ResolveSharedPages(
    const TPMUserActionPackageDef& package) const {
  std::vector<const TPMUserActionPropertyPageDef*> pages;
  for (auto& page : PropertyPages)
    if (auto* shown = page.IsProxy() ? FindNamed(package.SharedPages, page.Name) : &page)
      pages.push_back(shown);
  return pages;
}

// ---- Validation ----

void TPMUserActionDef::Validate(std::vector<Text>& messages) const {
  if (Trim(Name).empty()) messages.push_back(u"Action name is blank");
  if (ActionID.empty()) messages.push_back(u"Action ID is blank");
  ValidateParts(Properties, u"property", messages);
  ValidateParts(Events, u"event", messages);
  if (ActionImplType == atDotNet && !PropertyPageFactory.empty() && !PropertyPages.empty())
    messages.push_back(
        u"Property pages cannot be loaded from both a Property Page Factory Class and also from Taskbench.");
  ValidateDescriptionFormat(messages);
  ValidateParts(PropertyPages, u"property page", messages, GetUIScriptLanguage());
  for (auto& script : Scripts) script.Validate(ScriptLanguage, messages);
}

void TPMUserActionDef::ValidateDescriptionFormat(std::vector<Text>& messages) const {
  const TextView format = DescriptionFormat;
  for (size_t at = format.find(u'{'); at != TextView::npos; at = format.find(u'{', at)) {
    const TextView rest = format.substr(++at);
    if (rest.starts_with(u'?')) continue;
    const size_t end = rest.find(u'}');
    if (end == TextView::npos) {
      messages.push_back(Concat({u"Unterminated property name in Format string : ", rest}));
      return;
    }
    const TextView name = rest.substr(0, end);
    if (!SameText(name, u"Action Name") && !FindNamed(Properties, name))
      messages.push_back(Concat({u"Property not found from format string : ", name}));
    at += end;
  }
}

}  // namespace Orvane
