#include "PlugIns/DotNetFrameWork/Obfuscation/Demeanor.h"

#include "PlugIns/DotNetFrameWork/Obfuscation/EntryList.h"
#include "PlugIns/DotNetFrameWork/RegistryLookups.h"
#include "PlugIns/DotNetFrameWork/ToolPaths.h"
#include "Runtime/CommandLine.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Process.h"

namespace Orvane::DotNet {

// ---- Where the tool is ----

void TPMDemeanorOptions::Describe(ClassBuilder<TPMDemeanorOptions>& c) {
  c.Base<TPMOptionsObject>().Title(u"Demeanor").StoredAs(u"Demeanor");
  c.Published(u"DemeanorExe", &TPMDemeanorOptions::DemeanorExe);
}

static Text FindDemeanor() {
  const Text program = FindProgramOfUser(u"Demeanor.exe");
  if (!program.empty()) return program;
  const TRegistryKey edition(TRegistryRoot::HKEY_CURRENT_USER,
                             u"Software\\Wise Owl, Inc.\\Demeanor for .NET, Personal Edition");
  const Text folder = edition.ReadText(u"InstallDir");
  return folder.empty() ? Text() : Path::WithSeparator(folder) + u"Demeanor.exe";
}

void TPMDemeanorOptions::LoadOptions(TPMOptionsStore& reader) {
  TPMOptionsObject::LoadOptions(reader);
  if (DemeanorExe.empty()) DemeanorExe = FindDemeanor();
}

// ---- The action ----

const TSwitch<TPMDemeanorAction> TPMDemeanorAction::Switches[] = {
    {u"ObfuscateAll", u"/all", &TPMDemeanorAction::FObfuscateAll},
    {u"CompilerControlled", u"/cc", &TPMDemeanorAction::FCompilerControlled},
    {u"InSitu", u"/insitu", &TPMDemeanorAction::FInSitu},
    {u"Verbose", u"/v", &TPMDemeanorAction::FVerbose},
};

void TPMDemeanorAction::Describe(ClassBuilder<TPMDemeanorAction>& c) {
  using T = TPMDemeanorAction;
  c.Base<TPMExecuteAbstractAction>().StoredAs(u"action.demeanor.execute");
  c.Title(u"Demeanor", u"AssemblyName").HelpPage(3840, u"Plugins\\Demeanor.html");
  c.Published(u"AssemblyName", &T::FAssemblyName);
  PublishSwitches(c, Switches);
  c.Published(u"Exclude", &T::FExclude);
  c.Published(u"OutputFolder", &T::FOutputFolder);
  c.Published(u"Naming", &T::FNaming).Default();
  c.Published(u"ReportFile", &T::FReportFile);
  c.Published(u"ObfuscateCategories", &T::FObfuscateCategories).Default();
  c.Published(u"ForceParameters", &T::FForceParameters).Default();
  c.Published(u"RegularExpressions", &T::FRegularExpressions);
  c.Required(u"Demeanor Options", u"Path to demeanor.exe not specified or not found",
             [](const T&) {
               return FileSystem::FileExists(FindProgramFile(Options<TPMDemeanorOptions>()->DemeanorExe));
             },
             u"Demeanor");
  c.Required(u"Assembly Name", u"Assembly name has not been set", &T::FAssemblyName);
  c.Captions({u"[Demeanor (All Versions)]", u"AssemblyName=Assembly Name", u"ObfuscateAll=Obfuscate All",
              u"CompilerControlled=Compiler Controlled Obfuscation", u"Exclude=Exclude",
              u"InSitu=Obfuscate In Situ", u"OutputFolder=Output Folder", u"Naming=Naming",
              u"ReportFile=Report File", u"ObfuscateCategories=Obfuscate Elements",
              u"ForceParameters=Force Parameters", u"RegularExpressions=Regular Expressions",
              u"Verbose=Verbose Output", u"IsEnterprise=Is Enterprise"});
  c.Help({u"AssemblyName=Filename of the assembly to obfuscate.",
          u"ObfuscateAll=Obfuscate as many symbols as possible ignoring the visibility of the type.",
          u"CompilerControlled=Requests to change the accessibility of obfuscated methods and fields to "
          u"compiler-controlled (a.k.a. privatescope) accessibility.",
          u"Exclude=Do not obfuscate the specified types or members",
          u"InSitu=Obfuscate the metadata in situ and leave the rest of the portable-executable (PE) file "
          u"untouched",
          u"OutputFolder=Directory in which to place the obfuscated assembly. The directory cannot be the same "
          u"as the directory containing the input assembly.",
          u"Naming=Forces obfuscation to use either alphabetic Latin characters, numbers or Unicode code points "
          u"as the obfuscated names.",
          u"ReportFile=Creates an XML-based obfuscation report file in the output directory.",
          u"ObfuscateCategories=These diagnostic options allow you to disable all obfuscation of the specified "
          u"category of types or members.",
          u"ForceParameters=Forces all parameter names to be obfuscated, for obfuscated and unobfuscated "
          u"methods.",
          u"RegularExpressions=Do not obfuscate types and members that match the specified regular expressions.",
          u"Verbose=Display obfuscation statistics to the console."});
  DescribeEnterprise(c);
}

void TPMDemeanorAction::DescribeEnterprise(ClassBuilder<TPMDemeanorAction>& c) {
  using T = TPMDemeanorAction;
  c.Published(u"IsEnterprise", &T::FIsEnterprise).Default();
  c.Published(u"EnterpriseAssemblyName", &T::FEnterpriseAssemblyName);
  c.Published(u"EnterpriseExcludeAssemblyName", &T::FEnterpriseExcludeAssemblyName);
  c.Published(u"EnterpriseApplication", &T::FEnterpriseApplication).Default();
  c.Published(u"EnterpriseConfigFile", &T::FEnterpriseConfigFile);
  c.Published(u"EnterpriseEncryptStrings", &T::FEnterpriseEncryptStrings).Default();
  c.Published(u"EnterpriseNoSerializable", &T::FEnterpriseNoSerializable).Default();
  c.Published(u"EnterpriseSatelliteAssemblies", &T::FEnterpriseSatelliteAssemblies);
  c.Hide({u"IsEnterprise", u"EnterpriseAssemblyName", u"EnterpriseExcludeAssemblyName", u"EnterpriseApplication",
          u"EnterpriseConfigFile", u"EnterpriseEncryptStrings", u"EnterpriseNoSerializable",
          u"EnterpriseSatelliteAssemblies"});
  c.Captions({u"[Demeanor (Enterprise Only)]", u"EnterpriseAssemblyName=Assembly Name",
              u"EnterpriseExcludeAssemblyName=Exclude Assembly Name",
              u"EnterpriseApplication=Obfuscate Application", u"EnterpriseConfigFile=Configuration File",
              u"EnterpriseEncryptStrings=Encrypt Strings", u"EnterpriseNoSerializable=No Serializable",
              u"EnterpriseSatelliteAssemblies=Satellite Assemblies"});
  c.Help({u"IsEnterprise=Specifies whether the Personal or the Enterprise Edition is installed. Some options "
          u"are only supported in the Enterpise Edition.",
          u"EnterpriseAssemblyName=Adds an assembly to the set of assemblies obfuscated when you specify the "
          u"Obfuscate Application option.",
          u"EnterpriseExcludeAssemblyName=Excludes an assembly from the set of assemblies obfuscated when you "
          u"specify the Obfuscate Application option.",
          u"EnterpriseApplication=Requests obfuscation of an entire application plus all dependent private "
          u"assemblies that are statically referenced by the specified application, plus their statically "
          u"referenced dependent private assemblies, and so on.",
          u"EnterpriseConfigFile=Reads a previously written report file and use the information in the file "
          u"when performing the current obfuscation.",
          u"EnterpriseEncryptStrings=Encrypts the literal strings present in the obfuscated assemblies.",
          u"EnterpriseNoSerializable=Does not obfuscate the name of types to which you have applied the "
          u"[Serializable] attribute.",
          u"EnterpriseSatelliteAssemblies=Updates the names of managed resources in culture-specific satellite "
          u"resource assemblies."});
}

Text TPMDemeanorAction::GetCopyRight() const {
  return Concat({u"Demeanor action", CrLf, TPMExecuteAbstractAction::GetCopyRight()});
}

void TPMDemeanorAction::AddExcluded(TCommandLine& line) const {
  TExpanded names;
  for (auto& [text, object] : FExclude) {
    if (Trim(text).empty()) continue;
    names.Append(names.empty() ? u"/x:" : u",");
    names.Append(Expand(u"Exclude", text).Changed([](const Text& name) { return TStrings{name}.GetCommaText(); }));
  }
  if (!names.empty()) line.AddArgument(names);
}

bool TPMDemeanorAction::GetCommandLine(TCommandLine& line) {
  Orvane::AddSwitches(line, *this, Switches);
  const auto add = [&line](const Text& argument) { line.AddArgument(TExpanded(argument)); };
  AddExcluded(line);
  for (auto& [expression, object] : FRegularExpressions)
    if (!Trim(expression).empty()) add(QuoteArgument(u"/xr:" + StripQuotes(expression)));
  constexpr TextView namings[] = {u"/names:alpha", u"/names:numeric", u"/names:unicode"};
  add(Text(namings[size_t(FNaming)]));
  const auto addOutput = [&](TextView option, TextView setting, const Text& value) {
    const TExpanded path = ExpandUnquoted(*this, setting, value);
    if (!path.empty())
      line.AddArgument(path.Changed([&](const Text& text) { return PathArgument(option, text); }));
    return path.Value;
  };
  FileSystem::CreateDirectories(addOutput(u"/out:", u"Output Folder", FOutputFolder));  // the tool makes none
  FileSystem::CreateDirectories(Path::Folder(addOutput(u"/report:", u"Report File", FReportFile)));
  const EnumInfo& categories = EnumInfo::Of<TDemeanorCategory>();
  for (int i = 0; i < categories.Count(); i++)
    if (!FObfuscateCategories.Contains(TDemeanorCategory(i)))
      add(u"/no" + categories.NameOf(i).substr(2));  // "dcEvents" is "/noEvents"
  line.AddSwitches({{u"/forceparameters", FForceParameters}});
  line.AddPath({}, u"Assembly Name", FAssemblyName);
  if (FVerbose) LogInfo(u"Using commandline: ", line.GetAsLogString());
  return true;
}

bool TPMDemeanorAction::InterpretResult(uint32_t exitCode) {
  if (exitCode != 0) LogError(u"ReturnValue is $", HexText(exitCode, 8));
  return exitCode == 0;
}

// ---- Pages ----

void DemeanorPage(PageBuilder& p) {
  p.Name(u"Settings");
  p.Section(u"Files && directories");
  TControl& assembly =
      p.FileEdit(u"AssemblyName", u"Select File", u"Assembly files (*.exe;*.dll)|*.exe;*.dll|All files (*.*)|*.*");
  assembly.Caption = u"Assembly:";
  TControl& folder = p.FolderEdit(u"OutputFolder", u"Select Directory");
  folder.Caption = u"Output folder:";
  TControl& report = p.FileEdit(u"ReportFile", u"Select File", u"Report files (*.xml)|*.xml|All files (*.*)|*.*");
  report.Caption = u"Report file:";
  p.WhenChanged(assembly, [&] {
    const Text& path = assembly.GetText();
    if (folder.GetText().empty()) folder.SetText(Path::Join(Path::Folder(path), u"Demeanor"));
    if (report.GetText().empty() && !folder.GetText().empty())
      report.SetText(
          Path::Join(folder.GetText(), Path::ChangeExtension(Path::Name(path), {}) + u"Report.xml"));
  });
  p.Section(u"Naming method");
  p.Radio(u"Naming", u"dnoName", u"Names");
  p.Radio(u"Naming", u"dnoNumeric", u"Numbers");
  p.Radio(u"Naming", u"dnoUnicode", u"Unicode");
  p.Section(u"Options");
  p.Check(u"ObfuscateAll", u"Obfuscate all");
  p.Check(u"CompilerControlled", u"Compiler controlled");
  p.Check(u"InSitu", u"Obfuscate metadata insitu");
  p.Check(u"ForceParameters", u"Force parameters");
  p.Check(u"Verbose", u"Verbose");
  p.Section(u"Elements");
  constexpr TextView elements[] = {u"Enumerations", u"Events", u"Fields", u"Method",
                                   u"Parameters", u"Properties", u"Types", u"Resources"};
  for (size_t i = 0; i < std::size(elements); i++)
    p.SetCheck(u"ObfuscateCategories", EnumInfo::Of<TDemeanorCategory>().NameOf(int64_t(i)), elements[i]);
}

// Names and expressions stand in one list, each with its kind behind it.
void DemeanorExcludePage(PageBuilder& p) {
  constexpr std::pair<TextView, TextView> kinds[] = {{u"Exclude", u"Standard"},
                                                     {u"RegularExpressions", u"Regular Expression"}};
  p.Name(u"Excluded Types and Members");
  p.Section(u"Excluded types or members");
  TControl& grid = p.Add(TControlKind::Grid, {});
  grid.Columns = {{}, {}};
  p.Bind(
      u"Exclude", grid,
      [&grid, kinds](TPMAction& action) {
        std::vector<TGridRow> rows;
        for (auto& [property, kind] : kinds)
          for (const Text& text : LinesOf(action, property)) rows.push_back({text, Text(kind)});
        grid.SetRows(rows);
      },
      [&grid, kinds](TPMAction& action) {
        for (auto& [property, kind] : kinds) {
          std::vector<Text> lines;
          for (const TGridRow& row : grid.GetRows())
            if (row[1] == kind) lines.push_back(row[0]);
          SetLines(action, property, lines);
        }
      });
  const TEntryList list{grid, u"Exclude", u"Type or member:"};
  p.Add(TControlKind::Button, u"Standard...").ButtonClick = [list] {
    list.Add({u"[Name of type or member]", u"Standard"});
  };
  p.Add(TControlKind::Button, u"Regular Expression...").ButtonClick = [list] {
    list.Add({u"[Regular expression for type or member]", u"Regular Expression"});
  };
  p.Add(TControlKind::Button, u"Edit...").ButtonClick = [list] { list.Edit(); };
  p.Add(TControlKind::Button, u"Delete").ButtonClick = [&grid] { DeleteSelectedRows(grid); };
}

void DemeanorOptionsPage(PageBuilder& p) {
  p.Name(u"Demeanor");
  p.Section(u"Demeanor location");
  p.FileEdit(u"DemeanorExe", u"Select File", u"Demeanor.Exe|Demeanor.Exe");
}

}  // namespace Orvane::DotNet
