/*
 * Holds for each IDE version a list of named values that stand in for $(NAME) references, and
 * fills those lists from the registry. InitSystemVariables goes through the versions, and for each
 * one with a root directory a TInstalledIDE writes to two places: system variables through the
 * load context, and the table through RegisterOrSetVariable. The readers of TDelphiVariables take
 * a copy of one version's list under the lock and work on that copy. A version for which nothing
 * has been registered has an empty list, so its references stay in the text unchanged.
 */
#include "PlugIns/DelphiPackage/IDE/IDEVariables.h"

#include "Core/Utils/Files/PathUtils.h"
#include "Core/Utils/Strings/StringReplace.h"
#include "Core/Variables/VariableNamespace.h"
#include "PlugIns/DelphiPackage/IDE/DelphiOptions.h"
#include "PlugIns/DelphiPackage/IDE/InstalledTools.h"
#include "Runtime/NameSearch.h"
#include "Runtime/Path.h"

#include <algorithm>
#include <map>
#include <mutex>

namespace Orvane::Delphi {

using enum TCompilerVersion;

// ---- The variables ----

namespace {

struct TIDEVariable {
  Text Name, Value;
};
using TIDEVariables = std::vector<TIDEVariable>;

struct TVariablesOfIDEs {
  std::mutex Lock;  // guards the table
  std::map<TCompilerVersion, TIDEVariables> Table;
};

// The table is created on first use and deliberately not deleted, so it can still be used while
// other static objects are being destroyed at exit.
TVariablesOfIDEs& VariablesOfIDEs() {
  static auto& all = *new TVariablesOfIDEs;
  return all;
}

// The result points into the list that is passed in, so it is valid only while that list lives and
// does not grow.
auto* FindIn(auto& variables, TextView name) { return FindNamed(variables, name, &TIDEVariable::Name); }

// Returns a copy, made before the lock is released, so that callers can loop over it while another
// thread registers variables. For a version without variables the index operator adds an empty
// list, which is why even this read needs the lock.
TIDEVariables VariablesOfIDE(TCompilerVersion version) {
  std::lock_guard lock(VariablesOfIDEs().Lock);
  return VariablesOfIDEs().Table[version];
}

}  // namespace

// Search and change happen under one lock; otherwise two threads could both miss a name and add it
// twice. The last value set wins, and a known name keeps its place in the list.
void TDelphiVariables::RegisterOrSetVariable(TCompilerVersion version, const Text& name, const Text& value) {
  std::lock_guard lock(VariablesOfIDEs().Lock);
  TIDEVariables& variables = VariablesOfIDEs().Table[version];
  if (auto* known = FindIn(variables, name)) known->Value = value;
  else variables.push_back({name, value});
}

// A variable that is set to an empty text looks the same here as one that is missing.
// IsVariableDefined tells them apart, for example for LANGDIR, which AddFolders sets to an empty
// text.
Text TDelphiVariables::GetVariable(TCompilerVersion version, TextView name) {
  const TIDEVariables variables = VariablesOfIDE(version);
  const auto* found = FindIn(variables, name);
  return found ? found->Value : Text();
}

bool TDelphiVariables::IsVariableDefined(TCompilerVersion version, TextView name) {
  const TIDEVariables variables = VariablesOfIDE(version);
  return FindIn(variables, name) != nullptr;
}

Text TDelphiVariables::ExpandVariables(TCompilerVersion version, const Text& value) {
  Text expanded = value;
  // One pass in the order of registration, in which each replacement works on the result of the
  // one before. The lock is not held meanwhile, since the loop runs over a copy.
  for (auto& variable : VariablesOfIDE(version))
    expanded = FastReplace(expanded, Concat({u"$(", variable.Name, u")"}), variable.Value);
  return expanded;
}

// The values go in as they were registered, with the references in them not expanded.
void TDelphiVariables::UpdateVariableNameSpace(TCompilerVersion version, TVariableNamespace& nameSpace) {
  for (auto& [name, value] : VariablesOfIDE(version))
    nameSpace.AddVariable(
        {.Name = name, .GroupName = u"Delphi", .VariableType = TVariableType::btString, .DefaultValue = value});
}

void TDelphiVariables::CollectVariableNames(TCompilerVersion version, TStrings& list, bool withType,
                                            bool withDescription) {
  // The type takes precedence when both flags are set. BDS is listed as "BDS=btString", as
  // "BDS=Rad Studio Environment Variable" or, with neither flag, as plain "BDS".
  const TextView addition = withType ? u"=btString" : withDescription ? u"=Rad Studio Environment Variable" : u"";
  for (auto& variable : VariablesOfIDE(version)) list.Add(Concat({variable.Name, addition}));
}

// ---- Installed IDEs ----

namespace {

// A system variable for a program of the IDE.
struct TIDEProgram {
  // The suffix is appended to the variable prefix of the IDE and the path to its root folder, so
  // each path has to start with a backslash. With the prefix DELPHI7, the suffix WIN32 gives
  // DELPHI7WIN32.
  TextView Suffix, Path, Description;  // the name of the IDE follows "The path to the "
  TCompilerVersion Since = Delphi3;
};
// The row without a suffix gives the prefix itself as a name, so DELPHI7 and DELPHI7WIN32 lead to
// the same dcc32.exe. Rows that name no version apply from Delphi3 on, the default of Since.
constexpr TIDEProgram ProgramsOfIDE[] = {
    {u"", u"\\bin\\dcc32.exe", u" command line compiler"},
    {u"WIN32", u"\\bin\\dcc32.exe", u" Win32 command line compiler"},
    {u"WIN64", u"\\bin\\dcc64.exe", u" Win64 command line compiler", DelphiXE2},
    {u"OSX32", u"\\bin\\dccosx.exe", u" OSX32 command line compiler", DelphiXE2},
    {u"LINUX64", u"\\bin\\dcclinux64.exe", u" LINUX64 command line compiler", Delphi10Tokyo},
    {u"OSX64", u"\\bin\\dccosx64.exe", u" OSX64 command line compiler", Delphi10_3},
    {u"OSXARM64", u"\\bin\\dccosxarm64.exe", u" OSX ARM 64 command line compiler", Delphi10_3},
    {u"WIN32_x64", u"\\bin64\\dcc32.exe", u" Win32 command line compiler (x64 binary)", Delphi12},
    {u"WIN64_x64", u"\\bin64\\dcc64.exe", u" Win64 command line compiler(x64 binary)", Delphi12},
};

// Makes known what is there of one IDE.
class TInstalledIDE {
public:
  TInstalledIDE(const TPackageLoadContext& context, TCompilerVersion version, const Text& root)
      : FContext(context), FVersion(version), FCompiler(CompilerOf(version)), FRoot(root) {}

  // The order matters because later steps overwrite earlier ones. Environment variables of the IDE
  // replace the folders worked out in AddFolders, and AddLanguage has to come after AddFolders,
  // which sets LANGDIR to an empty text.
  void AddVariables() const {
    AddPrograms();
    if (FVersion >= Delphi2005) AddFolders();
    if (DelphiOptions()->GetReadEnvironmentVars(FVersion)) AddEnvironmentVariables();
    if (FVersion >= Delphi2010) AddLanguage();
    if (FVersion >= DelphiXE5) AddPlatformSDKs();
  }

private:
  void AddSystemVariable(const Text& name, const Text& value, const Text& description) const {
    FContext.AddSystemVariable(name, value, description);
  }
  void Set(const Text& name, const Text& value) const {
    TDelphiVariables::RegisterOrSetVariable(FVersion, name, value);
  }
  // The settings of the current user for this IDE. The root folder, in contrast, is read from the
  // key of the machine.
  TRegistryKey UserKey(TextView name) const {
    return TRegistryKey(TRegistryRoot::HKEY_CURRENT_USER, Concat({FCompiler.RegistryKey, u"\\", name}));
  }

  void AddPrograms() const {
    const Text prefix(FCompiler.VariablePrefix);
    AddSystemVariable(prefix + u"DIR", FRoot,
                      Concat({u"The directory where ", FCompiler.Title, u" is installed"}));
    // The variable keeps the ending _BRCC32 whichever program it leads to: Delphi7 gets
    // brcc32.exe, Delphi2010 gets rc.exe and DelphiXE2 gets cgrc.exe.
    const TextView resourceCompiler = FVersion < Delphi2010   ? u"\\bin\\brcc32.exe"
                                      : FVersion < DelphiXE2 ? u"\\bin\\rc.exe"
                                                             : u"\\bin\\cgrc.exe";
    AddSystemVariable(prefix + u"_BRCC32", Concat({FRoot, resourceCompiler}),
                      Concat({u"The path to the ", FCompiler.Title, u" Resource compiler"}));
    for (auto& program : ProgramsOfIDE)
      if (FVersion >= program.Since)
        AddSystemVariable(Concat({prefix, program.Suffix}), Concat({FRoot, program.Path}),
                          Concat({u"The path to the ", FCompiler.Title, program.Description}));
    Set(u"DELPHI", RootReference());
  }

  // Gives a reference such as %DELPHI7DIR% and not the folder itself. It relies on the DIR
  // variable that AddPrograms adds, and whoever uses the value still has to resolve it.
  Text RootReference() const { return Concat({u"%", FCompiler.VariablePrefix, u"DIR%"}); }

  void AddFolders() const {
    Set(u"BDS", FRoot);
    if (FVersion >= DelphiXE) AddFoldersOfIDE();
    if (FVersion >= DelphiXE2) AddPackageManager();
    AddFoldersOfUser();
    // Defined though empty, so that $(LANGDIR) disappears on expansion instead of staying in a
    // path. AddLanguage puts in the real folder if there is one.
    Set(u"LANGDIR", {});
    if (FVersion >= Delphi12) Set(u"CC_SUFFIX", {});
  }
  void AddFoldersOfIDE() const {
    const Text root = RootReference();
    Set(u"BCB", root);
    Set(u"BDSLIB", root + u"\\lib");
    Set(u"BDSBIN", root + u"\\bin");
    Set(u"BDSINCLUDE", root + u"\\include");
    // So the IDEs spell it.
    if (FVersion <= DelphiXE7)
      Set(u"CG_BOOST_ROOOT",
          Concat({root, u"\\include\\", FVersion == DelphiXE7 ? u"boost_1_55" : u"boost_1_39"}));
  }
  void AddPackageManager() const {
    Set(u"ZorpCompiler", Text(FCompiler.PackageManagerName));
    Set(u"ZorpCache", u"$(APPDATA)\\.zorp\\packages");
    Set(u"Zorp", u"$(ZorpCache)\\$(ZorpCompiler)\\$(Platform)");
    Set(u"ZorpSearch", {});
  }
  // The parts are joined without separators, so both folder functions have to return a path that
  // ends with one. Before DelphiXE6 the user folder lies below "Rad Studio", from then on below
  // "Embarcadero\Studio".
  void AddFoldersOfUser() const {
    const Text documents = TPathUtils::GetMyDocumentsFolder();
    const TextView studio = FVersion < DelphiXE6 ? u"Rad Studio\\" : u"Embarcadero\\Studio\\";
    if (FVersion >= DelphiXE6) Set(u"BDSPLATFORMSDKSDIR", GetPlatformSDKsDIR(FVersion));
    Set(u"BDSUSERDIR", Concat({documents, studio, FCompiler.IDEVersion}));
    Set(u"BDSPROJECTSDIR", Concat({documents, studio, u"Projects"}));
    Set(u"BDSCOMMONDIR", Concat({TPathUtils::GetCommonDocumentsFolder(), studio, FCompiler.IDEVersion}));
    if (FVersion >= DelphiXE8) Set(u"BDSCatalogRepository", GetCatalogRepositoryPath(FVersion));
    if (FVersion >= Delphi10Tokyo)
      Set(u"BDSCatalogRepositoryAllUsers", GetCatalogRepositoryAllUsersPath(FVersion));
  }

  void AddEnvironmentVariables() const {
    const TRegistryKey variables = UserKey(u"Environment Variables");
    for (auto& name : variables.ValueNames()) {
      // An empty name is the default value of the key and names no variable. Path is left out so
      // that the search path of one IDE does not become a system variable.
      if (name.empty() || SameText(name, u"Path")) continue;
      const Text value = variables.ReadText(name);
      FContext.AddSystemVariable(name, value, Concat({FCompiler.Title, u" Environment variable: ", name}), false);
      Set(name, value);
    }
  }
  void AddLanguage() const {
    const Text folder = UserKey(u"MUI").ReadText(u"Translated Library Directory");
    // LANGDIR then keeps the empty text from AddFolders, which has run for every version that gets
    // here.
    if (folder.empty()) return;
    AddSystemVariable(u"LANGDIR", folder, Concat({FCompiler.Title, u" RTL Language"}));
    Set(u"LANGDIR", folder);
  }
  void AddPlatformSDKs() const {
    const TRegistryKey sdks = UserKey(u"PlatformSDKs");
    // Each entry becomes a variable of its own: an entry named X is reached as $(SDK_X). Entries
    // without a value are not defined at all.
    for (auto& name : sdks.ValueNames())
      if (const Text sdk = sdks.ReadText(name); !sdk.empty()) Set(u"SDK_" + name, sdk);
  }

  const TPackageLoadContext& FContext;
  const TCompilerVersion FVersion;
  const TCompiler& FCompiler;
  // Has no separator at its end, because the paths appended to it start with one.
  const Text FRoot;
};

}  // namespace

// Most machines have none, and then nobody asks for each version.
static bool IsAnyInstalled() {
  return std::ranges::any_of(std::initializer_list<TextView>{u"Borland", u"CodeGear", u"Embarcadero"},
                             [](TextView maker) {
                               // InstalledToolKey returns a key object even when neither registry
                               // view has the key, so its result has to be asked again.
                               return InstalledToolKey(Concat({u"Software\\", maker})).Exists();
                             });
}

void InitSystemVariables(const TPackageLoadContext& context) {
  if (!IsAnyInstalled()) return;
  // Goes by ordinal, so the enumeration has to run from 0 without gaps.
  for (int i = 0; i < EnumInfo::Of<TCompilerVersion>().Count(); i++) {
    const auto version = TCompilerVersion(i);
    if (IsCBuilder(version)) continue;
    const Text root = InstalledToolKey(Text(CompilerOf(version).RegistryKey)).ReadText(u"RootDir");
    // The root directory is the only sign of an installed IDE here; without it the version gets no
    // variables at all.
    if (!root.empty()) TInstalledIDE(context, version, Path::WithoutSeparator(root)).AddVariables();
  }
}

}  // namespace Orvane::Delphi
