#include "PlugIns/DelphiPackage/Projects/MSBuildProject.h"

#include "Runtime/Exceptions.h"
#include "Runtime/NameSearch.h"

#include <algorithm>

namespace Orvane::Delphi {

Ref<TXmlDocument> LoadXMLDocument(TextView fileName) {
  auto document = Make<TXmlDocument>();
  if (!document->LoadFile(fileName))
    throw Exception(u"Error loading settings file : " + document->GetParseError().Reason);
  return document;
}

Text ConditionOf(TextView configKey) { return Concat({u"'$(", configKey, u")'!=''"}); }

std::vector<TXmlNode> ConfigurationsOf(const TXmlNode& project) {
  std::vector<TXmlNode> configurations;
  for (const TXmlNode& group : project.Elements(u"ItemGroup"))
    for (const TXmlNode& each : group.Elements(u"BuildConfiguration")) configurations.push_back(each);
  return configurations;
}

std::vector<Text> ConfigKeysOf(const TXmlNode& project, const TBuildTarget& target) {
  const std::vector<TXmlNode> configurations = ConfigurationsOf(project);
  int32_t at = IndexOfNamed(configurations, target.Configuration,
                            [](const TXmlNode& each) { return each.GetAttribute(u"Include"); });
  const Text platform = target.PlatformName();
  std::vector<Text> keys;
  while (at >= 0) {
    const TXmlNode& configuration = configurations[size_t(at)];
    const Text key = configuration.ChildText(u"Key");
    if (key.empty() || std::ranges::find(keys, key) != keys.end()) break;  // its own parent, in a damaged file
    if (!platform.empty()) keys.push_back(Concat({key, u"_", platform}));
    keys.push_back(key);
    if (key == u"Base") break;
    at = IndexOfNamed(configurations, configuration.ChildText(u"CfgParent"),
                      [](const TXmlNode& each) { return each.ChildText(u"Key"); });
  }
  return keys;
}

TXmlNode FindProperty(const TXmlNode& project, TextView name) {
  for (const TXmlNode& group : project.Elements(u"PropertyGroup"))
    if (const TXmlNode property = group.Child(name)) return property;
  return {};
}

TBuildProperties::TBuildProperties(const TXmlNode& project, const std::vector<Text>& configKeys, TextView prefix)
    : FLevels(configKeys.size()), FPrefix(prefix) {
  for (const TXmlNode& group : project.Elements(u"PropertyGroup")) {
    const Text condition = group.GetAttribute(u"Condition");
    for (size_t level = 0; level < configKeys.size(); ++level)
      if (condition == ConditionOf(configKeys[level])) FLevels[level].push_back(group);
  }
}

TXmlNode TBuildProperties::FindIn(const TGroups& groups, TextView name) const {
  for (const TXmlNode& group : groups)
    if (const TXmlNode property = group.Child(FPrefix + Text(name))) return property;
  return {};
}

std::optional<Text> TBuildProperties::Find(TextView name) const {
  for (const TGroups& groups : FLevels)
    if (const TXmlNode property = FindIn(groups, name)) return property.GetText();
  return {};
}

Text TBuildProperties::ReadText(TextView name, TextView fallback) const {
  return FLevels.empty() ? Text(fallback) : Merge(0, name, fallback);
}

// The parents' value comes first, wherever the reference to it stands.
Text TBuildProperties::Merge(size_t level, TextView name, TextView fallback) const {
  const Text reference = Concat({u"$(", FPrefix, name, u")"});
  const TXmlNode property = FindIn(FLevels[level], name);
  Text value = property.GetText();
  const size_t at = value.find(reference);
  if (at != Text::npos) value.erase(at, reference.size());
  if ((!property || at != Text::npos) && level + 1 < FLevels.size()) {
    Text inherited = Merge(level + 1, name, fallback);
    if (!inherited.empty() && !inherited.ends_with(u';')) inherited += u';';
    value = inherited + value;
  }
  if (value.empty()) value = fallback;
  if (value.ends_with(u';')) value.pop_back();
  return value;
}

}  // namespace Orvane::Delphi
