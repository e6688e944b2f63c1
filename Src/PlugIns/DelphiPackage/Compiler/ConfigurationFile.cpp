/*
 * Turns the options of a Delphi project into the switches of the command-line compiler, as a list
 * of lines. GenerateCFG hands the request to a writer that lives for this one call; its steps
 * append to a shared list, so their order is the order of the lines. Version and platform of the
 * target decide which switches are written and in what form. Paths and names are expanded through
 * the action, and long lists are spread over several lines. The work also touches the disk: output
 * folders are created on the way, and the project's settings file is read where the options ask
 * for it.
 */
#include "PlugIns/DelphiPackage/Compiler/ConfigurationFile.h"

#include "Core/Actions/ActionScript.h"
#include "Core/Actions/Complaints.h"
#include "Core/Utils/Files/PathUtils.h"
#include "Core/Utils/Strings/StringExtract.h"
#include "Core/Utils/Strings/StringLines.h"
#include "Core/Utils/Strings/StringQuotes.h"
#include "Core/Utils/Strings/StringReplace.h"
#include "Core/Utils/Values/TypeConversions.h"
#include "PlugIns/DelphiPackage/IDE/DelphiOptions.h"
#include "PlugIns/DelphiPackage/IDE/IDEVariables.h"
#include "PlugIns/DelphiPackage/IDE/LibraryPaths.h"
#include "PlugIns/DelphiPackage/IDE/PlatformSDK.h"
#include "Runtime/CommandLine.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Path.h"

namespace Orvane::Delphi {

using enum TCompilerVersion;

namespace {

// How much goes into one line.
constexpr size_t LongestPaths = 999, LongestDefines = 250, LongestPackages = 1020;

// Joins the items with ";", in as few groups as the length allows. A longer item has a group of its own.
std::vector<Text> Pack(const std::vector<Text>& items, size_t length) {
  // A group never outgrows the length unless a single item does. With a length of 10, "abcd" and
  // "efgh" give 4 + 4 = 8 and become "abcd;efgh", 9 characters long. A further "x" gives 9 + 1 =
  // 10, which leaves no room for the separator, so it starts a new group.
  std::vector<Text> groups;
  for (const Text& item : items) {
    // The last group can still be empty after an empty item. It is then filled instead of being
    // followed by another.
    if (groups.empty() || (!groups.back().empty() && groups.back().size() + item.size() >= length))
      groups.emplace_back();
    Text& group = groups.back();
    if (!group.empty()) group += u';';
    group += item;
  }
  // Empty items alone leave an empty group, which would become a switch without a value.
  std::erase(groups, Text());
  return groups;
}

// Holds the state of one generation: the lines so far, and the project's own directories once they
// have been needed. It keeps references into the request, so the request must outlive it.
class TConfigurationWriter {
public:
  explicit TConfigurationWriter(const TConfigurationRequest& request)
      : FRequest(request),
        FAction(request.Action),
        FOptions(request.Options),
        FVersion(request.Target.Version),
        FPlatform(request.Target.Platform) {}

  // Can be called once only, as the lines are moved out at the end. An exception from a step
  // leaves no partial list to the caller, but folders created before it remain.
  std::vector<Text> Write() {
    AddLibraryPath();
    AddCodeSwitches();
    AddProgramSwitches();
    AddImageBase();
    AddNewerSwitches();
    AddOutputFolders();
    AddPackages();
    AddDefines();
    AddPackageFolders();
    AddPlatformSDK();
    AddLinkerSwitches();
    AddWarnings();
    AddNamespaces();
    return std::move(FLines);
  }

private:
  void Add(std::initializer_list<TextView> parts) { FLines.push_back(Concat(parts)); }
  // Both ends belong to the range. It goes by the order of the enumerators in TCompilerVersion, as
  // do the other version comparisons here, so moving one there changes which switches are written.
  bool IsBetween(TCompilerVersion first, TCompilerVersion last) const {
    return FVersion >= first && FVersion <= last;
  }
  // Puts a text with blanks into quotes. Newer compilers take single quotes.
  Text Quoted(const Text& text) const {
    return FVersion >= DelphiXE3 ? QuoteString(text, true) : DoubleQuoteString(text, true);
  }

  // The settings of the project itself.
  Ref<TDelphiCompilerOptions> ReadProject(TPMUseProjectSettings groups) const {
    // A project that can't be read doesn't stop the generation. The catch returns fresh options
    // rather than these, which may be half filled by then.
    auto options = Make<TDelphiCompilerOptions>();
    try {
      const Text warning = LoadSettings(FRequest.SettingsFile, groups, FRequest.Target, *options);
      if (!warning.empty()) FAction.LogWarning(warning);
    } catch (const Exception& error) {
      FAction.LogWarning(u"The settings of the project can't be read: ", error.Message());
      return Make<TDelphiCompilerOptions>();
    }
    return options;
  }
  // Chooses between the options of the action and those of the project. The project is read at the
  // first need and kept, so search path and conditionals share one reading, and a failure is
  // logged once.
  const TDelphiCompilerOptions& Directories(bool ofProject) {
    if (!ofProject) return FOptions;
    if (!FProjectDirectories) FProjectDirectories = ReadProject({TPMUseProjectSetting::usDirectories});
    return *FProjectDirectories;
  }

  // ---- Where units are ----

  // Units with debug information take the place of those without.
  Text WithDebugUnits(const Text& libraryPath) const {
    // The release folders are found by putting "release" for "debug" in the debug path. If that is
    // "lib\debug", a library path of "lib\release;C:\Units" becomes "lib\debug;C:\Units".
    const Text debug = GetDebugDCUPathFromRegistry(FVersion, FPlatform);
    if (!FOptions.UseDebugDCU || debug.empty()) return libraryPath;
    std::vector<Text> folders = Split(libraryPath, u';');
    for (const Text& folder : Split(FAction.ExpandExpression(FastReplace(debug, u"debug", u"release")), u';'))
      std::erase_if(folders, [&](const Text& each) {
        // Compared in expanded form, as the two paths may reach the same folder through different
        // references. What stays in the list keeps its references until LibraryPath expands it.
        return !folder.empty() && SameText(FAction.ExpandExpression(each, false), folder);
      });
    return WithFront(debug, Join(folders, u";"));
  }
  Text WithTranslatedUnits(const Text& libraryPath) const {
    if (FAction.GetVariableAsString(u"LANGDIR").empty()) return libraryPath;
    return WithFront(GetTranslatedLibraryPathFromRegistry(FVersion, TPlatform::Win32), libraryPath);
  }
  // Avoids an empty entry at the joint: no ";" is added after an empty front or after one that
  // already ends with it.
  static Text WithFront(const Text& front, const Text& path) {
    return front.empty() ? path : Concat({front, front.ends_with(u';') ? u"" : u";", path});
  }

  // Builds the path from the back to the front, since earlier folders are searched first: the
  // search path, then translated units, then debug units, then the library path itself.
  Text LibraryPath() {
    const Text library = FOptions.AlwaysUseDelphiLibraryPath ? GetDelphiLibraryPath(FVersion, FPlatform)
                                                             : FOptions.LibraryPath;
    Text path = WithTranslatedUnits(WithDebugUnits(library));
    const Text search(Trim(Directories(FOptions.AlwaysUseDOFSearchPath).SearchPath));
    if (!search.empty()) path = Concat({search, u";", path});
    // Expanded before the script runs, so OnGenerateCFG sees real folders. What the script leaves
    // in LibraryPath isn't expanded again.
    path = TryOrRaise(u"Error expanding variables in Library Path : ",
                      [&] { return FAction.ExpandExpression(path); });
    if (TScriptCall call(FAction, u"OnGenerateCFG"); call) {
      call[u"LibraryPath"] = path;
      call.Run();
      path = call[u"LibraryPath"].ToText();
    }
    // Quotes go, because AddLibraryPath splits the list at ";" and quotes each folder anew. Left
    // in, they would end up within the new ones.
    return ReplaceAll(ListInOneLine(path), u"\"", {});
  }

  // The compiler may know a folder that isn't there by its own spelling.
  Text AsCompilerKnows(const Text& folder) const {
    // A relative folder is looked for from the project's folder, not from the current directory of
    // this process.
    const bool isThere = FileSystem::DirectoryExists(Path::Absolute(folder, Path::Folder(FRequest.ProjectFile)));
    return isThere ? PathForProgram(folder) : folder;
  }

  // Writes the same folders for units, objects, includes and resources, with a set of four lines
  // for each group.
  void AddLibraryPath() {
    std::vector<Text> folders = Split(LibraryPath(), u';');
    // A ";" at the end of the path would otherwise count as one more folder.
    if (folders.back().empty()) folders.pop_back();
    for (Text& folder : folders) folder = Quoted(AsCompilerKnows(folder));
    std::vector<Text> groups = Pack(folders, LongestPaths);
    for (Text& group : groups) group += u';';
    // Without any folder the four switches are still written, with nothing after them.
    if (groups.empty()) groups.emplace_back();
    for (const Text& group : groups)
      for (TextView option : {u"-U", u"-O", u"-I", u"-R"}) Add({option, group});
  }

  // ---- Switches ----

  void AddCodeSwitches() {
    // The older compilers only turn alignment on or off. Later ones take the size in bytes, which
    // is 2 to the power of the enumerator's value: 0 gives -$A1 and 3 gives -$A8.
    const bool knowsOneAlignment = FVersion <= Delphi5 || IsBetween(BCB3, BCB5);
    if (knowsOneAlignment) Add({u"-$A", BooleanToPlusMinus(FOptions.GetAlignFields())});
    else Add({u"-$A", IntToText(1 << int(FOptions.RecordFieldAlign))});
    // Entries with a plain true or false don't depend on the options. M follows its option only
    // from Delphi2010 to DelphiXE2 and is written as off for the rest.
    const std::pair<TextView, bool> switches[] = {
        {u"B", FOptions.BoolEval},
        {u"C", FOptions.Assertions},
        {u"D", FOptions.DebugInfo},
        {u"E", false},
        {u"F", false},
        {u"G", true},
        {u"H", FOptions.HugeStrings},
        {u"I", FOptions.IOChecking},
        {u"J", FOptions.AssignableConst},
        {u"K", false},
        {u"L", FOptions.LocalSymbols},
        {u"M", FOptions.EmitRuntimeTypeInformation && IsBetween(Delphi2010, DelphiXE2)},
        {u"N", true},
        {u"O", FOptions.Optimisation},
        {u"P", FOptions.OpenStrings},
        {u"Q", FOptions.OverflowChecking},
        {u"R", FOptions.RangeChecking},
        {u"S", false},
        {u"T", FOptions.TypedPointers},
        {u"U", FOptions.SafeDivide},
        {u"V", FOptions.VarStringChecks},
        {u"W", FOptions.StackFrames},
        {u"X", FOptions.ExtendedSyntax},
    };
    for (auto& [letter, isOn] : switches) Add({u"-$", letter, BooleanToPlusMinus(isOn)});
    // Stands outside the table because it has three forms: off, definitions only, and full
    // references.
    Add({!FOptions.ReferenceInfo ? u"-$Y-" : FOptions.DefinitionsOnly ? u"-$YD" : u"-$Y"});
    if (FVersion != Delphi3 && FVersion != BCB3) Add({u"-$Z1"});
  }

  void AddProgramSwitches() {
    const bool isWindows =
        FPlatform == TPlatform::Win32 || FPlatform == TPlatform::Win64 || FPlatform == TPlatform::Win64x;
    // The external symbol file of -vt is asked for only together with -vn, and both only for
    // Windows targets.
    const bool hasTD32 = isWindows && FOptions.IncludeTD32;
    Add({FOptions.ConsoleApp ? u"-cc" : u"-cg"});
    if (hasTD32) Add({u"-vn"});
    if (hasTD32 && FVersion >= DelphiXE && FOptions.ExternalTD32) Add({u"-vt"});
    if (FPlatform != TPlatform::Linux64 && FOptions.IncludeRemoteSymbols) Add({u"-vr"});
    Add({u"-A", ListInOneLine(FOptions.UnitAliases)});
    Add({u"-H", BooleanToPlusMinus(FOptions.ShowHints)});
    // Warnings as errors win over ShowWarnings: -W^ is written even when that is off.
    const bool areErrors = FVersion >= Delphi2009 && FOptions.WarningsLevel == TCodeGearTriState::wsError;
    Add({u"-W", areErrors ? u"^" : BooleanToPlusMinus(FOptions.ShowWarnings)});
    Add({u"-$M", UIntToText(FOptions.MinStackSize), u",", UIntToText(FOptions.MaxStackSize)});
  }

  void AddImageBase() {
    if (FPlatform != TPlatform::Win32) return;
    // The same base is written in decimal for older compilers and in hexadecimal after a "$" for
    // later ones: 4194304 here is 400000 there. A C++Builder that fails both tests gets no line.
    if (FVersion <= Delphi5 || FVersion == BCB5) Add({u"-K", UIntToText(FOptions.ImageBase)});
    else if (!IsCBuilder(FVersion) || FVersion == BCB6) Add({u"-K$", HexText(FOptions.ImageBase, 8)});
  }

  void AddNewerSwitches() {
    // The option's value is the index, so the order must stay that of its enumerators.
    constexpr TextView inlining[] = {u"on", u"off", u"auto"};
    if (IsBetween(Delphi2009, DelphiXE)) Add({u"--inline:", inlining[size_t(FOptions.Inlining)]});
    if (IsBetween(Delphi2009, Delphi2010)) Add({u"--string-checks:", FOptions.StringChecks ? u"on" : u"off"});
  }

  // ---- Output folders ----

  // Makes the folder of a setting, and returns it; empty when none is set.
  TExpanded MakeFolder(const Text& setting, TextView name = u"output") const {
    // Relative settings are resolved against the project's folder, after expansion, so a reference
    // may supply the absolute part.
    const Text projectFolder = Path::Folder(FRequest.ProjectFile);
    const TExpanded folder = FAction.ExpandText(Text(Trim(setting))).Changed([&](const Text& path) {
      return PathForProgram(Trim(Path::Absolute(path, projectFolder)));
    });
    // Only errors of the system get the message that names the folder and its purpose. Others,
    // such as a failed expansion, pass on unchanged.
    try {
      if (!folder.empty()) FileSystem::CreateDirectories(folder.Value);
    } catch (const EOSError&) {
      throw Exception(ShownTexts(u"Unable to create the ", name, u" directory [", folder, u"]."));
    }
    return folder;
  }

  void AddOutputFolders() {
    // The switch for compiled units has changed its name twice, so a boundary moved here sends the
    // units of some version to the wrong switch.
    const TextView forUnits = FVersion < Delphi2007 ? u"-N" : FVersion < DelphiXE3 ? u"-N0" : u"-NU";
    if (!Trim(FOptions.OutputDir).empty()) Add({u"-E", Quoted(MakeFolder(FOptions.OutputDir).Value)});
    if (!Trim(FOptions.UnitOutputDir).empty())
      Add({forUnits, Quoted(MakeFolder(FOptions.UnitOutputDir, u"unit output").Value)});
  }

  // The folder of the setting, or the other one where that is empty.
  Text AddFolder(TextView option, const Text& setting, const Text& otherwise = {}) {
    // The separator at the end is dropped so that no backslash stands right before the closing
    // quote. The other folder is used as it is, having come from an earlier call.
    const Text folder = Trim(setting).empty() ? otherwise : Path::WithoutSeparator(MakeFolder(setting).Value);
    if (!folder.empty()) Add({option, u"\"", folder, u"\""});
    return folder;
  }

  // Each result serves as the default of later ones, so the order matters. With only DCPOutputDir
  // set to "C:\Dcp", -LN, -NO, -NB and -NH all name that folder; a BPIOutputDir changes -NB and
  // -NH. Versions before Delphi2006 get -LE and -LN only.
  void AddPackageFolders() {
    AddFolder(u"-LE", FOptions.BPLOutputDir);
    const Text dcp = AddFolder(u"-LN", FOptions.DCPOutputDir);
    if (FVersion < Delphi2006) return;
    AddFolder(u"-NO", FOptions.OBJOutputDir, dcp);
    const Text bpi = AddFolder(u"-NB", FOptions.BPIOutputDir, dcp);
    AddFolder(u"-NH", FOptions.HPPOutputDir, bpi);
  }

  // ---- Packages and defines ----

  // A reference without a value must not become the name of a package.
  Text Packages() const {
    // A failed expansion is logged and the list is used with its references, so it doesn't end the
    // run.
    try {
      return ListInOneLine(FAction.ExpandExpression(FOptions.Packages));
    } catch (const Exception& error) {
      FAction.LogWarning(u"The list of runtime packages is taken as it stands: ", error.Message());
      return ListInOneLine(FOptions.Packages);
    }
  }

  void AddPackages() {
    if (!FOptions.UsePackages) return;
    Text packages = Packages();
    // Each round takes a piece off the front, cut at a ";", and leaves the rest in the variable.
    // What finally fits goes into the last line.
    while (packages.size() > LongestPackages)
      Add({u"-LU", Trim(SplitLongString(packages, u';', LongestPackages))});
    if (!packages.empty()) Add({u"-LU", Trim(packages)});
  }

  void AddDefines() {
    const bool ofProject = FOptions.AlwaysUseConditionalsFromDOF;
    const Text defines = Directories(ofProject).Conditionals;
    TStrings names;
    // Conditionals from the project are used without expansion, those of the action are expanded
    // first. Either may be separated by ";" or ",", so "DEBUG;;TRACE" ends up as -D"DEBUG;TRACE",
    // its empty item removed below.
    names.SetCommaText(ReplaceAll(ofProject ? defines : FAction.ExpandExpression(defines), u";", u","));
    std::vector<Text> items = names.Texts();
    std::erase(items, Text());
    for (const Text& group : Pack(items, LongestDefines)) Add({u"-D\"", group, u"\""});
  }

  // ---- Other platforms ----

  static bool NeedsSDK(TPlatform platform) {
    return platform == TPlatform::Linux64 || platform == TPlatform::OSX32 || platform == TPlatform::OSX64 ||
           platform == TPlatform::OSXARM64;
  }

  // Linux64 gets library paths, the macOS platforms get framework paths. Without an SDK file to go
  // by, neither line is written and the compiler is left to its own settings.
  void AddPlatformSDK() {
    if (FVersion < DelphiXE5 || !NeedsSDK(FPlatform)) return;
    const std::optional<TPlatformSDK> sdk = FindPlatformSDK();
    if (!sdk) return;
    const bool isLinux = FPlatform == TPlatform::Linux64;
    Add({u"--syslibroot:", PathForProgram(FAction.ExpandExpression(sdk->SystemRoot))});
    Add({isLinux ? u"--libpath:" : u"--frameworkpath:",
         PathForProgram(
             ListInOneLine(FAction.ExpandExpression(isLinux ? sdk->LibPaths : sdk->FrameworkPaths)))});
  }

  std::optional<TPlatformSDK> FindPlatformSDK() const {
    const TPlatformSDKSettings& settings = FRequest.SDK;
    // Custom paths are passed on as they were entered; references in them are expanded by
    // AddPlatformSDK.
    if (settings.Type == TPlatformSDKType::CustomSDK)
      return TPlatformSDK{.SystemRoot = settings.SysRoot,
                          .LibPaths = settings.LibPath,
                          .FrameworkPaths = settings.FrameworkPath};
    const bool isOfProject = settings.Type == TPlatformSDKType::ProjectSDK;
    const Text file = isOfProject ? FileOfProjectSDK() : FAction.ExpandExpression(settings.File);
    // Only a project may lack an SDK. A file that was set explicitly is loaded in any case.
    if (isOfProject && file.empty()) return std::nullopt;
    TPlatformSDK sdk = TPlatformSDK::LoadFromFile(file);
    // Library paths get the full root, while framework paths lose it: "$(SDKROOT)/System/Library"
    // becomes "/System/Library". The form with two brackets must be replaced first, or its second
    // bracket would stay at the front of the path.
    sdk.LibPaths = FastReplace(sdk.LibPaths, u"$(SDKROOT)", sdk.SystemRoot);
    // The paths begin at the SDK's root. Some files have a bracket too many.
    for (TextView root : {u"$(SDKROOT))", u"$(SDKROOT)"})
      sdk.FrameworkPaths = FastReplace(sdk.FrameworkPaths, root, {});
    return sdk;
  }

  // The SDK's file is named by the project, or by the user's choice in the IDE.
  Text FileOfProjectSDK() const {
    // No group of settings is asked for, as only the SDK's name is wanted. This is a reading of
    // its own, apart from the one that Directories keeps.
    Text name = ReadProject({})->GetPlatformSDK(FPlatform);
    if (name.empty())
      name = TDelphiVariables::GetVariable(FVersion, u"SDK_Default_" + PlatformToString(FPlatform));
    return name.empty() ? Text()
                        : Concat({TPathUtils::GetUserAppDataFolder(), u"\\Embarcadero\\BDS\\",
                                  CompilerOf(FVersion).IDEVersion, u"\\", name});
  }

  // ---- The rest ----

  void AddLinkerSwitches() {
    // Without one of these kinds of map file no switch is written.
    switch (FOptions.Mapfile) {
      case mfSegments: Add({u"-GS"}); break;
      case mfPublics: Add({u"-GP"}); break;
      case mfDetailed: Add({u"-GD"}); break;
      default: break;
    }
    switch (FOptions.LinkerOutput) {
      case loGenerateCOBJ: Add({u"-J"}); break;
      case loGenerateCPlusObj:
        // The letters add up behind -JP: with all three options on, the line is -JPHNE.
        Add({u"-JP", FOptions.GenerateHPP ? u"H" : u"", FOptions.IncludeNamespaces ? u"N" : u"",
             FOptions.ExportAllSymbols ? u"E" : u""});
        break;
      case loGenerateAllCBuilder:
        if (FVersion >= Delphi2006) Add({u"-JL"});
        if (FVersion >= Delphi12 && FPlatform == TPlatform::Win64x) Add({u"-JF:COFFI"});
        break;
      default: break;
    }
  }

  void AddWarnings() {
    // Lets through Delphi7 and everything from Delphi2005 on, but not a version between them.
    if (FVersion != Delphi7 && FVersion < Delphi2005) return;
    const TStrings& warnings = FOptions.CompilerWarnings;
    for (int i = 0; i < warnings.GetCount(); i++) {
      // A value that isn't a number counts as 1, so an odd entry doesn't stop the generation.
      const auto state = TCodeGearTriState(TryInt(warnings.GetValueFromIndex(i)).value_or(1));
      const Text name = Copy(warnings.GetName(i), 4);
      if (!name.empty()) Add({PrefixFromTriState(state), name});
    }
  }

  void AddNamespaces() {
    if (FVersion < Delphi2005) return;
    Text namespaces = ListInOneLine(FAction.ExpandExpression(FOptions.NamespacePrefixes, false));
    // From DelphiXE2 on the units of the RTL have scopes, so short names such as SysUtils are
    // found only if the list contains System.
    if (FVersion >= DelphiXE2) namespaces = EnsureNamespaces(namespaces, FOptions.FrameworkType, FPlatform);
    if (!namespaces.empty()) Add({u"-NS", namespaces});
    // The default namespace is left out when its expansion fails.
    Text byDefault;
    if (!FOptions.DefaultNamespace.empty() &&
        FAction.TryExpandExpression(u"Default Namespace", FOptions.DefaultNamespace, byDefault, false))
      Add({u"--default-namespace:", byDefault});
  }

  const TConfigurationRequest& FRequest;
  TPMAction& FAction;
  const TDelphiCompilerOptions& FOptions;
  const TCompilerVersion FVersion;
  const TPlatform FPlatform;
  Ref<TDelphiCompilerOptions> FProjectDirectories;
  std::vector<Text> FLines;
};

}  // namespace

std::vector<Text> GenerateCFG(const TConfigurationRequest& request) {
  return TConfigurationWriter(request).Write();
}

// The given namespaces go in first, so they stay ahead of those added here. Empty items are
// skipped, and "A;;B" leaves no gap.
Text EnsureNamespaces(const Text& namespaces, TFrameWorkType framework, TPlatform platform) {
  TStrings names;
  const auto ensure = [&](const Text& list) {
    TStrings items;
    items.SetDelimitedText(list, u';', false);
    for (auto& item : items)
      if (!item.String.empty()) names.EnsureInList(item.String);
  };
  ensure(namespaces);
  // The lists are asked for as of DelphiXE2 whatever the compiler, because no version is passed
  // in. The caller must therefore keep older ones out, as AddNamespaces does.
  ensure(GetNamespacePrefixes(DelphiXE2, TPlatform::Win64x, TFrameWorkType::None));  // what all platforms share
  if (platform == TPlatform::Linux64) ensure(u"Posix");
  ensure(GetNamespacePrefixes(DelphiXE2, platform, framework));
  return names.GetDelimitedText(u';', false);
}

}  // namespace Orvane::Delphi
