/*
 * Builds the option pages for Delphi: one with general settings and six with library paths, each
 * for a range of versions. The pages name their options through EnvironmentOptionOf and
 * LibraryPathOptionOf, where an empty name means that the version has no such option and gets no
 * control. One check box on the first library page decides whether the paths on all six can be
 * edited.
 */
#include "PlugIns/DelphiPackage/IDE/DelphiOptionPages.h"

#include "Core/Utils/Values/CodePages.h"
#include "Forms/EditPath.h"
#include "Forms/PropertyPage.h"
#include "PlugIns/DelphiPackage/IDE/DelphiOptions.h"
#include "PlugIns/DelphiPackage/IDE/LibraryPaths.h"
#include "PlugIns/DelphiPackage/Resources/Locales.h"
#include "PlugIns/DelphiPackage/Settings/CompilerChoices.h"
#include "Runtime/Numbers.h"

namespace Orvane::Delphi {

using enum TCompilerVersion;

namespace {

// Both ends are included, and the order is that of the enumeration, so a range from Delphi3 to
// Delphi13 takes in the C++Builder versions, too.
template <class Visit> void ForEachVersion(TCompilerVersion first, TCompilerVersion last, Visit visit) {
  for (int version = int(first); version <= int(last); version++) visit(TCompilerVersion(version));
}

Text ShortTitleOf(TCompilerVersion version) {
  const TextView title = CompilerOf(version).Title;
  // Only the last word of the title is kept, so one that ends in " 6" gives "BCB 6". A title
  // without a blank is kept whole, since npos + 1 is 0.
  return IsCBuilder(version) ? Concat({u"BCB ", title.substr(title.rfind(u' ') + 1)}) : Text(title);
}

// The IDEs were sold under several names.
Text IDETitleOf(TCompilerVersion version) {
  const Text title = ShortTitleOf(version);
  const TextView name = version >= Delphi2009 ? u"RadStudio" : version >= Delphi2006 ? u"BDS" : u"Delphi";
  return ReplaceAll(title, u"Delphi", name);
}

void GeneralOptionsPage(PageBuilder& p) {
  p.Name(u"General Options");
  p.NumberChoice(u"DefaultCompilerVersion", CompilerChoices(), u"Default compiler version:");
  AddLocaleChoice(p, u"DefaultLocale", u"Default locale ID :");
  const TControl& codePage = p.Spin(u"DefaultCodePage", 0, UINT16_MAX, u"Default code page :");
  TControl& codePageName = p.Note({});
  p.Rule([&] {
    // Text that is no number is looked up as -1, which is no code page.
    codePageName.Caption = TUnicodeUtils::CodePageToString(TryInt32(codePage.GetText()).value_or(-1));
  });
  p.Section(u"Microsoft resource compiler");
  p.FileEdit(u"ResCompiler", u"Select File", u"MS Resource Compiler (rc.exe)|rc.exe");
  p.Section(u"Load environment variables at startup from :");
  ForEachVersion(Delphi3, Delphi13, [&](TCompilerVersion version) {
    if (const Text option = EnvironmentOptionOf(version); !option.empty()) p.Check(option, IDETitleOf(version));
  });
}

void AddLibraryPaths(PageBuilder& p, TCompilerVersion version, std::vector<TControl*>& paths) {
  const bool isByPlatform = version >= DelphiXE2;
  const Text title = ShortTitleOf(version) + u" :";
  if (isByPlatform) p.Section(title);
  for (int i = 0; i < EnumInfo::Of<TPlatform>().Count(); i++)
    if (const Text option = LibraryPathOptionOf(version, TPlatform(i)); !option.empty())
      paths.push_back(&AddPathEdit(p, option, isByPlatform ? Concat({LibraryNameOf(TPlatform(i)), u" :"}) : title,
                                   {.Caption = u"Library Path", .Title = u"Library Paths"}));
}

// The paths of some versions. While those of the IDEs are used, nobody can change these.
template <TCompilerVersion First, TCompilerVersion Last, int Number> void LibraryPathsPage(PageBuilder& p) {
  p.Name(Number == 1 ? u"Lib Paths" : u"Lib Paths " + IntToText(Number));
  // Only the first page has the box. The template arguments make each page a function of its own
  // that takes just the builder, as OptionPage needs.
  const TControl* usesRegistry =
      Number == 1 ? &p.Check(u"UseRegForLibraryPath", u"Use registry for library paths") : nullptr;
  p.Section(u"Delphi library paths");
  std::vector<TControl*> paths;
  ForEachVersion(First, Last, [&](TCompilerVersion version) { AddLibraryPaths(p, version, paths); });
  p.Note(u"When you add a \"Compile Delphi Project\" action, the settings above determine the initial library "
         u"path. To always default to the Delphi IDE's library path, check the Use Registry check box");
  // The paths are captured by copy, because the rule outlives this function and its local list.
  p.Rule([usesRegistry, paths, &page = p.Page()] {
    // If the page with the box can't be found, the stored option decides instead.
    const TControl* box = usesRegistry ? usesRegistry : page.FindOnOtherPage(u"UseRegForLibraryPath");
    const bool isUsed = box ? box->GetChecked() : DelphiOptions()->UseRegForLibraryPath;
    for (TControl* path : paths) path->IsEnabled = !isUsed;
  });
}

}  // namespace

void RegisterDelphiOptionPages() {
  OptionsService()->RegisterOptionPages(
      u"Compilers", u"Embarcadero Delphi",
      {OptionPage<GeneralOptionsPage>, OptionPage<LibraryPathsPage<Delphi12, Delphi13, 1>>,
       OptionPage<LibraryPathsPage<Delphi10_3, Delphi11, 2>>,
       OptionPage<LibraryPathsPage<DelphiXE8, Delphi10Tokyo, 3>>,
       OptionPage<LibraryPathsPage<DelphiXE4, DelphiXE7, 4>>,
       OptionPage<LibraryPathsPage<DelphiXE, DelphiXE3, 5>>,
       OptionPage<LibraryPathsPage<Delphi3, Delphi2010, 6>>});
}

}  // namespace Orvane::Delphi
