/*
 * Reads the description of a platform SDK from an MSBuild project file. Each value comes from a
 * Profile_ element in a PropertyGroup; a missing name or root raises an exception, while the two
 * path lists may be absent.
 */
#include "PlugIns/DelphiPackage/IDE/PlatformSDK.h"

#include "Runtime/Exceptions.h"
#include "Runtime/Xml.h"

namespace Orvane::Delphi {

TPlatformSDK TPlatformSDK::LoadFromFile(const Text& fileName) {
  TXmlDocument file;
  if (!file.LoadFile(fileName)) throw Exception(u"Error loading sdk file : " + file.GetParseError().Reason);
  // Has to come before the first search: the elements belong to this namespace, and XPath finds
  // them only through a prefix.
  file.SetSelectionNamespaces(u"xmlns:def=\"http://schemas.microsoft.com/developer/msbuild/2003\"");
  const auto find = [&](TextView key) {
    return file.Node().SelectSingleNode(Concat({u"def:Project/def:PropertyGroup/def:Profile_", key}));
  };
  const auto get = [&](TextView key) {
    const TXmlNode node = find(key);
    if (!node)
      throw Exception(Concat({u"Invalid sdk file - no ", key == u"sdkname" ? u"name" : key, u" element"}));
    return node.GetText();
  };
  return {.Name = get(u"sdkname"),
          .SystemRoot = get(u"sysroot"),
          .LibPaths = find(u"librarypath").GetText(),
          .FrameworkPaths = find(u"frameworkroot").GetText()};
}

}  // namespace Orvane::Delphi
