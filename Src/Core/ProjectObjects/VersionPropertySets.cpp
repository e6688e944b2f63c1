/*
 * Describes four types of property sets to ClassInfo, two for Windows programs and two for .NET
 * assemblies, and gives their numbers as text. Each Describe names a base, a storage name and a
 * title, then ties published names to fields or accessors. In both families the type with the
 * texts builds on the one with the numbers. The titles serve again in the filters at the end,
 * which join the two types of a family.
 */
#include "Core/ProjectObjects/VersionPropertySets.h"

#include "Runtime/Format.h"

namespace Orvane {
namespace {

// Puts both titles in quotes with a bare comma between: "Win32 Version Numbers","Win32 Version
// Info" for Windows. A changed title therefore changes the filter too.
template <class First, class Second> Text QuotedTypeNames() {
  return Concat({u"\"", ClassInfo::Of<First>().Title(), u"\",\"", ClassInfo::Of<Second>().Title(), u"\""});
}

}  // namespace

// ---- Programs for Windows ----

void TPMWin32VersionNumberPropertySetObject::Describe(
    ClassBuilder<TPMWin32VersionNumberPropertySetObject>& c) {
  using T = TPMWin32VersionNumberPropertySetObject;
  c.Base<TPMPropertySetObject>().StoredAs(u"propertyset.win32.numbers").Title(u"Win32 Version Numbers");
  c.Published(u"MajorVersion", &T::FMajorVersion);
  c.Published(u"MinorVersion", &T::FMinorVersion);
  c.Published(u"ReleaseVersion", &T::FReleaseVersion);
  c.Published(u"BuildVersion", &T::FBuildVersion);
  c.Published(u"LinkProductVersion", &T::FLinkProductVersion).Default();
  c.Published(u"AutoUpdateFileVersionString", &T::FAutoUpdateFileVersionString).Default();
  c.Published(u"AutoUpdateProductVersionString", &T::FAutoUpdateProductVersionString).Default();
  c.Help({u"LinkProductVersion=The version of the product is that of the file"});
}

// Holds FValuesLock so that the four numbers are read together; 1, 2, 0 and 17 give 1.2.0.17.
// GetProductVersion comes here while linked, and so takes the lock as well.
Text TPMWin32VersionNumberPropertySetObject::ToString() const {
  std::lock_guard lock(FValuesLock);
  return Format(u"%d.%d.%d.%d", {FMajorVersion, FMinorVersion, FReleaseVersion, FBuildVersion});
}

bool TPMWin32VersionNumberPropertySetObject::IsOption(TextView name) const {
  return name == u"LinkProductVersion" || name == u"AutoUpdateFileVersionString" ||
         name == u"AutoUpdateProductVersionString";
}

void TPMWin32VersionInfoPropertySet::Describe(ClassBuilder<TPMWin32VersionInfoPropertySet>& c) {
  using T = TPMWin32VersionInfoPropertySet;
  c.Base<TPMWin32VersionNumberPropertySetObject>()
      .StoredAs(u"propertyset.win32.info")
      .Title(u"Win32 Version Info");
  // Goes through accessors: while linked, reading gives the four numbers, and a text that is
  // written stays hidden in FProductVersion until the link is off or Reset clears it.
  c.Published(u"ProductVersion", &T::GetProductVersion, &T::SetProductVersion);
  c.Published(u"CompanyName", &T::FCompanyName);
  c.Published(u"FileDescription", &T::FFileDescription);
  c.Published(u"InternalName", &T::FInternalName);
  c.Published(u"LegalCopyright", &T::FLegalCopyright);
  c.Published(u"LegalTrademarks", &T::FLegalTrademarks);
  c.Published(u"OriginalFilename", &T::FOriginalFilename);
  c.Published(u"ProductName", &T::FProductName);
  c.Published(u"CompileDate", &T::FCompileDate);
  c.Published(u"FileVersionString", &T::FFileVersionString);
  c.Published(u"ProductVersionString", &T::FProductVersionString);
  c.Published(u"SpecialBuildDetails", &T::FSpecialBuildDetails);
  c.Published(u"FileFlagDebug", &T::FFileFlagDebug);
  c.Published(u"FileFlagSpecial", &T::FFileFlagSpecial);
  c.Published(u"FileFlagPrivate", &T::FFileFlagPrivate);
  c.Published(u"FileFlagPreRelease", &T::FFileFlagPreRelease);
  c.Published(u"FileTypeDRV", &T::FFileTypeDRV);
  c.Published(u"FileTypeDLL", &T::FFileTypeDLL);
  c.Published(u"FileTypeVXD", &T::FFileTypeVXD);
  c.Published(u"FileSubType", &T::FFileSubType);
  c.Published(u"IncludeCompileDate", &T::FIncludeCompileDate).Default();
}

// The inherited Reset runs between saving and restoring the details, so whatever it does to them
// is undone. The link is read after it, so its value at that point decides about FProductVersion.
void TPMWin32VersionInfoPropertySet::Reset() {
  Text details = FSpecialBuildDetails;  // outlast every run
  TPMWin32VersionNumberPropertySetObject::Reset();
  FSpecialBuildDetails = std::move(details);
  if (IsProductVersionLinked()) FProductVersion.clear();  // it shows the numbers
}

// The first row that matches counts: FileFlagDebug gives DebugBuild, while FileTypeDRV has no row
// and comes back as it was passed.
Text TPMWin32VersionInfoPropertySet::GetPropertyAlias(const Text& name) const {
  static constexpr std::pair<TextView, TextView> aliases[] = {{u"FileTypeDLL", u"DLL"},
                                                              {u"FileFlagDebug", u"DebugBuild"},
                                                              {u"FileFlagSpecial", u"SpecialBuild"},
                                                              {u"FileFlagPrivate", u"PrivateBuild"},
                                                              {u"FileFlagPreRelease", u"PreReleaseBuild"}};
  for (auto& [property, alias] : aliases)
    if (SameText(name, property)) return Text(alias);
  return name;
}

// ---- .NET assemblies ----

void TPMDotNetVersionNumberPropertySetObject::Describe(
    ClassBuilder<TPMDotNetVersionNumberPropertySetObject>& c) {
  using T = TPMDotNetVersionNumberPropertySetObject;
  c.Base<TPMPropertySetObject>().StoredAs(u"propertyset.dotnet.numbers").Title(u".Net Assembly Numbers");
  // These setters may also write the file's numbers, so while linked a differing file number has
  // to be set after its assembly number: MajorVersion = 2 makes FileMajorVersion 2, and
  // FileMajorVersion = 5 then leaves MajorVersion at 2.
  c.Published(u"MajorVersion", &T::FMajorVersion, &T::SetNumber<&T::FMajorVersion, &T::FFileMajorVersion>);
  c.Published(u"MinorVersion", &T::FMinorVersion, &T::SetNumber<&T::FMinorVersion, &T::FFileMinorVersion>);
  c.Published(u"BuildVersion", &T::FBuildVersion, &T::SetNumber<&T::FBuildVersion, &T::FFileBuildVersion>);
  c.Published(u"RevisionVersion", &T::FRevisionVersion,
              &T::SetNumber<&T::FRevisionVersion, &T::FFileRevisionVersion>);
  c.Published(u"FileMajorVersion", &T::FFileMajorVersion);
  c.Published(u"FileMinorVersion", &T::FFileMinorVersion);
  c.Published(u"FileBuildVersion", &T::FFileBuildVersion);
  c.Published(u"FileRevisionVersion", &T::FFileRevisionVersion);
  // A plain field: turning the link on copies nothing by itself. A file number follows only when
  // its assembly number is next set.
  c.Published(u"LinkFileVersion", &T::FLinkFileVersion).Default();
  c.Help({u"LinkFileVersion=The version of the file follows that of the assembly"});
}

Text TPMDotNetVersionNumberPropertySetObject::ToString() const {
  std::lock_guard lock(FValuesLock);
  return Format(u"%d.%d.%d.%d", {FMajorVersion, FMinorVersion, FBuildVersion, FRevisionVersion});
}

void TPMDotNetVersionInfoPropertySetObject::Describe(ClassBuilder<TPMDotNetVersionInfoPropertySetObject>& c) {
  using T = TPMDotNetVersionInfoPropertySetObject;
  c.Base<TPMDotNetVersionNumberPropertySetObject>()
      .StoredAs(u"propertyset.dotnet.info")
      .Title(u".Net Assembly Info");
  c.Published(u"Title", &T::FTitle);
  c.Published(u"Description", &T::FDescription);
  c.Published(u"Company", &T::FCompany);
  c.Published(u"Product", &T::FProduct);
  c.Published(u"Copyright", &T::FCopyright);
  c.Published(u"Trademark", &T::FTrademark);
  c.Published(u"InformationalVersion", &T::FInformationalVersion);
}

Text GetWin32PropertySetsStrs() {
  return QuotedTypeNames<TPMWin32VersionNumberPropertySetObject, TPMWin32VersionInfoPropertySet>();
}
Text GetDotNetPropertySetStrs() {
  return QuotedTypeNames<TPMDotNetVersionNumberPropertySetObject, TPMDotNetVersionInfoPropertySetObject>();
}

}  // namespace Orvane
