/*
 * Tests where the library paths of each version come from, how the Delphi options are saved and
 * loaded, and whether the option pages offer them. A path is read from the registry of the IDE or,
 * once UseRegForLibraryPath is off, from the options. The tests plant registry values before they
 * ask for a path, and a saved set is loaded again through the same store. The pages are tested as
 * one dialog, since a control on one page governs edits on another.
 */
#include "Core/Startup.h"
#include "Forms/Dialog.h"
#include "Forms/PropertyPage.h"
#include "InstalledIDEs.h"
#include "PlugIns/DelphiPackage/IDE/DelphiOptionPages.h"
#include "PlugIns/DelphiPackage/IDE/LibraryPaths.h"

namespace Orvane::Delphi {

using enum TCompilerVersion;
using enum TPlatform;

class DelphiOptionsSet : public TInstalledIDEs {
protected:
  static void SetUpTestSuite() { InitCore(); }
  // Goes through the property by name and text, so a test can reach a path without a member for
  // it.
  void Set(TextView name, TextView value) { FOptions->GetClass().PropertyNamed(name).SetText(*FOptions, value); }
  Text Get(TextView name) { return FOptions->GetClass().PropertyNamed(name).GetText(*FOptions); }
  // A store for options, and its file.
  std::pair<Ref<TPMOptionsStore>, TOptionsFile*> NewStore() {
    // The store works on a file owned by the fixture, so what one options object saves another can
    // load within the same test.
    auto* file = &FFile;
    auto store = Make<TPMOptionsStore>(TPMOptionType::ktUser, *file);
    store->SetKey(u"BorlandDelphi");
    return {store, file};
  }
  TOptionsFile FFile;
  Ref<TPMDelphiOptions> FOptions = Make<TPMDelphiOptions>();
};

TEST_F(DelphiOptionsSet, LibraryPathsComeFromTheIDEs) {
  ImportRegistry(
      u"[HKEY_CURRENT_USER\\Software\\Borland\\Delphi\\3.0\\Library]\n\"SearchPath\"=\"three\"\n"
      u"[HKEY_CURRENT_USER\\Software\\Borland\\C++Builder\\4.0\\Library]\n\"Search Path\"=\"four\"\n"
      u"[HKEY_CURRENT_USER\\Software\\Embarcadero\\BDS\\22.0\\Library\\OSXArm64]\n"
      u"\"Search Path\"=\"eleven\"\n\"Debug DCU Path\"=\"debug\"\n\"Translated Library Path\"=\"de\"\n");
  // These old versions have a single path, so the platform asked for makes no difference. Delphi 3
  // spells the value SearchPath, without the space.
  EXPECT_EQ(GetDelphiLibraryPath(Delphi3, Win64), u"three");
  EXPECT_EQ(GetDelphiLibraryPath(BCB4, Win32), u"four");
  // A version without a key yields an empty path and no error.
  EXPECT_EQ(GetDelphiLibraryPath(BCB7, Win32), u"");
  EXPECT_EQ(GetDelphiLibraryPath(Delphi11, OSXARM64), u"eleven");
  EXPECT_EQ(GetDelphiLibraryPath(Delphi11, Win32), u"");
  EXPECT_EQ(GetDebugDCUPathFromRegistry(Delphi11, OSXARM64), u"debug");
  EXPECT_EQ(GetTranslatedLibraryPathFromRegistry(Delphi11, OSXARM64), u"de");
}

TEST_F(DelphiOptionsSet, OwnLibraryPathsTakeTheirPlace) {
  const auto options = DelphiOptions();
  options->UseRegForLibraryPath = false;
  options->SetLibraryPath(Delphi7, Win32, u"seven");
  options->SetLibraryPath(Delphi10_3, OSX64, u"rio");
  // Storing this pair is accepted, yet the lookup below leaves it out and returns an empty path.
  options->SetLibraryPath(Delphi12, OSX32, u"old");
  EXPECT_EQ(GetDelphiLibraryPath(Delphi7, Win64), u"seven");
  EXPECT_EQ(GetDelphiLibraryPath(Delphi10_3, OSX64), u"rio");
  EXPECT_EQ(GetDelphiLibraryPath(DelphiXE2, Linux64), u"");
  EXPECT_EQ(GetDelphiLibraryPath(Delphi12, OSX32), u"");
  // The options themselves refuse a pair they have no path for, in reading and in writing, whereas
  // GetDelphiLibraryPath returned an empty text for XE2 and Linux64.
  EXPECT_EQ(ErrorOf([&] { options->GetLibraryPath(DelphiXE8, OSX64); }),
            u"Invalid compiler version for OSX64 library path");
  EXPECT_EQ(ErrorOf([&] { options->SetLibraryPath(Delphi11, Win64x, {}); }),
            u"Invalid compiler version for Win64x library path");
}

TEST_F(DelphiOptionsSet, PathsOfTheUserStayWhileThoseOfTheIDEsAreUsed) {
  // Importing again overwrites the value, which lets the test change the IDE behind the back of
  // the saved options.
  const auto plant = [](TextView path) {
    ImportRegistry(Concat({u"[HKEY_CURRENT_USER\\Software\\Borland\\Delphi\\7.0\\Library]\n",
                           u"\"Search Path\"=\"", path, u"\"\n"}));
  };
  plant(u"seven");
  Set(u"D11LibraryPathOSXArm64", u"arm");
  Set(u"D7LibraryPath", Get(u"D7LibraryPath"));  // as a page does that has only shown it
  const auto [store, file] = NewStore();
  FOptions->SaveOptions(*store);
  // While the registry is in use its path is not saved, even after being set to the value just
  // read. The path for OSXARM64, which no IDE supplied, is saved and comes back below.
  EXPECT_FALSE(store->ValueExists(u"D7LibraryPath"));
  auto loaded = Make<TPMDelphiOptions>();
  loaded->LoadOptions(*store);
  EXPECT_TRUE(loaded->UseRegForLibraryPath);
  EXPECT_EQ(loaded->GetLibraryPath(Delphi11, OSXARM64), u"arm");

  // With the registry off, the path in use becomes one of the user's and is saved. The later
  // change in the registry must then have no effect.
  loaded->UseRegForLibraryPath = false;
  loaded->SaveOptions(*store);
  plant(u"changed");
  loaded->LoadOptions(*store);
  EXPECT_EQ(loaded->GetLibraryPath(Delphi7, Win32), u"seven");
  EXPECT_EQ(loaded->GetLibraryPath(Delphi11, OSXARM64), u"arm");
}

TEST_F(DelphiOptionsSet, TheDefaultVersionIsStoredByName) {
  const auto [store, file] = NewStore();
  // An empty name and an unknown one are different cases: the first gives XE8, the second the same
  // default as a missing entry. Delphi7 stands between them, so the last row can't pass on a value
  // left from the first load.
  const std::pair<TextView, TCompilerVersion> cases[] = {
      {u"", DelphiXE8}, {u"Delphi7", Delphi7}, {u"Delphi99", Delphi10Tokyo}};
  FOptions->LoadOptions(*store);
  EXPECT_EQ(FOptions->DefaultCompilerVersion, Delphi10Tokyo);
  for (auto& [stored, version] : cases) {
    store->WriteString(u"DefaultCompilerVersion", stored);
    FOptions->LoadOptions(*store);
    EXPECT_EQ(FOptions->DefaultCompilerVersion, version);
  }
  FOptions->SaveOptions(*store);
  EXPECT_EQ(store->ReadString(u"DefaultCompilerVersion", {}), u"Delphi10Tokyo");
}

TEST_F(DelphiOptionsSet, TheNewestMicrosoftResourceCompilerIsFound) {
  const Text compiler = FFolder.File(u"Tools/Bin/RC.exe");
  // Version 10.0 is the newer one, but its folder is missing, so the search has to go on to 8.0.
  ImportRegistry(Concat({u"[HKEY_LOCAL_MACHINE\\SOFTWARE\\Microsoft\\VisualStudio\\10.0\\Setup\\VS]\n"
                         u"\"VS7CommonDir\"=\"/gone\"\n"
                         u"[HKEY_LOCAL_MACHINE\\SOFTWARE\\Microsoft\\VisualStudio\\8.0\\Setup\\VS]\n"
                         u"\"VS7CommonDir\"=\"", FFolder.Path(), u"\"\n"}));
  // The location is looked up when options are made, so each check makes new ones. The folder of
  // 8.0 exists already, but the compiler in it does not.
  EXPECT_EQ(Make<TPMDelphiOptions>()->ResourceCompilerLocation, u"");
  FileSystem::CreateDirectories(FFolder.File(u"Tools/Bin"));
  FileSystem::Save(compiler, "");
  EXPECT_EQ(ReplaceAll(Make<TPMDelphiOptions>()->ResourceCompilerLocation, u"\\", u"/"), compiler);
}

namespace {

// Acts as the dialog that owns the pages, so that one page can reach the controls of another
// through it.
struct TPagesInDialog : IPropertyPageOwner {
  int32_t GetPageCount() override { return int32_t(Pages.size()); }
  Ref<IPropertyPage> GetPage(int32_t index) override { return Pages[size_t(index)]; }
  std::vector<Ref<TPropertyPage>> Pages;
};

}  // namespace

TEST_F(DelphiOptionsSet, PagesKnowEveryOption) {
  if (DelphiOptions()->GetInfo().Pages.empty()) RegisterDelphiOptionPages();  // else the package has done it
  TPagesInDialog dialog;
  for (auto makePage : DelphiOptions()->GetInfo().Pages) dialog.Pages.push_back(Cast<TPropertyPage>(makePage()));
  // The order is part of the test: the checks further down address the pages by index. A new
  // option on a page changes its count here.
  const std::pair<TextView, size_t> pages[] = {
      {u"General Options", 24}, {u"Lib Paths", 12},  {u"Lib Paths 2", 16}, {u"Lib Paths 3", 13},
      {u"Lib Paths 4", 12},     {u"Lib Paths 5", 7}, {u"Lib Paths 6", 14}};
  ASSERT_EQ(dialog.Pages.size(), std::size(pages));
  for (size_t i = 0; i < std::size(pages); i++) {
    TPropertyPage& page = *dialog.Pages[i];
    // The owner is set before the options are read, so a page that asks for its neighbours finds
    // them.
    page.SetOwner(&dialog);
    page.ReadOptions(*FOptions);
    // The first page is counted by its check boxes, the others by their edits.
    const TControlKind kind = i == 0 ? TControlKind::Check : TControlKind::Edit;
    EXPECT_EQ(page.PageName(), pages[i].first);
    EXPECT_EQ(std::ranges::count(page.GetControls(), kind, [](auto& control) { return control->Kind; }),
              pages[i].second);
  }
  const auto isEnabled = [&] {
    // The state of the edits is refreshed when the page is activated, so each question activates
    // it again. Without this the change on page 1 would not show.
    dialog.Pages[6]->OnPageActivate();
    return dialog.Pages[6]->Find(u"D7LibraryPath").IsEnabled;
  };
  EXPECT_FALSE(isEnabled());
  dialog.Pages[1]->Find(u"UseRegForLibraryPath").SetChecked(false);
  EXPECT_TRUE(isEnabled());
  EXPECT_EQ(dialog.Pages[0]->Find(u"ReadD10RioEnvVars").Caption, u"RadStudio 10.3 Rio");
  EXPECT_NO_THROW(dialog.Pages[0]->Find(u"$0C09"));
}

}  // namespace Orvane::Delphi
