#pragma once

#include "Runtime/Strings.h"

#include <functional>

namespace Orvane {

// What kind of program a version resource belongs to, by the numbers that it has there.
enum class TVersionFileType { Application = 1, DLL = 2, Driver = 3, VXD = 5 };

// The version of a program that is going to be built, for its resource script.
class TVersionInfoContainer {
public:
  // Fills `result` with the expanded value; false when that can't be done.
  using TExpand = std::function<bool(const Text& name, const Text& value, Text& result, bool raiseErrors)>;
  explicit TVersionInfoContainer(TExpand expand = {}) : FExpand(std::move(expand)) {}

  bool IncludeVersionInfo = true, AutoIncBuild = true;
  int32_t MajorVersion = 0, MinorVersion = 0, ReleaseVersion = 0, BuildVersion = 0;
  Text ProductVersion;  // unless it is linked to the file version
  bool LinkFileAndProductVersion = true;
  // Otherwise the strings of these names are those among the keys.
  bool AutoUpdateFileVersionString = true, AutoUpdateProductVersionString = false;

  bool IsDebug = false, IsPreRelease = false, IsPrivate = false, IsSpecial = false;
  TVersionFileType FileType = TVersionFileType::Application;
  uint32_t FileSubType = 0;
  int32_t Locale = 1033, CodePage = 1252;
  TStrings VersionInfoKeys;  // lines "name=value"
  bool IncludeCompileDate = false;

  void SetFileType(TVersionFileType type, bool isOfType);

  Text GetFileVersion() const;  // "1.2.0.17"
  Text GetProductVersion() const;
  Text GetFileVersionString() const;
  Text GetProductVersionString() const;
  Text GetCompileDate() const;  // now

  bool TryExpandExpression(const Text& name, const Text& value, Text& result,
                           bool raiseErrors = false) const {
    return FExpand && FExpand(name, value, result, raiseErrors);
  }

private:
  TExpand FExpand;
};

}  // namespace Orvane
