#pragma once

#include "Core/Actions/Forward.h"
#include "Runtime/Module.h"
#include "Runtime/Object.h"

#include <functional>
#include <optional>

namespace Orvane {

struct TPackage {
  Text File;
  std::optional<Text> Description;
  std::optional<TModule> Module = {};  // once it has registered itself
};
using TPackageList = std::vector<TPackage>;

// "FILE;FILE=DESCRIPTION;…"
TPackageList SplitPackageList(TextView text);
TPackage* FindPackage(TPackageList& packages, TextView file);  // null when it isn't there

enum class TPackageErrorReason { erLoadingError, erAlreadyLoaded, erCustomErrorMessage };
using TPackageLoadFeedbackProc = std::function<void(const Text& message)>;
using TPackageLoadErrorCallback =
    std::function<void(TPackageErrorReason reason, const Text& packageName, const Text& error)>;

// Brings action packages into the process. A host does that once, before it loads a project, on its main
// thread.
class TCorePackageLoaderService : public TObject {
public:
  void BeforeDestruction() override;

  // The packages that are listed here, or else those that the options name. A package that fails is reported,
  // and the others are loaded all the same. The feedback says what is being loaded, and is empty at the end.
  void LoadPackages(bool isIDE, bool showFileNames, TextView exclusiveList,
                    const TPackageLoadFeedbackProc& feedback = {});
  // One package, unless it is loaded already; false when there is nothing that it registers.
  bool LoadPackage(const Text& file, const TPackageLoadContext& context);
  bool IsPackageLoaded(TextView file);

  // Their actions are no longer offered; objects that are left of them go on working.
  void UnloadPackageList(TPackageList& packages);
  void UnloadAllPackages();

  TPackageList& GetKnownPackages() { return FKnownPackages; }  // all that were to be loaded
  // These two are kept by the host.
  TPackageList& GetDisabledPackages() { return FDisabledPackages; }
  TPackageList& GetDynamicallyLoadedPackages() { return FDynamicallyLoadedPackages; }

  void SetErrorCallback(TPackageLoadErrorCallback callback) { FErrorCallback = std::move(callback); }
  const TPackageLoadErrorCallback& GetErrorCallback() const { return FErrorCallback; }

private:
  bool Load(const TPackage& package, const TPackageLoadContext& context);
  void ReportError(TPackageErrorReason reason, const Text& packageName, const Text& error) const;

  TPackageList FKnownPackages, FDisabledPackages, FDynamicallyLoadedPackages;
  TPackageLoadErrorCallback FErrorCallback;
};

Ref<TCorePackageLoaderService> CorePackageLoaderService();

}  // namespace Orvane
