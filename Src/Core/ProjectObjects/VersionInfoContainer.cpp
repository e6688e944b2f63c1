/*
 * Derives version texts from numbers, flags and keys: the product string follows the numbers only
 * while both LinkFileAndProductVersion and AutoUpdateProductVersionString are on.
 */
#include "Core/ProjectObjects/VersionInfoContainer.h"

#include "Runtime/DateTime.h"
#include "Runtime/Format.h"

namespace Orvane {

// Taking a type away counts only when it is the current one: with DLL set, (Driver, false) changes
// nothing and (DLL, false) gives Application.
void TVersionInfoContainer::SetFileType(TVersionFileType type, bool isOfType) {
  if (isOfType) FileType = type;
  else if (FileType == type) FileType = TVersionFileType::Application;
}

Text TVersionInfoContainer::GetFileVersion() const {
  return Format(u"%d.%d.%d.%d", {MajorVersion, MinorVersion, ReleaseVersion, BuildVersion});
}

Text TVersionInfoContainer::GetProductVersion() const {
  if (LinkFileAndProductVersion) return GetFileVersion();
  return ProductVersion.empty() ? VersionInfoKeys.GetValue(u"ProductVersion") : ProductVersion;
}

Text TVersionInfoContainer::GetFileVersionString() const {
  return AutoUpdateFileVersionString ? GetFileVersion() : VersionInfoKeys.GetValue(u"FileVersion");
}

Text TVersionInfoContainer::GetProductVersionString() const {
  return AutoUpdateProductVersionString ? GetProductVersion() : VersionInfoKeys.GetValue(u"ProductVersion");
}

Text TVersionInfoContainer::GetCompileDate() const { return FormatDateTime(u"ddddd t", Now()); }

}  // namespace Orvane
