#pragma once

#include "Runtime/Strings.h"

namespace Orvane {

// Which packages the engine offers, as the options keep it: action packages (".bpl") and files with actions
// that users have defined (".pmap", ".pmapx", ".pkg"). Those that a user has disabled are known all the same;
// a removed file of the second kind is remembered, so that it isn't taken for a new one.
//
// A path that isn't absolute begins in the folder of the program. Files are told apart by name, ignoring
// case.
class TPMPackagesList {
public:
  void Load();  // into a fresh list
  void Save() const;

  int GetCount() const { return int(FKnownPackages.size()); }
  const Text& GetPackageFile(int index) const { return FKnownPackages.at(size_t(index)).File; }
  const Text& GetPackageDescription(int index) const { return FKnownPackages.at(size_t(index)).Description; }

  void AddPackage(TextView file, TextView description, bool enabled = true);
  void DeletePackage(int index);
  void Clear();
  void EnablePackage(TextView file);  // makes it known if it isn't
  void DisablePackage(TextView file);

  // By its path, or by its name in any folder; -1 when it isn't known.
  int KnownPackageIndex(TextView file) const;
  bool IsKnownPackage(TextView file) const { return KnownPackageIndex(file) >= 0; }
  bool IsPackageEnabled(int index) const { return DisabledIndex(GetPackageFile(index)) < 0; }
  bool IsPackageFileEnabled(TextView file) const { return IsKnownPackage(file) && DisabledIndex(file) < 0; }

  void AddRemovedActionDefPackage(TextView file);
  bool IsRemovedActionDefPackage(TextView file) const;

private:
  struct TKnownPackage {
    Text File, Description;
  };

  int IndexOfPath(TextView path) const;
  int DisabledIndex(TextView file) const;
  void RemoveDisabledEntry(TextView file);

  std::vector<TKnownPackage> FKnownPackages;
  TStrings FDisabledPackages;
  TStrings FRemovedActionDefPackages;  // names without folders
};

}  // namespace Orvane
