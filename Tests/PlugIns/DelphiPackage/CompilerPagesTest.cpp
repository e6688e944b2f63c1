#include "PlugIns/DelphiPackage/Pages/CompilerPages.h"

#include "Core/Startup.h"
#include "Forms/Dialogs/DialogTest.h"
#include "PlugIns/DelphiPackage/Compiler/ChangeVersionWizard.h"
#include "PlugIns/DelphiPackage/Compiler/CompilerAction.h"
#include "PlugIns/DelphiPackage/IDE/DelphiOptions.h"
#include "PlugIns/DelphiPackage/Pages/WarningsDialog.h"
#include "PlugIns/DelphiPackage/Resources/ResourceCompiler.h"
#include "PlugIns/DelphiPackage/Resources/ResourceFile.h"
#include "Runtime/Finally.h"
#include "Runtime/Path.h"

#include <gmock/gmock.h>

namespace Orvane::Delphi {

using testing::ElementsAre;
using enum TCompilerVersion;
using namespace std::string_literals;

namespace {

// All pages of one action, as a designer has them.
class CompilerPages : public TDialogTest, public IPropertyPageOwner {
protected:
  static void SetUpTestSuite() {
    InitCore();
    RegisterDelphiOptions();
    ClassInfo::Of<TDelphiCompilerAction>();
    ClassInfo::Of<TBorlandResourceCompilerAction>();
  }
  CompilerPages() {
    for (auto build : {ProjectPage, CompilerPage, LinkerPage, DirectoriesPage, VersionInfoPage, ResourcesPage,
                       PlatformSDKPage, CBuilderOutputPage})
      FPages.push_back(Make<TPropertyPage>(build));
    for (auto& page : FPages) page->SetOwner(this);
  }
  void Show(TCompilerVersion version, TPlatform platform = TPlatform::Win32) {
    FAction->SetDelphiVersion(version);
    FAction->SetPlatform(platform);
    Show();
  }
  void Show() {
    for (auto& page : FPages) page->ReadActionData(FAction);
  }
  void Store() {
    for (auto& page : FPages) page->WriteActionData(FAction);
  }
  // The control of a property, on the first page that has one.
  TControl& Of(TextView property) {
    for (auto& page : FPages)
      if (TControl* control = page->FindFor(property)) return *control;
    throw EArgumentException(Concat({u"No page has ", property}));
  }
  void Confirm() {
    AssignShowMessageMethod([this](TextView, TextView text, bool isQuestion) {
      if (!isQuestion) FTold.emplace_back(text);
      return TAnswer::Yes;
    });
  }
  Text Sample(TextView name) {
    return FFolder.File(Text(name),
                        FileSystem::ReadFile(Concat({FromUtf8(TEST_FILES_DIR), u"/Projects/", name})));
  }

  int32_t GetPageCount() override { return int32_t(FPages.size()); }
  Ref<IPropertyPage> GetPage(int32_t index) override { return FPages[size_t(index)]; }

  const Ref<TDelphiCompilerAction> FAction = Make<TDelphiCompilerAction>();
  std::vector<Ref<TPropertyPage>> FPages;
  TemporaryFolder FFolder;
};

Bytes Resource(Bytes type, Bytes name, BytesView data) {
  const auto number = [](size_t value) { return Bytes{char(value & 0xFF), char(value >> 8 & 0xFF), 0, 0}; };
  Bytes names = type + name;
  names.resize((names.size() + 3) / 4 * 4);
  Bytes resource =
      number(data.size()) + number(8 + names.size() + 16) + names + Bytes(16, '\0') + Bytes(data);
  resource.resize((resource.size() + 3) / 4 * 4);
  return resource;
}
Bytes Number(char value) { return {'\xFF', '\xFF', value, 0}; }
Bytes Name(BytesView text) {
  Bytes name;
  for (char c : text) name += {c, 0};
  return name + Bytes(2, '\0');
}

}  // namespace

// Settings that the chosen version doesn't know are still there when the user chooses another version.
TEST_F(CompilerPages, LeaveAloneWhatNobodyHasChanged) {
  const auto values = [&] {
    std::vector<Text> lines;
    for (const TObject* part :
         std::initializer_list<const TObject*>{FAction.Get(), FAction->GetOptions().Get()})
      for (const Property* property : part->GetClass().Properties())
        if (property->IsPublished() && property->CanWrite() && property->Kind() != TypeKind::Class)
          lines.push_back(Concat({property->Name(), u"=", property->GetText(*part)}));
    return lines;
  };
  TDelphiCompilerOptions& options = *FAction->GetOptions();
  options.RecordFieldAlign = TFieldAlign::fa4;
  options.LinkerOutput = loGenerateAllCBuilder;
  options.FrameworkType = TFrameWorkType::FMX;
  options.OBJOutputDir = u"Objects";
  options.NamespacePrefixes = u"Mine";
  FAction->UseFastDCCCompiler = true;
  FAction->UseProjectSettings = {TPMUseProjectSetting::usVersionInfo};
  FAction->RegenerateResource = false;
  for (int version = 0; version <= int(Delphi13); version++) {
    Show(TCompilerVersion(version), TPlatform::OSX64);
    const auto before = values();
    Store();
    EXPECT_EQ(values(), before) << version;
  }
}

TEST_F(CompilerPages, ShowWhatAVersionKnows) {
  struct TCase {
    TCompilerVersion Version;
    TextView Property;
    bool IsEnabled;
  };
  for (auto& [version, property, isEnabled] :
       std::initializer_list<TCase>{{Delphi7, u"Platform", false},
                                    {DelphiXE2, u"Platform", true},
                                    {Delphi7, u"ConfigName", false},
                                    {Delphi2007, u"ConfigName", true},
                                    {Delphi7, u"WorkAroundD5Bug", false},
                                    {Delphi5, u"WorkAroundD5Bug", true},
                                    {Delphi6, u"CompilerWarnings", false},
                                    {Delphi7, u"CompilerWarnings", true},
                                    {Delphi2010, u"ExternalTD32", false},
                                    {DelphiXE, u"ExternalTD32", true},
                                    {Delphi2007, u"OBJOutputDir", false},
                                    {Delphi2009, u"OBJOutputDir", true},
                                    {Delphi2010, u"CustomVCLStyles", false},
                                    {DelphiXE2, u"CustomVCLStyles", true}}) {
    Show(version);
    EXPECT_EQ(Of(property).IsEnabled, isEnabled) << int(version) << " " << ToUtf8(property);
  }
}

TEST_F(CompilerPages, FollowTheTargetThatTheUserChooses) {
  DelphiOptions()->UseRegForLibraryPath = false;
  const Finally done([] { OptionsService()->ReleaseOptions(); });
  DelphiOptions()->SetLibraryPath(DelphiXE7, TPlatform::Win64, u"xe7");
  DelphiOptions()->SetLibraryPath(Delphi12, TPlatform::Win64, u"d12");
  FAction->GetOptions()->LibraryPath = u"XE7";
  FAction->GetOptions()->NamespacePrefixes = u"Mine";
  FAction->GetOptions()->FrameworkType = TFrameWorkType::VCL;
  Show(DelphiXE7, TPlatform::Win64);
  EXPECT_EQ(Of(u"NamespacePrefixes").GetText(), u"Mine");
  Of(u"DelphiVersion").SetText(u"Delphi 12");
  EXPECT_EQ(Of(u"LibraryPath").GetText(), u"d12");
  Of(u"LibraryPath").SetText(u"own");
  Of(u"Platform").SetText(u"OSX64");
  EXPECT_EQ(Of(u"LibraryPath").GetText(), u"own");
  EXPECT_EQ(Of(u"NamespacePrefixes").GetText(),
            GetNamespacePrefixes(Delphi12, TPlatform::OSX64, TFrameWorkType::FMX));
  Of(u"DelphiVersion").SetText(u"Delphi 2010");
  Store();
  EXPECT_EQ(FAction->GetDelphiVersion(), Delphi2010);
  EXPECT_EQ(FAction->GetPlatform(), TPlatform::Win32);
}

TEST_F(CompilerPages, AreOutOfReachWhileTheProjectHasTheirSettings) {
  Show(Delphi2010);
  FPages[0]->Find(u"Load settings from project File :").SetChecked(true);
  Of(u"usLinker").SetChecked(true);
  EXPECT_FALSE(Of(u"ConsoleApp").IsEnabled || Of(u"LinkerOutput").IsEnabled);
  EXPECT_TRUE(Of(u"Optimisation").IsEnabled);
  Of(u"usVersionInfo").SetChecked(true);
  EXPECT_TRUE(Of(u"RegenerateResource").GetChecked() && !Of(u"RegenerateResource").IsEnabled);
  Of(u"UpdateDofFile").SetChecked(true);
  Store();
  EXPECT_TRUE(FAction->GetUpdateDofFile());
  EXPECT_EQ(FAction->UseProjectSettings,
            (TPMUseProjectSettings{TPMUseProjectSetting::usLinker, TPMUseProjectSetting::usVersionInfo}));
  FPages[0]->Find(u"Load settings from project File :").SetChecked(false);
  EXPECT_TRUE(Of(u"ConsoleApp").IsEnabled && !Of(u"usLinker").GetChecked());
}

TEST_F(CompilerPages, ShowTheSettingsOfAProjectFirstAndStoreThemLater) {
  Sample(u"Ledger12.dproj");
  FFolder.File(u"Ledger12.dpr", "program Ledger12;");
  FFolder.File(u"Ledger12.res", Resource(Number(24), Number(1), "<assembly>\n</assembly>"));
  FAction->GetOptions()->LibraryPath = u"lib";
  FAction->KeepCFG = true;
  Show(Delphi12);
  Of(u"ProjectFile").SetText(FFolder.File(u"Ledger12.dpr"));
  EXPECT_EQ(Of(u"StartingDir").GetText(), FFolder.File(u""));
  EXPECT_THAT(Of(u"ConfigName").GetItems(), ElementsAre(u"Debug", u"Release", u"Looping"));
  EXPECT_EQ(Of(u"ConfigName").GetText(), u"Release");
  Of(u"ConfigName").SetText(u"Debug");
  Confirm();
  FPages[0]->Find(u"Load Project Settings").ButtonClick();
  EXPECT_THAT(FTold, ElementsAre());
  EXPECT_EQ(FAction->GetVersionInfo().MajorVersion, 0);
  EXPECT_EQ(Of(u"ConfigName").GetText(), u"Debug");
  Store();
  Of(u"ConfigName").SetText(u"Mine");
  Store();
  Show();
  EXPECT_EQ(Of(u"ConfigName").GetText(), u"Mine");
  EXPECT_EQ(Of(u"ConfigName").GetItems().size(), 3u);
  EXPECT_EQ(FAction->GetVersionInfo().MajorVersion, 5);
  EXPECT_TRUE(FAction->GetOptions()->OverflowChecking && FAction->KeepCFG);
  EXPECT_EQ(FAction->GetOptions()->LibraryPath, u"lib");
  EXPECT_EQ(FileSystem::ReadFile(FAction->ManifestFile), "\xEF\xBB\xBF<assembly>\r\n</assembly>\r\n");
}

TEST_F(CompilerPages, AConfigurationIsNotForgottenForAVersionThatHasNone) {
  FAction->ProjectFile = FFolder.File(u"App.dpr", "");
  FFolder.File(u"App.dof", "");
  FAction->SetConfigName(u"Staging");
  Show(Delphi2010);
  Of(u"DelphiVersion").SetText(u"Delphi 7");
  EXPECT_EQ(Of(u"ConfigName").GetText(), u"Staging");
}

TEST_F(CompilerPages, AManifestIsReplacedOnlyByAnother) {
  const Text project = FFolder.File(u"App.dpr", ""), manifest = FFolder.File(u"AppManifest.xml", "old");
  FFolder.File(u"App.dof", "");
  FFolder.File(u"App.res", "");
  FAction->ProjectFile = project;
  Show(Delphi7, TPlatform::OSX64);
  Confirm();
  TControl& regenerate = FPages[0]->Find(u"Regenerate Manifest File");
  regenerate.ButtonClick();
  EXPECT_TRUE(FTold[0].starts_with(u"The projects res file does not contain any manifest information."));
  EXPECT_EQ(FileSystem::ReadFile(manifest), "old");
  FFolder.File(u"App.res", Resource(Number(24), Number(1), "new"));
  regenerate.ButtonClick();
  EXPECT_EQ(FileSystem::ReadFile(manifest), "\xEF\xBB\xBFnew\r\n");
  EXPECT_EQ(FileSystem::ReadFile(manifest + u".bak"), "old");
  Store();
  EXPECT_EQ(FAction->ManifestFile, manifest);
  EXPECT_EQ(FAction->GetPlatform(), TPlatform::OSX64);  // which no page can show for this version
}

TEST_F(CompilerPages, AProjectBringsItsIcon) {
  const Bytes look = "\x20\x20\x10\0\x01\0\x04\0"s, size = "\x05\0\0\0"s;
  const Bytes group = Bytes("\0\0\x01\0\x01\0", 6) + look + size + Bytes("\x07\0", 2);
  FFolder.File(u"App.res",
               Resource(Number(3), Number(7), "image") + Resource(Number(14), Name("MAINICON"), group));
  Show(Delphi7);
  Of(u"ProjectFile").SetText(FFolder.File(u"App.dpr", ""));
  EXPECT_THAT(FTold, ElementsAre());
  EXPECT_EQ(Of(u"IconFile").GetText(), FFolder.File(u"mainicon.ico"));
  EXPECT_EQ(FileSystem::ReadFile(FFolder.File(u"mainicon.ico")),
            Bytes("\0\0\x01\0\x01\0", 6) + look + size + Bytes("\x16\0\0\0", 4) + "image");
  const Bytes whole = Resource(Number(3), Number(7), "image");
  for (size_t length = 1; length < whole.size() - 3; length++)
    EXPECT_EQ(ErrorOf([&] { LoadResourceFile(FFolder.File(u"cut", whole.substr(0, length))); }),
              u"The resources are damaged");
}

TEST_F(CompilerPages, RefuseSizesThatAreNone) {
  Show(Delphi7);
  EXPECT_EQ(Of(u"MaxStackSize").GetText(), u"$00100000");
  Of(u"MaxStackSize").SetText(u"1MB");
  Of(u"ImageBase").SetText(u"$100000000");
  Of(u"MinStackSize").SetText(u"32768");
  EXPECT_FALSE(FPages[2]->Validate());
  EXPECT_THAT(FTold, ElementsAre(u"Invalid integer value for Max Stack Size: 1MB\r\n"
                                 u"Invalid integer value for Image Base: $100000000"));
  Store();
  EXPECT_EQ(FAction->GetOptions()->MaxStackSize, 0x100000u);
  EXPECT_EQ(FAction->GetOptions()->MinStackSize, 0x8000u);
}

TEST_F(CompilerPages, WarningsAreListedWhenTheyAreNotAsUsual) {
  const Text before = u"-w+UNSAFE_TYPE=1\r\n-w^SYMBOL_PLATFORM=2\r\n-w-UNKNOWN=0\r\n";
  WhenShown([&] {
    auto& grid = First(TControlKind::Grid);
    EXPECT_EQ(grid.GetRows()[0], (TGridRow{u"Symbol deprecated", u"True"}));
    EXPECT_EQ(grid.GetRows()[2], (TGridRow{u"Symbol platform", u"Error"}));
    grid.SetCell(0, 1, u"False");
  });
  EXPECT_EQ(EditCompilerWarnings(Delphi2009, before),
            u"-w-SYMBOL_DEPRECATED=0\r\n-w^SYMBOL_PLATFORM=2\r\n-w+UNSAFE_TYPE=1\r\n");
  WhenShown([&] { First(TControlKind::CheckList).SetItemChecked(0, false); });
  EXPECT_EQ(EditCompilerWarnings(Delphi7, {}), u"-w-SYMBOL_DEPRECATED=0\r\n");
  WhenShown([&] { Click(u"&Defaults"); }, false);
  EXPECT_EQ(EditCompilerWarnings(Delphi2009, before), before);
}

TEST_F(CompilerPages, AWizardMovesAllActionsToAnotherVersion) {
  struct TDesigner : TObject, IWizardService {
    const ClassInfo* GetActionClass(TextView) override { return nullptr; }
    int InsertActionsInCurrentList(const std::vector<Ref<TObject>>&) override { return 0; }
    void DefineProjectVariable(TextView, TextView, TextView) override {}
    void RegisterWizardClass(const TWizardClass&) override {}
    std::vector<Ref<TObject>> GetActionsOfType(const ClassInfo& type) override {
      std::vector<Ref<TObject>> found;
      for (auto& action : Actions)
        if (&action->GetClass() == &type) found.push_back(action);
      return found;
    }
    void MarkSelectedProjectAsModified() override { Changes++; }
    std::vector<Ref<TObject>> Actions;
    int Changes = 0;
  };
  const auto designer = Make<TDesigner>();
  TCoreWizardService::SetService(designer);
  const Finally done([] { TCoreWizardService::SetService(nullptr); });
  WhenShown([&] { EXPECT_FALSE(First(TControlKind::List).IsEnabled); });
  TDelphiChangeCompilerVersionWizard wizard;
  wizard.Execute();
  EXPECT_EQ(designer->Changes, 0);

  const auto resources = Make<TBorlandResourceCompilerAction>();
  designer->Actions = {FAction, resources};
  WhenShown([&] {
    EXPECT_EQ(First(TControlKind::List).GetText(), u"Delphi 13");
    First(TControlKind::List).SetText(u"Delphi 2010");
  });
  wizard.Execute();
  EXPECT_EQ(FAction->GetDelphiVersion(), Delphi2010);
  EXPECT_EQ(resources->GetClass().PropertyNamed(u"CompilerVersion").GetText(*resources), u"14");
  EXPECT_EQ(designer->Changes, 1);
}

}  // namespace Orvane::Delphi
