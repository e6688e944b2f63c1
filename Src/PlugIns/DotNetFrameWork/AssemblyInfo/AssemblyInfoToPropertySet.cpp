#include "PlugIns/DotNetFrameWork/AssemblyInfo/AssemblyInfoToPropertySet.h"

#include "Core/Actions/Complaints.h"
#include "Core/Utils/Files/FileReader.h"
#include "Core/Utils/Strings/StringQuotes.h"
#include "PlugIns/DotNetFrameWork/AssemblyInfo/AttributeLanguage.h"
#include "Runtime/FileSystem.h"
#include "Runtime/RegularExpression.h"

#include <algorithm>

namespace Orvane::DotNet {

void TAssemblyInfoToPropSetAction::Describe(ClassBuilder<TAssemblyInfoToPropSetAction>& c) {
  using T = TAssemblyInfoToPropSetAction;
  c.Base<TPropertySetBaseAction>()
      .Title(u"PropertySet load from AssemblyInfo")
      .HelpPage(4755, u"PropertySets.html");
  c.Published(u"AssemblyInfoPath", &T::FAssemblyInfoPath);
  c.Published(u"FailIncompleteVersion", &T::FFailIncompleteVersion).Default();
  c.Published(u"FailNoProperties", &T::FFailNoProperties).Default();
}

Text TAssemblyInfoToPropSetAction::GetFormattedDescription() const {
  return Concat({u"Load [ ", FAssemblyInfoPath, u" ] to [ ", FObjectName, u" ]"});
}

bool TAssemblyInfoToPropSetAction::DoPropertySetOperation(TPMPropertySetObject& set) {
  const TExpanded file =
      TryOrFail(u"Could not expand AssemblyInfo Path : ", [this] { return ExpandText(FAssemblyInfoPath); });
  if (!FileSystem::FileExists(file.Value)) Fail(u"AssemblyInfo file not found : ", file, ButThereIs(file));
  LogInfo(u"Scanning AssemblyInfo file ", file);
  const TValues values = ReadValues(file);
  const bool hasVersion = std::ranges::any_of(values, [](auto& value) { return value.first == u"MajorVersion"; });
  if (FFailIncompleteVersion && !hasVersion) Fail(u"No AssemblyVersion attribute was found.");
  Assign(set, values);
  return true;
}

// AssemblyTitle gives the property Title. It keeps its quotes, by which the updater knows how to write it back.
TAssemblyInfoToPropSetAction::TValues TAssemblyInfoToPropSetAction::ReadValues(const TExpanded& file) const {
  static const TRegularExpression propertyName(u"^Assembly(.+?)(?:Attribute)?$");
  const Text text = TFileReader::LoadFromFile(file.Value);
  const TAttributeLanguage& language = TAttributeLanguage::Of(file.Value);
  TValues values;
  for (TextView line : SplitLines(text))
    for (auto& attribute : language.FindAttributes(line)) {
      const Text value(line.substr(attribute.Start, attribute.Length));
      const Text name = propertyName.Match(attribute.Name).GetGroup(1).GetValue();
      if (name == u"Version") ReadAssemblyVersion(values, {}, value);
      else if (name == u"FileVersion") ReadAssemblyVersion(values, u"File", value);
      else if (!name.empty()) values.emplace_back(name, value);
    }
  return values;
}

void TAssemblyInfoToPropSetAction::ReadAssemblyVersion(TValues& values, TextView prefix, const Text& text) const {
  static const TRegularExpression version(u"(\\d+)\\.(\\d+)\\.?(\\d+)?\\.?(\\d+)?");
  const TMatch match = version.Match(ReplaceAll(StripQuotes(text), u".*", {}));
  const Text kind = Concat({u"Assembly", prefix, u"Version"});
  if (!match.GetSuccess()) Fail(u"Unable to parse ", kind, u" string : ", text);
  size_t group = 0;
  for (TextView part : {u"MajorVersion", u"MinorVersion", u"BuildVersion", u"RevisionVersion"}) {
    const Text number = match.GetGroup(++group).GetValue();
    if (number.empty() && FFailIncompleteVersion)
      Fail(u"Failing because ", kind, u" string is not a complete version number : ", text);
    values.emplace_back(Concat({prefix, part}), number.empty() ? u"0" : number);
  }
}

void TAssemblyInfoToPropSetAction::Assign(TPMPropertySetObject& set, const TValues& values) {
  LogInfo(u"Assigning values to PropertySet ", set.GetName());
  bool hasAny = false;
  for (auto& [name, value] : values) {
    if (!set.HasProperty(name)) continue;
    hasAny = true;
    LogInfo(u"Setting ", name, u" to \"", value, u"\"");
    TryOrFail(u"Failed to set property : ", [&] { set.SetPropertyAsString(name, value, true); });
  }
  if (hasAny) return;
  if (FFailNoProperties) Fail(u"No properties were found to update.");
  LogWarning(u"Warning : No properties were found to update.");
}

}  // namespace Orvane::DotNet
