#include "PlugIns/PackageTest.h"
#include "PlugIns/StandInTool.h"

#include "Core/Actions/ValidateErrorList.h"
#include "Core/Options/OptionsService.h"
#include "Forms/Dialog.h"
#include "Forms/PropertyPage.h"
#include "Runtime/Registry.h"

using namespace Orvane;
using testing::Contains;
using testing::ElementsAre;

namespace {

class ObfuscationThreads : public TPackageTest {
protected:
  // Registers the tools as their installers do.
  void SetUp() override {
    FileSystem::Save(FFolder.File(u"my.config"), {});
    const Text folder = FFolder.Path() + u"/";
    ImportRegistry(
        Concat({u"[HKEY_CURRENT_USER\\SOFTWARE\\Microsoft\\Installer\\Assemblies\\", folder,
                u"dotfuscator.exe]\r\n[HKEY_CURRENT_USER\\Software\\Wise Owl, Inc.\\Demeanor for .NET, "
                u"Personal Edition]\r\n\"InstallDir\"=\"",
                FFolder.Path(), u"\"\r\n[HKEY_CURRENT_USER\\SOFTWARE\\Microsoft\\Installer\\Assemblies\\",
                folder, u"xcc.exe]\r\n"}));
    OptionsService()->LoadOptions();
  }
  void TearDown() override {
    TRegistryKey(TRegistryRoot::HKEY_CURRENT_USER, u"SOFTWARE\\Microsoft\\Installer").DeleteWithSubkeys();
  }

  const Text FConfiguration = FFolder.File(u"my.config");
  TStandInTool FDotfuscator{FFolder.File(u"dotfuscator.exe"), u"exit ${CODE:-0}"};
  TStandInTool FDemeanor{FFolder.File(u"Demeanor.exe"), u"exit ${CODE:-0}"};
  TStandInTool FXenoCode{FFolder.File(u"xcc.exe"), u"exit ${CODE:-0}"};
};

}  // namespace

TEST_F(ObfuscationThreads, DotfuscatorGetsPropertiesForItsConfiguration) {
  const auto messages = Run(u"Dotfuscator",
                            {{u"ConfigurationFile", FConfiguration},
                             {u"InvestigateOnly", u"True"},
                             {u"Properties", u"a=1\r\nno\r\nb=x y"}},
                            true);
  EXPECT_THAT(FDotfuscator.Arguments(), ElementsAre("/i", "/p=a=1,b=x y", ToUtf8(FConfiguration)));
  EXPECT_THAT(messages, Contains(Starts(u"I Using commandline: /i /p=a=1,b=\"x y\" ")));
  EXPECT_THAT(messages, Contains(u"S Return value is: $00000000"));
  EXPECT_THAT(Run(u"Dotfuscator", {{u"ConfigurationFile", FFolder.File(u"other")}}, false),
              ElementsAre(u"E Error: Configuration file does not exists or not specified"));
}

TEST_F(ObfuscationThreads, DemeanorGetsItsSwitches) {
  const Text output = FFolder.File(u"new folder"), report = FFolder.File(u"reports/r.xml");
  Run(u"Demeanor", {{u"AssemblyName", u"a.dll"}}, true);
  EXPECT_THAT(FDemeanor.Arguments(), ElementsAre("/names:alpha", "a.dll"));

  FProject->Define(u"Kept", u"A");
  Run(u"Demeanor",
      {{u"AssemblyName", u"a.dll"},
       {u"ObfuscateAll", u"True"},
       {u"Exclude", u"%Kept%\r\n\r\nB C"},
       {u"RegularExpressions", u"^Get( |_)"},
       {u"Naming", u"dnoUnicode"},
       {u"OutputFolder", output},
       {u"ReportFile", report},
       {u"ObfuscateCategories", u"dcEnumerations,dcEvents,dcFields,dcMethods,dcParameters,dcProperties"},
       {u"ForceParameters", u"True"}},
      true);
  EXPECT_THAT(FDemeanor.Arguments(),
              ElementsAre("/all", "/x:A,B C", "/xr:^Get( |_)", "/names:unicode", "/out:" + ToUtf8(output),
                          "/report:" + ToUtf8(report), "/noTypes", "/noResources", "/forceparameters", "a.dll"));
  EXPECT_TRUE(FileSystem::DirectoryExists(output));
  EXPECT_TRUE(FileSystem::DirectoryExists(Path::Folder(report)));
}

TEST_F(ObfuscationThreads, XenoCodeGetsItsSwitches) {
  auto action = New(u"XenoCode", {{u"ConfigFile", FConfiguration}});
  EXPECT_EQ(ValueOf(action, u"XenoCodeVersion"), u"XenoCode2005");  // the only one that is installed
  Run(action, true);
  const std::string output = ToUtf8(FFolder.File(u"XenoCode")), configuration = ToUtf8(FConfiguration);
  EXPECT_THAT(FXenoCode.Arguments(), ElementsAre(configuration, "/o", output));
  EXPECT_TRUE(FileSystem::DirectoryExists(FFolder.File(u"XenoCode")));

  Run(u"XenoCode",
      {{u"ConfigFile", FConfiguration},
       {u"OutputFolder", u"new/out"},  // beside the configuration, where the tool runs
       {u"MapFile", u"m.map"},
       {u"Watermarks", u"100% mine"},
       {u"Preset", u"xpcSize"},
       {u"EncryptStrings", u"True"},
       {u"PathPrefix", u"/my src"},
       {u"PathReplacement", u"/build"}},
      true);
  EXPECT_THAT(FXenoCode.Arguments(),
              ElementsAre(configuration, "/o", ToUtf8(FFolder.File(u"new/out")), "/m", "m.map", "/w", "100% mine",
                          "/p", "size", "/allstrings", "/pathmap", "/my src", "/build"));
}

TEST_F(ObfuscationThreads, ThePassPhraseIsNeverShown) {
  auto context = Make<TRecordingContext>();
  auto action = New(u"XenoCode", {{u"ConfigFile", FConfiguration}, {u"PassPhrase", u"my \"own\" secret"}});
  action->SetLogActionProperties(true);
  EXPECT_TRUE(context->Run(*action));
  EXPECT_THAT(FXenoCode.Arguments(), Contains("my \"own\" secret"));
  for (const Text& line : context->TakeLines()) EXPECT_EQ(line.find(u"secret"), Text::npos) << ToUtf8(line);
  for (const Property* property : action->GetClass().Properties()) {
    const bool isInTheClear = property->MustStore(*action) && !property->IsEncrypted();
    EXPECT_FALSE(isInTheClear && property->GetText(*action).find(u"secret") != Text::npos)
        << ToUtf8(property->Name());
  }
}

TEST_F(ObfuscationThreads, WhatXenoCodeCantDoFails) {
  const std::pair<Settings, Text> cases[] = {
      {{{u"ConfigFile", FFolder.File(u"other")}},
       u"E Project/Configuration File not specified or not found. Unable to continue"},
      {{{u"ConfigFile", FConfiguration}, {u"PathPrefix", u"/src"}},
       u"E You must specify both a path prefix pattern and a path replacement pattern (or neither)"},
      {{{u"ConfigFile", FConfiguration},
        {u"OutputFolder", FFolder.Path()},
        {u"XenoCodeVersion", u"XenoCode2004"},
        {u"Preset", u"xpcMeta"}},
       u"E Meta preset not applicable for XenoCode 2004"}};
  for (auto& [settings, message] : cases) EXPECT_THAT(Run(u"XenoCode", settings, false), ElementsAre(message));
}

TEST_F(ObfuscationThreads, ReturnCodesAreTold) {
  const std::tuple<Text, Text, Text> cases[] = {
      {u"Dotfuscator", u"ConfigurationFile", u"E Return value is: $000000FF"},
      {u"Demeanor", u"AssemblyName", u"E ReturnValue is $000000FF"},
      {u"XenoCode", u"ConfigFile", u"E Return value is: $000000FF"}};
  for (auto& [action, file, message] : cases)
    EXPECT_THAT(Run(action, {{file, FConfiguration}, {u"EnvironmentVariables", u"CODE=255"}}, false),
                Contains(message));
}

TEST_F(ObfuscationThreads, AMissingToolIsToldWithItsOptions) {
  for (TextView tool : {u"Dotfuscator", u"Demeanor", u"XenoCode"}) {
    auto action = New(tool, {});
    if (tool == u"XenoCode")
      action->GetClass().PropertyNamed(u"XenoCodeVersion").SetText(*action, u"XenoCode2008");
    else {
      auto options = OptionsService()->GetOptions(u".Net Tools", tool);
      options->GetClass().PropertyNamed(Concat({tool, u"Exe"})).SetText(*options, {});
    }
    TPMActionValidationError error(*action, {}, {});
    EXPECT_FALSE(action->Validate(error));
    EXPECT_EQ(error.GetErrors().GetCount(), 2);
    EXPECT_EQ(error.GetErrorOption(0), tool);
  }
}

TEST_F(ObfuscationThreads, TheDefaultVersionOfXenoCodeIsStoredByName) {
  auto options = OptionsService()->GetOptions(u".Net Tools", u"XenoCode");
  options->GetClass().PropertyNamed(u"XenoCodeVersion").SetText(*options, u"XenoCode2006");
  EXPECT_TRUE(options->IsModified());
  OptionsService()->SaveOptions(true, false);
  OptionsService()->LoadOptions();
  EXPECT_EQ(ValueOf(New(u"XenoCode", {}), u"XenoCodeVersion"), u"XenoCode2006");
  auto store = NewOptionsWriter(TPMOptionType::ktMachine);
  store->SetKey(u"XenoCode");
  EXPECT_EQ(store->ReadString(u"XenoCodeVersion", {}), u"XenoCode2006");
  store->SetKey(u"XenoCode", true);
}

TEST_F(ObfuscationThreads, DemeanorProposesPathsBesideTheAssembly) {
  auto page = PageOf(New(u"Demeanor", {}));
  auto& controls = dynamic_cast<TPropertyPage&>(*page);
  controls.Find(u"AssemblyName").SetText(u"C:\\App\\My.exe");
  EXPECT_EQ(controls.Find(u"OutputFolder").GetText(), u"C:\\App\\Demeanor");
  EXPECT_EQ(controls.Find(u"ReportFile").GetText(), u"C:\\App\\Demeanor\\MyReport.xml");
}

TEST_F(ObfuscationThreads, ExclusionsAreThereOnce) {
  auto action = New(u"Demeanor", {{u"Exclude", u"Main"}, {u"RegularExpressions", u"^Get"}});
  auto page = PageOf(action, 1);
  auto& controls = dynamic_cast<TPropertyPage&>(*page);
  std::vector<Text> answers{u"^Set", u"MAIN"}, told;
  AssignShowDialogMethod([&](TDialog& dialog) {
    dialog.Controls[0]->SetText(answers.back());
    return answers.pop_back(), true;
  });
  AssignShowMessageMethod([&](TextView, TextView text, bool) { return told.emplace_back(text), TAnswer::Yes; });
  controls.Find(u"Standard...").ButtonClick();
  controls.Find(u"Regular Expression...").ButtonClick();
  AssignShowDialogMethod({});
  AssignShowMessageMethod({});
  EXPECT_THAT(told, ElementsAre(u"\"MAIN\" is already in list"));
  page->WriteActionData(action);
  EXPECT_EQ(ValueOf(action, u"Exclude"), u"Main\r\n");
  EXPECT_EQ(ValueOf(action, u"RegularExpressions"), u"^Get\r\n^Set\r\n");
}

TEST_F(ObfuscationThreads, XenoCodeTakesThreeWatermarks) {
  auto action = New(u"XenoCode", {{u"Watermarks", u"a\r\nb\r\nc"}});
  auto page = PageOf(action, 1);
  auto& controls = dynamic_cast<TPropertyPage&>(*page);
  EXPECT_FALSE(controls.Find(u"&Add...").IsEnabled);
  controls.Find(u"Watermarks").SetSelectedRow(1);
  controls.Find(u"&Delete").ButtonClick();
  EXPECT_TRUE(controls.Find(u"&Add...").IsEnabled);
  controls.Find(u"Preset").SetText(u"Null");
  page->WriteActionData(action);
  EXPECT_EQ(ValueOf(action, u"Watermarks"), u"a\r\nc\r\n");
  EXPECT_EQ(ValueOf(action, u"Preset"), u"xcpNull");
}

TEST_F(ObfuscationThreads, TablesOfValuesAlwaysHaveARow) {
  auto action = New(u"Dotfuscator", {{u"Properties", u"a=1"}});
  auto page = PageOf(action);
  auto& controls = dynamic_cast<TPropertyPage&>(*page);
  TControl& table = controls.Find(u"Properties");
  controls.Find(u"&Add").ButtonClick();
  EXPECT_FALSE(controls.Find(u"&Add").IsEnabled);  // until the new row has a name
  table.SetCell(1, 0, u"b");
  table.SetCell(1, 1, u"2=3");
  table.SetSelectedRow(0);
  controls.Find(u"&Delete").ButtonClick();
  page->WriteActionData(action);
  EXPECT_EQ(ValueOf(action, u"Properties"), u"b=2=3\r\n");
  controls.Find(u"&Delete").ButtonClick();
  EXPECT_EQ(table.GetRows().size(), 1u);
  page->WriteActionData(action);
  EXPECT_EQ(ValueOf(action, u"Properties"), u"");
}
