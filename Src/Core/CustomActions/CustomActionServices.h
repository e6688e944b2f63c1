#pragma once

#include "Core/Actions/ActionService.h"
#include "Core/Actions/Packages/PackageLoader.h"
#include "Core/CustomActions/Definitions/PackageDef.h"

#include <array>

namespace Orvane {

// The packages of actions that users have defined, whose actions it makes known as types of their own. A host
// loads them at its start, behind the compiled packages, and may load a changed one again. Meanwhile no other
// thread may look anything up.
//
// What is wrong with a package is reported, and the others are loaded all the same.
class TPMCustomActionServices : public TObject {
public:
  // Sets the class that runs the actions of an implementation type. Without a class, their definitions are
  // found, but the actions aren't offered.
  void SetActionClass(TPMUserActionImplType type, const ClassInfo& actionClass);
  const ClassInfo* GetActionClass(const TPMUserActionDef& action) const {
    return FActionClasses[size_t(action.ActionImplType)];
  }

  void SetPackageErrorCallback(TPackageLoadErrorCallback callback) { FErrorCallback = std::move(callback); }
  void SetPackageFeedbackCallback(TPackageLoadFeedbackProc callback) { FFeedback = std::move(callback); }

  // The packages that are listed here ("FILE;FILE"), or else those that the options name, and any new one in
  // the folder, which is added to the options.
  void LoadPackages(TextView folder, bool isIDE, bool showFileNames, TextView exclusiveList = {});
  // Loads the package anew if its file has changed. When the file can't be read, or isn't there, the package
  // stays as it was, and this returns false or raises.
  bool ReloadPackage(const Text& file);
  void ReloadAllPackages();  // raises one error that names all failures
  bool UnloadPackage(TextView file);
  void Clear();  // forgets the callbacks too

  // Null when nothing is left to use of what was read; raises for what can't be read.
  Ref<const TPMUserActionPackageDef> LoadPackageFromStream(TStream& stream, const Text& file, bool isIDE);
  Ref<const TPMUserActionPackageDef> LoadEncryptedPackageFromStream(TStream& stream, const Text& file,
                                                                    bool isIDE);

  // By the IDs in their definitions, ignoring case; null when there is none.
  Ref<const TPMUserActionDef> GetActionDef(TextView actionID) const;
  Ref<const TPMUserOptionsDef> GetOptionsDef(TextView optionGUID) const;
  Ref<const TPMUserActionPackageDef> GetActionPackage(TextView actionID) const {
    return Find(FActions, actionID);
  }
  Ref<const TPMUserActionPackageDef> GetOptionsPackage(TextView optionGUID) const {
    return Find(FOptions, optionGUID);
  }
  int GetActionCount() const { return int(FActions.size()); }

private:
  using TPackageDef = Ref<const TPMUserActionPackageDef>;
  using TOwners = NameMap<TPackageDef>;

  static TPackageDef Find(const TOwners& owners, TextView id);
  TPackageDef FindPackage(TextView file) const;
  void Report(TPackageErrorReason reason, const Text& file, const Text& error) const;

  void LoadKnownPackages(TPackageList& packages, bool isIDE, bool showFileNames, std::vector<Text>& missing);
  void LoadPackagesOfOptions(TextView folder, bool isIDE, bool showFileNames);
  bool LoadNewPackages(TextView folder, bool isIDE, class TPMPackagesList& known);

  TPackageDef ReadPackageFile(const Text& file) const;
  TPackageDef LoadPackageFile(const Text& file, bool isIDE, TextView displayName = {});
  // False where it ends before all is registered.
  bool Register(const TPackageDef& package, bool isIDE, TextView displayName = {});
  bool TryRegister(const TPackageDef& package, bool isIDE, TextView displayName = {});
  bool LoadAssociatedBPL(const TPMUserActionPackageDef& package, bool isIDE) const;
  void RegisterAction(const TPMUserActionDef& action, const TPMUserActionPackageDef& package) const;
  void RegisterOptions(const TPackageDef& package);
  void Unload(const TPackageDef& package);

  std::array<const ClassInfo*, 4> FActionClasses = {};
  std::vector<TPackageDef> FPackages;
  TOwners FActions, FOptions, FPropertySets;  // which package has defined them
  TPackageLoadErrorCallback FErrorCallback;
  TPackageLoadFeedbackProc FFeedback;
};

Ref<TPMCustomActionServices> CustomActionServices();

}  // namespace Orvane
