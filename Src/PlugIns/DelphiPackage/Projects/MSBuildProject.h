#pragma once

#include "PlugIns/DelphiPackage/Projects/ProjectSettings.h"
#include "PlugIns/DelphiPackage/Projects/SettingValues.h"
#include "Runtime/Xml.h"

// The ".dproj" files of Delphi 2009 and later. Each configuration has a key, such as "Cfg_1", and the property
// group of that key; so has each configuration for a platform ("Cfg_1_Win32"). What a group doesn't say, its
// parents may.
namespace Orvane::Delphi {

// Raises when the file can't be read.
Ref<TXmlDocument> LoadXMLDocument(TextView fileName);

std::vector<TXmlNode> ConfigurationsOf(const TXmlNode& project);  // elements "BuildConfiguration"
// Keys of the groups that count for a target, the nearest first: Cfg_1_Win32, Cfg_1, Base_Win32, Base. None for a
// configuration that isn't there.
std::vector<Text> ConfigKeysOf(const TXmlNode& project, const TBuildTarget& target);
Text ConditionOf(TextView configKey);  // of its group
// The first element of that name in any group.
TXmlNode FindProperty(const TXmlNode& project, TextView name);

// Properties whose names begin with the same prefix, such as "DCC_".
class TBuildProperties : public TSettingValues {
public:
  TBuildProperties(const TXmlNode& project, const std::vector<Text>& configKeys, TextView prefix);
  std::optional<Text> Find(TextView name) const override;
  // A value may refer to the parents' value: "$(DCC_Define);DEBUG".
  Text ReadText(TextView name, TextView fallback = {}) const override;

private:
  using TGroups = std::vector<TXmlNode>;  // a file may have several of one key
  TXmlNode FindIn(const TGroups& groups, TextView name) const;
  Text Merge(size_t level, TextView name, TextView fallback) const;

  std::vector<TGroups> FLevels;
  Text FPrefix;
};

}  // namespace Orvane::Delphi
