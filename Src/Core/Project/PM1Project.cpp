#include "Core/Project/PM1Project.h"

#include "Core/Utils/Strings/OrvaneStringBuilder.h"
#include "Core/Utils/Xml/XmlHelper.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Guid.h"
#include "Runtime/Numbers.h"

#include <span>

namespace Orvane {
namespace {

struct PM1Change {
  TextView Old, New;
};

// The base of all actions has another name now. The name of one action contains the old name, and stays.
constexpr PM1Change PM1ClassChanges[] = {{u"TOVDotNetBuildAction", u"TPMXX"},
                                         {u"TBuildAction", u"TPMAction"},
                                         {u"TPMXX", u"TOVDotNetBuildAction"}};

// Functions that scripts called are methods of the action now. Calls of functions that are gone become
// comments.
constexpr PM1Change PM1ScriptChanges[] = {
    {u"ExpandExpression", u"Action.ExpandExpression"},
    {u"SetLogTitle", u"Action.SetLogTitle"},
    {u"SetRunTitle", u"Action.SetLogTitle"},
    {u"ExportLogFile", u"'- ExportLogFile not available in PM2"},
    {u"ExportLogRunFile", u"'- ExportLogRunFile not available in PM2"}};

Text WithPM1Changes(TextView text, std::span<const PM1Change> changes) {
  TOrvaneStringBuilder changed(text);
  for (auto& change : changes) changed.ReplaceNoCase(change.Old, change.New);
  return changed.ToString();
}

// Only files that version 1 itself has written declare its prefix. In others, names and scripts are right.
bool HasPM1Names(TextView xml) { return PosText(u"xmlns:orvane=", xml) > 0; }

Text PM1AttributeName(const Text& name) {
  if (SameText(name, u"PropertyType")) return u"type";
  if (SameText(name, u"PropertyName")) return u"name";
  return name;
}

Text TodaysPM1Text(const Text& text, TextView type) {
  return SameText(type, u"TExportFormat") ? u"ef" + text : WithPM1Changes(text, PM1ScriptChanges);
}

// Copies what is in an element without the prefixes of its names, and gives an ID to every object.
void CopyPM1Content(const TXmlNode& source, const TXmlNode& copy, bool hasOldNames) {
  for (const TXmlNode& attribute : source.Attributes()) {
    const Text value = attribute.GetText();
    copy.SetAttribute(PM1AttributeName(attribute.LocalName()),
                      hasOldNames ? WithPM1Changes(value, PM1ClassChanges) : value);
  }
  if (copy.Name() == u"Object") copy.SetAttribute(u"XMLID", NewGUIDString());
  for (const TXmlNode& child : source.Children()) {
    if (child.IsElement()) CopyPM1Content(child, copy.AppendElement(child.LocalName()), hasOldNames);
    if (child.Type() != XmlNodeType::Text && child.Type() != XmlNodeType::CData) continue;
    const TXmlNode text = copy.Append(child);
    if (hasOldNames) text.SetText(TodaysPM1Text(child.GetText(), copy.GetAttribute(u"type")));
  }
}

TXmlNode AppendPM1Object(const TXmlNode& parent, TextView className, const Text& id = NewGUIDString()) {
  TXmlNode object = parent.AppendElement(u"Object");
  object.SetAttribute(u"Class", className);
  object.SetAttribute(u"XMLID", id);
  return object;
}

void AppendPM1Property(const TXmlNode& object, TextView name, TextView type, TextView value) {
  TXmlNode property = object.AppendElement(u"Property", value);
  property.SetAttribute(u"name", name);
  property.SetAttribute(u"type", type);
  if (type != u"Boolean") property.SetAttribute(u"MultiValue", u"0");
}

void AppendPM1Target(const TXmlNode& targets, const Text& id, TextView name, const TXmlNode& actions) {
  const bool isFailure = name != u"Main";
  TXmlNode target = AppendPM1Object(targets, u"TTarget", id);
  AppendPM1Property(target, u"IsFailure", u"Boolean", isFailure ? u"True" : u"False");
  AppendPM1Property(target, u"IsMain", u"Boolean", isFailure ? u"False" : u"True");
  AppendPM1Property(target, u"ListID", u"String", NewGUIDString());
  AppendPM1Property(target, u"Name", u"String", name);
  target.Append(actions);
}

void AppendPM1Variable(const TXmlNode& variables, const Text& id, const TXmlNode& source) {
  TXmlNode variable = AppendPM1Object(variables, u"TPMVariable", id);
  AppendPM1Property(variable, u"DefaultValue", u"String", source.GetAttribute(u"defaultvalue"));
  AppendPM1Property(variable, u"IsMacro", u"Boolean", u"False");
  AppendPM1Property(variable, u"MakeEnv", u"Boolean",
                    source.GetAttribute(u"makeenv") == u"0" ? u"False" : u"True");
  AppendPM1Property(variable, u"Name", u"String", source.GetAttribute(u"name"));
  AppendPM1Property(variable, u"VariableType", u"TPMVariableScope", u"vtProject");
}

}  // namespace

Ref<TXmlDocument> ConvertPM1Document(TextView xml) {
  auto document = Make<TXmlDocument>();
  document->Format.Declaration = true;
  const TXmlNode root = document->CreateRoot(u"OVXML");
  CopyPM1Content(ReadXMLText(xml)->Root(), root, HasPM1Names(xml));
  std::vector<TXmlNode> lists = root.Elements(u"Object");
  std::erase_if(lists, [](auto& list) { return list.GetAttribute(u"Class") != u"TPMAction"; });
  if (lists.empty()) throw Exception(u"Invalid project file: it has no list of actions");
  const std::vector<TXmlNode> variables = root.Elements(u"projectvariable");

  const TXmlNode project = AppendPM1Object(root, u"TPMProject");
  AppendPM1Property(project, u"Name", u"String", u"Imported PM1 Project");
  AppendPM1Property(project, u"ProjectID", u"String", {});
  const TXmlNode targets = AppendPM1Object(project, u"TTargetCollection");
  AppendPM1Target(targets, NewGUIDString(), u"Main", lists[0]);
  if (lists.size() > 1) AppendPM1Target(targets, u"999996", u"OnFailure", lists[1]);
  const TXmlNode collection = AppendPM1Object(project, u"TPMVariablesCollection");
  for (int id = 999994; auto& variable : variables) AppendPM1Variable(collection, IntToText(id--), variable);

  for (const TXmlNode& node : root.Children())
    if (!(node == project)) node.Remove();
  return document;
}

Text ConvertPM1Project(TextView xml) {
  if (!HasPM1Names(xml)) throw Exception(u"Not a pellmar 1 project file");
  try {
    return ConvertPM1Document(xml)->ToText();
  } catch (const Exception&) {
    return {};
  }
}

}  // namespace Orvane
