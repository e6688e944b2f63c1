/*
 * Carries out one build of the compiler action, from finding the project to judging what the
 * compiler has said. Execute sets the order, and the steps pass their results on through members
 * such as FProject, FSettings, FTarget and FCompiler, so a step can't be moved before the one that
 * fills what it reads. Most errors leave the run as exceptions, while the configuration file and a
 * changed package source are put back by DoAndRestore whether the compile succeeds or not. Scripts
 * take part through events, whose parameters are set before the call and read back after it.
 */
#include "PlugIns/DelphiPackage/Compiler/CompilerRun.h"

#include "Core/Actions/ActionScript.h"
#include "Core/Actions/Complaints.h"
#include "Core/Actions/FileTurn.h"
#include "Core/Actions/MessageGroup.h"
#include "Core/Actions/ProjectObjectInUse.h"
#include "Core/Process/Process.h"
#include "Core/ProjectObjects/PropertySet.h"
#include "Core/ProjectObjects/VersionInfo.h"
#include "Core/Utils/Files/PathUtils.h"
#include "Core/Utils/Strings/StringQuotes.h"
#include "PlugIns/DelphiPackage/Compiler/ConfigurationPlace.h"
#include "PlugIns/DelphiPackage/Compiler/PackageSource.h"
#include "PlugIns/DelphiPackage/Compiler/ProjectResources.h"
#include "PlugIns/DelphiPackage/IDE/EurekaLog.h"
#include "PlugIns/DelphiPackage/IDE/InstalledTools.h"
#include "PlugIns/DelphiPackage/Projects/ProjectVersion.h"
#include "Runtime/CommandLine.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"
#include "Runtime/Process.h"

namespace Orvane::Delphi {

using enum TCompilerVersion;
using enum TPMUseProjectSetting;

bool TCompilerRun::Execute() {
  // A copy for this run, because the OnAfterCompileResource script may change the decision without
  // changing the action's property.
  FUpdatesProject = FAction.GetUpdateDofFile();
  FAction.SendProgress(u"Preparing project files...", 5);
  FindProject();
  FindSettings();
  FindStartingDir();
  // Needs FProject for the file name, and is held until Execute returns. The configuration file is
  // therefore written, used and removed within one turn. Its name doesn't contain the platform, so
  // builds of one project for two platforms would otherwise meet in the same file.
  const TFileTurn turn(FAction, ConfigurationFile());  // for other platforms the project may be built at once
  FTools.RestartTime();
  CheckOutputDirectories();
  LoadProjectSettings();
  FindCompiler();
  FindVersion();
  MakeResources();
  return CompileWithConfiguration();
}

// For errors that take two lines.
template <class Work>
auto TCompilerRun::TryOrExplain(const Text& complaint, Work work) const {
  try {
    return work();
  } catch (const EFailAction&) {
    throw;
  } catch (const std::exception& error) {
    FAction.LogError(complaint);
    Fail(u"--> ", MessageOf(error));
  }
}

// The run fails when something can't be restored, even if it has done its work.
template <class Work, class Restore>
bool TCompilerRun::DoAndRestore(Work work, Restore restore) const {
  // Logs a failed restore and returns false instead of throwing, so that it can't take the place
  // of an exception from the work itself.
  const auto isRestored = [&] {
    try {
      return restore(), true;
    } catch (const std::exception& error) {
      return FAction.LogError(u"Error restoring files after the compile : ", MessageOf(error)), false;
    }
  };
  bool result = false;
  try {
    result = work();
  } catch (...) {
    // The outcome is ignored here, since the run fails anyway with the exception that is passed
    // on.
    isRestored();
    throw;
  }
  // isRestored has to stand first: with the operands swapped, a false result would end the
  // expression early and nothing would be restored.
  return isRestored() && result;
}

// ---- Preparation ----

// The tools run in another folder than we do.
static Text Absolute(const Text& path) { return PathForProgram(Path::Absolute(path)); }

bool TCompilerRun::Has(TextView extension) const {
  return SameText(Path::Extension(FProject.Value), extension);
}

void TCompilerRun::FindProject() {
  FProject = TryOrFail(u"Error in Project File property : ",
                       [&] { return FAction.ExpandText(FAction.ProjectFile).Changed(Absolute); });
  if (FProject.empty()) Fail(u"No Project File Specified");
  if (!Has(u".dpr") && !Has(u".dpk") && !Has(u".pas")) {
    FAction.LogError(u"Invalid file extension: ", Path::Extension(FProject.Value));
    Fail(u"The Delphi compiler requires either .dpr, .dpk or .pas files");
  }
  if (!FileSystem::FileExists(FProject.Value))
    Fail(u"Error : Project file not found : ", FProject, ButThereIs(FProject));
  // "C:\Work\App.dpr" gives "App". This comes after the checks, so the name is set only for a
  // project file that exists.
  FAction.SetProjectBaseName(Path::ChangeExtension(Path::Name(FProject.Value), {}));
}

void TCompilerRun::FindSettings() {
  const TExpanded settings = TryOrFail(u"Error in Project File property : ", [&] {
    return FAction.ExpandText(FAction.SettingsFile).Changed(Absolute);
  });
  // Without a settings file of its own, the action starts from the project file. SettingsFileOf
  // then decides by the compiler version which file really holds the settings.
  FSettings = (settings.empty() ? FProject : settings).Changed([&](const Text& path) {
    return SettingsFileOf(path, Version());
  });
  FTarget = {.Version = Version(), .Configuration = {}, .Platform = FAction.GetPlatform()};
  // For versions before Delphi 2007 the configuration stays empty, and that is no error.
  if (Version() < Delphi2007) return;
  FTarget.Configuration = FAction.Expand(u"ConfigName", FAction.GetConfigName()).Value;
  // An empty name is accepted only when all groups are taken from the project. As soon as one
  // group is left out, or none is used, the run needs a name.
  if (FTarget.Configuration.empty() && FAction.UseProjectSettings != AllProjectSettings)
    Fail(u"No configuration specified, unable to load settings from project.");
}

void TCompilerRun::FindStartingDir() {
  FExtraParameters = TryOrFail(u"Error in ExtraCommandline property : ",
                               [&] { return FAction.ExpandText(FAction.ExtraCommandline); });
  FStartingDir = TryOrFail(u"Error in StartingDir property : ",
                           [&] { return FAction.ExpandText(FAction.StartingDir).Changed(Absolute); });
  // The project's folder serves when no starting directory is given.
  if (FStartingDir.empty()) FStartingDir = FProject.Changed(Path::Folder);
  FStartingDir = FStartingDir.Changed(Path::WithoutSeparator);
}

// Without these folders, the compiler would write into another one.
void TCompilerRun::CheckOutputDirectories() const {
  const TDelphiCompilerOptions& options = *FAction.GetOptions();
  const std::pair<TextView, const Text&> folders[] = {{u"Output", options.OutputDir},
                                                      {u"Unit output", options.UnitOutputDir},
                                                      {u"Bpl output", options.BPLOutputDir},
                                                      {u"Dcp output", options.DCPOutputDir}};
  for (auto& [name, folder] : folders) {
    // An empty option is fine and isn't expanded at all. Only text that expands to nothing is an
    // error: "%OUT%" fails while the variable OUT is empty. The message shows the text before
    // expansion, so that the user sees which variable to look at.
    const bool isBlank = !folder.empty() && TryOrFail(u"Error in output directories : ", [&] {
      return FAction.ExpandExpression(folder).empty();
    });
    if (isBlank) Fail(u"Error: ", name, u" directory variable is blank [", folder, u"].");
  }
}

void TCompilerRun::LoadProjectSettings() {
  // The loaded settings go into the options of this run. If no group is chosen, UseOptionsOfRun
  // isn't called and nothing is read here.
  if (const TPMUseProjectSettings groups = FAction.UseProjectSettings; !groups.IsEmpty()) {
    TDelphiCompilerOptions& options = FAction.UseOptionsOfRun();
    const Text warning = TryOrFail(u"Error loading settings from project : ", [&] {
      return LoadSettings(FSettings.Value, groups, FTarget, options);
    });
    if (!warning.empty()) FAction.LogWarning(warning);
    // Directories from the project switch these three on for the run, whatever the action says
    // about them.
    if (groups.Contains(usDirectories))
      options.AlwaysUseDOFSearchPath = options.AlwaysUseDelphiLibraryPath =
          options.AlwaysUseConditionalsFromDOF = true;
  }
  if (Version() >= Delphi2009) LoadPackageManager();
}

// A build can do without the package manager, as long as the compiler finds all units.
void TCompilerRun::LoadPackageManager() {
  // Errors are logged but not passed on, so the build continues without these variables.
  try {
    TDelphiCompilerAction::TVariables variables;
    for (const Text& line : LoadZorpSettings(FSettings.Value, FTarget)) {
      // Splits at the first equals sign, so "A=B=C" becomes the name A with the value "B=C".
      const size_t sign = line.find(u'=');
      variables.emplace_back(line.substr(0, sign), line.substr(sign + 1));
    }
    // With no settings found, the action still receives one variable, ZorpSearch, with an empty
    // value.
    if (variables.empty()) variables.emplace_back(u"ZorpSearch", Text());
    FAction.SetProjectVariables(std::move(variables));
  } catch (const std::exception& error) {
    FAction.LogError(u"Error loading Zorp settings from project : ", MessageOf(error));
  }
}

// ---- Which compiler ----

void TCompilerRun::FindCompiler() {
  const Text variable =
      CompilerVariable(FAction.GetDelphiVersion(), FAction.GetPlatform(), FAction.Use64bitCompiler);
  // FPlainCompiler keeps the compiler of the IDE even if FCompiler is replaced below. The other
  // compiler is looked for beside it, and EurekaLog is told about it on the command line.
  FCompiler = FPlainCompiler = FindTool(FAction, variable);
  FCompilerComplaint =
      u"Delphi compiler not found. Please make sure you have specified the correct Delphi compiler version";
  // EurekaLog comes first: with both switches set, FastDCC isn't used and its options aren't
  // expanded.
  if (UsesEurekaLog())
    UseOtherCompiler(
        u"ecc32.exe",
        u"EurekaLog command-line compiler not found. Please make sure you have specified the correct "
        u"Delphi compiler version and that EurekaLog is correctly installed for that version.");
  else if (FAction.UseFastDCCCompiler)
    UseFastDCC();
  FAction.LogInfo(u"Compiler selected is : ", FCompiler);
  // A compiler on a network path is accepted without a look at the file.
  if (Path::IsNetwork(FCompiler.Value) || FileSystem::FileExists(FindProgramFile(FCompiler.Value))) return;
  // Only EurekaLog gets a second search, outside the folder of the IDE's compiler. For the others,
  // a missing file ends the run with the complaint chosen above.
  if (UsesEurekaLog()) FCompiler = FindEurekaLog();
  if (UsesEurekaLog() && !FCompiler.empty()) return;
  FAction.LogError(FCompilerComplaint);
  Fail(SourceOfPath(u"the Delphi compiler", variable));
}

// The other compiler lies beside that of the IDE, and calls it.
void TCompilerRun::UseOtherCompiler(TextView name, TextView complaint) {
  // Folder keeps its closing separator, so the name can be appended directly:
  // "C:\Delphi\bin\dcc32.exe" leads to "C:\Delphi\bin\ecc32.exe".
  FCompiler = FPlainCompiler.Changed([&](const Text& path) { return Path::Folder(path) + Text(name); });
  FCompilerComplaint = complaint;
}

void TCompilerRun::UseFastDCC() {
  const TPlatform platform = FAction.GetPlatform();
  if (platform != TPlatform::Win32 && platform != TPlatform::Win64)
    Fail(u"FastDCC only supported on Win32 & Win64 Platforms");
  UseOtherCompiler(
      platform == TPlatform::Win32 ? u"fastdcc32.exe" : u"fastdcc64.exe",
      u"FastDCC command-line compiler not found. Please make sure you have specified the correct Delphi "
      u"compiler version and that FastDCC is correctly installed for that version.");
  // Filled only on this way, so CommandLine adds nothing for other compilers.
  FFastDCCOptions = FAction.Expand(u"FastDCCOptions", FAction.FastDCCOptions);
}

TExpanded TCompilerRun::FindEurekaLog() const {
  Text compiler = FindEurekaLogCompiler(Version());
  // If the file isn't at the place found for this version, the folders of the action's PATH
  // variable are searched.
  if (!FileSystem::FileExists(FindProgramFile(compiler)))
    TPathUtils::SearchPath(FAction.GetVariableAsString(u"PATH"), u"ecc32.exe", compiler);
  return TExpanded(compiler);
}

// ---- Version ----

void TCompilerRun::FindVersion() {
  // The sources are applied in turn: first the project, then the property set, last the script,
  // which therefore has the final word on the four numbers. A property set is left out when the
  // project supplies the whole version information, as it would overwrite what has just been
  // loaded.
  const bool isOfProject = FAction.UseProjectSettings.Contains(usVersionInfo);
  if (FAction.UseVersionFromDOF || isOfProject) LoadVersionOfProject();
  if (FAction.GetVersionInfo().IncludeVersionInfo && FAction.UsePropertySet && !isOfProject) {
    const Text& name = FAction.VersionInfoPropertySetName;
    if (name.empty()) Fail(u"PropertySet name is blank");
    const TProjectObjectInUse<TPMPropertySetObject> set(FAction, name, cPropertySetObject,
                                                        u"Unable to find property set: " + name);
    TVersionInfo::LoadFromPropertySet(*set, FAction.GetVersionInfo());
  }
  TryOrFail(u"Error during OnSetVersionNumbers event : ", [&] { AskForVersion(); });
}

void TCompilerRun::LoadVersionOfProject() {
  TVersionInfoContainer& info = FAction.GetVersionInfo();
  const bool isWhole = FAction.UseProjectSettings.Contains(usVersionInfo);
  TryOrFail({}, [&] {
    LoadVersionInfo(FSettings.Value, FTarget, isWhole ? TVersionParts::All : TVersionParts::Numbers, info);
  });
  // Set after loading in both cases, so these switches replace those of the action and those of
  // the project alike.
  info.AutoUpdateProductVersionString = false;
  info.AutoUpdateFileVersionString = info.LinkFileAndProductVersion = true;
  info.IncludeCompileDate = false;
  info.VersionInfoKeys.SetValue(u"CompileDate", {});
}

void TCompilerRun::AskForVersion() {
  TScriptCall call(FAction, u"OnSetVersionNumbers");
  if (!call) return;
  TVersionInfoContainer& info = FAction.GetVersionInfo();
  // The pairs hold references into the version information, so the assignments in the second loop
  // change the action's own numbers.
  const std::pair<TextView, int32_t&> numbers[] = {{u"MajorVersion", info.MajorVersion},
                                                   {u"MinorVersion", info.MinorVersion},
                                                   {u"ReleaseVersion", info.ReleaseVersion},
                                                   {u"BuildVersion", info.BuildVersion}};
  for (auto& [name, number] : numbers) call[name] = number;
  call.Run();
  for (auto& [name, number] : numbers) number = int32_t(call[name].ToInt());
}

// Called only after a successful compile, so a failed or skipped one doesn't use up a build
// number.
void TCompilerRun::SaveVersionToProject() {
  TVersionInfoContainer& info = FAction.GetVersionInfo();
  if (!info.IncludeVersionInfo) return;
  // Raised in the action even if nothing is written to the project below.
  if (info.AutoIncBuild) info.BuildVersion++;
  // If the numbers come from the project, the raised one has to go back there. Otherwise a build
  // with number 7 would raise it to 8 here, and the next run would load 7 again.
  const bool countsInProject = FAction.UseVersionFromDOF && info.AutoIncBuild;
  if (!FileSystem::FileExists(FSettings.Value) || !(FUpdatesProject || countsInProject)) return;
  // The other parts are written only if the project is to be updated and its keys too. In the
  // remaining cases just the numbers change.
  const bool isWhole = FUpdatesProject && FAction.GetUpdateVersionInfoKeys();
  TryOrFail({}, [&] {
    SaveVersionInfo(FSettings.Value, FTarget, isWhole ? TVersionParts::All : TVersionParts::Numbers, info,
                    [&](const Text& value) { return FAction.ExpandExpression(value, false); });
  });
}

// ---- Resources ----

void TCompilerRun::MakeResources() {
  const TProjectResources resources(FAction, FTools, FStartingDir);
  if (FAction.RegenerateResource && !Has(u".pas"))
    TryOrExplain(ShownTexts(u"Unable to Execute Program  : ", FCompiler),
                 [&] { MakeProgramResource(resources); });
  // The two steps below are for Delphi 2009 and later. The program's resource above is made for
  // older versions too.
  if (Version() < Delphi2009) return;
  if (FAction.CompileProjectResources) resources.CompileProjectResources(FSettings);
  if (FAction.CompileRIDL) resources.GenerateTypeLibrary(FSettings);
}

void TCompilerRun::MakeProgramResource(const TProjectResources& resources) {
  FAction.SendProgress(u"Generating Resource File...", 10);
  const TExpanded script = resources.GenerateResource(FProject);
  FAction.SendProgress(u"Running Resource Compiler...", 15);
  if (TScriptCall before(FAction, u"OnBeforeCompileResource"); before) {
    // Preset, so that a script which doesn't touch the parameter skips nothing.
    before[u"SkipResource"] = false;
    before.Run();
    // Leaves only this method: OnAfterCompileResource isn't called, but MakeResources still goes
    // on to the project's resources and the type library.
    if (before[u"SkipResource"].ToBool())
      return FAction.LogInfo(u"Skipped Running Resource compiler due to OnBeforeCompileResource script");
  }
  resources.CompileResource(script);
  if (TScriptCall after(FAction, u"OnAfterCompileResource"); after) {
    // The script sees the current decision and may turn it either way. SaveVersionToProject reads
    // the result after the compile.
    after[u"UpdateDOF"] = FUpdatesProject;
    after.Run();
    FUpdatesProject = after[u"UpdateDOF"].ToBool();
  }
}

// ---- The compiler ----

TExpanded TCompilerRun::ConfigurationFile() const {
  // For these two versions, all projects in a folder share one dcc32.cfg. For the others, App.dpr
  // has its own App.cfg.
  const bool hasOneForAll = Version() == Delphi3 || Version() == BCB3;
  return FProject.Changed([&](const Text& project) {
    return hasOneForAll ? Path::Folder(project) + u"dcc32.cfg" : Path::ChangeExtension(project, u".cfg");
  });
}

Text TCompilerRun::GenerateConfiguration(const TExpanded& file) const {
  const TMessageGroup group(FAction, u"Generating compiler configuration file...");
  const auto lines = Make<TStrings>();
  for (Text& line :
       GenerateCFG({FAction, *FAction.GetOptions(), FProject.Value, FSettings.Value, FTarget, FAction.SDK}))
    lines->Add(std::move(line));
  if (TScriptCall call(FAction, u"OnCFGGenerated"); call) {
    // The script gets this very list and not a copy, so its changes are in the text returned
    // below.
    call[u"CFGStrings"] = lines;
    call.Run();
  }
  FAction.LogInfo(u"Saving compiler configuration file : ", file);
  // The text is checked against the ANSI encoding after the script has run, so that its lines are
  // covered as well. Lost characters lead to a warning and don't stop the build.
  WarnOfLostCharacters(FAction, TEncoding::Ansi(), lines->GetText(), file);
  return lines->GetText();
}

bool TCompilerRun::CompileWithConfiguration() {
  const TExpanded file = ConfigurationFile();
  TryOrExplain(ShownTexts(u"Error creating cfg file : ", file),
               [&] { PlaceConfiguration(file.Value, GenerateConfiguration(file)); });
  // Encloses the whole compile, including the change to a package source. That inner change is
  // undone first, and the configuration file is dealt with last.
  return DoAndRestore([&] { return CompileSource(); },
                      [&] { RemoveConfiguration(file.Value, FAction.KeepCFG); });
}

bool TCompilerRun::CompileSource() {
  const auto compile = [&] {
    return TryOrExplain(ShownTexts(u"Unable to Execute Program  : ", FCompiler), [&] { return Compile(); });
  };
  // Only packages have a source to update. Everything else goes straight to the compiler.
  if (!FAction.UpdatePackageSource || !Has(u".dpk")) return compile();
  FAction.LogInfo(u"Updating package source with compiler settings.");
  TryOrFail(u"Error updating package source : ",
            [&] { UpdatePackageSource(FProject.Value, Version(), *FAction.GetOptions()); });
  return DoAndRestore(compile, [&] { RestorePackageSource(FProject.Value); });
}

bool TCompilerRun::Compile() {
  // Built before the OnBeforeCompile script runs, so what that script changes in the action's
  // switches no longer reaches this line.
  const TExpanded commandLine = CommandLine();
  if (IsCompileSkipped()) {
    FAction.LogInfo(u"Compile Skipped due to OnBeforeCompile script");
    FAction.SetActionStatus(TPMActionStatus::bsSkipped);
    // A skipped compile counts as success, but OnAfterCompile isn't called and no version is
    // saved.
    return true;
  }
  FAction.SendProgress(u"Running Delphi Compiler...", 20);
  FAction.LogInfo(u"Running Delphi compiler....");
  // exitCode is initialised first, and JudgeOutput depends on that run having filled the counts.
  // The two values stay apart: result may become a number of our own, while exitCode remains what
  // the compiler returned.
  int32_t exitCode = RunCompiler(commandLine), result = JudgeOutput(exitCode);
  // The second run takes place only after a clean first one, and its exit code replaces both
  // values.
  if (result == 0 && Version() == Delphi5 && FAction.WorkAroundD5Bug) result = exitCode = CompileOnceMore();
  const int32_t decision = AskForResult(result);
  // Suppose WarningsAsError has turned exit code 0 into 998. If the script leaves 998, the run
  // fails through FailByCompiler(0). If it sets 0, the build counts as successful, and if it sets
  // 5, the run fails with a message that names 5.
  if (decision != 0 && decision != result) Fail(u"OnAfterCompile has set CompilerResult to ", IntToText(decision));
  if (decision != 0) FailByCompiler(exitCode);
  SaveVersionToProject();
  FAction.SendProgress(u"Project compiled OK!", 100);
  return true;
}

void TCompilerRun::FailByCompiler(int32_t exitCode) const {
  // Exit code 0 gets here when JudgeOutput has already logged its complaint, so no further text is
  // added. A terminated process gets none either.
  const bool isExplained = exitCode == 0 || exitCode == TPMProcess::Terminated;
  if (isExplained) Fail();
  Fail(u"The compiler returned : ", IntToText(exitCode), FAction.Counts.ErrorLines);
}

bool TCompilerRun::IsCompileSkipped() const {
  TScriptCall call(FAction, u"OnBeforeCompile");
  if (!call) return false;
  call[u"SkipCompile"] = false;
  call.Run();
  return call[u"SkipCompile"].ToBool();
}

int32_t TCompilerRun::RunCompiler(const TExpanded& commandLine) {
  FAction.LogInfo(u"Using Command Line : ", commandLine);
  return FTools.Run(FCompiler, commandLine, FStartingDir);
}

// Scripts know these numbers.
int32_t TCompilerRun::JudgeOutput(int32_t result) const {
  const TCompilerCounts& counts = FAction.Counts;
  const auto failIf = [&](bool isWrong, TextView complaint, int32_t number) {
    // The first complaint wins, and a compiler error comes before all of them. With exit code 0,
    // three warnings, two hints and both switches set, the result is 998, and the hints aren't
    // complained about any more.
    if (result != 0 || !isWrong) return;
    FAction.LogError(u"-----------------------");
    FAction.LogError(complaint);
    result = number;
  };
  failIf(!FAction.AllowImplicitImport && counts.ImplicitImports > 0,
         u"Units implicitly imported into package and AllowImplicitImport not checked", 997);
  failIf(FAction.WarningsAsError && counts.Warnings > 0, u"WarningsAsError set and Warnings found.", 998);
  failIf(FAction.HintsAsError && counts.Hints > 0, u"HintsAsError set and Hints found.", 997);
  // The counts are sent before the result is acted on, so failed builds report them too.
  for (auto& [name, count] :
       std::initializer_list<std::pair<TextView, int32_t>>{{u"Warnings", counts.Warnings},
                                                           {u"Hints", counts.Hints},
                                                           {u"Errors", counts.Errors},
                                                           {u"Lines", counts.Lines}})
    FAction.SendMetricInt(u"Compiler", Text(name), count, false);
  return result;
}

int32_t TCompilerRun::CompileOnceMore() {
  constexpr TextView stars = u"******************************************************";
  for (TextView line :
       {stars, TextView(u"Working around D5 Compiler Bug"), TextView(u"==============================")})
    FAction.LogInfo(line);
  // Starts the time anew, so that the second run isn't charged with that of the first.
  FTools.RestartTime();
  const int32_t result = RunCompiler(ShortCommandLine(u" /M "));
  FAction.LogInfo(stars);
  return result;
}

int32_t TCompilerRun::AskForResult(int32_t result) const {
  TScriptCall call(FAction, u"OnAfterCompile");
  // Without a script the result comes back unchanged, and Compile then sees no decision that
  // differs.
  if (!call) return result;
  call[u"CompilerResult"] = result;
  call.Run();
  return int32_t(call[u"CompilerResult"].ToInt());
}

// ---- Command lines. The other switches are in the configuration file. ----

TExpanded TCompilerRun::ShortCommandLine(TextView way) const {
  // The switch has to bring its own blanks, as in " /M ", because the project follows directly.
  // Extra parameters of the action aren't part of this line.
  TExpanded line{Text(way)};
  line.Append(FProject.Changed(QuoteArgument));
  if (!FAction.VerboseOutput) line.Append(u" /Q");
  return line;
}

TExpanded TCompilerRun::CommandLine() const {
  TExpanded line;
  // The switch is passed from Delphi XE2 on. For older versions the option has no effect.
  if (FAction.GetOptions()->NoConfig && Version() >= DelphiXE2) line.Append(u" --no-config");
  line.Append(FAction.BuildAll ? u" /B " : u" /M ");
  line.Append(FProject.Changed(QuoteArgument));
  // Puts a blank before the parameters and does nothing if they are empty. With BuildAll set,
  // extra parameters "-DX" and no verbose output, the line reads /B, the project, -DX, /Q.
  const auto add = [&](const TExpanded& parameters) {
    if (parameters.empty()) return;
    line.Append(u" ");
    line.Append(parameters);
  };
  add(FExtraParameters);
  if (!FAction.VerboseOutput) line.Append(u" /Q");
  // For Win64, the EurekaLog compiler is given the path of the IDE's compiler, in quotes because
  // it may contain blanks.
  if (UsesEurekaLog() && FAction.GetPlatform() == TPlatform::Win64)
    add(FPlainCompiler.Changed([](const Text& path) { return Concat({u"--el_compiler=\"", path, u"\""}); }));
  if (UsesEurekaLog() && FAction.EurekalogVerboseLogging) line.Append(u" --el_verbose");
  add(FFastDCCOptions);
  return line;
}

}  // namespace Orvane::Delphi
