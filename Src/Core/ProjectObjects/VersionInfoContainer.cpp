#include "Core/ProjectObjects/VersionInfoContainer.h"

#include "Runtime/DateTime.h"
#include "Runtime/Numbers.h"

namespace Orvane {

void TVersionInfoContainer::SetFileType(TVersionFileType type, bool isOfType) {
  if (isOfType) FileType = type;
  else if (FileType == type) FileType = TVersionFileType::Application;
}

Text TVersionInfoContainer::GetFileVersion() const {
  return Join({IntToText(MajorVersion), IntToText(MinorVersion), IntToText(ReleaseVersion), IntToText(BuildVersion)},
              u".");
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
