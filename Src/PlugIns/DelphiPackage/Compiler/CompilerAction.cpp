/*
 * Holds the settings of a Delphi compile action and keeps what depends on them in step; the
 * compiling itself is left to TCompilerRun. Setters for version, platform and configuration lead
 * to UpdateVariables, which rebuilds the action's local variables from the current fields. During
 * a run, a copy of the options and the project's variables stand in for the user's, until
 * EndAction puts things back. Loading goes through the same setters, with Loaded as the last step.
 */
#include "PlugIns/DelphiPackage/Compiler/CompilerAction.h"

#include <algorithm>
#include <utility>

#include "Core/Serialization/ObjectCopier.h"
#include "Core/Utils/Strings/StringReplace.h"
#include "PlugIns/DelphiPackage/Compiler/CompilerRun.h"
#include "PlugIns/DelphiPackage/IDE/DelphiOptions.h"
#include "PlugIns/DelphiPackage/IDE/IDEVariables.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

namespace Orvane::Delphi {

using enum TCompilerVersion;

// The version info expands its texts through this action, so the callback holds a plain pointer to
// it and must not outlive it.
TDelphiCompilerAction::TDelphiCompilerAction()
    : FVersionInfo([this](const Text& name, const Text& value, Text& result, bool raiseErrors) {
        return TryExpandExpression(name, value, result, raiseErrors);
      }) {
  FVariables->SetName(u"Local");
  FVariables->SetNameSpaceScope(TVariableScope::vtLocal);
  FVersionInfo.IncludeVersionInfo = false;
  FVersionInfo.VersionInfoKeys.SetText(
      u"CompanyName=\r\nFileDescription=\r\nFileVersion=0.0.0.0\r\nInternalName=\r\nLegalCopyright=\r\n"
      u"LegalTrademarks=\r\nOriginalFilename=\r\nProductName=\r\nProductVersion=0.0.0.0\r\nComments=\r\n");
}

void TDelphiCompilerAction::AfterConstruction() {
  TPMAction::AfterConstruction();
  SetCanTerminate(true);
  const auto options = DelphiOptions();
  // The field is set directly, as the setter would rebuild the variables before the other defaults
  // are in place. UpdateVariables at the end does it once.
  FVersion = options->DefaultCompilerVersion;
  FVersionInfo.Locale = options->DefaultLocale;
  FVersionInfo.CodePage = options->DefaultCodePage;
  FOptions->LibraryPath = InitialLibraryPath();
  SetAutoIncBuild(true);
  UpdateVariables();
}

bool TDelphiCompilerAction::Execute() {
  // Clears the counts of the run before, so that they don't show if this one ends early.
  Counts = {};
  return TCompilerRun(*this).Execute();
}

Text TDelphiCompilerAction::GetFormattedDescription() const {
  const Text platform = FVersion < DelphiXE2 ? Text(u"Win32") : PlatformToString(FPlatform);
  return Concat({GetActionName(), u" ", platform, u" [ ", ProjectFile, u" ]"});
}

// Call this before the project's settings are loaded into the options. The first call puts the
// user's options aside; a later one copies from those again, so that changes of a failed attempt
// don't carry over. The reference holds until the next call or EndAction.
TDelphiCompilerOptions& TDelphiCompilerAction::UseOptionsOfRun() {
  if (!FOptionsOfUser) FOptionsOfUser = FOptions;  // a failed run may be tried again
  FOptions = Cast<TDelphiCompilerOptions>(CopyObject(*FOptionsOfUser, GetRootObject()));
  // NoConfig isn't stored with the options, so the copy has to be given it separately.
  FOptions->NoConfig = FOptionsOfUser->NoConfig;
  return *FOptions;
}

void TDelphiCompilerAction::EndAction(bool result) {
  // Puts the user's options back and leaves FOptionsOfUser null, which marks that no run has
  // options of its own. Without a call to UseOptionsOfRun there is nothing to restore.
  if (FOptionsOfUser) FOptions = std::exchange(FOptionsOfUser, nullptr);
  SetProjectVariables({});
  TPMAction::EndAction(result);
}

// ---- Settings that others depend on ----

void TDelphiCompilerAction::SetDelphiVersion(TCompilerVersion value) {
  if (value == FVersion) return;
  FVersion = value;
  TargetChanged();
}

void TDelphiCompilerAction::SetPlatform(TPlatform value) {
  if (value == FPlatform) return;
  FPlatform = value;
  TargetChanged();
}

void TDelphiCompilerAction::SetConfigName(const Text& value) {
  if (value == FConfigName) return;
  FConfigName = value;
  UpdateVariables();
}

void TDelphiCompilerAction::TargetChanged() {
  // The base name belongs to the former target, so a change drops it; SetProjectBaseName then
  // rebuilds the variables, too. While the action is being read, the variables alone are rebuilt.
  if (IsReading())
    UpdateVariables();
  else
    SetProjectBaseName({});
}

Text TDelphiCompilerAction::GetPlatformName() const {
  // XE knows the name but has just the one platform, whatever FPlatform says. Earlier versions
  // give an empty text, and from XE2 on the chosen platform counts.
  if (FVersion == DelphiXE) return u"Win32";
  return FVersion < DelphiXE ? Text() : PlatformToString(FPlatform);
}

void TDelphiCompilerAction::SetCompilerVersion(int32_t value) {
  // Scripts count Delphi 13 as 37, so offset is 37 less its enum value. A number above the enum's
  // range is moved down by that: 37 becomes Delphi 13, and 38 would go one beyond it and is held
  // at Delphi 13. Numbers within the range are taken as they are, and negative ones raise an
  // exception.
  constexpr auto latest = int32_t(Delphi13), offset = ScriptNumberOf(Delphi13) - latest;
  const int32_t version = value > latest ? std::min(latest, value - offset) : value;
  if (version < 0) throw EArgumentOutOfRangeException(u"Invalid compiler version : " + IntToText(value));
  SetDelphiVersion(TCompilerVersion(version));
}

// Each run then changes the build number for good.
void TDelphiCompilerAction::SetAutoIncBuild(bool value) {
  FVersionInfo.AutoIncBuild = value;
  if (value)
    RegisterDynamicProperty(u"BuildVersion");
  else
    UnRegisterDynamicProperty(u"BuildVersion");
}

// Where the project or a property set gives the version, the number is kept there.
bool TDelphiCompilerAction::NeedsLastingID() const {
  const bool isOfProject = UseVersionFromDOF || UseProjectSettings.Contains(TPMUseProjectSetting::usVersionInfo);
  return FVersionInfo.IncludeVersionInfo && FVersionInfo.AutoIncBuild && !isOfProject && !UsePropertySet;
}

void TDelphiCompilerAction::SetCodePage(int32_t value) {
  // Zero stands for the default code page of the Delphi options.
  FVersionInfo.CodePage = value == 0 ? DelphiOptions()->DefaultCodePage : value;
}

void TDelphiCompilerAction::SetVersionInfoKey(const Text& name, const Text& value) {
  FVersionInfo.VersionInfoKeys.SetValue(name, value);
}

void TDelphiCompilerAction::SetUpdateDofFile(bool value) {
  FUpdateDofFile = value;
  // The texts of the version can be updated only along with the version itself.
  // SetUpdateVersionInfoKeys keeps the same rule, so UpdateDofFile has to be set first.
  if (!value) FUpdateVersionInfoKeys = false;
}

void TDelphiCompilerAction::SetResourceCompilerType(TPMDelphiResourceCompiler value) {
  if (value == FResourceCompilerType) return;
  FResourceCompilerType = value;
  // Only blank options are filled in; those that the user has written stay.
  if (value == TPMDelphiResourceCompiler::rcMicrosoft && Trim(ResourceCompilerOptions).empty())
    ResourceCompilerOptions = u"%1%";
}

// ---- Variables ----

void TDelphiCompilerAction::UpdateVariables() {
  // Starts from nothing each time, so no variable of a former version or project is left. The
  // project's variables come after those of the IDE, whose place they take.
  FVariables->Clear();
  TDelphiVariables::UpdateVariableNameSpace(FVersion, *FVariables);
  const auto add = [&](const Text& name, const Text& group, const Text& value, bool isLiteral = false) {
    FVariables->AddVariable({.Name = name,
                             .GroupName = group,
                             .VariableType = TVariableType::btString,
                             .DefaultValue = value,
                             .IsLiteral = isLiteral});
  };
  for (auto& [name, value] : FProjectVariables) add(name, u"Delphi", value);
  // A configuration name that refers to CONFIG would refer to itself, so that part is cut out:
  // "%CONFIG%Debug" gives "Debug".
  add(u"CONFIG", u"Delphi", FastReplace(FConfigName, u"%CONFIG%", {}));
  add(u"PLATFORM", u"Delphi", FVersion < DelphiXE2 ? Text(u"Win32") : PlatformToString(FPlatform));
  add(u"PMPROJECTBASENAME", {}, FProjectBaseName, true);
  // Values can be expanded only within a project. While the action is being read, its other
  // properties may not be there yet; Loaded calls this again.
  if (IsReading() || !GetParent()) return;
  TVariableAntiRecursion antiRecursion;
  FVariables->ResetVariables({antiRecursion, false, GetVariableExpander()}, {}, true);
}

void TDelphiCompilerAction::SetProjectBaseName(const Text& value) {
  FProjectBaseName = value;
  UpdateVariables();
}

void TDelphiCompilerAction::SetProjectVariables(TVariables value) {
  FProjectVariables = std::move(value);
  UpdateVariables();
}

// A variable of the IDE that can't be expanded here may be one that the project has no need of.
void TDelphiCompilerAction::ResetLocalVariables(bool) { SetProjectBaseName({}); }

void TDelphiCompilerAction::UpdateNamespaceParent() {
  FVariables->SetParentNamespace(TPMAction::GetVariableNameSpace());
}

// Without a parent, nobody tells when the action comes into a project.
Ref<TVariableNamespace> TDelphiCompilerAction::GetVariableNameSpace() const {
  if (!GetParent()) FVariables->SetParentNamespace(TPMAction::GetVariableNameSpace());
  return FVariables;
}

// Expands the references that projects of the IDE have, too.
Text TDelphiCompilerAction::ActionExpandExpression(const Text& value) const {
  // Before XE the text stays as it is. With XE and the configuration Release,
  // "$(PLATFORM)_$(CONFIG)" becomes "Win32_Release".
  if (FVersion < DelphiXE) return value;
  return FastReplace(FastReplace(value, u"$(CONFIG)", FConfigName), u"$(PLATFORM)", GetPlatformName());
}

void TDelphiCompilerAction::SetDelphiVariable(TCompilerVersion version, const Text& name, const Text& value) {
  TDelphiVariables::RegisterOrSetVariable(version, name, value);
  // The local variables hold values for the action's own version only, so a change for another one
  // doesn't touch them.
  if (version == FVersion) UpdateVariables();
}

// An error is logged, and leaves the list as it is.
void TDelphiCompilerAction::ReloadPackageList() {
  Text project, settings, configuration;
  if (!TryExpandExpression(u"Projectfile", ProjectFile, project, true) ||
      !TryExpandExpression(u"Settingsfile", SettingsFile, settings, false) ||
      !TryExpandExpression(u"ConfigName", FConfigName, configuration, false))
    return;
  try {
    // Loads into new options, of which only the packages are taken over, so the user's other
    // options stay. If loading throws, the assignment isn't reached.
    const auto loaded = Make<TDelphiCompilerOptions>();
    LoadSettings(settings.empty() ? project : settings, {TPMUseProjectSetting::usPackages},
                 {FVersion, configuration, FPlatform}, *loaded);
    FOptions->Packages = loaded->Packages;
  } catch (const std::exception& error) {
    LogError(u"Error loading package list from projectsettings : ", MessageOf(error));
  }
}

// ---- Storing ----

void TDelphiCompilerAction::GetChildren(const TSerializeChildProc& proc) const {
  TPMAction::GetChildren(proc);
  // During a run FOptions is the altered copy, so saving the project then must pass on the user's
  // options instead.
  proc(FOptionsOfUser ? FOptionsOfUser : FOptions);
}

void TDelphiCompilerAction::AddChildObject(const Ref<TSerializableObject>& child) {
  TPMAction::AddChildObject(child);
  const auto options = Cast<TDelphiCompilerOptions>(child);
  // Children of other types are the base class's business. Options that were read replace the ones
  // the action was made with.
  if (!options) return;
  options->NoConfig = FOptions->NoConfig;  // which files have only with the action
  FOptions = options;
}

void TDelphiCompilerAction::Loaded() {
  TPMAction::Loaded();
  // The setters called during reading stopped short of resetting the variables, so they are
  // rebuilt now that all properties are known.
  UpdateVariables();
}

}  // namespace Orvane::Delphi
