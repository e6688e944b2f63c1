#pragma once

#include "Core/ProjectObjects/Forward.h"
#include "Core/Utils/Types.h"
#include "Runtime/Strings.h"

#include <functional>

namespace Orvane {

class TVersionInfoContainer;

// What a program file says of its version.
struct TVersionRec {
  Text FileName, FullFileName;
  Text FileVersion;  // "1.2.0.17"
  Text Signature;    // of the version block, in hexadecimal
  uint16_t MajorVersion = 0, MinorVersion = 0, ReleaseVersion = 0, BuildVersion = 0;
  Text CompanyName, FileDescription, InternalName, LegalCopyright, LegalTrademarks, OriginalFilename;
  Text ProductName, ProductVersion, Comments;
  bool Loaded = false;
};

struct TVersionInfo {
  // Of this program itself when no name is given. What is missing is told to the action, if there is one.
  static TVersionRec GetVersion(TextView fileName, IPMActionInternal* action = nullptr,
                                TStatusTag statusTag = TStatusTag::Error);
  // One of the texts that the file has under names; empty when it hasn't.
  static Text GetCustomValue(TextView fileName, TextView keyName);

  static void LoadFromPropertySet(const TPMPropertySetObject& set, TVersionInfoContainer& information);

  // Gets the versions before they are written. It may change them, or answer true to stop the script.
  using TBeforeWriting = std::function<bool(Text& fileVersion, Text& productVersion)>;
  // Appends the script of a version resource. False when it stops early; the lines up to there remain.
  static bool GenerateVersionInfoRC(TVersionInfoContainer& information, TStrings& lines, TextView moduleName,
                                    bool withHeader, const TBeforeWriting& beforeWriting = {});
  static Text GetFileFlagString(const TVersionInfoContainer& information);
};

}  // namespace Orvane
