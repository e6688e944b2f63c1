#include "PlugIns/DotNetFrameWork/Tools/NativeImages.h"

#include "PlugIns/DotNetFrameWork/PageParts.h"
#include "PlugIns/DotNetFrameWork/ToolPaths.h"
#include "Runtime/CommandLine.h"
#include "Runtime/Numbers.h"

namespace Orvane::DotNet {

// ---- All ----

void TPMNGen20BaseAction::Describe(ClassBuilder<TPMNGen20BaseAction>& c) {
  c.Base<TPMDotNetAction>();
  c.Published(u"Queued", &TPMNGen20BaseAction::FQueued).Default();
  c.Published(u"Verbose", &TPMNGen20BaseAction::FVerbose).Default();
}

void TPMNGen20BaseAction::AddHowToRun(TCommandLine& line, const Text& queue) const {
  line.AddSwitches({{queue, FQueued}, {u"/verbose", FVerbose}});
}

// ---- One assembly ----

const TSwitch<TNGenAssemblyAction> TNGenAssemblyAction::Switches[] = {
    {u"Debug", u"/Debug", &TNGenAssemblyAction::FDebug},
    {u"Profile", u"/Profile", &TNGenAssemblyAction::FProfile},
    {u"NoDep", u"/NoDependencies", &TNGenAssemblyAction::FNoDep},
};

void TNGenAssemblyAction::Describe(ClassBuilder<TNGenAssemblyAction>& c) {
  using T = TNGenAssemblyAction;
  c.Base<TPMNGen20BaseAction>();
  c.Published(u"UseAssemblyName", &T::FUseAssemblyName).Default();
  c.Published(u"AssemblyName", &T::FAssemblyName);
  c.Published(u"AssemblyPath", &T::FAssemblyPath);
  PublishSwitches(c, Switches);
  c.Published(u"UseExecConfig", &T::FUseExecConfig).Default();
  c.Published(u"ExeConfigPath", &T::FExeConfigPath);
  c.Published(u"UseAppBase", &T::FUseAppBase).Default();
  c.Published(u"AppBasePath", &T::FAppBasePath);
  c.Help({u"AssemblyName=With UseAssemblyName",
          u"AssemblyPath=Without UseAssemblyName: its file",
          u"ExeConfigPath=With UseExecConfig: the program",
          u"AppBasePath=With UseAppBase: the folder"});
}

Text TNGenAssemblyAction::GetFormattedDescription() const {
  return Concat({GetActionName(), u" [ ", FUseAssemblyName ? FAssemblyName : FAssemblyPath, u" ]"});
}

TExpanded TNGenAssemblyAction::GetStartingDir(const TExpanded& /*executable*/) {
  return FUseAssemblyName ? TExpanded() : ExpandFolderOf(*this, u"Assembly Path", FAssemblyPath);
}

void TNGenAssemblyAction::AddAssembly(TCommandLine& line) const {
  if (FUseAssemblyName) line.AddOption({}, u"Assembly Name", FAssemblyName, Required);
  else AddFileArgument(line, {}, ExpandRequired(u"Assembly Path", FAssemblyPath));
  AddSwitches(line, *this, Switches);
  if (FUseExecConfig) line.AddInput(u"/ExeConfig:", u"Exe Config Path", FExeConfigPath, Required);
  if (FUseAppBase) line.AddInput(u"/AppBase:", u"App base path", FAppBasePath, Required);
}

void TPMNGen20InstallAction::Describe(ClassBuilder<TPMNGen20InstallAction>& c) {
  c.Base<TNGenAssemblyAction>();
  c.Title(u"NGen 2.0 Install Native Image").HelpPage(5120, u"Plugins\\DotNetNGenInstall.html");
  c.Published(u"QueuePriority", &TPMNGen20InstallAction::FQueuePriority).Default();
}

bool TPMNGen20InstallAction::GetCommandLine(TCommandLine& line) {
  line.AddSwitches({{u"install", true}});
  AddAssembly(line);
  AddHowToRun(line, u"/queue:" + IntToText(FQueuePriority));
  return true;
}

void TPMNGen20UninstallAction::Describe(ClassBuilder<TPMNGen20UninstallAction>& c) {
  c.Base<TNGenAssemblyAction>();
  c.Title(u"NGen 2.0 Uninstall Native Image").HelpPage(5130, u"Plugins\\DotNetNGenUninstall.html");
}

bool TPMNGen20UninstallAction::GetCommandLine(TCommandLine& line) {
  line.AddSwitches({{u"uninstall", true}});
  AddAssembly(line);
  AddHowToRun(line);
  return true;
}

// ---- All that are out of date ----

void TPMNGen20UpdateAction::Describe(ClassBuilder<TPMNGen20UpdateAction>& c) {
  c.Base<TPMNGen20BaseAction>();
  c.Title(u"NGen 2.0 Update Native Images").HelpPage(5140, u"Plugins\\DotNetNGenUpdate.html");
}

bool TPMNGen20UpdateAction::GetCommandLine(TCommandLine& line) {
  line.AddSwitches({{u"update", true}});
  AddHowToRun(line);
  return true;
}

// ---- Pages ----

void NGenAssemblyPage(PageBuilder& p) {
  p.Name(u"Assembly");
  p.Section(u"Assembly");
  p.Radio(u"UseAssemblyName", u"False", u"Specify assembly by file:");
  p.FileEdit(u"AssemblyPath", u"Select Assembly",
             u"Executables, Libraries (*.exe,*.dll)|*.exe;*.dll|All Files|*.*");
  p.Radio(u"UseAssemblyName", u"True", u"Specify an assembly in the global assembly cache:");
  p.Memo(u"AssemblyName");
  p.Note(
      u"(To select specific assembly properties, separate them with commas, ie: MyAssemblyName,\r\n"
      u" Version=2.1.0, processorArchitecture=MSIL)");
  AddToolVersion(p);
}

namespace {

void AddRunOptions(PageBuilder& p) {
  p.Section(u"Options");
  p.Check(u"Queued", u"Queue for execution by the native image service (/queue)");
}

void AddVerbose(PageBuilder& p) { p.Check(u"Verbose", u"Verbose execution (/verbose)"); }

// A path that the user chooses is also used.
void TickAfterBrowsing(TControl& path, TControl& isUsed) {
  path.ButtonClick = [&path, &isUsed, browse = path.ButtonClick] {
    const Text before = path.GetText();
    browse();
    if (path.GetText() != before) isUsed.SetChecked(true);
  };
}

void AddAssemblyOptions(PageBuilder& p) {
  p.Name(u"Options");
  p.Section(u"Scenarios");
  p.Check(u"Debug", u"Generate images for use with a debugger (/Debug)");
  p.Check(u"Profile", u"Generate images for use with a profiler (/Profile)");
  p.Check(u"NoDep", u"Minimise the native image dependencies that are generated (/NoDependencies)");
  p.Section(u"Configuration");
  TControl& byProgram = p.Check(u"UseExecConfig", u"Configure using executable assembly (/ExeConfig:)");
  TickAfterBrowsing(p.FileEdit(u"ExeConfigPath", u"Select Executable", u"Executables|*.exe|All Files|*.*"),
                    byProgram);
  TControl& byFolder = p.Check(u"UseAppBase", u"Configure using appbase directory (/AppBase:)");
  TickAfterBrowsing(p.FolderEdit(u"AppBasePath", u"Select App Base Directory"), byFolder);
  ExcludeEachOther(p, byProgram, byFolder);
}

}  // namespace

void NGenInstallOptionsPage(PageBuilder& p) {
  AddAssemblyOptions(p);
  AddRunOptions(p);
  TControl& priority = p.Add(TControlKind::List, u"... with priority");
  priority.SetItems({u"1 (highest)", u"2", u"3 (lowest)"});
  const auto installer = [](TPMAction& action) { return &dynamic_cast<TPMNGen20InstallAction&>(action); };
  p.Bind(
      u"QueuePriority", priority,
      [&, installer](TPMAction& action) { priority.SetItemIndex(installer(action)->GetQueuePriority() - 1); },
      [&, installer](TPMAction& action) {
        if (priority.GetItemIndex() >= 0) installer(action)->SetQueuePriority(priority.GetItemIndex() + 1);
      });
  AddVerbose(p);
}

void NGenUninstallOptionsPage(PageBuilder& p) {
  AddAssemblyOptions(p);
  AddRunOptions(p);
  AddVerbose(p);
}

void NGenUpdatePage(PageBuilder& p) {
  p.Name(u"Options");
  AddRunOptions(p);
  AddVerbose(p);
  AddToolVersion(p);
}

}  // namespace Orvane::DotNet
