#pragma once

#include "Core/Actions/Action.h"
#include "Forms/PropertyPage.h"

namespace Orvane::Professional {

// Writes a package of custom actions as an enciphered file, to be handed out without its sources.
class TPMTaskbenchEncryptPkgAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TPMTaskbenchEncryptPkgAction>& c);
  bool Execute() override;

private:
  static constexpr int32_t LatestVersion = 80;
  void SetPackageVersion(int32_t value) { FPackageVersion = value == 0 ? LatestVersion : value; }

  Text FActionPackageFile, FOutputEncryptedFile, FPassword;
  int32_t FPackageVersion = LatestVersion;
};

void ExportPackagePage(PageBuilder& p);

}  // namespace Orvane::Professional
