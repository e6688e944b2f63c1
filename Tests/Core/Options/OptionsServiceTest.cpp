#include "Core/Options/CustomOptions.h"
#include "Core/Options/GeneralOptions.h"
#include "Core/Options/LogOptions.h"
#include "Core/Options/OptionsAPIGlobalWrapper.h"
#include "Core/Variables/GlobalNamespaceManager.h"
#include "Core/Variables/RegisterVariableTypes.h"
#include "Core/VarLens/ExpressionExpander.h"
#include "Core/VarLens/StringExpand.h"
#include "Core/Utils/HostHooks.h"
#include "OptionsSupport.h"

#include <gmock/gmock.h>

#include <csignal>
#include <thread>

using namespace Orvane;
using enum TPMOptionType;

namespace {

struct TToolOptions : TPMOptionsObject {
  static void Describe(ClassBuilder<TToolOptions>& c) {
    c.Base<TPMOptionsObject>().Title(u"Tool").StoredAs(u"Tool");
    c.Published(u"Location", &TToolOptions::Location);
    c.Published(u"Password", &TToolOptions::Password).Encrypted();
    c.Published(u"Token", &TToolOptions::Token).Encrypted(u"twelve chars");
    c.Published(u"Folders", &TToolOptions::Folders);
    c.Published(u"Format", &TToolOptions::Format);
    c.Published(u"Formats", &TToolOptions::Formats);
    c.Published(u"Factor", &TToolOptions::Factor);
    c.Published(u"Since", &TToolOptions::Since);
    c.Published(u"Quick", &TToolOptions::Quick);
  }
  Text Location = u"/opt/tool", Password, Token;
  TStrings Folders;
  TExportFormat Format = TExportFormat::efHTML;
  TSet<TExportFormat> Formats;
  double Factor = 1.5;
  TDateTime Since = 45000;
  bool Quick = true;
};

struct TBrokenOptions : TPMOptionsObject {
  static void Describe(ClassBuilder<TBrokenOptions>& c) {
    c.Base<TPMOptionsObject>().Title(u"Broken").StoredAs(u"Broken");
    c.Published(u"Value", &TBrokenOptions::Value);
  }
  void SaveOptions(TPMOptionsStore& writer) const override {
    TPMOptionsObject::SaveOptions(writer);
    if (Value == 13) throw Exception(u"unlucky");
  }
  int32_t Value = 0;
};

void RegisterTools(TPMOptionType type = ktUser) {
  OptionsService()->RegisterOption<TBrokenOptions>({.Category = u"Tools", .OptionType = type});
  OptionsService()->RegisterOption<TToolOptions>({.Category = u"Tools", .OptionType = type});
}

struct OptionsThreads : OptionsTest {};

void Save() { OptionsService()->SaveOptions(false, false); }

}  // namespace

TEST_F(OptionsTest, DescribedSetsKeepEveryKindOfValue) {
  InNewProcess([] {
    RegisterTools();
    auto tool = Options<TToolOptions>();
    EXPECT_FALSE(OptionsService()->IsModified());
    tool->Password = u"geheim";
    tool->Token = u"öffne dich";
    tool->Folders.SetText(u"a b\r\nc");
    tool->Format = TExportFormat::efText;
    tool->Formats = {TExportFormat::efXML, TExportFormat::efText};
    tool->Factor = 0.1;
    tool->Since = 46000.5;
    tool->Quick = false;
    EXPECT_TRUE(OptionsService()->IsModified());
    Save();
    EXPECT_FALSE(OptionsService()->IsModified());
  });
  Bytes saved = FileSystem::ReadFile(GetProductUserIniFileName());
  EXPECT_EQ(saved.find("geheim"), Bytes::npos);
  InNewProcess([] {
    RegisterTools();
    auto tool = Options<TToolOptions>();
    EXPECT_EQ(tool->Location, u"/opt/tool");
    EXPECT_EQ(tool->Password, u"geheim");
    EXPECT_EQ(tool->Token, u"öffne dich");
    EXPECT_EQ(tool->Folders.GetText(), u"a b\r\nc\r\n");
    EXPECT_EQ(tool->Format, TExportFormat::efText);
    EXPECT_EQ(tool->Formats.Bits(), 5u);
    EXPECT_EQ(tool->Factor, 0.1);
    EXPECT_EQ(tool->Since, 46000.5);
    EXPECT_FALSE(tool->Quick);
    // Options that are no longer in the file get their default values again.
    SaveFile(GetProductUserIniFileName(), "[Tool]\nLocation=/usr\n");
    OptionsService()->LoadOptions();
    EXPECT_EQ(tool->Location, u"/usr");
    EXPECT_EQ(tool->Password, u"");
    EXPECT_TRUE(tool->Quick);
  });
}

TEST_F(OptionsTest, PeopleWriteNamesOrNumbers) {
  for (TextView values : {u"Format=efText\nQuick=False\n", u"Format=2\nQuick=0\n"}) {
    SaveFile(GetProductUserIniFileName(), ToUtf8(Concat({u"[Tool]\n", values})));
    InNewProcess([] {
      RegisterTools();
      EXPECT_EQ(Options<TToolOptions>()->Format, TExportFormat::efText);
      EXPECT_FALSE(Options<TToolOptions>()->Quick);
    });
  }
}

// A typing error, a password from another machine and an option of a later version.
TEST_F(OptionsTest, WhatCantBeReadStaysInTheFile) {
  const Text file = GetProductUserIniFileName();
  constexpr TextView password =
      u"Password of the options \"Tool\" can't be read: The text is not valid Base64";
  struct { TextView Line, Error; } cases[] = {
      {u"Factor=1,5 times", u"(no error)"}, {u"Later=1", u"(no error)"}, {u"Password=typed in", password}};
  for (auto& [line, error] : cases) {
    SaveFile(file, ToUtf8(Concat({u"[Tool]\n", line, u"\n"})));
    InNewProcess([&] {
      RegisterTools();
      EXPECT_EQ(ErrorOf([] { Options<TToolOptions>()->Quick = false; }), error);
      Options<TBrokenOptions>()->Value = 7;
      EXPECT_EQ(ErrorOf(Save) == u"(no error)", error == u"(no error)");
    });
    const Bytes saved = FileSystem::ReadFile(file);
    EXPECT_NE(saved.find(ToUtf8(line)), Bytes::npos) << saved;
    EXPECT_NE(saved.find("Value=7"), Bytes::npos) << saved;
  }
}

TEST_F(OptionsTest, ValuesThatCannotBeReadAreToldOnceAndStay) {
  const Text file = GetProductUserIniFileName();
  SaveFile(file,
           "[Tool]\nLocation=/usr\nFormat=efPDF\nFormats=[efXML,efPDF]\nFactor=1,5\nSince=soon\nQuick=very\n"
           "[Broken]\nValue=99999999999\n"
           "[Pellmar\\Encryption]\nDefaultCryptoAlgorithm=7\n");
  InNewProcess([&] {
    std::vector<Text> warnings;
    AssignProjectWarningProc([&](const Text& warning) { warnings.push_back(warning); });
    RegisterTools();
    const auto tool = Options<TToolOptions>();
    EXPECT_EQ(tool->Format, TExportFormat::efHTML);
    EXPECT_EQ(tool->Formats.Bits(), 0u);
    EXPECT_EQ(tool->Factor, 1.5);
    EXPECT_TRUE(tool->Quick);
    EXPECT_EQ(Options<TBrokenOptions>()->Value, 0);
    OptionsService()->LoadOptions();
    const Text start = file + u": ";
    EXPECT_THAT(
        warnings,
        testing::ElementsAre(
            start + u"DefaultCryptoAlgorithm of Encryption can't be \"7\": it must be one of Blowfish, AES256",
            start + u"Factor of Tool can't be \"1,5\": it must be a number",
            start + u"Format of Tool can't be \"efPDF\": it must be one of efXML, efHTML, efText",
            start + u"Formats of Tool can't be \"[efXML,efPDF]\": it must be some of efXML, efHTML, efText",
            start + u"Quick of Tool can't be \"very\": it must be True or False",
            start + u"Since of Tool can't be \"soon\": it must be a date such as 2024-01-31",
            start + u"Value of Broken can't be \"99999999999\": it must be a whole number from "
                    u"-2147483648 to 2147483647"));
    tool->Factor = 2;
    Save();
  });
  const IniDocument saved = IniDocument::Load(file);
  EXPECT_EQ(saved.ReadString(u"Tool", u"Factor"), u"2");
  EXPECT_EQ(saved.ReadString(u"Tool", u"Format"), u"efPDF");
  EXPECT_EQ(saved.ReadString(u"Tool", u"Formats"), u"[efXML,efPDF]");
  EXPECT_EQ(saved.ReadString(u"Broken", u"Value"), u"99999999999");
}

TEST_F(OptionsTest, WhatCountsForNothingIsTold) {
  const Text ofUser = GetProductUserIniFileName(), ofMachine = GetProductIniFileName();
  SaveFile(ofMachine, "[Broken]\nValue=1\n[Encryption of others]\n");
  SaveFile(ofUser, "[Tool]\n#Factor=2\nFactr=2\nLocatoin=/usr\nFormat2=1\nWidth=3\n");
  InNewProcess([&] {
    std::vector<Text> warnings;
    AssignProjectWarningProc([&](const Text& warning) { warnings.push_back(warning); });
    RegisterTools();
    Options<TToolOptions>();
    Options<TBrokenOptions>();
    EXPECT_THAT(warnings, testing::ElementsAre(ofUser + u": Tool has no Factr: write Factor",
                                               ofUser + u": Tool has no Locatoin: write Location",
                                               Concat({ofMachine, u": [Broken] counts only in ", ofUser})));
  });
}

TEST_F(OptionsTest, SetsThatComeLaterAreLoadedWithoutLosingChanges) {
  InNewProcess([] {
    RegisterGeneralOptions();
    auto script = ScriptOptions();
    script->OptionExplicit = true;
    EXPECT_FALSE(Options<TToolOptions>());
    RegisterTools();
    EXPECT_EQ(Options<TToolOptions>()->Factor, 1.5);
    EXPECT_TRUE(ScriptOptions() == script);
    EXPECT_TRUE(script->OptionExplicit);
    OptionsService()->RegisterOption<TToolOptions>({.Category = u"TOOLS"});  // the first one counts
    EXPECT_EQ(OptionsService()->GetCount(), 5);
    EXPECT_EQ(OptionsService()->GetOptionInfo(4)->OptionType, ktUser);
  });
}

// On a new machine, every process writes the unchanged options, too.
TEST_F(OptionsTest, ProcessesThatSaveAtTheSameTimeKeepAllChanges) {
  struct Writer {
    int32_t TPMVariableOptions::*Field;
    int32_t Value;
  };
  Writer writers[] = {{&TPMVariableOptions::VariablesEditDlgProjectWidth, 101},
                      {&TPMVariableOptions::VariablesEditDlgSystemWidth, 102},
                      {&TPMVariableOptions::VariablesEditDlgCommentPos, 103}};
  int ready[2], start[2];
  ASSERT_EQ(pipe(ready) + pipe(start), 0);
  std::vector<pid_t> processes;
  for (auto& writer : writers) {
    processes.push_back(Start([&] {
      close(start[1]);
      RegisterGeneralOptions();
      RegisterTools(ktMachine);
      (*VariableOptions()).*writer.Field = writer.Value;
      char byte = 0;
      EXPECT_EQ(write(ready[1], &byte, 1), 1);
      EXPECT_EQ(read(start[0], &byte, 1), 0);  // until all have loaded the empty settings
      Save();
    }));
  }
  char byte;
  for (size_t i = 0; i < processes.size(); i++) EXPECT_EQ(read(ready[0], &byte, 1), 1);
  for (int end : {start[0], start[1], ready[0], ready[1]}) close(end);
  for (pid_t process : processes) Await(process);
  InNewProcess([&] {
    RegisterGeneralOptions();
    for (auto& writer : writers) EXPECT_EQ((*VariableOptions()).*writer.Field, writer.Value);
  });
}

TEST_F(OptionsTest, AProcessKilledWhileItSavesLosesNothing) {
  InNewProcess([] {
    RegisterTools();
    Options<TToolOptions>()->Location = u"kept";
    Save();
  });
  for (int round = 0; round < 10; round++) {
    pid_t process = Start([] {
      RegisterTools();
      for (;;) {
        Options<TToolOptions>()->Factor++;
        Save();
      }
    });
    usleep(10'000 + useconds_t(round) * 1'700);
    kill(process, SIGKILL);
    waitpid(process, nullptr, 0);
    IniDocument saved = IniDocument::Load(GetProductUserIniFileName());
    ASSERT_EQ(saved.ReadString(u"Tool", u"Location"), u"kept");
    ASSERT_TRUE(saved.ValueExists(u"Tool", u"Quick"));
  }
}

TEST_F(OptionsTest, ASetThatFailsKeepsWhatWasSaved) {
  for (TPMOptionType type : {ktUser, ktMachine}) {
    InNewProcess([&] {
      RegisterTools(type);
      Options<TBrokenOptions>()->Value = 12;
      Save();
      Options<TBrokenOptions>()->Value = 13;
      Options<TToolOptions>()->Location = u"saved";
      EXPECT_EQ(
          ErrorOf([] { Save(); }),
          Concat({u"\r\nThe following options could not be saved: \r\nBroken (failed writing to Pellmar ",
                  type == ktUser ? u"User INI)" : u"INI)"}));
      EXPECT_TRUE(Options<TBrokenOptions>()->IsModified());
    });
    IniDocument saved =
        IniDocument::Load(type == ktUser ? GetProductUserIniFileName() : GetProductIniFileName());
    EXPECT_EQ(saved.ReadInteger(u"Broken", u"Value", 0), 12);
    EXPECT_EQ(saved.ReadString(u"Tool", u"Location"), u"saved");
  }
}

TEST_F(OptionsTest, TheMachinesOptionsNeedItsRights) {
  auto saveAll = [](bool force) {
    RegisterTools(ktMachine);
    RegisterLogOptions();
    return ErrorOf([&] { OptionsService()->SaveOptions(force, true); });
  };
  InNewProcess([&] { EXPECT_EQ(saveAll(false), u"(no error)"); });  // the first time, with all folders
  Text path = GetProductIniFileName();
  EXPECT_EQ(IniDocument::Load(path).ReadString(u"Pellmar", u"PMVersion"), u"7.0.0.2101");
  FileSystem::SetAttributes(path, {TFileAttribute::faReadOnly});
  InNewProcess([&] {
    EXPECT_EQ(saveAll(false),
              u"\r\nThe following options could not be saved: \r\nBroken (failed writing to Pellmar INI)"
              u"\r\nTool (failed writing to Pellmar INI)\r\nLogging (failed writing to Pellmar INI)");
    Options<TToolOptions>()->Location = u"x";
    EXPECT_NE(ErrorOf([] { OptionsService()->SaveOptions(true, false); }), u"(no error)");
  });
}

TEST_F(OptionsTest, SecretsAreReadWithTheChosenAlgorithm) {
  auto registerAll = [] {
    RegisterTools();  // before the encryption set
    RegisterOptionsCrypto();
  };
  InNewProcess([&] {
    registerAll();
    Options<TToolOptions>()->Password = u"geheim";
    Save();
    CryptoOptions()->SetDefaultCryptoAlgorithm(TCryptoAlgorithm::AES256);
    Save();
  });
  IniDocument saved = IniDocument::Load(GetProductUserIniFileName());
  EXPECT_EQ(TCryptoUtils::DecryptString(TCryptoAlgorithm::AES256, saved.ReadString(u"Tool", u"Password")),
            u"geheim");
  InNewProcess([&] {
    registerAll();
    EXPECT_EQ(Options<TToolOptions>()->Password, u"geheim");
    EXPECT_EQ(CryptoOptions()->GetDefaultCryptoAlgorithm(), TCryptoAlgorithm::AES256);
  });
}

TEST_F(OptionsTest, FormerVersionsAreUnderstood) {
  SaveFile(GetProductUserIniFileName(),
           "[Variables]\nVarLensListTypes=[vlLocal,vlUser,vlProject]\n"
           "[Pellmar_General]\nDebugDisplayScriptError=0\nOptionExplicit=1\n"
           "[IDEDesignTime]\nTheme=0\n");
  SaveFile(GetProductIniFileName(), "[Pellmar\\Logging]\nDefaultHTMLExportTemplate=mine.xsl\n");
  auto check = [] {
    RegisterGeneralOptions();
    RegisterLogOptions();
    using enum TPMVarLensListType;
    EXPECT_EQ(VariableOptions()->VarLensListTypes, (TPMVarLensListTypes{vlLocal, vlProject}));
    EXPECT_FALSE(ScriptOptions()->ScriptDebugging);
    EXPECT_TRUE(ScriptOptions()->OptionExplicit);
    EXPECT_EQ(LogOptions()->DefLogExportHtmlTheme, TLogExportHtmlTheme::Dark);
    EXPECT_EQ(LogOptions()->DefLogExportHtmlStyle, TLogExportHTMLStyle::Custom);
  };
  InNewProcess([&] {
    check();
    EXPECT_TRUE(ScriptOptions()->GetWasUpgraded());
    Save();
  });
  IniDocument saved = IniDocument::Load(GetProductUserIniFileName());
  EXPECT_FALSE(saved.SectionExists(u"Pellmar_General"));
  InNewProcess([&] {
    check();
    EXPECT_FALSE(ScriptOptions()->GetWasUpgraded());
  });
}

TEST_F(OptionsTest, LiveLoggingForOneRunIsNotSaved) {
  InNewProcess([] {
    RegisterLogOptions();
    LogOptions()->SetLiveLoggingForThisRun(true);
    EXPECT_TRUE(LogOptions()->GetLiveLogging());
    EXPECT_FALSE(OptionsService()->IsModified());
    LogOptions()->LogHistoryCount = 3;
    LogOptions()->OtherXMLOptions.SetText(u"a \"b\"\r\nc");
    Save();
  });
  InNewProcess([] {
    RegisterLogOptions();
    EXPECT_FALSE(LogOptions()->GetLiveLogging());
    EXPECT_EQ(LogOptions()->LogHistoryCount, 3);
    EXPECT_EQ(LogOptions()->OtherXMLOptions.GetText(), u"a \"b\"\r\nc\r\n");
  });
}

TEST_F(OptionsTest, PackagesDefineSetsAsData) {
  using enum TPMUserActionPropertyType;
  auto registerSet = [](std::vector<TPropertyDef> more = {}) {
    std::vector<TPropertyDef> properties{
        {u"Secret", ptStrings, u"", true}, {u"On", ptBoolean, u"False"}, {u"Since", ptDateTime}};
    properties.insert(properties.end(), more.begin(), more.end());
    OptionsService()->RegisterCustomOptions({.Category = u"Mine",
                                             .OptionType = ktUser,
                                             .Name = u"My Tool",
                                             .OptionTypeID = u"{1}",
                                             .Properties = properties});
    auto found = TOptionsAPIGlobalWrapper().GetOptionsObject(u"my tool").ToObject();
    return std::pair(Cast<TPMUserOptionsObject>(found), Supports<IScriptObject>(found));
  };
  InNewProcess([&] {
    auto [set, script] = registerSet();
    EXPECT_TRUE(set->IsModified());  // nothing of it is stored yet
    EXPECT_FALSE(script->Invoke(script->GetIDOfName(u"On"), {}).ToBool());
    script->Put(script->GetIDOfName(u"secret"), u"two\r\nlines");
    script->Put(script->GetIDOfName(u"Since"), TDateTime(45000.123456));
    Save();
    EXPECT_FALSE(set->IsModified());
  });
  Text stored = IniDocument::Load(GetProductUserIniFileName()).ReadString(u"My Tool", u"Secret");
  EXPECT_EQ(TCryptoUtils::DecryptString(TCryptoAlgorithm::Blowfish, stored), u"two##_1310_##lines");
  InNewProcess([&] {
    auto [set, script] = registerSet({{u"New", ptInteger, u"5"}});
    EXPECT_EQ(set->GetPropertyStore()->Find(u"Secret")->GetText(), u"two\r\nlines");
    EXPECT_EQ(set->GetPropertyStore()->Find(u"New")->GetText(), u"5");
    EXPECT_TRUE(set->IsModified());
    EXPECT_TRUE(TOptionsAPIGlobalWrapper().GetOptionsObject(u"other").IsNull());
  });
  SaveFile(GetProductUserIniFileName(), "[My Tool]\nOn=perhaps\nNew=many\n");
  InNewProcess([&] {
    const auto properties = registerSet({{u"New", ptInteger, u"5"}}).first->GetPropertyStore();
    EXPECT_EQ(properties->Find(u"On")->GetText() + properties->Find(u"New")->GetText(), u"False5");
  });
}

TEST_F(OptionsThreads, UseThemWhilePackagesLoad) {
  InNewProcess([] {
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; i++)
      threads.emplace_back([] {
        for (int round = 0; round < 20; round++) {
          RegisterGeneralOptions();
          EXPECT_TRUE(ScriptOptions()->ScriptDebugging);
          EXPECT_EQ(ScriptOptions().Get(), ScriptOptions().Get());
          NewOptionsWriter(ktUser)->SetKey(u"Window", true);
        }
      });
    threads.emplace_back([] {
      RegisterLogOptions();
      Save();
    });
    for (auto& thread : threads) thread.join();
  });
}

TEST_F(OptionsTest, ReferencesInOptionsAreExpanded) {
  Environment::Set(u"TOOLS", u"/opt");
  InNewProcess([] {
    RegisterVariableTypes();
    InstallExpressionExpander();
    auto variables = GlobalNamespaceManager();
    variables->GetSystemVariableNamespace()->AddVariable({.Name = u"Bin", .DefaultValue = u"%TOOLS%/bin"});
    auto expander = OptionsService()->GetStringExpander();
    EXPECT_EQ(expander->ExpandStringWithDefaultValues(u"%Bin%/x", true), u"/opt/bin/x");
    EXPECT_NE(ErrorOf([&] { expander->ExpandString(u"%Missing%", true); }), u"(no error)");
    TStrings updatable, typed, pairs;
    expander->GetVariablesList(updatable, true);
    EXPECT_TRUE(updatable.Contains(u"TOOLS"));
    EXPECT_FALSE(updatable.Contains(u"Bin"));
    expander->GetVariablesList(typed, false, {}, true);
    EXPECT_EQ(typed.GetValue(u"Bin"), u"btVariant");
    expander->GetVariablesNameDefaultValuePairs(pairs);
    EXPECT_EQ(pairs.GetValue(u"Bin"), u"%TOOLS%/bin");
  });
  Environment::Remove(u"TOOLS");
}
