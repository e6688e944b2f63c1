/*
 * Reads version information from programs, and writes it as a VERSIONINFO resource script. For
 * writing, LoadFromPropertySet first copies the values of a property set into a container, whose
 * fields hold numbers and flags and whose keys hold the texts. GenerateVersionInfoRC then settles
 * the file and product versions and adds three parts to the lines: the header, one VALUE line for
 * each key that is kept, and the end that closes the blocks of the header. An expression that
 * can't be expanded ends the writing with false.
 */
#include "Core/ProjectObjects/VersionInfo.h"

#include "Core/ProjectObjects/ActionInternal.h"
#include "Core/ProjectObjects/VersionInfoContainer.h"
#include "Core/ProjectObjects/VersionPropertySets.h"
#include "Core/Utils/Strings/StringReplace.h"
#include "Runtime/Format.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"
#include "Runtime/RegularExpression.h"
#include "Runtime/VersionResource.h"

namespace Orvane {

// ---- Reading programs ----

TVersionRec TVersionInfo::GetVersion(TextView fileName, IPMActionInternal* action, TStatusTag statusTag) {
  // Without an action, the messages are dropped and the result alone tells what happened.
  auto report = [&](TextView message) {
    if (action) action->SendMessage(message, statusTag);
  };
  TVersionRec version;
  // On Linux this is the program that is running.
  if (fileName.empty()) fileName = u"/proc/self/exe";
  auto resource = ReadVersionResource(fileName);
  // Loaded isn't set on this path, which is how a caller can tell it from a file that has the
  // block but lacks some values.
  if (!resource) return report(u"Version Information block not in file"), version;

  version.FullFileName = fileName;
  version.FileName = Path::Name(fileName);
  // Without the fixed part only the numbers and the signature are missing; the texts below are
  // still read, and Loaded is set.
  if (auto& fixed = resource->Fixed) {
    auto [major, minor, release, build] = fixed->FileVersion;
    version.MajorVersion = major;
    version.MinorVersion = minor;
    version.ReleaseVersion = release;
    version.BuildVersion = build;
    version.FileVersion = Format(u"%d.%d.%d.%d", {major, minor, release, build});
    version.Signature = HexText(fixed->Signature, 8);
  } else report(u"Can't read fixed file information (VerQueryValue returned false)");

  version.CompanyName = resource->GetString(u"CompanyName");
  version.FileDescription = resource->GetString(u"FileDescription");
  version.InternalName = resource->GetString(u"InternalName");
  version.LegalCopyright = resource->GetString(u"LegalCopyright");
  version.LegalTrademarks = resource->GetString(u"LegalTrademarks");
  version.OriginalFilename = resource->GetString(u"OriginalFilename");
  version.ProductName = resource->GetString(u"ProductName");
  version.ProductVersion = resource->GetString(u"ProductVersion");
  version.Comments = resource->GetString(u"Comments");
  version.Loaded = true;
  return version;
}

// An empty text can mean that the file has no version resource, since no message is given here.
Text TVersionInfo::GetCustomValue(TextView fileName, TextView keyName) {
  auto resource = ReadVersionResource(fileName);
  return resource ? resource->GetString(keyName) : Text();
}

// ---- From property sets ----

namespace {

// Sends one property to its field or key. The names of the last two text properties are crossed
// with care: ProductVersion sets the field, while ProductVersionString sets the key
// ProductVersion. A name not listed, such as CompanyName, becomes a key as it is.
void LoadVersionProperty(TVersionInfoContainer& information, const Text& name, const Text& value) {
  auto number = [&] { return int32_t(TryInt(value).value_or(0)); };
  // The two differ only for a text that is no Boolean, such as an empty one: flags then count as
  // off, and the options that use isNotOff as on.
  auto isOn = [&] { return TryBool(value).value_or(false); };
  auto isNotOff = [&] { return TryBool(value).value_or(true); };
  auto setKey = [&](TextView key) { information.VersionInfoKeys.SetValue(key, value); };
  // An unset flag gets an empty key, which ScriptKeys leaves out of the script.
  auto setFlag = [&](bool& flag) {  // which has a key too
    flag = isOn();
    information.VersionInfoKeys.SetValue(name, flag ? value : Text());
  };

  if (name == u"MajorVersion") information.MajorVersion = number();
  else if (name == u"MinorVersion") information.MinorVersion = number();
  else if (name == u"ReleaseVersion") information.ReleaseVersion = number();
  else if (name == u"BuildVersion") information.BuildVersion = number();
  else if (name == u"ProductVersion") information.ProductVersion = value;
  else if (name == u"FileTypeDLL") information.SetFileType(TVersionFileType::DLL, isOn());
  else if (name == u"FileTypeDRV") information.SetFileType(TVersionFileType::Driver, isOn());
  else if (name == u"FileTypeVXD") information.SetFileType(TVersionFileType::VXD, isOn());
  else if (name == u"FileSubType") information.FileSubType = uint32_t(number());
  else if (name == u"FileFlagDebug") information.IsDebug = isOn();
  else if (name == u"FileFlagSpecial") information.IsSpecial = isOn();
  else if (name == u"FileFlagPrivate") setFlag(information.IsPrivate);
  else if (name == u"FileFlagPreRelease") setFlag(information.IsPreRelease);
  else if (name == u"LinkProductVersion") information.LinkFileAndProductVersion = isNotOff();
  else if (name == u"AutoUpdateFileVersionString") information.AutoUpdateFileVersionString = isNotOff();
  else if (name == u"AutoUpdateProductVersionString") information.AutoUpdateProductVersionString = isNotOff();
  else if (name == u"IncludeCompileDate") information.IncludeCompileDate = isNotOff();
  else if (name == u"FileVersionString") setKey(u"FileVersion");
  else if (name == u"ProductVersionString") setKey(u"ProductVersion");
  else if (name != u"Name") setKey(name);
}

}  // namespace

// Goes by GetMemberNames, so excluded and hidden properties are not loaded and their fields keep
// what the container had.
void TVersionInfo::LoadFromPropertySet(const TPMPropertySetObject& set, TVersionInfoContainer& information) {
  Assert(dynamic_cast<const TPMWin32VersionNumberPropertySetObject*>(&set),
         u"Invalid property set passed to TVersionInfo.LoadFromPropertySet!");
  // A set with numbers only leaves the texts alone, so it can be loaded after a full set without
  // losing them.
  if (dynamic_cast<const TPMWin32VersionInfoPropertySet*>(&set)) information.VersionInfoKeys.Clear();
  for (const Text& name : set.GetMemberNames())
    LoadVersionProperty(information, name, set.GetPropertyAsString(name));
  // Has to follow the loop, as the details may be loaded before or after the flag they depend on.
  if (!information.IsSpecial) information.VersionInfoKeys.SetValue(u"SpecialBuildDetails", {});
}

// ---- Resource scripts ----

namespace {

// The first four numbers with points between them, such as "2.5.0.17" in "2.5.0.17 beta".
std::optional<Text> FindVersionNumbers(TextView text) {
  static const TRegularExpression pattern(u"(\\d*)\\.(\\d*)\\.(\\d*)\\.(\\d*)");
  TMatch match = pattern.Match(text);
  if (!match.GetSuccess()) return std::nullopt;
  std::vector<Text> numbers;
  for (size_t group = 1; group <= 4; ++group)
    numbers.push_back(IntToText(TryInt(match.GetGroup(group).GetValue()).value_or(0)));
  return Join(numbers, u".");
}

// A text as the resource compiler reads it. What users have escaped themselves stays as it is.
Text QuotedForScript(TextView text) {
  Text quoted = u"\"";
  for (size_t i = 0; i < text.size(); ++i) {
    TextView pair = text.substr(i, 2);
    // A doubled quote, or a backslash with a printable character after it, passes unchanged, and
    // both characters are skipped so that the second isn't escaped again. A backslash at the end
    // or before a line break has no such partner and is doubled below.
    if (pair == u"\"\"" || (pair[0] == u'\\' && pair.size() == 2 && pair[1] >= u' ')) {
      quoted += pair;
      ++i;
    } else if (text[i] == u'\r') quoted += u"\\r";
    else if (text[i] == u'\n') quoted += u"\\n";
    else if (text[i] == u'"' || text[i] == u'\\') quoted.append(2, text[i]);
    else quoted += text[i];
  }
  // The text ends with an escaped null character inside the quotes.
  return quoted + u"\\0\"";
}

void AddToScript(TStrings& lines, TextView text) {
  for (TextView line : SplitLines(text)) lines.Add(Text(line));
}

// Opens three BEGIN blocks, which ScriptEnd closes, so the two must be changed together.
Text ScriptHeader(const TVersionInfoContainer& information, const Text& fileVersion,
                  const Text& productVersion) {
  static constexpr TextView pattern =
      uR"(FILEVERSION %s
PRODUCTVERSION %s
FILEFLAGSMASK 0x3FL
FILEFLAGS %s
FILEOS 0x40004L
FILETYPE 0x%xL
FILESUBTYPE 0x%.2xL
BEGIN
    BLOCK "StringFileInfo"
    BEGIN
         BLOCK "%.4x%.4x"
         BEGIN)";
  Text productNumbers = FindVersionNumbers(productVersion).value_or(fileVersion);
  return Format(pattern, {ReplaceAll(fileVersion, u".", u","), ReplaceAll(productNumbers, u".", u","),
                          TVersionInfo::GetFileFlagString(information), int(information.FileType),
                          information.FileSubType, information.Locale, information.CodePage});
}

// Repeats the language and code page of the header's block name, which must agree with it. For
// 1033 and 1252 the block is named by the hex digits 0409 and 04e4, while here the code page is
// written in decimal.
Text ScriptEnd(const TVersionInfoContainer& information) {
  static constexpr TextView pattern =
      uR"(         END
    END
    BLOCK "VarFileInfo"
    BEGIN
         VALUE "Translation", 0x%.4x, %d
    END
END)";
  return Format(pattern, {information.Locale, information.CodePage});
}

// The names with their values, as the script has them; nothing when one can't be expanded.
std::optional<Text> ScriptKeys(const TVersionInfoContainer& information, const TStrings& keys,
                               TextView moduleName, const Text& fileVersion, const Text& productVersion) {
  Text script;
  for (int i = 0; i < keys.GetCount(); ++i) {
    Text name = keys.GetName(i), value = keys.GetValue(name), expanded;
    // Replaced before the expansion, because the module name comes from the caller as an argument.
    for (TextView reference : {u"$(ModuleName)", u"$(MSBuildProjectName)"})
      value = FastReplace(value, reference, moduleName);
    // Comes before the automatic versions are put in, so an expression that fails stops the script
    // even where its value would have been replaced.
    if (!information.TryExpandExpression(name, value, expanded)) return std::nullopt;
    bool isVersion = true;
    if (SameText(name, u"FileVersion")) {
      if (information.AutoUpdateFileVersionString) expanded = fileVersion;
    } else if (SameText(name, u"ProductVersion")) {
      if (information.AutoUpdateProductVersionString) expanded = productVersion;
    } else isVersion = false;
    // Blank texts are left out, but the two version entries are written even when empty.
    if (isVersion || !Trim(expanded).empty())
      script += Concat({Text(14, u' '), u"VALUE \"", name, u"\", ", QuotedForScript(expanded), u"\n"});
  }
  return script;
}

}  // namespace

// When this returns false, lines may already hold the first line or the whole header, so the
// caller should not use them as a script.
bool TVersionInfo::GenerateVersionInfoRC(TVersionInfoContainer& information, TStrings& lines,
                                         TextView moduleName, bool withHeader,
                                         const TBeforeWriting& beforeWriting) {
  if (!information.IsSpecial) information.VersionInfoKeys.SetValue(u"SpecialBuildDetails", {});
  // A copy, so that the compile date and the version names added below don't end up in the
  // container.
  TStrings keys;
  keys.Assign(information.VersionInfoKeys);
  if (information.IncludeCompileDate) keys.SetValue(u"CompileDate", information.GetCompileDate());
  if (withHeader) lines.Add(u"1 VERSIONINFO");

  Text fileVersion = information.GetFileVersion(), productVersion;
  if (!information.TryExpandExpression(u"ProductVersion", information.GetProductVersion(), productVersion))
    return false;
  if (information.LinkFileAndProductVersion || productVersion.empty()) productVersion = fileVersion;
  if (fileVersion == u"0.0.0.0") fileVersion = FindVersionNumbers(productVersion).value_or(fileVersion);
  // The callback sees the final versions before the version block is added, and stops the writing
  // by returning true.
  if (beforeWriting && beforeWriting(fileVersion, productVersion)) return false;
  // ScriptKeys visits only names that are in the list, so both must be there for the automatic
  // versions to be filled in.
  for (TextView name : {u"FileVersion", u"ProductVersion"})
    if (!keys.ContainsName(name)) keys.Add(Concat({name, u"="}));

  AddToScript(lines, ScriptHeader(information, fileVersion, productVersion));
  auto values = ScriptKeys(information, keys, moduleName, fileVersion, productVersion);
  if (!values) return false;
  AddToScript(lines, *values);
  AddToScript(lines, ScriptEnd(information));
  return true;
}

// Each flag has its own bit within the header's mask of 0x3F: debug and private together give 0x01
// + 0x08, written as "0x09L".
Text TVersionInfo::GetFileFlagString(const TVersionInfoContainer& information) {
  int flags = (information.IsDebug ? 0x01 : 0) | (information.IsPreRelease ? 0x02 : 0) |
              (information.IsPrivate ? 0x08 : 0) | (information.IsSpecial ? 0x20 : 0);
  return Concat({u"0x", HexText(uint64_t(flags), 2), u"L"});
}

}  // namespace Orvane
