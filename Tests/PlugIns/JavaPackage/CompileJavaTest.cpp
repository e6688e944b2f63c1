#include "PlugIns/ActionPages.h"
#include "PlugIns/PackageTest.h"
#include "PlugIns/StandInTool.h"

#include "Core/Options/OptionsService.h"
#include "Runtime/Registry.h"

using namespace Orvane;
using testing::Contains;
using testing::ElementsAre;
using testing::ElementsAreArray;
using testing::HasSubstr;

namespace {

using Strings = std::vector<std::string>;

class CompileJavaThreads : public TPackageTest {
protected:
  struct TJDK {
    Text Name, CompilerType, ClassPath = {};
  };
  // Replaces the list of JDKs. Each has its home in the folder of the test.
  void DefineJDKs(const std::vector<TJDK>& jdks) {
    auto store = NewOptionsWriter(TPMOptionType::ktMachine);
    store->SetKey(u"JDK", true);
    for (size_t i = 0; i < jdks.size(); i++) {
      store->WriteString(u"Name" + UIntToText(i), jdks[i].Name);
      store->WriteString(u"Home" + UIntToText(i), FFolder.Path());
      store->WriteString(u"ClassPath" + UIntToText(i), jdks[i].ClassPath);
      store->WriteString(u"CompilerType" + UIntToText(i), jdks[i].CompilerType);
    }
    store->Commit();
    OptionsService()->LoadOptions();
  }
  void SetUp() override {
    DefineJDKs({{u"Six", u"Sun Javac 1.6"}, {u"Jikes", u"Jikes"}, {u"Five", u"Sun Javac 1.5.0", u"lib\\a.jar"}});
  }
  void TearDown() override { DefineJDKs({}); }

  TStandInTool FJavac{FFolder.File(u"bin/javac"),
                      u"case $1 in @*) cat \"${1#@}\";; esac; echo done; exit ${CODE:-0}"};
  TStandInTool FJikes{FFolder.File(u"jikes.exe")};
};

}  // namespace

TEST_F(CompileJavaThreads, CompilersGetTheirOptions) {
  struct {
    Settings Changes;
    Strings Arguments;
  } const cases[] = {
      {{}, {"-classpath", ".", "-g:source,lines", "-nowarn", "-source", "1.4", "-target", "1.4", "A.java"}},
      {{{u"DestDirectory", u"my out"},
        {u"ClassPath", u"x\\y.jar;;/z"},
        {u"DebugOptions", u"[doSource,doLines,doVars]"},
        {u"Target", u"jtDefault"},
        {u"Deprecation", u"True"},
        {u"Encoding", u" UTF-8 "},
        {u"DisableWarnings", u"False"}},
       {"-classpath", ".:x/y.jar:/z:my out", "-d", "my out", "-deprecation", "-encoding", "UTF-8", "-g",
        "A.java"}},
      // The version that the compiler has anyway is said only for assertions.
      {{{u"JDK", u"Five"}, {u"Target", u"jt15"}, {u"Assertions", u"False"}, {u"DebugOptions", u"[]"}},
       {"-classpath", ".:lib/a.jar", "-nowarn", "-target", "1.5", "A.java"}},
      {{{u"Target", u"jt13"},
        {u"DebugOptions", u"[doVars]"},
        {u"SourcePath", u"src\r\ngen"},
        {u"Verbose", u"True"},
        {u"BootClassPath", u"/b"},
        {u"ExtDirs", u"/e"},
        {u"JVMOptions", u"-Xmx9m"},
        {u"AdditionalArgs", u"-x \"y z\""}},
       {"-classpath", ".", "-g:vars", "-nowarn", "-source", "1.3", "-target", "1.3", "-sourcepath", "src:gen",
        "-verbose", "-bootclasspath", "/b", "-extdirs", "/e", "-J-Xmx9m", "-x", "y z", "A.java"}},
  };
  for (auto& [changes, arguments] : cases) {
    Settings settings{{u"JDK", u"Six"}, {u"SourceFiles", u"A.java"}};
    for (auto& [name, value] : changes) settings[name] = value;
    Run(u"Java Compiler", settings, true);
    EXPECT_THAT(FJavac.Arguments(), ElementsAreArray(arguments));
  }
}

TEST_F(CompileJavaThreads, MasksAreReplacedByTheirFiles) {
  for (TextView name : {u"src/b c.java", u"src/a.java", u"src/d.txt", u"src/-Ja.java"}) {
    FileSystem::CreateDirectories(FFolder.File(u"src"));
    FFolder.File(name, "");
  }
  Run(u"Java Compiler",
      {{u"BaseDirectory", FFolder.Path()}, {u"SourceFiles", u"Main.java src\\*.java no*.java"}, {u"JDK", u"Six"}},
      true);
  Strings arguments = FJavac.Arguments();
  arguments.erase(arguments.begin(), arguments.end() - 5);
  EXPECT_THAT(arguments, ElementsAre("Main.java", "src/-Ja.java", "src/a.java", "src/b c.java", "no*.java"));
  Run(u"Java Compiler",
      {{u"BaseDirectory", FFolder.File(u"src")}, {u"SourceFiles", u"*.java"}, {u"JDK", u"Six"}}, true);
  arguments = FJavac.Arguments();
  arguments.erase(arguments.begin(), arguments.end() - 3);
  EXPECT_THAT(arguments, ElementsAre("./-Ja.java", "a.java", "b c.java"));  // no option of the compiler
}

TEST_F(CompileJavaThreads, ALongClassPathGoesThroughAFileThatIsDeleted) {
  const Text jar(300, u'x');
  const auto messages = Run(u"Java Compiler", {{u"JDK", u"Six"}, {u"ClassPath", u"a b;" + jar}}, true);
  EXPECT_THAT(ToUtf8(messages.back()), HasSubstr(ToUtf8(Concat({u"-classpath \".:a b:", jar, u"\""}))));
  const Text file = FromUtf8(FJavac.Arguments()[0].substr(1));
  EXPECT_FALSE(FileSystem::FileExists(file));
}

TEST_F(CompileJavaThreads, TheLogTellsAllButSecrets) {
  FProject->Define(u"Secret", u"hunter2", TVariableType::btPassword);
  const auto messages = Run(u"Java Compiler", {{u"JDK", u"Six"}, {u"AdditionalArgs", u"-Akey=%Secret%"}}, true);
  EXPECT_THAT(FJavac.Arguments(), Contains("-Akey=hunter2"));
  const std::string output = ToUtf8(messages.back());
  EXPECT_THAT(output, HasSubstr("-Akey=*****"));
  EXPECT_THAT(output, HasSubstr("\r\ndone\r\n"));
}

TEST_F(CompileJavaThreads, FailuresAreTold) {
  DefineJDKs({{u"Odd", u"Odd compiler"}, {u"Gone", u"Symantec Java Compiler"}, {u"Six", u"Sun Javac 1.6"}});
  const std::pair<Text, Text> cases[] = {
      {u"None",
       u"E JDK Configuration : None was not found. Check JDK settings: Name0 and Home0 in section [JDK] of /"},
      {u"Odd", u"E Compiler Adapter for : Odd compiler was not found. Check JDK settings"},
  };
  for (auto& [jdk, message] : cases)
    EXPECT_THAT(Run(u"Java Compiler", {{u"JDK", jdk}}, false), ElementsAre(Starts(message)));
  EXPECT_THAT(ToUtf8(Run(u"Java Compiler", {{u"JDK", u"Gone"}}, false).back()),
              HasSubstr("Failed to execute program. Error : "));
  TStandInTool failing(FFolder.File(u"bin/javac"), u"echo \"A.java:1: error: ';' expected\n1 error\" >&2; exit 1");
  EXPECT_EQ(Run(u"Java Compiler", {{u"JDK", u"Six"}}, false).back(),
            u"E The compiler returned : 1\r\nA.java:1: error: ';' expected");
  TStandInTool killed(FFolder.File(u"bin/javac"), u"kill -9 $$");
  EXPECT_EQ(Run(u"Java Compiler", {{u"JDK", u"Six"}}, false).back(), u"E The compiler returned : 137");
  EXPECT_EQ(Run(u"Java Compiler", {{u"JDK", u"Six"}, {u"BaseDirectory", u"none"}}, false).back(),
            u"E Base directory does not exist : none");
}

TEST_F(CompileJavaThreads, AssertionsNeedAVersionThatHasThem) {
  auto action = New(u"Java Compiler", {});
  const auto set = [&](TextView name, TextView value) {
    action->GetClass().PropertyNamed(name).SetText(*action, value);
  };
  set(u"Target", u"jt13");
  EXPECT_EQ(ValueOf(action, u"Assertions"), u"False");
  set(u"Assertions", u"True");
  EXPECT_EQ(ValueOf(action, u"Assertions"), u"False");
}

// ---- Settings of one compiler ----

TEST_F(CompileJavaThreads, ACompilerHasSettingsOfItsOwn) {
  auto action = New(u"Java Compiler", {{u"JDK", u"Six"}});
  auto pages = Make<TActionPages>(action);
  EXPECT_TRUE(pages->Open(1).Find(u"This Compiler does not have any Custom Options").IsVisible);
  EXPECT_FALSE(pages->Open(1).Find(u"Pedantic compilation").IsVisible);

  pages->Open(0).Find(u"JDK").SetText(u"Jikes");
  EXPECT_EQ(pages->Open(0).Find(u"Compiler : Jikes").Kind, TControlKind::Note);
  TPropertyPage& custom = pages->Open(1);
  EXPECT_TRUE(custom.Find(u"Pedantic compilation").IsVisible);
  EXPECT_FALSE(custom.Find(u"Quiet").IsVisible);
  custom.Find(u"Pedantic compilation").SetChecked(true);
  custom.Find(u"Dependency report file :").SetText(u" %Deps%.txt ");
  pages->Write();

  FProject->Define(u"Deps", u"deps");
  auto copy = action->CloneAction(true);
  Run(copy, true);
  EXPECT_THAT(FJikes.Arguments(),
              ElementsAre("-classpath", ".", "-nowarn", "-source", "1.4", "+DR=deps.txt", "+P"));

  pages->Open(0).Find(u"JDK").SetText(u"Six");
  pages->Write();
  EXPECT_EQ(ValueOf(action, u"CompilerType"), u"Sun Javac 1.6");
  Run(action, true);
  EXPECT_THAT(FJavac.Arguments(), testing::Not(Contains("+P")));
}

TEST_F(CompileJavaThreads, AProjectKeepsWhatIsForAJDKOfOtherMachines) {
  auto action = New(u"Java Compiler", {{u"JDK", u"Jikes"}});
  auto pages = Make<TActionPages>(action);
  pages->Open(1).Find(u"Pedantic compilation").SetChecked(true);
  pages->Write();
  DefineJDKs({{u"Other", u"Sun Javac 1.6"}});
  auto loaded = action->CloneAction(true);
  Make<TActionPages>(loaded)->Write();
  DefineJDKs({{u"Jikes", u"Jikes"}});
  Run(loaded, true);
  EXPECT_THAT(FJikes.Arguments(), Contains("+P"));
}

TEST_F(CompileJavaThreads, DebugInformationIsAllOrNothingOnThePage) {
  auto action = New(u"Java Compiler", {});
  auto pages = Make<TActionPages>(action);
  TPropertyPage& page = pages->Open(0);
  page.Find(u"Vars").SetChecked(true);
  page.Find(u"Lines").SetChecked(false);
  pages->Write();
  EXPECT_EQ(ValueOf(action, u"DebugOptions"), u"[doSource,doVars]");
  page.Find(u"Generate debug info").SetChecked(false);
  EXPECT_FALSE(page.Find(u"Vars").IsEnabled);
  pages->Write();
  EXPECT_EQ(ValueOf(action, u"DebugOptions"), u"[]");
}

// ---- JDKs ----

TEST_F(CompileJavaThreads, WithoutDefinitionsTheEnvironmentSaysWhichJDK) {
  const Text nowhere = FFolder.File(u"nowhere");
  FProject->Define(u"JAVA_HOME", FFolder.Path());
  FProject->Define(u"PATH", nowhere);
  DefineJDKs({});
  const auto compile = [&](const Settings& settings, bool expected) {
    FileSystem::SaveQuickly(FJavac.GetPath() + u".arguments", "");
    const auto messages = Run(u"Java Compiler", settings, expected);
    EXPECT_EQ(!FJavac.Arguments().empty(), expected);
    return messages.back();
  };
  compile({}, true);
  EXPECT_THAT(compile({{u"JDK", u"Six"}}, false), Starts(u"E JDK Configuration : Six was not found."));
  FProject->Variables->SetVariableValue(u"JAVA_HOME", {});
  EXPECT_THAT(compile({}, false), Starts(u"E There is no JDK."));
  FProject->Variables->SetVariableValue(u"PATH", Concat({nowhere, u":", FFolder.File(u"bin")}));
  compile({}, true);
}

TEST_F(CompileJavaThreads, InstalledJDKsAreFound) {
  ImportRegistry(
      u"[HKEY_LOCAL_MACHINE\\SOFTWARE\\JavaSoft\\Java Development Kit]\n\"CurrentVersion\"=\"1.8\"\n"
      u"[HKEY_LOCAL_MACHINE\\SOFTWARE\\JavaSoft\\Java Development Kit\\1.6.0_45]\n\"JavaHome\"=\"/jdk6\"\n"
      u"[HKEY_LOCAL_MACHINE\\SOFTWARE\\JavaSoft\\Java Development Kit\\1.7]\n"
      u"[HKEY_LOCAL_MACHINE\\SOFTWARE\\JavaSoft\\Java Development Kit\\1.8]\n\"JavaHome\"=\"/jdk8\"\n");
  DefineJDKs({});
  auto options = OptionsService()->GetOptions(u"Compilers", u"JDK Configuration");
  const auto call = [&](TextView method, const std::vector<Variant>& arguments) {
    return Cast<TObject>(options->GetClass().FindMethod(method)->Call(*options, arguments).ToObject());
  };
  const auto valueOf = [](const Ref<TObject>& jdk, TextView name) {
    return jdk->GetClass().PropertyNamed(name).GetText(*jdk);
  };
  const auto newest = call(u"GetDefaultJDK", {});
  EXPECT_EQ(valueOf(newest, u"Name"), u"JDK 1.8");
  EXPECT_EQ(valueOf(newest, u"CompilerType"), u"Oracle Javac 1.8");
  EXPECT_EQ(valueOf(call(u"GetJDKByIndex", {0}), u"ClassPath"), u"/jdk6\\lib\\tools.jar;/jdk6\\jre\\lib\\rt.jar");
  EXPECT_FALSE(call(u"GetJDKVar", {2}));
  EXPECT_FALSE(call(u"GetJDKByName", {u"jdk 1.8"}));
  TRegistryKey(TRegistryRoot::HKEY_LOCAL_MACHINE, u"SOFTWARE\\JavaSoft").DeleteWithSubkeys();
}

TEST_F(CompileJavaThreads, JDKsAreEditedOnAnOptionPage) {
  auto options = OptionsService()->GetOptions(u"Compilers", u"JDK Configuration");
  auto page = Cast<TPropertyPage>(options->GetInfo().Pages.at(0)());
  page->ReadOptions(*options);
  // The first of several such controls belongs to the list, the last to the chosen JDK.
  const auto find = [&](TControlKind kind, TextView caption = {}) {
    std::vector<TControl*> found;
    for (auto& control : page->GetControls())
      if (control->Kind == kind && control->Caption == caption) found.push_back(control.Get());
    return found;
  };
  TControl& list = *find(TControlKind::Grid).front();
  EXPECT_EQ(page->Find(u"Name :").GetText(), u"Six");
  EXPECT_TRUE(page->Find(u"Default JDK").GetChecked());

  find(TControlKind::Button, u"Add").front()->ButtonClick();
  EXPECT_EQ(list.GetSelectedRow(), 3);
  page->Find(u"Name :").SetText(u"New");
  EXPECT_EQ(list.GetRows()[3][0], u"New");
  page->Find(u"JDK home path :").SetText(u"/new");
  page->Find(u"Compiler type :").SetText(u"Oracle Javac 1.8");
  page->Find(u"Default JDK").SetChecked(true);
  for (TextView path : {u"/a", u"/b"}) {
    find(TControlKind::Edit).back()->SetText(Text(path));
    find(TControlKind::Button, u"Add").back()->ButtonClick();
  }
  list.SetSelectedRow(0);
  EXPECT_FALSE(page->Find(u"Default JDK").GetChecked());
  find(TControlKind::Button, u"Delete").front()->ButtonClick();
  EXPECT_EQ(page->Find(u"Name :").GetText(), u"Jikes");
  EXPECT_FALSE(options->IsModified());

  page->WriteOptions(*options);
  OptionsService()->SaveOptions(false, false);
  OptionsService()->LoadOptions();
  auto store = NewOptionsReader(TPMOptionType::ktMachine);
  store->SetKey(u"JDK");
  std::vector<Text> stored;
  for (TextView name :
       {u"Name2", u"Home2", u"ClassPath2", u"CompilerType2", u"IsDefault2", u"IsDefault0", u"Name3"})
    stored.push_back(store->ReadString(name, {}));
  EXPECT_THAT(stored, ElementsAre(u"New", u"/new", u"/a;/b", u"Oracle Javac 1.8", u"1", u"0", u""));
  EXPECT_EQ(ValueOf(New(u"Java Compiler", {}), u"JDK"), u"New");
}
