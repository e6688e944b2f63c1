#include "PlugIns/ProfessionalPackage/ExportPackage.h"

#include "Core/Actions/Complaints.h"
#include "Core/CustomActions/Definitions/PackageDef.h"
#include "Core/Utils/Crypto/CryptoSettings.h"
#include "Runtime/FileSystem.h"

namespace Orvane::Professional {

void TPMTaskbenchEncryptPkgAction::Describe(ClassBuilder<TPMTaskbenchEncryptPkgAction>& c) {
  using T = TPMTaskbenchEncryptPkgAction;
  c.Base<TPMAction>().StoredAs(u"action.taskbench.package.encrypt").Title(u"Encrypt ActionPackage");
  c.HelpPage(7750, u"Plugins\\EncryptPkgAction.html");
  c.Published(u"ActionPackageFile", &T::FActionPackageFile);
  c.Published(u"OutputEncryptedFile", &T::FOutputEncryptedFile);
  c.Published(u"PWDCookie", &T::FPassword).Encrypted(CryptoSettings::Current().PackagePasswordKey);
  c.Published(u"PackageVersion", &T::FPackageVersion, &T::SetPackageVersion).Default();
  c.Required(u"ActionPackageFile", u"ActionPackageFile has not been set", &T::FActionPackageFile);
  c.Required(u"Password", u"Password has not been set", &T::FPassword);
  c.Required(u"OutputEncryptedFile", u"OutputEncryptedFile has not been set", &T::FOutputEncryptedFile);
  c.Hide({u"PWDCookie", u"PackageVersion"});
  c.Help({u"OutputEncryptedFile=Its name must end in .pmapx",
          u"PWDCookie=The password, as it is written. For that of a variable, the script BeforeAction says "
          u"Action.PWDCookie = Password;"});
}

bool TPMTaskbenchEncryptPkgAction::Execute() {
  const TExpanded file = ExpandRequired(u"ActionPackageFile", FActionPackageFile),
                  output = ExpandRequired(u"OutputFile", FOutputEncryptedFile);
  RefuseLineBreaks(u"OutputFile", FOutputEncryptedFile, output);
  if (!FileSystem::FileExists(file.Value))
    Fail(u"Error loading action package: ", file, u" doesn't exist", ButThereIs(file), u".");
  if (FileSystem::IsSameFile(file.Value, output.Value))
    Fail(u"The encrypted file would take the place of the action package: ", file);
  WarnOfReferenceAsKey(*this, u"PWDCookie", FPassword);
  TPMUserActionPackageDef package;
  TryOrFail(Concat({u"Error loading action package: ", file.Shown(), CrLf}),
            [&] { package.LoadFromFile(file.Value, true, false); });
  package.PackageVersion = FPackageVersion;
  TryOrFail(u"Error: ", [&] { ExportActionPackage(package, FPassword, output.Value); });
  LogSuccess(u"ActionPackage encrypted to: ", output);
  if (!EndsText(output.Value, u".pmapx"))
    LogWarning(u"It can't be loaded under this name, which must end in .pmapx: ", output);
  return true;
}

void ExportPackagePage(PageBuilder& p) {
  p.Name(u"Export Options");
  p.Section(u"Export options");
  p.FileEdit(u"ActionPackageFile", u"Select File", u"ActionPackages (*.pmap)|*.pmap").Caption =
      u"Pellmar ActionPackage file";
  p.FileEdit(u"OutputEncryptedFile", u"Select File", u"Encrypted ActionPackages (*.pmapx)|*.pmapx").Caption =
      u"Encrypted output file";
  p.Password(u"PWDCookie", u"Password");
}

}  // namespace Orvane::Professional
