#include "PlugIns/DotNetFrameWork/Obfuscation/XenoCode.h"

#include "Core/Actions/Complaints.h"
#include "Core/Actions/PathOfTool.h"
#include "PlugIns/DotNetFrameWork/RegistryLookups.h"
#include "PlugIns/DotNetFrameWork/ToolPaths.h"
#include "Runtime/CommandLine.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"

namespace Orvane::DotNet {

// ---- Where the tool is ----

namespace {

// By version: how its location is stored, and what finds it.
struct TXenoCodeProgram {
  TextView Key, Name;
  Text (*Find)(TextView name);
};
constexpr TXenoCodeProgram XenoCodePrograms[] = {{u"XenoCodeLocation", u"xc.exe", FindProgramOfUser},
                                                 {u"XenoCode2005Location", u"xcc.exe", FindProgramOfUser},
                                                 {u"XenoCode2006Location", u"xbuild.exe", FindProgramOfMachine},
                                                 {u"XenoCode2007Location", u"xbuild.exe", FindProgramOfMachine},
                                                 {u"XenoCode2008Location", u"xbuild.exe", FindProgramOfMachine}};

const EnumInfo& XenoCodeVersions() { return EnumInfo::Of<TXenoCodeVersion>(); }

TXenoCodeVersion LatestInstalled(const TPMXenoCodeOptions& options) {
  using enum TXenoCodeVersion;
  for (auto version : {XenoCode2007, XenoCode2006, XenoCode2005, XenoCode2004})
    if (!options.Locations[size_t(version)].empty()) return version;
  return XenoCode2008;
}

}  // namespace

void TPMXenoCodeOptions::Describe(ClassBuilder<TPMXenoCodeOptions>& c) {
  c.Base<TPMOptionsObject>().Title(u"XenoCode").StoredAs(u"XenoCode");
  for (size_t i = 0; i < std::size(XenoCodePrograms); i++) {
    c.Published(XenoCodePrograms[i].Key, &TPMXenoCodeOptions::Locations, i);
    c.Public(XenoCodeVersions().NameOf(int64_t(i)) + u"Exe", &TPMXenoCodeOptions::Locations, i);
  }
  c.Public(u"XenoCodeVersion", &TPMXenoCodeOptions::XenoCodeVersion);
}

void TPMXenoCodeOptions::LoadOptions(TPMOptionsStore& reader) {
  TPMOptionsObject::LoadOptions(reader);
  for (size_t i = 0; i < Locations.size(); i++)
    if (Locations[i].empty()) Locations[i] = XenoCodePrograms[i].Find(XenoCodePrograms[i].Name);
  const Text version = reader.ReadString(u"XenoCodeVersion", {});
  const auto stored = XenoCodeVersions().Find(version);
  XenoCodeVersion = version.empty() ? LatestInstalled(*this)
                    : stored        ? TXenoCodeVersion(*stored)
                                    : TXenoCodeVersion::XenoCode2007;
}

// The version goes by its name.
void TPMXenoCodeOptions::SaveOptions(TPMOptionsStore& writer) const {
  TPMOptionsObject::SaveOptions(writer);
  writer.WriteString(u"XenoCodeVersion", XenoCodeVersions().NameOf(int64_t(XenoCodeVersion)));
}

// ---- The action ----

void TPMXenoCodeAction::Describe(ClassBuilder<TPMXenoCodeAction>& c) {
  using T = TPMXenoCodeAction;
  c.Base<TPMExecuteAbstractAction>().StoredAs(u"action.xenocode.execute");
  c.Title(u"XenoCode", u"ConfigFile").HelpPage(3850, u"Plugins\\XenoCode.html");
  c.Published(u"ConfigFile", &T::FConfigFile);
  c.Published(u"OutputFolder", &T::FOutputFolder);
  c.Published(u"MapFile", &T::FMapFile);
  c.Published(u"Watermarks", &T::FWatermarks);
  c.Published(u"Preset", &T::FPreset).Default();
  c.Published(u"EncryptedPassPhrase", &T::FPassPhrase).Encrypted();
  c.Published(u"PassPhrase", &T::FPassPhrase).NotStored();  // older projects hold it in the clear
  c.Hide({u"PassPhrase"});
  c.Published(u"EncryptStrings", &T::FEncryptStrings).Default();
  c.Published(u"XenoCodeVersion", &T::FXenoCodeVersion);
  c.Published(u"PathPrefix", &T::FPathPrefix);
  c.Published(u"PathReplacement", &T::FPathReplacement);
  c.Published(u"SuppressMarker", &T::FSuppressMarker).Default();
  c.Published(u"MSIPath", &T::FMSIPath);
  c.Required(u"XenoCode Option", u"XenoCode Executable path not set",
             [](const T& t) { return !t.GetLocation().empty(); }, u"XenoCode");
  c.Required(u"Configuration File", u"Configuration file is not set", &T::FConfigFile);
  c.Required(u"Path Prefix",
             u"You must specify a path prefix pattern if you specify a path replacement pattern",
             [](const T& t) { return !t.FPathPrefix.empty() || t.FPathReplacement.empty(); });
  c.Required(u"Path Replacement",
             u"You must specify a path replacement pattern if you specify a path prefix pattern",
             [](const T& t) { return t.FPathPrefix.empty() || !t.FPathReplacement.empty(); });
  c.Help({u"OutputFolder=A relative name starts from the folder of the ConfigFile",
          u"MapFile=A relative name starts from the folder of the ConfigFile"});
}

Text TPMXenoCodeAction::GetCopyRight() const {
  return Concat({u"XenoCode action", CrLf, TPMExecuteAbstractAction::GetCopyRight()});
}

TExpanded TPMXenoCodeAction::GetStartingDir(const TExpanded& /*executable*/) {
  return ExpandFolderOf(*this, u"Configuration File", FConfigFile);
}

Text TPMXenoCodeAction::GetExecutable() {
  return PathOfTool<TPMXenoCodeOptions>(XenoCodePrograms[size_t(FXenoCodeVersion)].Key);
}

bool TPMXenoCodeAction::GetCommandLine(TCommandLine& line) {
  const TExpanded configuration = ExpandUnquoted(*this, u"Configuration File", FConfigFile);
  if (!FileSystem::FileExists(configuration.Value))
    Fail(u"Project/Configuration File not specified or not found", ButThereIs(configuration),
         u". Unable to continue");
  AddFileArgument(line, {}, configuration);
  AddOutputFolder(line);
  line.AddPath(u"/m", u"Map File", FMapFile);
  for (auto& [watermark, object] : FWatermarks) {
    if (Trim(watermark).empty()) continue;
    // It may hold a sign that would begin a reference.
    line.AddArgument(ExpandText(watermark, false).Changed([](const Text& text) {
      return u"/w " + QuoteArgument(StripQuotes(text));
    }));
  }
  AddPreset(line);
  // As the user typed it, also with quotes in it.
  if (!FPassPhrase.empty()) line.AddPasswordArgument(u"/passphrase", QuoteArgument(FPassPhrase), TQuoted::qtNone);
  line.AddSwitches({{u"/allstrings", FEncryptStrings}, {u"/suppressmarker", FSuppressMarker}});
  line.AddInput(u"/msi", u"Path to source MSI", FMSIPath);
  AddPathMap(line);
  if (FPassPhrase.empty()) LogInfo(u"Using command-line: ", line.GetAsLogString());
  return true;
}

void TPMXenoCodeAction::AddOutputFolder(TCommandLine& line) {
  TExpanded folder = ExpandUnquoted(*this, u"Output directory", FOutputFolder);
  if (folder.empty()) {
    folder = ExpandFolderOf(*this, u"Program Name", GetExecutable());
    folder.Append(u"XenoCode");
  }
  const Text start = GetStartingDir({}).Value;  // where the tool looks for it
  folder = folder.Changed([&](const Text& path) { return PathForProgram(Path::Absolute(path, start)); });
  TryOrExplain(*this, u"Could not create output folder. Unable to continue.",
               [&] { FileSystem::CreateDirectories(folder.Value); });
  if (FXenoCodeVersion != TXenoCodeVersion::XenoCode2004) line.AddArgument(TExpanded(u"/o"));
  line.AddArgument(folder.Changed(QuoteArgument));
}

void TPMXenoCodeAction::AddPreset(TCommandLine& line) const {
  using enum TXenoCodePreset;
  if (FPreset == xcpUseDefault) return;
  if (FXenoCodeVersion == TXenoCodeVersion::XenoCode2004 && (FPreset == xpcSize || FPreset == xpcMeta))
    Fail(FPreset == xpcSize ? u"Size" : u"Meta", u" preset not applicable for XenoCode 2004");
  constexpr TextView names[] = {{}, u"aggr", u"cons", u"null", u"size", u"meta"};
  line.AddArgument(u"/p", Text(names[size_t(FPreset)]), TQuoted::qtDouble);
}

void TPMXenoCodeAction::AddPathMap(TCommandLine& line) const {
  const TExpanded prefix = ExpandUnquoted(*this, u"Path Prefix Pattern", FPathPrefix);
  const TExpanded replacement = ExpandUnquoted(*this, u"Path replacement pattern", FPathReplacement);
  if (prefix.empty() != replacement.empty())
    Fail(u"You must specify both a path prefix pattern and a path replacement pattern (or neither)");
  if (prefix.empty()) return;
  line.AddArgument(TExpanded(u"/pathmap"));
  line.AddArgument(prefix.Changed(QuoteArgument));
  line.AddArgument(replacement.Changed(QuoteArgument));
}

bool TPMXenoCodeAction::InterpretResult(uint32_t exitCode) {
  if (exitCode == 0) LogSuccess(u"Done");
  else LogError(u"Return value is: $", HexText(exitCode, 8));
  return exitCode == 0;
}

}  // namespace Orvane::DotNet
