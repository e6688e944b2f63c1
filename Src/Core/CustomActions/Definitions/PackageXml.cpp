#include "Core/CustomActions/Definitions/PackageXml.h"

#include "Core/CustomActions/Definitions/NamedDefinitions.h"
#include "Core/CustomActions/Definitions/PackageElements.h"
#include "Core/Utils/Xml/XmlHelper.h"
#include "Runtime/Numbers.h"
#include "Runtime/Strings.h"

namespace Orvane {
namespace ActionPackageXml {
namespace {

constexpr TextView ProxyMark = u"sharedpageproxy";

}  // namespace

// A list finds the function for its parts through the namespace of the element, so these are in no unnamed one.

// ---- Properties, events and scripts ----

template <class Element>
void Fill(Element& e, TPMUserActionPropertyDef& property) {
  e.Escaped(u"name", property.Name);
  e.Word(u"type", property.Type);
  e.TrueOnly(u"required", property.IsRequired);
  e.TrueOnly(u"encrypted", property.IsEncrypted);
  if (property.Type == TPMUserActionPropertyType::ptString) {
    int32_t subtype = int32_t(property.StringPropertySubtype);
    e.NumberUnless(u"stringsubtype", 0, subtype);
    const bool isKnown = subtype >= 0 && subtype <= int32_t(TPMStringPropertySubtype::stPMVariable);
    property.StringPropertySubtype = TPMStringPropertySubtype(isKnown ? subtype : 0);
    if (property.StringPropertySubtype == TPMStringPropertySubtype::stFilePath)
      e.Section(u"filefilter", property.FileFilter);
  }
  e.TrueOnly(u"ishidden", property.IsHidden);
  e.TrueOnly(u"isdesigntimereadonly", property.IsReadOnly);
  e.Section(u"description", property.Description);
  e.Section(u"defaultvalue", property.DefaultValue);
  e.Section(u"category", property.Category);
  e.Section(u"alias", property.Alias);
}

template <class Element>
void Fill(Element& e, TPMUserActionScriptParamDef& parameter) {
  e.Escaped(u"name", parameter.Name);
  e.Word(u"type", parameter.ParamType);
}

inline void FillParameters(TElementWriter& e, TPMUserActionEventDef& event) {
  e.List({}, u"parameter", event.Parameters);
}

inline void FillParameters(TElementReader& e, TPMUserActionEventDef& event) {
  for (const TXmlNode& element : e.Node().Elements(u"parameter")) {
    if (!element.HasAttribute(u"name") || !element.HasAttribute(u"type")) continue;
    TPMUserActionScriptParamDef parameter;
    TElementReader reader(element);
    Fill(reader, parameter);
    InsertNamed(event.Parameters, event.Parameters.size(), parameter);
  }
}

template <class Element>
void Fill(Element& e, TPMUserActionEventDef& event) {
  e.Escaped(u"name", event.Name);
  e.Section(u"description", event.Description);
  FillParameters(e, event);
}

template <class Element>
void FillCode(Element& e, TPMScriptCode& code) {
  Text text = code.GetText();
  e.Section(u"scriptcode", text);
  code.SetText(text);
}

template <class Element>
void Fill(Element& e, TPMUserScriptDef& script) {
  e.Raw(u"name", script.Name);
  int32_t type = int32_t(script.ScriptType);
  e.StrictNumber(u"scripttype", type);
  if (type < 0 || type > int32_t(TPMScriptType::stStandalone))
    throw EConvertError(Concat({u"There is no type of scripts ", IntToText(type)}));
  script.ScriptType = TPMScriptType(type);
  FillCode(e, script.Code);
}

// ---- Pages ----

template <class Element>
void Fill(Element& e, TPMUserActionControlEventDef& event) {
  e.Raw(u"name", event.Name);
  e.Raw(u"controlname", event.ControlName);
  TStrings names;
  for (auto& name : event.Parameters) names.Add(name);
  Text parameters = names.GetCommaText();
  e.Raw(u"parameters", parameters);
  names.SetCommaText(parameters);
  event.Parameters = names.Texts();
  FillCode(e, event.Code);
}

inline void FillControls(TElementWriter& e, TPMUserActionPropertyPageDef& page) {
  auto controls = Make<TXmlDocument>();
  if (!controls->LoadText(page.ControlsXMLSource))
    throw Exception(Concat(
        {u"The controls of the page ", page.Name, u" can't be saved : ", controls->GetParseError().Reason}));
  e.Node().Append(controls->Root());
}

inline void FillControls(TElementReader& e, TPMUserActionPropertyPageDef& page) {
  if (auto controls = e.Node().Child(u"controls")) page.ControlsXMLSource = controls.Xml();
}

// The names, types and parameters of these scripts are those of every such page.
inline void FillPageScripts(TElementWriter& e, TPMUserActionPropertyPageDef& page) {
  const TXmlNode scripts = e.Node().AppendElement(u"scripts");
  for (auto* script : {&page.ReadDataScript, &page.WriteDataScript, &page.ValidateScript}) {
    TElementWriter element(scripts.AppendElement(u"script"));
    Fill(element, *script);
  }
}

inline void FillPageScripts(TElementReader& e, TPMUserActionPropertyPageDef& page) {
  for (const TXmlNode& element : e.Node().Child(u"scripts").Elements(u"script"))
    for (auto* script : {&page.ReadDataScript, &page.WriteDataScript, &page.ValidateScript}) {
      TElementReader reader(element);
      if (element.GetAttribute(u"name") == script->Name) FillCode(reader, script->Code);
    }
}

template <class Element>
void Fill(Element& e, TPMUserActionPropertyPageDef& page) {
  e.Escaped(u"name", page.Name);
  if constexpr (Element::IsReading) {
    if (e.Attribute(ProxyMark) && page.Kind == TPMPropertyPageKind::pkAction)
      page = TPMUserActionPropertyPageDef(TPMPropertyPageKind::pkProxy, page.Name);
  } else if (page.IsProxy()) {
    e.Node().SetAttribute(ProxyMark, u"True");
  }
  if (page.IsProxy()) return;
  if (page.Kind != TPMPropertyPageKind::pkAction) e.Raw(u"language", page.ScriptLanguage);
  FillControls(e, page);
  e.ListIfAny(u"controlevents", u"controlevent", page.ControlEvents);
  FillPageScripts(e, page);
}

// ---- Actions ----

inline void FillActionScripts(TElementWriter& e, TPMUserActionDef& action) {
  e.ListIfAny(u"scripts", u"script", action.Scripts);
}

inline void FillActionScripts(TElementReader& e, TPMUserActionDef& action) {
  std::vector<TPMUserScriptDef> scripts;
  e.List(u"scripts", u"script", scripts);
  action.ResetScripts();
  for (auto& script : scripts) action.PutScript(script.Name, script.ScriptType, script.Code.GetText());
}

template <class Element>
void FillNames(Element& e, TPMUserActionDef& action) {
  e.Escaped(u"name", action.Name);
  e.Escaped(u"category", action.Category);
  e.Raw(u"id", action.ActionID);
  e.Raw(u"serialize-as", action.SerializeAs);
  e.Raw(u"progid", action.ProgID);
  e.MinusOneOrZero(u"typeenabled", action.Enabled);
  e.Escaped(u"searchkeywords", action.SearchKeyWords);
  e.NumberUnless(u"codepage", 1, action.CodePage);
  e.RawIfAny(u"propertypagefactory", action.PropertyPageFactory);
  e.RawIfAny(u"assembly", action.Assembly);
  e.Raw(u"descriptionformat", action.DescriptionFormat);
}

template <class Element>
void Fill(Element& e, TPMUserActionDef& action) {
  FillNames(e, action);
  e.Word(u"type", action.ActionImplType);
  e.Word(u"base", action.BaseType);
  e.Number(u"version", action.ActionVersion);
  e.Escaped(u"author", action.Author);
  e.Escaped(u"copyright", action.Copyright);
  e.TrueOrFalse(u"autoincver", action.AutoIncVer);
  e.Raw(u"language", action.ScriptLanguage);
  e.Raw(u"uilanguage", action.UIScriptLanguage);
  e.Escaped(u"quickhelpfilename", action.QuickHelpFilename);
  e.Number(u"helptopicid", action.HelpTopicID);
  e.Section(u"description", action.Description);
  e.RawSection(u"bitmap", action.IconString);
  e.List(u"properties", u"property", action.Properties);
  e.List(u"events", u"event", action.Events);
  e.List(u"propertypages", u"propertypage", action.PropertyPages);
  FillActionScripts(e, action);
}

// ---- What the actions share ----

template <class Element>
void Fill(Element& e, TPMUserPropertySetDef& set) {
  e.Escaped(u"typename", set.Name);
  e.Raw(u"id", set.ID);
  e.Section(u"description", set.Description);
  e.List(u"properties", u"property", set.Properties);
}

template <class Element>
void Fill(Element& e, TPMUserOptionsDef& options) {
  Text location = options.OptionsLocation == TPMOptionsSaveLocation::olUser ? u"USER" : u"MACHINE";
  e.RawSection(u"bitmap", options.IconString);
  e.Raw(u"title", options.OptionTitle);
  e.Raw(u"guid", options.OptionGUID);
  e.Raw(u"category", options.Category);
  e.Raw(u"optionkeyname", options.OptionsKeyName);
  e.StrictNumber(u"framehelptopic", options.OptionsFrameHelpTopic);
  e.Raw(u"optionslocation", location);
  options.OptionsLocation =
      location == u"USER" ? TPMOptionsSaveLocation::olUser : TPMOptionsSaveLocation::olMachine;
  e.Escaped(u"searchkeywords", options.SearchKeyWords);
  e.ListIfAny(u"properties", u"property", options.Properties);
  e.ListIfAny(u"optionpages", u"propertypage", options.OptionPages,
              TPMUserActionPropertyPageDef(TPMPropertyPageKind::pkOptions));
}

inline void WriteCommonScripts(const TXmlNode& element, const TPMUserActionPackageDef& package) {
  if (package.GetCommonScripts().empty()) return;
  const TXmlNode scripts = element.AppendElement(u"CommonScript");
  for (auto& [language, text] : package.GetCommonScripts()) {
    const TXmlNode script = scripts.AppendElement(u"Script");
    script.SetAttribute(u"Language", language);
    script.AppendCData(EscapeValueForXML(text));
  }
}

inline void ReadCommonScripts(const TXmlNode& element, TPMUserActionPackageDef& package) {
  auto read = [&](TextView language, const TXmlNode& script) {
    if (script) package.SetCommonScript(language, UnEscapeForXML(CDataOf(script)));
  };
  // The first two are of old files.
  read(u"VBScript", element.Child(u"CommonVBScript"));
  read(u"JavaScript", element.Child(u"CommonJScript"));
  for (const TXmlNode& script : element.Child(u"CommonScript").Elements())
    if (script.HasAttribute(u"Language")) read(script.GetAttribute(u"Language"), script);
}

template <class Element>
void Fill(Element& e, TPMUserActionPackageDef& package) {
  e.Escaped(u"name", package.Name);
  e.Escaped(u"author", package.Author);
  e.Escaped(u"copyright", package.Copyright);
  e.Section(u"description", package.Description);
  if constexpr (Element::IsReading)
    ReadCommonScripts(e.Node(), package);
  else
    WriteCommonScripts(e.Node(), package);
  e.Section(u"AssociatedBPL", package.AssociatedBPL);
  e.List(u"propertypages", u"propertypage", package.SharedPages,
         TPMUserActionPropertyPageDef(TPMPropertyPageKind::pkShared));
  TPMUserActionDef newAction;
  newAction.Category = u"Custom";
  e.List({}, u"action", package.Actions, newAction);
  e.List({}, u"propertyset", package.PropertySets);
}

}  // namespace ActionPackageXml

using ActionPackageXml::TElementReader, ActionPackageXml::TElementWriter;

// An action whose scripts stand in the wrong place would run those of a new action, which do nothing and succeed.
static std::vector<Text> MisplacedPartsOf(const TXmlNode& package) {
  static constexpr std::pair<TextView, TextView> lists[] = {{u"property", u"properties"},
                                                            {u"event", u"events"},
                                                            {u"script", u"scripts"},
                                                            {u"propertypage", u"propertypages"}};
  std::vector<Text> mistakes;
  for (const TXmlNode& action : package.Elements(u"action"))
    for (auto& [part, list] : lists)
      for (const TXmlNode& misplaced : action.Elements(part))
        mistakes.push_back(Concat({u"line ", IntToText(misplaced.Line()), u": a <", part,
                                   u"> counts only within <", list, u">"}));
  return mistakes;
}

void ReadPackage(const TXmlNode& element, TPMUserActionPackageDef& package) {
  package.Mistakes = MisplacedPartsOf(element);
  TElementReader reader(element, &package.Mistakes);
  Fill(reader, package);
  TElementReader options(element.Child(u"options"), &package.Mistakes);
  if (!options.Node()) return;
  Fill(options, package.Options);
  options.TellUnknownAttributes();
}

void WritePackage(const TXmlNode& element, TPMUserActionPackageDef& package) {
  TElementWriter writer(element);
  Fill(writer, package);
  element.SetAttribute(u"pmversion", IntToText(package.PackageVersion));
  TElementWriter options(element.AppendElement(u"options"));
  Fill(options, package.Options);
}

Text ToXML(TPMUserActionDef action) {
  auto document = GetEmptyXMLDoc();
  TElementWriter writer(document->CreateRoot(u"action"));
  Fill(writer, action);
  return document->ToText();
}

void ReadXML(TextView xml, TPMUserActionDef& action) {
  TElementReader reader(ReadXMLText(xml)->Root());
  Fill(reader, action);
}

}  // namespace Orvane
