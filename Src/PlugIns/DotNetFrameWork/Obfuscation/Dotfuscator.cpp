#include "PlugIns/DotNetFrameWork/Obfuscation/Dotfuscator.h"

#include "Core/Actions/OtherLetters.h"
#include "Core/Utils/Strings/NamedValue.h"
#include "Forms/ValueList.h"
#include "PlugIns/DotNetFrameWork/RegistryLookups.h"
#include "PlugIns/DotNetFrameWork/ToolPaths.h"
#include "Runtime/CommandLine.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Process.h"

namespace Orvane::DotNet {

// ---- Where the tool is ----

void TPMDotfuscatorOptions::Describe(ClassBuilder<TPMDotfuscatorOptions>& c) {
  c.Base<TPMOptionsObject>().Title(u"Dotfuscator").StoredAs(u"Dotfuscator");
  c.Published(u"DotfuscatorExe", &TPMDotfuscatorOptions::DotfuscatorExe);
}

// The tool's own installer registers it; a tool that came with an IDE is among the IDE's tools.
static Text FindDotfuscator() {
  using enum TRegistryRoot;
  const std::tuple<TRegistryRoot, TextView, TextView> places[] = {
      {HKEY_CURRENT_USER, u"Software\\Microsoft\\VisualStudio\\7.1\\External Tools", u"ToolCmd2"},
      {HKEY_LOCAL_MACHINE,
       u"SOFTWARE\\Microsoft\\VisualStudio\\7.1\\External Tools\\Dot&fuscator Community Edition", u"ToolCmd"},
      {HKEY_LOCAL_MACHINE,
       u"SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\Installer\\UserData\\S-1-5-18\\Components\\"
       u"16128618CA0D70D44A319D85E0C6ED76",
       u"9040160281AC6A14E9129AA38EE27E5C"}};
  Text path = FindProgramOfUser(u"Dotfuscator.exe");
  if (!path.empty()) return path;
  for (auto& [root, key, value] : places)
    if (!FileSystem::FileExists(FindProgramFile(path))) path = TRegistryKey(root, key).ReadText(value, path);
  return path;
}

void TPMDotfuscatorOptions::LoadOptions(TPMOptionsStore& reader) {
  TPMOptionsObject::LoadOptions(reader);
  if (DotfuscatorExe.empty()) DotfuscatorExe = FindDotfuscator();
}

// ---- The action ----

void TPMDotfuscatorAction::Describe(ClassBuilder<TPMDotfuscatorAction>& c) {
  using T = TPMDotfuscatorAction;
  c.Base<TPMExecuteAbstractAction>().StoredAs(u"action.dotfuscator.execute");
  c.Title(u"Dotfuscator", u"ConfigurationFile").HelpPage(3830, u"Plugins\\Dotfuscator.html");
  c.Published(u"InvestigateOnly", &T::FInvestigateOnly).Default();
  c.Published(u"Properties", &T::FProperties);
  c.Published(u"ConfigurationFile", &T::FConfigurationFile);
  c.Published(u"Verbosity", &T::FVerbosity).Default();
  c.Published(u"ShowDotfuscatorWindow", &T::FShowDotfuscatorWindow).Default();
  c.Required(u"Dotfuscation Option", u"Dotfuscator Executable path not set",
             [](const T&) { return !Options<TPMDotfuscatorOptions>()->DotfuscatorExe.empty(); }, u"Dotfuscator");
  c.Required(u"Configuration File", u"Configuration file is not set", &T::FConfigurationFile);
  c.Captions({u"[Dotfuscator]", u"InvestigateOnly=Investigate Only", u"Properties=Properties",
              u"ConfigurationFile=Configuration File", u"Verbosity=Verbosity",
              u"ShowDotfuscatorWindow=Show Dotfuscator Window"});
  c.Help({u"InvestigateOnly=If activated, Dotfuscator runs without writing anything to the output. For testing "
          u"only",
          u"Properties=List of additional properties needéd to configure the configuration file. Optional",
          u"ConfigurationFile=THe file containing the configuration for the obfuscation. This file should be "
          u"created in the Dotfuscator GUI. Required",
          u"Verbosity=Sets the analysis report level.",
          u"ShowDotfuscatorWindow=Show Dotfuscator window, useful for community edition as it pops up a dialog"});
}

Text TPMDotfuscatorAction::GetCopyRight() const {
  return Concat({u"Dotfuscator action", CrLf, TPMExecuteAbstractAction::GetCopyRight()});
}

TExpanded TPMDotfuscatorAction::GetStartingDir(const TExpanded& /*executable*/) {
  return ExpandFolderOf(*this, u"Configuration File", FConfigurationFile);
}

bool TPMDotfuscatorAction::GetCommandLine(TCommandLine& line) {
  using enum TPMDotfuscatorVerbosity;
  FHideWindow = !FShowDotfuscatorWindow;
  line.AddSwitches({{u"/q", FVerbosity == dvQuiet}, {u"/v", FVerbosity == dvVerbose}, {u"/i", FInvestigateOnly}});
  AddProperties(line);
  const TExpanded configuration = ExpandRequired(u"Configuration File", FConfigurationFile).Changed(StripQuotes);
  if (!FileSystem::FileExists(configuration.Value))
    Fail(u"Error: Configuration file does not exists or not specified", ButThereIs(configuration));
  AddFileArgument(line, {}, configuration);
  if (FVerbosity != dvQuiet) LogInfo(u"Using commandline: ", line.GetAsLogString());
  return true;
}

void TPMDotfuscatorAction::AddProperties(TCommandLine& line) const {
  TExpanded list;
  for (auto& [text, object] : FProperties) {
    if (text.size() <= 2) continue;
    const TNamedValue property(text);
    list.Append(list.empty() ? u"/p=" : u",");
    list.Append(Expand(u"Properties", property.Name));
    list.Append(u"=");
    list.Append(ExpandUnquoted(*this, u"Properties", property.Value).Changed(QuoteArgument));
  }
  if (!list.empty()) line.AddArgument(list);
}

bool TPMDotfuscatorAction::InterpretResult(uint32_t exitCode) {
  const Text code = u"Return value is: $" + HexText(exitCode, 8);
  if (exitCode != 0) LogError(code);
  else LogSuccess(FVerbosity == TPMDotfuscatorVerbosity::dvQuiet ? Text(u"Done") : code);
  return exitCode == 0;
}

// ---- Pages ----

void DotfuscatorPage(PageBuilder& p) {
  p.Name(u"Settings");
  p.Section(u"Configuration file");
  p.FileEdit(u"ConfigurationFile", u"Select File", u"Configuration files (*.xml)|*.xml|All files (*.*)|*.*");
  p.Choice(u"Verbosity", {u"Quiet", u"Normal", u"Verbose"}, u"Verbosity:");
  AddValueList(p, u"Properties", u"Properties:");
  p.Section(u"Options");
  p.Check(u"InvestigateOnly", u"Investigate only");
  p.Check(u"ShowDotfuscatorWindow", u"Show window (for community edition as it pops up a dialog)");
}

void DotfuscatorOptionsPage(PageBuilder& p) {
  p.Name(u"Dotfuscator");
  p.Section(u"Dotfuscator location");
  p.FileEdit(u"DotfuscatorExe", u"Select File", u"Dotfuscator.Exe|Dotfuscator.Exe");
}

}  // namespace Orvane::DotNet
