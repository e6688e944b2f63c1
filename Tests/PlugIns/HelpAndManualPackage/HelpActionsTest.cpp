#include "PlugIns/PackageTest.h"
#include "PlugIns/StandInTool.h"

#include "Core/Actions/ActionScript.h"
#include "Core/Options/OptionsService.h"
#include "Core/Utils/SecretsInSight.h"
#include "Forms/Dialog.h"
#include "Forms/PropertyPage.h"
#include "Runtime/Registry.h"

#include <thread>

using namespace Orvane;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;

namespace {

constexpr TextView Old = u"Help and Manual 3", New4 = u"Help and Manual 4+";

class HelpActionsThreads : public TPackageTest {
protected:
  void SetUp() override {
    auto options = OptionsService()->GetOptions(u"Help Compilers", u"Help and Manual");
    for (auto* property : options->GetClass().Properties())
      if (property->IsPublished()) property->SetText(*options, FCompiler.GetPath() + u".exe");
  }
  Ref<TPMAction> NewHelp(TextView actionName, Settings settings) {
    settings[u"ProjectFile"] = FFolder.File(u"my help.hmx", "");
    return New(actionName, settings);
  }
  std::vector<Text> ParametersOf(TextView actionName, const Settings& settings) {
    Run(NewHelp(actionName, settings), true);
    return Parameters();
  }
  std::vector<Text> Parameters() const {
    const Text file = FromUtf8(FileSystem::ReadFile(FFolder.File(u"my helpPM.ini")));
    const auto lines = SplitLines(file);
    return {lines.begin(), lines.end()};
  }

  TStandInTool FCompiler{FFolder.File(u"HelpMan"), u". \"${0%/*}/behaviour\""};
  void Behave(TextView script) { FFolder.File(u"behaviour", ToUtf8(script)); }
  const Text FBehaviour = FFolder.File(u"behaviour", "");
};

}  // namespace

TEST_F(HelpActionsThreads, TheCompilerIsToldWhatToMake) {
  EXPECT_THAT(ParametersOf(Old, {{u"CompileHTMLHelp", u"True"},
                                 {u"HTMLHelpFile", u"out.chm"},
                                 {u"CompilePDF", u"True"},
                                 {u"PDFTemplateFile", u"a.mnl"},
                                 {u"PDFOpt", u"0"},
                                 {u"VariablesFile", u" vars.txt "},
                                 {u"ErrorLogFile", u"log.txt"},
                                 {u"KeepTemp", u"True"}}),
              ElementsAre(u"chm=out.chm", u"I=4", u"V=vars.txt", u"pdf", u"Template=a.mnl", u"V=vars.txt",
                          u"/keeptemp", u"L=log.txt"));
  EXPECT_THAT(FCompiler.Arguments(),
              ElementsAre(ToUtf8(FFolder.File(u"my help.hmx")), ToUtf8(FFolder.File(u"my helpPM.ini"))));

  Settings settings = {{u"CompileHTMLHelp", u"True"},   {u"HTMLHelpOpt", u"CHM,Print button,print button"},
                       {u"CompileWinHelp", u"True"},    {u"CompileMobiHelp", u"True"},
                       {u"CompileBrowserhlp", u"True"}, {u"WebSkinFileName", u"a.hmskin;My Skins/b.hmskin"},
                       {u"DontClose", u"True"}};
  EXPECT_THAT(ParametersOf(New4, settings),
              ElementsAre(u"HLP", u"I=HLP", u"CHM", u"I=CHM,OPT_PRINT,print button", u"O=", u"HTML", u"I=HTML",
                          u"O=a.hmskin", u"O=\"My Skins/b.hmskin\"", u"/dontclose"));
  settings[u"HMVersion"] = u"hm7";
  const auto since7 = ParametersOf(New4, settings);
  EXPECT_EQ(since7.front(), u"MOBI");
  EXPECT_THAT(since7, Not(Contains(u"/dontclose")));
}

TEST_F(HelpActionsThreads, OnlyTheOwnerReadsSecrets) {
  const TSecretsInSight run;
  FProject->Define(u"Key", u"hush-hush", TVariableType::btPassword);
  for (TextView file : {u"a.chm", u"%Key%.chm"})
    ParametersOf(New4, {{u"CompileHTMLHelp", u"True"}, {u"HTMLHelpFile", Text(file)}});
  EXPECT_TRUE(IsForOwnerAlone(FFolder.File(u"my helpPM.ini")));
}

TEST_F(HelpActionsThreads, AFormatThatTheCompilerDoesNotMakeIsTold) {
  EXPECT_THAT(Run(NewHelp(New4, {{u"HMVersion", u"hm7"}, {u"CompileRTF", u"True"}}), true),
              testing::IsSupersetOf({u"W CompileRTF does nothing with this version of the compiler",
                                     u"W No help is made: no format is chosen"}));
  EXPECT_THAT(Run(NewHelp(New4, {{u"CompileRTF", u"True"}}), true), Not(Contains(Starts(u"W "))));
}

TEST_F(HelpActionsThreads, ExitCodesAndWarningsDecide) {
  const std::tuple<Text, bool, Text> cases[] = {
      {u"echo ok", true, u"I ok"},
      {u"exit 1", false, u"E An error occurred, compilation could not be finished."},
      {u"exit 2", false, u"W A serious warning occurred"},
      {u"exit 77", false, u"E An unknown error occured, compiled exit code : 77"},
      {u"echo '[Warning] dead link'", false, u"E Warnings found - failing"},
  };
  for (auto& [script, succeeds, message] : cases) {
    Behave(script);
    EXPECT_THAT(Run(NewHelp(New4, {{u"HMVersion", u"hm10"}, {u"FailOnWarnings", u"True"}}), succeeds),
                Contains(Starts(message)))
        << ToUtf8(script);
  }
  const Text log = FFolder.File(u"log.txt", "fine\n[Warning] one\n");
  Behave(u"");
  const Settings settings{{u"CompilePDF", u"True"}, {u"ErrorLogFile", log}, {u"FailOnWarnings", u"True"}};
  EXPECT_THAT(Run(NewHelp(New4, settings), false),
              ElementsAre(u"metric Help_Compilers/Warnings=1", u"E Warnings found - failing", Starts(u"E fine")));
}

TEST_F(HelpActionsThreads, ACompilerThatCannotRunIsTold) {
  FileSystem::SaveQuickly(FCompiler.GetPath(), "#!/none\n");
  EXPECT_THAT(Run(NewHelp(New4, {}), false), Contains(Starts(u"E Unable to run the help compiler : ")));
  FileSystem::DeleteFile(FCompiler.GetPath());
  EXPECT_THAT(Run(NewHelp(New4, {{u"HMVersion", u"hm53"}}), false),
              ElementsAre(Starts(Concat({u"E There is no compiler at ", FCompiler.GetPath(),
                                         u".exe, as told by HM5Location in section [HM3] of /"}))));
}

TEST_F(HelpActionsThreads, WhatOldCompilersPrintIsPassedOver) {
  Behave(u"echo '== Failed'; echo trouble >&2");
  testing::internal::CaptureStdout();
  testing::internal::CaptureStderr();
  Run(NewHelp(Old, {}), true);
  EXPECT_EQ(testing::internal::GetCapturedStdout() + testing::internal::GetCapturedStderr(), "");
}

TEST_F(HelpActionsThreads, WhatTheCompilersCountIsReported) {
  Behave(u"printf 'Microsoft HTML Help Compiler 4.74\\n 12\\tTopics\\nCreated x.chm, 12,345 bytes\\n"
         u"Microsoft (R) Help Compiler HCRTF 4.03\\n0 errors, 10 notes, 3 warnings\\n'");
  std::vector<Text> metrics;
  for (auto& line : Run(NewHelp(New4, {{u"HMVersion", u"hm8"}}), true))
    if (StartsText(line, u"metric ")) metrics.push_back(line.substr(22));
  EXPECT_THAT(metrics, ElementsAre(u"Topics=12", u"File_Size=12345", u"Notes=10", u"Warnings=3", u"Warnings=0"));
}

TEST_F(HelpActionsThreads, AScriptMayChangeTheParameters) {
  auto action = NewHelp(New4, {{u"CompileEPub", u"True"}, {u"ErrorLogFile", u"log.txt"}});
  SetScript(*action, u"OnGenerateParametersFile", u"…");
  auto context = Make<TRecordingContext>();
  context->OnExecuteScript = [](TPMAction& owner, const Text& name, Variant&) {
    const Variant settings = owner.GetScriptByName(name)->GetParams().GetParamByName(u"Settings")->Value;
    Cast<TStrings>(settings.ToObject())->SetText(u"X=1");
    return true;
  };
  EXPECT_TRUE(context->Run(*action));
  EXPECT_THAT(Parameters(), ElementsAre(u"X=1", u"L=log.txt"));
}

TEST_F(HelpActionsThreads, InstalledCompilersAreFound) {
  ImportRegistry(
      u"[HKEY_CURRENT_USER\\Software\\ECSOFTWARE\\Help & Manual 7]\n\"DefaultImageEditor\"=\"/hm7/ImgEdit.exe\"\n"
      u"[HKEY_CURRENT_USER\\Software\\ECSOFTWARE\\Help+Manual 10]\n\"APP\"=\"/hm10/HelpMan.exe\"\n");
  OptionsService()->ReleaseOptions();
  auto options = OptionsService()->GetOptions(u"Help Compilers", u"Help and Manual");
  const auto location = [&](TextView name) { return options->GetClass().PropertyNamed(name).GetText(*options); };
  EXPECT_EQ(location(u"HM7Location"), u"/hm7/HelpMan.exe");
  EXPECT_EQ(location(u"HM10Location"), u"/hm10/HelpMan.exe");
  EXPECT_EQ(location(u"HM9Location"), u"");
}

// Each format has a file of parameters beside the project. These files must not clash.
TEST_F(HelpActionsThreads, FormatsAreMadeSideBySide) {
  Behave(u"sleep 0.2; cat \"$2\"");
  std::vector<std::thread> runs;
  for (const Text format : {u"PDF", u"EPub"})
    runs.emplace_back([this, action = NewHelp(New4, {{u"HMVersion", u"hm7"}, {u"Compile" + format, u"True"}}),
                       option = u"I I=" + UpperAscii(format)] {
      EXPECT_THAT(Run(action, true), Contains(option));
    });
  for (auto& run : runs) run.join();
}

TEST_F(HelpActionsThreads, PagesShowWhatAFormatIncludes) {
  auto old = New(Old, {});
  auto oldPage = PageOf(old, 2);
  dynamic_cast<TPropertyPage&>(*oldPage).Find(u"HTMLHelpOpt").SetItemChecked(12, true);
  oldPage->WriteActionData(old);
  EXPECT_EQ(ValueOf(old, u"HTMLHelpOpt"), u"65540");

  auto action = New(New4, {{u"HTMLHelpOpt", u"CHM,Print button,MyBuild"}});
  auto page = PageOf(action, 2);
  auto& controls = dynamic_cast<TPropertyPage&>(*page);
  TControl& builds = controls.Find(u"HTMLHelpOpt");
  EXPECT_EQ(builds.GetItems().back(), u"MYBUILD");
  builds.SetText(u"Docx Help");
  EXPECT_FALSE(controls.Find(u"&Remove").IsEnabled);
  builds.SetText(u"3-frame layout");
  controls.Find(u"&Remove").ButtonClick();
  page->WriteActionData(action);
  EXPECT_EQ(ValueOf(action, u"HTMLHelpOpt"), u"CHM,Print button,MYBUILD");
}

TEST_F(HelpActionsThreads, AVersionOffersItsFormats) {
  auto action = New(New4, {{u"HMVersion", u"hm6"}, {u"CompileRTF", u"True"}});
  auto page = PageOf(action);
  auto& controls = dynamic_cast<TPropertyPage&>(*page);
  EXPECT_TRUE(controls.Find(u"CompileRTF").GetChecked());
  controls.Find(u"HMVersion").SetText(u"Help & Manual 7.0");
  EXPECT_FALSE(controls.Find(u"CompileRTF").GetChecked() || controls.Find(u"CompileRTF").IsVisible);
  EXPECT_TRUE(controls.Find(u"CompileDocxHelp").IsVisible);
  page->WriteActionData(action);
  EXPECT_EQ(ValueOf(action, u"HMVersion"), u"hm7");
}
