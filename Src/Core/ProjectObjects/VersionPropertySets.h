/*
 * Holds the versions of Windows programs and .NET assemblies as property sets, each family with a
 * type for the numbers and a derived type that adds texts. In each family a flag links a second
 * version to the first, but at different moments. The Win32 product version is worked out when it
 * is read, whereas the .NET file version is copied when an assembly number is written.
 */
#pragma once

#include "Core/ProjectObjects/PropertySet.h"

namespace Orvane {

// The version of a program for Windows, as its version resource has it.
class TPMWin32VersionNumberPropertySetObject : public TPMPropertySetObject {
public:
  static void Describe(ClassBuilder<TPMWin32VersionNumberPropertySetObject>& c);
  Text ToString() const override;

protected:
  bool IsOption(TextView name) const override;
  bool IsProductVersionLinked() const { return FLinkProductVersion; }

private:
  int32_t FMajorVersion = 0, FMinorVersion = 0, FReleaseVersion = 0, FBuildVersion = 0;
  bool FLinkProductVersion = true;
  bool FAutoUpdateFileVersionString = true, FAutoUpdateProductVersionString = true;
};

class TPMWin32VersionInfoPropertySet : public TPMWin32VersionNumberPropertySetObject {
public:
  static void Describe(ClassBuilder<TPMWin32VersionInfoPropertySet>& c);
  void Reset() override;
  Text GetPropertyAlias(const Text& name) const override;

private:
  Text GetProductVersion() const { return IsProductVersionLinked() ? ToString() : FProductVersion; }
  void SetProductVersion(const Text& value) { FProductVersion = value; }

  Text FProductVersion, FCompanyName, FFileDescription, FInternalName, FLegalCopyright, FLegalTrademarks;
  Text FOriginalFilename, FProductName, FCompileDate, FFileVersionString, FProductVersionString;
  Text FSpecialBuildDetails;
  bool FFileFlagDebug = false, FFileFlagPreRelease = false;
  bool FFileFlagPrivate = false, FFileFlagSpecial = false;
  bool FFileTypeDRV = false, FFileTypeDLL = false, FFileTypeVXD = false;
  uint32_t FFileSubType = 0;
  bool FIncludeCompileDate = true;
};

// The version of a .NET assembly. The version of its file follows, unless the two are unlinked.
class TPMDotNetVersionNumberPropertySetObject : public TPMPropertySetObject {
public:
  static void Describe(ClassBuilder<TPMDotNetVersionNumberPropertySetObject>& c);
  Text ToString() const override;

private:
  // The members are template arguments, so that each published number gets a setter of its own
  // that takes just the value. A call copies one number at most; the other file numbers stay as
  // they are.
  template <auto Number, auto FileNumber> void SetNumber(int32_t value) {
    this->*Number = value;
    if (FLinkFileVersion) this->*FileNumber = value;
  }

  int32_t FMajorVersion = 0, FMinorVersion = 0, FBuildVersion = 0, FRevisionVersion = 0;
  int32_t FFileMajorVersion = 0, FFileMinorVersion = 0, FFileBuildVersion = 0, FFileRevisionVersion = 0;
  bool FLinkFileVersion = true;
};

class TPMDotNetVersionInfoPropertySetObject : public TPMDotNetVersionNumberPropertySetObject {
public:
  static void Describe(ClassBuilder<TPMDotNetVersionInfoPropertySetObject>& c);

private:
  Text FTitle, FDescription, FCompany, FProduct, FCopyright, FTrademark, FInformationalVersion;
};

// Filters for the types that hold the version of one kind of program.
Text GetWin32PropertySetsStrs();
Text GetDotNetPropertySetStrs();

}  // namespace Orvane
