/*
 * Registers the disc actions with their icons and property pages, then the options that hold the
 * burner aliases. Actions that build a disc from files share DiscFilesPage as their second page.
 */
#include "Core/Actions/Packages/PackageExports.h"
#include "Forms/PropertyPage.h"
#include "PlugIns/CDBurner2/DiscOptions.h"
#include "PlugIns/CDBurner2/DiscPages.h"
#include "PlugIns/CDBurner2/ImageActions.h"

void PMRegister(const Orvane::TPackageLoadContext& context) {
  using namespace Orvane;
  using namespace Orvane::Discs;
  constexpr TextView discs = u"CD/DVD Burning";
  context.RegisterActions({
      {discs, ActionClass<TPMCDBurnCDAction>, u"BURNCD", {Page<BurnCDPage>, Page<DiscFilesPage>}},
      {discs, ActionClass<TPMCDCreateISOAction>, u"CREATEISO", {Page<CreateISOPage>, Page<DiscFilesPage>}},
      {discs, ActionClass<TPMCDBurnISOAction>, u"BURNISO", {Page<BurnISOPage>}},
      {discs, ActionClass<TPMCDCheckReadyAction>, u"CDREADY", {Page<CheckDiscPage>}},
      {discs, ActionClass<TPMCDEraseCDRWAction>, u"ERASECDRW", {Page<EraseDiscPage>}},
  });
  RegisterDiscOptions();
  // The page for the options is of use only in the IDE; the options themselves are registered
  // everywhere.
  if (context.GetIsIDE())
    OptionsService()->RegisterOptionPages(u"Other", u"CD/DVD Burning", {OptionPage<DiscOptionsPage>});
}
