/*
 * Registers two Help & Manual actions, one for version 3 and one for the later ones, each with a
 * settings page and a page for each format it lists. The options are registered in any host, while
 * editors and the options page follow only in the IDE.
 */
#include "Core/Actions/Packages/PackageExports.h"
#include "Forms/PropertyPage.h"
#include "PlugIns/HelpAndManualPackage/HelpActions.h"
#include "PlugIns/HelpAndManualPackage/HelpOptions.h"
#include "PlugIns/HelpAndManualPackage/HelpPages.h"

void PMRegister(const Orvane::TPackageLoadContext& context) {
  using namespace Orvane;
  using namespace Orvane::HelpAndManual;
  using enum THelpFormat;
  constexpr TextView compilers = u"Help Compilers";
  context.RegisterActions({
      {compilers,
       ActionClass<THM3Action>,
       u"HM3",
       {Page<HelpSettingsPage>, Page<OldOutputPage<WinHelp>>, Page<OldOutputPage<HTMLHelp>>,
        Page<OldOutputPage<BrowserHelp>>, Page<OldOutputPage<PDF>>, Page<OldOutputPage<MSHelp2>>,
        Page<OldOutputPage<RTF>>, Page<OldOutputPage<MMHelp>>}},
      {compilers,
       ActionClass<TPMHM4Action>,
       u"HM4",
       {Page<HelpSettingsPage>, Page<OutputPage<WinHelp>>, Page<OutputPage<HTMLHelp>>,
        Page<OutputPage<BrowserHelp>>, Page<OutputPage<PDF>>, Page<OutputPage<MSHelp2>>, Page<OutputPage<RTF>>,
        Page<OutputPage<MMHelp>>, Page<OutputPage<EPub>>, Page<OutputPage<Mobi>>, Page<OutputPage<Docx>>}},
  });
  RegisterHelpOptions();
  // The options above come before this test because they hold the locations of HelpMan.exe, which
  // matter outside the IDE too.
  if (!context.GetIsIDE()) return;
  RegisterHelpEditors();
  OptionsService()->RegisterOptionPages(compilers, u"Help and Manual", {OptionPage<HelpOptionsPage>});
}
