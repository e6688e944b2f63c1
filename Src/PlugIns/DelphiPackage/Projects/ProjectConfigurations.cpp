#include "PlugIns/DelphiPackage/Projects/ProjectConfigurations.h"

#include "PlugIns/DelphiPackage/Projects/MSBuildProject.h"

namespace Orvane::Delphi {

using enum TCompilerVersion;

// "Debug" of "'$(Configuration)|$(Platform)' == 'Debug|AnyCPU'"
static Text ConfigurationIn(TextView condition) {
  const size_t end = condition.rfind(u'|');
  if (end == TextView::npos) return {};
  const size_t quote = condition.rfind(u'\'', end);
  return quote == TextView::npos ? Text() : Text(condition.substr(quote + 1, end - quote - 1));
}

static std::vector<Text> NamesInConditions(const TXmlNode& project) {
  std::vector<Text> names;
  for (const TXmlNode& group : project.Elements(u"PropertyGroup"))
    if (Text name = ConfigurationIn(group.GetAttribute(u"Condition")); !name.empty()) names.push_back(name);
  return names;
}

std::vector<Text> LoadProjectConfigurations(TextView settingsFile, TCompilerVersion version) {
  if (version < Delphi2007) return {};
  const auto document = LoadXMLDocument(settingsFile);
  if (version == Delphi2007) return NamesInConditions(document->Root());
  std::vector<Text> names;
  for (const TXmlNode& each : ConfigurationsOf(document->Root()))
    if (Text name = each.GetAttribute(u"Include"); !name.empty() && name != u"Base") names.push_back(name);
  return names;
}

}  // namespace Orvane::Delphi
