#include "Core/Actions/Packages/PackageLoader.h"

#include "Core/Actions/Packages/PackageExports.h"
#include "Core/Actions/Packages/PackagesList.h"
#include "Core/Utils/CoreIoC.h"
#include "Runtime/Finally.h"
#include "Runtime/NameSearch.h"
#include "Runtime/Path.h"

#include <algorithm>
#include <unordered_set>

namespace Orvane {
namespace {

// Nothing when the package doesn't register anything.
std::optional<TModule> LoadAndRegister(const Text& file, const TPackageLoadContext& context) {
  TModule module(file);
  auto* initialize = module.Find<decltype(Initialize)>("Initialize");
  if (!initialize) throw Exception(Concat({u"The module ", file, u" is not a valid package"}));
  initialize();
  auto* registerPackage = module.Find<decltype(PMRegister)>("PMRegister");
  if (!registerPackage) return {};
  // Everything that is registered until the end of the block belongs to the package.
  const Finally registered([outer = ActionService()->GetCurrentPackage()] {
    ActionService()->SetCurrentPackage(outer);
  });
  ActionService()->SetCurrentPackage(file);
  registerPackage(context);
  return module;
}

TPackageList EnabledPackages() {
  TPMPackagesList configured;
  configured.Load();
  TPackageList packages;
  for (int i = 0; i < configured.GetCount(); i++)
    if (configured.IsPackageEnabled(i))
      packages.push_back({configured.GetPackageFile(i), configured.GetPackageDescription(i)});
  return packages;
}

Text NameForUsers(const TPackage& package) {
  if (!package.Description) return package.File;
  return package.Description->empty() ? Text(u" - No Description - ") : *package.Description;
}

}  // namespace

TPackageList SplitPackageList(TextView text) {
  TPackageList packages;
  for (const Text& entry : Split(text, u';')) {
    if (entry.empty()) continue;
    size_t equals = entry.find(u'=');
    if (equals == Text::npos) packages.push_back({entry, std::nullopt});
    else packages.push_back({entry.substr(0, equals), entry.substr(equals + 1)});
  }
  return packages;
}

TPackage* FindPackage(TPackageList& packages, TextView file) {
  return FindNamed(packages, file, &TPackage::File);
}

Ref<TCorePackageLoaderService> CorePackageLoaderService() {
  return TCoreIoC::Resolve<TCorePackageLoaderService>();
}

void TCorePackageLoaderService::BeforeDestruction() {
  try {
    UnloadAllPackages();
  } catch (const std::exception&) {
    // There is nobody left to hear of the error.
  }
}

// ---- Loading ----

void TCorePackageLoaderService::ReportError(TPackageErrorReason reason, const Text& packageName,
                                            const Text& error) const {
  if (FErrorCallback) FErrorCallback(reason, packageName, error);
}

bool TCorePackageLoaderService::Load(const TPackage& package, const TPackageLoadContext& context) {
  if (!FindPackage(FKnownPackages, package.File)) FKnownPackages.push_back(package);
  std::optional<TModule> module = LoadAndRegister(package.File, context);  // this may load further packages
  FindPackage(FKnownPackages, package.File)->Module = module;
  return module.has_value();
}

void TCorePackageLoaderService::LoadPackages(bool isIDE, bool showFileNames, TextView exclusiveList,
                                             const TPackageLoadFeedbackProc& feedback) {
  const TPackageLoadContext context(isIDE);
  // Files of one name are one package that is installed twice.
  std::unordered_set<Text, HashIgnoringCase, SameIgnoringCase> names;
  for (const TPackage& package : FKnownPackages)
    if (package.Module) names.insert(Path::Name(package.File));

  const TPackageList wanted = exclusiveList.empty() ? EnabledPackages() : SplitPackageList(exclusiveList);
  for (const TPackage& package : wanted) {
    if (!SameText(Path::Extension(package.File), u".bpl")) continue;
    if (!names.insert(Path::Name(package.File)).second) {
      Text name = Concat({package.File, u" (", NameForUsers(package), u")"});
      ReportError(TPackageErrorReason::erAlreadyLoaded, name, {});
      continue;
    }
    Text shown = showFileNames ? package.File : package.Description.value_or(u"") + u"...";
    if (feedback) feedback(u"Loading  : " + shown);
    try {
      Load(package, context);
    } catch (const std::exception& error) {
      ReportError(TPackageErrorReason::erLoadingError, package.File, MessageOf(error));
    }
  }
  if (feedback) feedback({});
  ActionService()->SetCurrentPackage({});
}

bool TCorePackageLoaderService::LoadPackage(const Text& file, const TPackageLoadContext& context) {
  TPackage* known = FindPackage(FKnownPackages, file);
  return (known && known->Module) || Load({file, Path::Name(file)}, context);
}

bool TCorePackageLoaderService::IsPackageLoaded(TextView file) {
  auto isLoadedIn = [&](TPackageList& packages) {
    TPackage* package = FindPackage(packages, file);
    return package && package->Module;
  };
  return isLoadedIn(FKnownPackages) || isLoadedIn(FDynamicallyLoadedPackages);
}

// ---- Unloading ----

void TCorePackageLoaderService::UnloadPackageList(TPackageList& packages) {
  for (TPackage& package : packages) {
    if (!package.Module) continue;
    TModule module = *std::exchange(package.Module, std::nullopt);
    ActionService()->UnregisterPackage(package.File);
    if (auto* finalize = module.Find<decltype(Finalize)>("Finalize")) finalize();
  }
}

void TCorePackageLoaderService::UnloadAllPackages() {
  UnloadPackageList(FKnownPackages);
  UnloadPackageList(FDynamicallyLoadedPackages);
}

}  // namespace Orvane
