#include "PlugIns/DotNetFrameWork/Tools/RegisterAssemblies.h"

#include "PlugIns/DotNetFrameWork/PageParts.h"
#include "PlugIns/DotNetFrameWork/ToolPaths.h"
#include "Runtime/CommandLine.h"

namespace Orvane::DotNet {

// ---- COM ----

using enum TRegAsmMode;

const TSwitch<TPMRegasmAction> TPMRegasmAction::Switches[] = {
    {u"Codebase", u"/codebase", &TPMRegasmAction::FCodebase},
    {u"Registered", u"/registered", &TPMRegasmAction::FRegistered},
    {u"NoLogo", u"/nologo", &TPMRegasmAction::FNoLogo},
    {u"Silent", u"/silent", &TPMRegasmAction::FSilent},
    {u"Verbose", u"/verbose", &TPMRegasmAction::FVerbose},
};

void TPMRegasmAction::Describe(ClassBuilder<TPMRegasmAction>& c) {
  using T = TPMRegasmAction;
  c.Base<TPMDotNetAction>();
  c.Title(u"Register Assembly in COM [REGASM]", u"AssemblyPath").HelpPage(2710, u"Plugins\\DotNetRegASM.html");
  c.Published(u"RegAsmMode", &T::FRegAsmMode).Default();
  c.Published(u"AssemblyPath", &T::FAssemblyPath);
  c.Published(u"ExportToTLB", &T::FExportToTLB);
  c.Published(u"UnregisterTlb", &T::FUnregisterTlb).Default();
  c.Published(u"GenRegFile", &T::FGenRegFile);
  PublishSwitches(c, Switches);
  c.Published(u"AsmPath", &T::FAsmPath);
  c.Required(u"Assembly", u"Assembly has not been set", &T::FAssemblyPath);
  c.Required(u"Reg File", u"Reg file has not been set",
             [](const T& t) { return t.FRegAsmMode != asmGenerateRegFile || !t.FGenRegFile.empty(); });
  c.Required(u"Type Library File", u"Type Library file has not been set",
             [](const T& t) { return t.FRegAsmMode != asmGenAndRegTLB || !t.FExportToTLB.empty(); });
  c.Help({u"RegAsmMode=Registers the assembly, or unregisters it; writes GenRegFile, which registers it later; or "
          u"also makes and registers the type library ExportToTLB",
          u"ExportToTLB=With asmGenAndRegTLB",
          u"GenRegFile=With asmGenerateRegFile",
          u"AsmPath=Does nothing"});
}

// Without a file, the tool finds a name itself.
static void AddOptionForFile(TCommandLine& line, const Text& option, TextView setting, const Text& file) {
  const int32_t count = line.GetCount();
  line.AddPath(option + u":", setting, file);
  if (line.GetCount() == count) line.AddSwitches({{option, true}});
}

bool TPMRegasmAction::GetCommandLine(TCommandLine& line) {
  line.AddPath({}, u"Assembly", FAssemblyPath, Required);
  line.AddSwitches({{u"/unregister", FRegAsmMode == asmUnregister}});
  if (FRegAsmMode == asmGenerateRegFile) AddOptionForFile(line, u"/regfile", u"Reg File", FGenRegFile);
  if (FRegAsmMode == asmGenAndRegTLB ||
      (FRegAsmMode == asmUnregister && (FUnregisterTlb || !FExportToTLB.empty())))
    AddOptionForFile(line, u"/tlb", u"Tlb File", FExportToTLB);
  AddSwitches(line, *this, Switches);
  return true;
}

static void AddRegAsmMode(PageBuilder& p) {
  p.Section(u"RegAsm mode");
  TControl& registers = p.Add(TControlKind::Radio, u"Register assembly");
  TControl& unregisters = p.Add(TControlKind::Radio, u"Unregister assembly");
  TControl& makesRegFile = p.Add(TControlKind::Check, u"Generate reg file (/reg):");
  TControl& regFile = AddFileEdit(p, u"GenRegFile", u"Reg File (*.reg)|*.reg");
  TControl& hasTypeLibrary = p.Add(TControlKind::Check, {});
  AddFileEdit(p, u"ExportToTLB", u"TypeLibrary File (*.tlb)|*.tlb");
  ExcludeEachOther(p, makesRegFile, hasTypeLibrary);
  p.Rule([&] {
    makesRegFile.IsEnabled = regFile.IsEnabled = !unregisters.GetChecked();
    hasTypeLibrary.Caption = unregisters.GetChecked() ? u"Unregister type library (/tlb):"
                                                      : u"Generate and register type library (/tlb):";
  });
  p.Bind(
      u"RegAsmMode", registers,
      [&](TPMAction& action) {
        const auto& regasm = dynamic_cast<TPMRegasmAction&>(action);
        const TRegAsmMode mode = regasm.GetRegAsmMode();
        (mode == asmUnregister ? unregisters : registers).SetChecked(true);
        makesRegFile.SetChecked(mode == asmGenerateRegFile);
        hasTypeLibrary.SetChecked(mode == asmUnregister ? regasm.GetUnregisterTlb() : mode == asmGenAndRegTLB);
      },
      [&](TPMAction& action) {
        auto& regasm = dynamic_cast<TPMRegasmAction&>(action);
        const TRegAsmMode whenRegistering = makesRegFile.GetChecked()     ? asmGenerateRegFile
                                            : hasTypeLibrary.GetChecked() ? asmGenAndRegTLB
                                                                          : asmRegister;
        regasm.SetRegAsmMode(unregisters.GetChecked() ? asmUnregister : whenRegistering);
        if (unregisters.GetChecked()) regasm.SetUnregisterTlb(hasTypeLibrary.GetChecked());
      });
}

void RegasmPage(PageBuilder& p) {
  p.Name(u"Regasm Options");
  AddRegAsmMode(p);
  p.Section(u"Assembly");
  AddFileEdit(p, u"AssemblyPath", AssemblyFiles);
  p.Section(u"Options");
  p.Check(u"Codebase", u"Create a codebase entry in the registry");
  p.Check(u"Registered", u"Only refer to already registered type libraries");
  p.Check(u"NoLogo", u"Suppres the Microsoft startup banner");
  p.Check(u"Silent", u"Suppress success messages");
  p.Check(u"Verbose", u"Verbose output");
  AddToolVersion(p);
}

// ---- COM+ ----

using enum TSvcCreateMode;

void TRegsvcsAction::Describe(ClassBuilder<TRegsvcsAction>& c) {
  using T = TRegsvcsAction;
  c.Base<TPMDotNetAction>();
  c.Title(u"Serviced Components Installation Tool  [REGSVCS]", u"AssemblyFile")
      .HelpPage(6740, u"Plugins\\Regsvcs.html");
  c.Published(u"AssemblyFile", &T::FAssemblyFile);
  c.Published(u"CreateMode", &T::FCreateMode).Default();
  c.Published(u"AppName", &T::FAppName);
  c.Published(u"AppRootDir", &T::FAppRootDir);
  c.Published(u"PartitionName", &T::FPartitionName);
  c.Published(u"TlbFileName", &T::FTlbFileName);
  c.Published(u"ComponentsOnly", &T::FComponentsOnly).Default();
  c.Published(u"UseExistingTypeLibrary", &T::FUseExistingTypeLibrary).Default();
  c.Published(u"NoReconfigure", &T::FNoReconfigure).Default();
  c.Published(u"QuietMode", &T::FQuietMode).Default();
  c.Required(u"Assembly File Name", u"No Assembly specified to register.", &T::FAssemblyFile);
  c.Help({u"TlbFileName=The type library. A relative name starts from the folder of the assembly"});
}

bool TRegsvcsAction::GetCommandLine(TCommandLine& line) {
  line.AddSwitches({{u"/fc", FCreateMode == raFindCreate || FCreateMode == raFindExpect},
                    {u"/exapp", FCreateMode == raFindExpect},
                    {u"/c", FCreateMode == raCreate},
                    {u"/u", FCreateMode == raUninstall}});
  line.AddInput(u"/appdir:", u"Application Root Directory", FAppRootDir);
  line.AddOption(u"/appname:", u"Application Name", FAppName);
  line.AddOption(u"/parname:", u"COM+ Partition Name", FPartitionName);
  if (FCreateMode != raUninstall) AddInstallation(line);
  line.AddSwitches({{u"/q", FQuietMode}});
  AddFileArgument(line, {}, ExpandRequired(u"Assembly File Path", FAssemblyFile));
  return true;
}

void TRegsvcsAction::AddInstallation(TCommandLine& line) const {
  const bool isNew = FCreateMode == raCreate;
  line.AddSwitches({{u"/componly", FComponentsOnly},
                    {u"/extlb", FUseExistingTypeLibrary},
                    {u"/noreconfig", !isNew && FNoReconfigure},
                    {u"/reconfig", !isNew && !FNoReconfigure}});
  line.AddPath(u"/tlb:", u"TLB Filename", FTlbFileName);
}

TExpanded TRegsvcsAction::GetStartingDir(const TExpanded& /*executable*/) {
  return ExpandFolderOf(*this, u"Assembly File Path", FAssemblyFile);
}

namespace {

// The tool runs in the folder of the assembly: a type library there is stored without it.
void AddTypeLibraryEdit(PageBuilder& p, const TControl& assembly) {
  TControl& library = p.Edit(u"TlbFileName", u"Install specific type library (/tlb):");
  const auto browse = p.Browse(library, [&assembly](const Text& path) {
    return TPathDialog{.Ask = TPathDialog::Kind::OpenFile,
                       .Title = u"Select Type Library File",
                       .Filter = u"TLB files (*.tlb)|*.tlb|All Files (*.*)|*.*",
                       .Path = path.empty() ? Path::Folder(assembly.GetText()) : path};
  });
  library.ButtonClick = [&library, &assembly, browse] {
    browse();
    const Text folder = Path::Folder(assembly.GetText()), chosen = library.GetText();
    if (!folder.empty() && chosen.starts_with(folder)) library.SetText(chosen.substr(folder.size()));
  };
}

}  // namespace

void RegsvcsPage(PageBuilder& p) {
  p.Name(u"Regsvcs Options");
  p.Section(u"RegSvcs mode");
  p.Radio(u"CreateMode", u"raFindCreate", u"Find or create COM+ application and register types (/fc)");
  p.Radio(u"CreateMode", u"raFindExpect", u"Find existing COM+ application and register types (/fc /exapp)");
  p.Radio(u"CreateMode", u"raCreate", u"Create new COM+ application and register types (/c)");
  p.Radio(u"CreateMode", u"raUninstall", u"Uninstall types (/u)");
  p.Section(u"Assembly");
  const TControl& assembly =
      p.FileEdit(u"AssemblyFile", u"Select Assembly to Register", u"DLL Files (*.dll)|*.dll|All Files (*.*)|*.*");
  p.Section(u"COM+ application options");
  p.Edit(u"AppName", u"Application name (/appname):");
  p.Edit(u"AppRootDir", u"Application root dir (/appdir):");
  p.Edit(u"PartitionName", u"Partition name (/parname):");
  p.Check(u"NoReconfigure", u"Do not reconfigure target application (/noreconfig)");
  p.Check(u"ComponentsOnly", u"Configure components only (/componly)");
  p.Section(u"Type library file");
  p.Check(u"UseExistingTypeLibrary", u"Use existing type library (/extlb)");
  AddTypeLibraryEdit(p, assembly);
}

void RegsvcsVersionPage(PageBuilder& p) {
  p.Name(u"Framework Version");
  AddToolVersion(p);
}

}  // namespace Orvane::DotNet
