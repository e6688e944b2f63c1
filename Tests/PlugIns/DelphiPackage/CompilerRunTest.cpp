#include "PlugIns/PackageOutlineTest.h"
#include "PlugIns/StandInTool.h"

using namespace Orvane;
using testing::Contains;
using testing::ElementsAre;
using testing::IsSupersetOf;

namespace {

// Builds whole small projects, with scripts in the place of the tools.
class CompilerRunThreads : public TPackageOutlineTest {
protected:
  using TLines = std::vector<std::string>;

  // The settings name the folder as %Here%, so they can stay constant strings although its path is
  // known only at run time.
  CompilerRunThreads() { Define(u"Here", FFolder.Path()); }

  // The script goes into the subfolder bin, which keeps it out of the list that Files() returns.
  // The variable gets its full path, for that is where the action looks for a compiler.
  TStandInTool Tool(const Text& variable, TextView name, TextView behaviour = {}) {
    const TStandInTool tool(FFolder.File(Concat({u"bin/", name})), behaviour);
    Define(variable, tool.GetPath());
    return tool;
  }
  void Sample(TextView name) {
    FFolder.File(Text(name), FileSystem::ReadFile(Concat({FromUtf8(TEST_FILES_DIR), u"/Projects/", name})));
  }
  // Runs the action with these settings and scripts, and returns its messages.
  using TScripts = std::vector<std::pair<TextView, TextView>>;
  // Scripts can be set only between Load and Run, because Load is what makes the action that
  // Action() returns. The settings follow the name of the action on a single outline line, so a
  // value with spaces needs quotes.
  TLines Build(TextView settings, const TScripts& scripts = {}) {
    Load(Concat({u"tdelphicompileraction ", settings}));
    for (auto& [name, text] : scripts) Action()->GetScriptByName(name)->SetScript(text);
    TLines lines;
    // Keeps the lines that start with one of the letters I, S, W, E or D and a space, such as "S
    // Resource Compiled OK.", and drops the others. A message with a line break inside stays one
    // entry.
    for (const Text& line : Run())
      if (line.size() > 1 && line[1] == u' ' && TextView(u"ISWED").find(line[0]) != TextView::npos)
        lines.push_back(Shown(line));
    return lines;
  }
  // Builds App.dpr for both platforms at once. The compilers leave their switches in the files WIN32 and
  // WIN64.
  void BuildForTwoPlatforms(TextView settings) {
    // The indentation makes the tree: two groups under the parallel one, each with its own
    // compiler action.
    Text actions = u"action.group.parallel\n";
    for (auto& [platform, name] : {std::pair{u"Win32", u"WIN32"}, {u"Win64", u"WIN64"}}) {
      // The pause gives the other build time to write its own App.cfg, so a mix-up of the two
      // would show in the copy. The copy is named after the script itself, WIN32 or WIN64, and
      // lands in the folder of the project, where the tools run.
      Tool(Concat({u"DELPHI12", name}), name, u"sleep 0.3; cp App.cfg \"$(basename $0)\"");
      actions += Concat({u"  action.group\n    tdelphicompileraction ProjectFile=%Here%/App.dpr ",
                         u"DelphiVersion=Delphi12 RegenerateResource=False Platform=", platform, u" ",
                         settings, u"\n"});
    }
    Load(actions);
    Run();
    EXPECT_TRUE(Succeeded);
  }
  // This holds for an outline of Build, where the action stands directly under the root. After
  // BuildForTwoPlatforms the same path leads to the parallel group instead.
  Ref<TPMAction> Action() const {
    return Project->GetActionLists()->GetStartActionList()->GetRootAction()->GetChildAction(0);
  }
  std::string Shown(const Text& text) { return ToUtf8(ReplaceAll(text, FFolder.Path(), u"~")); }
  TLines Shown(const TLines& lines) {
    TLines shown;
    for (auto& line : lines) shown.push_back(Shown(FromUtf8(line)));
    return shown;
  }
  // With a name alone, FFolder.File gives the path and leaves the content as it is; with a second
  // argument it writes the file. Line ends become "\n", so that expected texts needn't care which
  // kind the action wrote.
  std::string Read(TextView name) {
    const Text text = FromUtf8(FileSystem::ReadFile(FFolder.File(Text(name))));
    return Shown(ReplaceAll(text, CrLf, u"\n"));
  }
  // Only the files directly in the folder count. Tests compare this list as a whole to show that
  // no temporary file is left.
  TLines Files() {
    TLines names;
    for (auto& each : FileSystem::ListNames(FFolder.Path()))
      if (!each.IsDirectory) names.push_back(ToUtf8(each.Name));
    // A folder may be listed in any order, and ElementsAre needs a fixed one.
    std::ranges::sort(names);
    return names;
  }
};

}  // namespace

// The project has its settings in a .dof file, and the user has a .cfg that can't be written. The
// action has to put its own configuration in that place for the compiler, and afterwards bring
// back both the content and the read-only attribute.
TEST_F(CompilerRunThreads, BuildsAnOldProject) {
  FFolder.File(u"Ledger7.dpr", "program Ledger7;");
  Sample(u"Ledger7.dof");
  FFolder.File(u"Ledger7.cfg", "-mine");
  FileSystem::SetAttributes(FFolder.File(u"Ledger7.cfg"), {TFileAttribute::faReadOnly});
  const auto resources = Tool(u"DELPHI7_BRCC32", u"brcc32.exe");
  // The configuration must be copied while the compiler runs, for afterwards Ledger7.cfg is the
  // user's again. The echoed line comes back as an "I" message.
  const auto compiler =
      Tool(u"DELPHI7", u"dcc32.exe", u"cat Ledger7.cfg > seen.txt; echo '1234 lines, 0.1 seconds'");
  EXPECT_THAT(
      Build(u"ProjectFile=%Here%/Ledger7.dpr DelphiVersion=Delphi7 IncludeVerInfo=True "
            u"UseProjectSettings=usCompiler,usLinker UseVersionFromDOF=True IconFile=C:\\a\\b.ico"),
      ElementsAre("I Compiler selected is : ~/bin/dcc32.exe", "I Including ICON File :C:\\a\\b.ico",
                  "I Generating Version Info...", "I Saving Resource file : ~/Ledger7.rc",
                  "I -v -c1252 -l0C09 ~/Ledger7.rc", "S Resource Compiled OK.",
                  "I Saving compiler configuration file : ~/Ledger7.cfg", "I Running Delphi compiler....",
                  "I Using Command Line :  /B ~/Ledger7.dpr /Q", "I 1234 lines, 0.1 seconds"));
  EXPECT_THAT(Shown(resources.Arguments()), ElementsAre("-v", "-c1252", "-l0C09", "~/Ledger7.rc"));
  EXPECT_THAT(Shown(compiler.Arguments()), ElementsAre("/B", "~/Ledger7.dpr", "/Q"));
  // The 62 characters end right after the version number: 27 for the icon line, 14 for "1
  // VERSIONINFO" and 21 for the rest, line breaks included.
  EXPECT_EQ(Read(u"Ledger7.rc").substr(0, 62),
            "MAINICON ICON \"C:\\a\\b.ico\"\n1 VERSIONINFO\nFILEVERSION 2,1,0,417");
  // The image base in -K$10000000 differs from the action's own value, 4194304 or $00400000, which
  // the last check finds unchanged.
  EXPECT_EQ(
      Read(u"seen.txt"),
      "-U\n-O\n-I\n-R\n-$A2\n-$B+\n-$C+\n-$D+\n-$E-\n-$F-\n-$G+\n-$H+\n-$I+\n-$J-\n-$K-\n-$L+\n-$M-\n-$N+\n"
      "-$O-\n-$P+\n-$Q-\n-$R-\n-$S-\n-$T-\n-$U-\n-$V+\n-$W-\n-$X+\n-$YD\n-$Z1\n-cc\n"
      "-AWinTypes=Windows;WinProcs=Windows;DbiTypes=BDE;DbiProcs=BDE;DbiErrs=BDE;\n-H-\n-W+\n"
      "-$M32768,1048576\n-K$10000000\n-GD\n-JPNE\n-w-SYMBOL_PLATFORM\n-w-UNSAFE_TYPE\n");
  EXPECT_THAT(Files(), ElementsAre("Ledger7.cfg", "Ledger7.dof", "Ledger7.dpr", "Ledger7.rc", "seen.txt"));
  EXPECT_EQ(Read(u"Ledger7.cfg"), "-mine");
  EXPECT_TRUE(FileSystem::GetAttributes(FFolder.File(u"Ledger7.cfg")).Contains(TFileAttribute::faReadOnly));
  // The program was built as 417, and the project file then holds the number for the next build,
  // 418.
  EXPECT_NE(Read(u"Ledger7.dof").find("\nBuild=418\n"), std::string::npos);
  // The project's own setting doesn't become one of the action.
  EXPECT_EQ(Action()->GetClass().PropertyNamed(u"ImageBase").GetText(*Action()), u"4194304");
}

TEST_F(CompilerRunThreads, OnlyTheOwnerReadsSecrets) {
  // The value reaches the configuration file by way of Conditionals, and KeepCFG leaves that file
  // behind as App.used. So the kept file must be closed to other users.
  Define(u"Key", u"hush-hush", TVariableType::btPassword);
  FFolder.File(u"App.dpr", "program App;");
  const Text mine = FFolder.File(u"App.cfg", "-mine");
  const auto compiler = Tool(u"DELPHI7", u"dcc32.exe");
  Build(u"ProjectFile=%Here%/App.dpr DelphiVersion=Delphi7 RegenerateResource=False KeepCFG=True "
        u"Conditionals=%Key%");
  EXPECT_TRUE(IsForOwnerAlone(FFolder.File(u"App.used")));
  EXPECT_FALSE(IsForOwnerAlone(mine));  // though it has been back in the place of a private one
}

// Takes the way of a .dproj with a type library and project resources, for Win64. The settings
// show in the command line: NoConfig gives --no-config, BuildAll=False gives /M in place of /B,
// and VerboseOutput leaves out /Q. The first message is an error about the package manager, yet
// the build goes on to the compiler.
TEST_F(CompilerRunThreads, BuildsANewProject) {
  FFolder.File(u"Ledger12.dpr", "program Ledger12;");
  Sample(u"Ledger12.dproj");
  Define(u"DELPHI12DIR", FFolder.Path());
  const auto generator = Tool(u"GENTLB", u"gentlb.exe");
  const auto resources = Tool(u"DELPHI12_BRCC32", u"cgrc.exe");
  const auto compiler = Tool(u"DELPHI12WIN64", u"dcc64.exe", u"cat Ledger12.cfg > seen.txt");
  EXPECT_THAT(
      Build(u"ProjectFile=%Here%/Ledger12.dpr DelphiVersion=Delphi12 Platform=Win64 ConfigName=Debug "
            u"RegenerateResource=False CompileProjectResources=True KeepCFG=True NoConfig=True "
            u"UseProjectSettings=usCompiler,usLinker BuildAll=False VerboseOutput=True"),
      ElementsAre("E Error loading Zorp settings from project : ZorpSearch element missing",
                  "I Compiler selected is : ~/bin/dcc64.exe",
                  "I Loding resources from file : ~/Ledger12.dproj", "I Found [1] Project resources.",
                  "I Generating Project resources file : ~/Ledger12Resource.rc",
                  "I Compiling project resources file : ~/Ledger12Resource.rc",
                  "I -v -c1252 -l0C09 ~/Ledger12Resource.rc -foLedger12.dres", "S Resource Compiled OK.",
                  "S Type Library Generated OK.", "I Saving compiler configuration file : ~/Ledger12.cfg",
                  "I Running Delphi compiler....", "I Using Command Line :  --no-config /M ~/Ledger12.dpr"));
  // The 64 in -E64 goes with the platform Win64.
  EXPECT_THAT(Shown(generator.Arguments()), ElementsAre("-P", "-TLedger.tlb", "-E64", "-D~", "Ledger.ridl"));
  EXPECT_THAT(Shown(resources.Arguments()),
              ElementsAre("-v", "-c1252", "-l0C09", "~/Ledger12Resource.rc", "-foLedger12.dres"));
  EXPECT_THAT(Shown(compiler.Arguments()), ElementsAre("--no-config", "/M", "~/Ledger12.dpr"));
  // The script itself has two backslashes in the path, as the C++ text doubles each of them once
  // more.
  EXPECT_EQ(Read(u"Ledger12Resource.rc"), "LOGO RCDATA \"res\\\\logo.png\"\n");
  EXPECT_EQ(
      Read(u"seen.txt"),
      "-U\n-O\n-I\n-R\n-$A8\n-$B-\n-$C+\n-$D-\n-$E-\n-$F-\n-$G+\n-$H+\n-$I+\n-$J-\n-$K-\n-$L+\n-$M-\n-$N+\n"
      "-$O+\n-$P+\n-$Q-\n-$R-\n-$S-\n-$T-\n-$U-\n-$V+\n-$W-\n-$X+\n-$YD\n-$Z1\n-cg\n"
      "-AWinTypes=Windows;WinProcs=Windows;DbiTypes=BDE;DbiProcs=BDE;DbiErrs=BDE\n-H+\n-W^\n"
      "-$M16384,1048576\n-w^SYMBOL_LIBRARY\n"
      "-NSVcl;Ledger;System;Xml;Data;Datasnap;Web;Soap;Winapi;System.Win;Data.Win;Web.Win;Soap.Win;"
      "Vcl.Imaging;Vcl.Touch;Vcl.Samples;Vcl.Shell\n");
  // KeepCFG keeps exactly what the compiler has read, under the ending .used.
  EXPECT_EQ(Read(u"Ledger12.used"), Read(u"seen.txt"));
  EXPECT_THAT(Files(), ElementsAre("Ledger12.dpr", "Ledger12.dproj", "Ledger12.used", "Ledger12Resource.rc",
                                   "seen.txt"));
}

// A package has most to restore: its own source, and the configuration file of the user.
TEST_F(CompilerRunThreads, RestoresWhatIsTheUsersHoweverItEnds) {
  struct TEnd {
    TextView Behaviour, Settings;
    TScripts Scripts;
    std::string LastMessage;
    bool Succeeds = false;
  };
  const std::string compiled = "I Using Command Line :  /B ~/App.dpk /Q";
  // Each row ends the run in another way. A process killed by signal 9 returns 128 + 9 = 137. A
  // timeout of 0 minutes strikes long before the 60 seconds of sleep are over. OnAfterCompile
  // overrules the compiler both ways: 5 makes a good run fail, and 0 makes "exit 1" succeed. With
  // both a warning and a hint in the output, the warning is reported. The German "Hinweis" counts
  // as a hint too.
  const TEnd ends[] = {
      {u"", u"", {}, compiled, true},
      {u"echo 'a.pas(3) Error: E2003 x'; exit 1",
       u"",
       {},
       "E The compiler returned : 1\r\na.pas(3) Error: E2003 x"},
      {u"kill -9 $$", u"", {}, "E The compiler returned : 137"},
      {u"sleep 60", u" EnableTimeout=True TimeoutLength=0", {}, "E Action timed out after 0 minutes."},
      {u"echo sleeping; sleep 60", u"", {}, "E Terminating..."},
      {u"", u"", {{u"OnCFGGenerated", u"throw 'no'"}}, "E --> OnCFGGenerated script failed."},
      {u"", u"", {{u"OnBeforeCompile", u"throw 'no'"}}, "E --> OnBeforeCompile script failed."},
      {u"",
       u"",
       {{u"OnBeforeCompile", u"SkipCompile = true"}},
       "I Compile Skipped due to OnBeforeCompile script",
       true},
      {u"", u"", {{u"OnAfterCompile", u"throw 'no'"}}, "E --> OnAfterCompile script failed."},
      {u"", u"", {{u"OnAfterCompile", u"CompilerResult = 5"}},
       "E OnAfterCompile has set CompilerResult to 5"},
      {u"exit 1", u"", {{u"OnAfterCompile", u"CompilerResult = 0"}}, compiled, true},
      {u"echo 'Unit A implicitly imported into package B'",
       u" AllowImplicitImport=False",
       {},
       "E Units implicitly imported into package and AllowImplicitImport not checked"},
      {u"echo 'a.pas(3) Warning: W1 x'; echo 'a.pas(4) Hint: H2 y'",
       u" WarningsAsError=True HintsAsError=True",
       {},
       "E WarningsAsError set and Warnings found."},
      {u"echo 'a.pas(4) Hinweis: H2 y'",
       u" WarningsAsError=True HintsAsError=True",
       {},
       "E HintsAsError set and Hints found."},
  };
  // Ends the action from within the run, once the compiler has said "sleeping". By then it is
  // surely running, so this tests the end of a live process and not of one still to start.
  OnLine = [this](const Text& line, TStepper&) {
    if (line == u"I sleeping") Action()->TerminateAction();
  };
  for (auto& end : ends) {
    // Both files are written anew for each row, so a row doesn't depend on how the one before it
    // ended.
    FFolder.File(u"App.dpk", "package App;\r\n{$RANGECHECKS ON}\r\n");
    FFolder.File(u"App.cfg", "-mine");
    // The source is copied before Behaviour runs, because some rows exit, are killed or sleep at
    // that point.
    Tool(u"DELPHI7", u"dcc32.exe", Concat({u"cat App.dpk > seen.txt\n", end.Behaviour}));
    const TLines messages =
        Build(Concat({u"ProjectFile=%Here%/App.dpk DelphiVersion=Delphi7 RegenerateResource=False "
                      u"UpdatePackageSource=True",
                      end.Settings}),
              end.Scripts);
    const std::string& last = end.LastMessage;
    EXPECT_EQ(messages.back(), last);
    EXPECT_EQ(Succeeded, end.Succeeds) << last;
    EXPECT_EQ(Read(u"App.dpk"), "package App;\n{$RANGECHECKS ON}\n") << last;
    EXPECT_EQ(Read(u"App.cfg"), "-mine") << last;
  }
  // The compiler got the package with the setting of the action, OFF, while App.dpk has ON again.
  // The file is from the last row, as each run of the compiler overwrites it.
  EXPECT_EQ(Read(u"seen.txt"), "package App;\n{$RANGECHECKS OFF}\n");
  EXPECT_THAT(Files(), ElementsAre("App.cfg", "App.dpk", "App.dpk.modified", "seen.txt"));
}

// The file of the user lies aside then, and ours in its place.
TEST_F(CompilerRunThreads, MendsWhatAKilledRunHasLeft) {
  const auto build = [&] {
    return Build(u"ProjectFile=%Here%/App.dpr DelphiVersion=Delphi7 RegenerateResource=False");
  };
  FFolder.File(u"App.dpr", "program App;");
  Tool(u"DELPHI7", u"dcc32.exe");
  // App.cfb is the user's file laid aside. App.cfg and App.used with the same content are what the
  // killed run had written. One more build must bring "-mine" back and remove the other two.
  FFolder.File(u"App.cfb", "-mine");
  FFolder.File(u"App.cfg", "-ours");
  FFolder.File(u"App.used", "-ours");
  build();
  EXPECT_EQ(Read(u"App.cfg"), "-mine");
  EXPECT_THAT(Files(), ElementsAre("App.cfg", "App.dpr"));

  // Now there is no App.used, and App.cfg is the user's own. The old App.cfb must not replace it,
  // nor may it be lost: it moves to App.cfb1.
  FFolder.File(u"App.cfb", "-old");
  build();
  EXPECT_EQ(Read(u"App.cfg"), "-mine");
  EXPECT_EQ(Read(u"App.cfb1"), "-old");
}

TEST_F(CompilerRunThreads, SettingsOfThePackageManagerStayWithTheirPlatform) {
  FFolder.File(u"App.dpr", "program App;");
  // ZorpCache is empty at first and becomes "cache", which Zorp takes over. The platform then
  // chooses the search path, cache/32 or cache/64. As both builds run at once, a value shared
  // between them would give one the path of the other.
  FFolder.File(u"App.dproj",
               "<Project><PropertyGroup>"
               "<ZorpCache Condition=\"'$(ZorpCache)'==''\">cache</ZorpCache><Zorp>$(ZorpCache)</Zorp>"
               "<ZorpSearch Condition=\"'$(Platform)'=='Win32'\">$(Zorp)/32</ZorpSearch>"
               "<ZorpSearch Condition=\"'$(Platform)'=='Win64'\">$(Zorp)/64</ZorpSearch>"
               "</PropertyGroup></Project>");
  BuildForTwoPlatforms(u"SearchPath=$(ZorpSearch)");
  // The first switch has 12 characters with its line break: "-U", "cache/32", ";" and "\n".
  EXPECT_EQ(Read(u"WIN32").substr(0, 12), "-Ucache/32;\n");
  EXPECT_EQ(Read(u"WIN64").substr(0, 12), "-Ucache/64;\n");
}

// Each compiler takes its switches from the one file beside the project. Only Win32 has an image base.
TEST_F(CompilerRunThreads, BuildsAProjectForTwoPlatformsAtOnce) {
  FFolder.File(u"App.dpr", "program App;");
  BuildForTwoPlatforms({});
  // $00400000 is 4194304, the image base of an action whose settings name none.
  EXPECT_NE(Read(u"WIN32").find("-K$00400000"), std::string::npos);
  EXPECT_EQ(Read(u"WIN64").find("-K$00400000"), std::string::npos);
}

TEST_F(CompilerRunThreads, ChoosesTheCompiler) {
  FFolder.File(u"My App.dpr", "program App;");
  for (TextView variable :
       {u"BCB5DCC", u"DELPHI5", u"DELPHIXE", u"DELPHIXE2WIN64", u"DELPHI13LINUX64", u"DELPHI13WIN32_x64"})
    Tool(Text(variable), variable);
  for (TextView name : {u"ecc32.exe", u"fastdcc64.exe"}) Tool(Text(name), name);
  // The version decides what the other settings can do. DelphiXE ignores Platform=Win64 and
  // NoConfig, while DelphiXE2 follows both. Use64bitCompiler changes the compiler for Win32 but
  // not for Linux64. ExtraCommandline goes before /Q and the options of FastDCC after it. The
  // EurekaLog compiler is run in place of the usual one and gets the path of that one as an
  // argument.
  const std::tuple<TextView, std::string, std::string> cases[] = {
      {u"DelphiVersion=BCB5", "BCB5DCC", " /B \"~/My App.dpr\" /Q"},
      {u"DelphiVersion=DelphiXE Platform=Win64 NoConfig=True", "DELPHIXE", " /B \"~/My App.dpr\" /Q"},
      {u"DelphiVersion=DelphiXE2 Platform=Win64 NoConfig=True ExtraCommandline='-x -y'", "DELPHIXE2WIN64",
       " --no-config /B \"~/My App.dpr\" -x -y /Q"},
      {u"DelphiVersion=Delphi13 Platform=Linux64 Use64bitCompiler=True BuildAll=False", "DELPHI13LINUX64",
       " /M \"~/My App.dpr\" /Q"},
      {u"DelphiVersion=Delphi13 Use64bitCompiler=True", "DELPHI13WIN32_x64", " /B \"~/My App.dpr\" /Q"},
      {u"DelphiVersion=DelphiXE2 Platform=Win64 UseEurekaLogCompiler=True EurekalogVerboseLogging=True",
       "ecc32.exe", " /B \"~/My App.dpr\" /Q --el_compiler=\"~/bin/DELPHIXE2WIN64\" --el_verbose"},
      {u"DelphiVersion=DelphiXE2 Platform=Win64 UseFastDCCCompiler=True FastDCCOptions=-fast",
       "fastdcc64.exe", " /B \"~/My App.dpr\" /Q -fast"},
      {u"DelphiVersion=Delphi5 WorkAroundD5Bug=True", "DELPHI5", " /M \"~/My App.dpr\" /Q"},
  };
  // Each expected command line begins with a space of its own, so two spaces follow the colon in
  // the message.
  for (auto& [settings, compiler, commandLine] : cases)
    EXPECT_THAT(Build(Concat({u"ProjectFile='%Here%/My App.dpr' RegenerateResource=False ", settings})),
                IsSupersetOf(
                    {"I Compiler selected is : ~/bin/" + compiler, "I Using Command Line : " + commandLine}));
}

// The tools run in the folder of the project.
TEST_F(CompilerRunThreads, FindsAProjectFromTheFolderOfTheProcess) {
  FFolder.File(u"App.dpr", "program App;");
  // The fourth argument is the resource script, after -v, -c1252 and -l0C09; for the compiler the
  // second is the project, after /B. A relative path handed on as it is would be sought from the
  // wrong folder, and the failing test would fail the build.
  Tool(u"DELPHI7_BRCC32", u"brcc32.exe", u"test -f \"$4\"");
  Tool(u"DELPHI7", u"dcc32.exe", u"test -f \"$2\"");
  Define(u"FromHere", Path::Relative(FFolder.Path(), Path::Absolute(u".")));
  Build(u"ProjectFile=%FromHere%/App.dpr DelphiVersion=Delphi7");
  EXPECT_TRUE(Succeeded);
  // The path of the compiler may be relative as well, and the project may be written with a
  // backslash.
  Define(u"DELPHI7", u"%FromHere%/bin/dcc32.exe");
  Build(u"ProjectFile='%FromHere%\\App.dpr' DelphiVersion=Delphi7 UseProjectSettings=");
  EXPECT_TRUE(Succeeded);
}

TEST_F(CompilerRunThreads, ResourceCompilersGetTheirParameters) {
  FFolder.File(u"App.dpr", "program App;");
  // The one RcItem makes the action write a second script, AppResource.rc. So each row below
  // expects two commands: for the program's resources and for the project's.
  FFolder.File(u"App.dproj",
               "<Project><ItemGroup><RcItem Include='a'><ResourceId>A</ResourceId><ResourceType>B"
               "</ResourceType></RcItem></ItemGroup></Project>");
  for (TextView variable : {u"DELPHI13WIN32", u"DELPHI13_BRCC32", u"RC"}) Tool(Text(variable), variable);
  // In the options %1% is the script and %2% the output file. The script of the program has no
  // output name, so "-fo%2%" vanishes from its command as a whole, while the project's gets
  // -foApp.dres. With rcOther and no %2%, neither command names an output.
  const std::tuple<TextView, std::string, std::string> cases[] = {
      {u"ResourceCompilerType=rcBorland", "-v -c1252 -l0C09  -= ..\\bin64\\resinator.exe ~/App.rc",
       "-v -c1252 -l0C09  -= ..\\bin64\\resinator.exe ~/AppResource.rc -foApp.dres"},
      {u"ResourceCompilerType=rcMicrosoft", "-c1252 -l0C09 -v ~/App.rc",
       "-c1252 -l0C09 -foApp.dres  -v ~/AppResource.rc"},
      {u"ResourceCompilerType=rcMicrosoft ResourceCompilerOptions='%1% -fo%2%'", "-c1252 -l0C09 -v ~/App.rc",
       "-c1252 -l0C09 -v ~/AppResource.rc -foApp.dres"},
      {u"ResourceCompilerType=rcOther ResourceCompilerOptions='/x %1%'", "-c1252 -l0C09 /x ~/App.rc",
       "-c1252 -l0C09 /x ~/AppResource.rc"},
  };
  for (auto& [settings, ofProgram, ofProject] : cases)
    EXPECT_THAT(
        Build(Concat({u"ProjectFile=%Here%/App.dpr DelphiVersion=Delphi13 CompileProjectResources=True "
                      u"ResourceCompilerPath=%RC% ",
                      settings})),
        IsSupersetOf({"I " + ofProgram, "I " + ofProject}));
  // With rcOther the script is passed only where the options say %1%, so options of just "/x"
  // bring a warning.
  EXPECT_THAT(Build(u"ProjectFile=%Here%/App.dpr DelphiVersion=Delphi13 ResourceCompilerPath=%RC% "
                    u"ResourceCompilerType=rcOther ResourceCompilerOptions=/x"),
              Contains("W The resource compiler isn't given its script: write %1% in ResourceCompilerOptions."));
}

// A Catch gets the errors alone.
TEST_F(CompilerRunThreads, WhatAFailedResourceCompilerSaysIsAnError) {
  FFolder.File(u"App.dpr", "program App;");
  Tool(u"DELPHI7", u"dcc32.exe");
  // The exit code 3 turns the line of the tool into an "E" message, and the action adds its own
  // error after the tool has failed.
  Tool(u"DELPHI7_BRCC32", u"brcc32.exe", u"echo 'v.rc 12: undefined symbol FOO'; exit 3");
  EXPECT_THAT(Build(u"ProjectFile=%Here%/App.dpr DelphiVersion=Delphi7"),
              IsSupersetOf({"E v.rc 12: undefined symbol FOO", "E Resource Compile Failed."}));
}

TEST_F(CompilerRunThreads, PathsAreTakenAsTheyAreAndHideTheirSecrets) {
  // The name of the file really contains percent signs and something that looks like a variable.
  FFolder.File(u"50% off %Here%.dpr", "program App;");
  // In a value, %% stands for one percent sign, so the path ends in "50% off %Here%.dpr". It must
  // not be expanded a second time, or %Here% would become the folder.
  Define(u"Project", FFolder.Path() + u"/50%% off %%Here%%.dpr", TVariableType::btPassword);
  Tool(u"DELPHI7", u"dcc32.exe");
  const auto resources = Tool(u"RC", u"rc.exe");
  const TLines messages = Build(u"ProjectFile=%Project% DelphiVersion=Delphi7 ResourceCompilerPath=%RC% "
                                u"ResourceCompilerType=rcOther ResourceCompilerOptions='/x %1%'");
  EXPECT_TRUE(Succeeded);
  EXPECT_EQ(Shown(resources.Arguments()).back(), "~/50% off %Here%.rc");
  // The path comes from a password variable, so no message may show any part of the name, not even
  // that of the script made from it.
  EXPECT_THAT(messages, testing::Each(testing::Not(testing::HasSubstr("50%"))));
}

TEST_F(CompilerRunThreads, TheResourceScriptHasWhatIsChosen) {
  FFolder.File(u"App.dpr", "program App;");
  for (TextView variable : {u"DELPHI2007", u"DELPHI2007_BRCC32", u"DELPHI13WIN32", u"DELPHI13_BRCC32"})
    Tool(Text(variable), variable);
  // SkipResource leaves out the resource compiler, but the script has been written by then and can
  // be read. Each call writes App.rc anew.
  const auto scriptOf = [&](TextView settings) {
    Build(Concat({u"ProjectFile=%Here%/App.dpr UseProjectSettings= IncludeVerInfo=True IncludeManifest=True "
                  u"ManifestFile=C:\\m.xml CustomVCLStyles=C:\\Sea.vsf ",
                  settings}),
          {{u"OnGenerateResourceScript", u"SkipResource = true"}});
    return Read(u"App.rc");
  };
  // For Delphi2007 the style is left out and backslashes stay single. Delphi13 gets both the
  // style, named Sea after its file, and doubled backslashes.
  EXPECT_EQ(scriptOf(u"DelphiVersion=Delphi2007"),
            "/*\nInclude manifest xml for XP/Vista\n*/\n1 24 \"C:\\m.xml\"\n");
  FileSystem::CreateDirectories(FFolder.File(u"img"));
  FFolder.File(u"img/a.ico", "");
  EXPECT_THAT(scriptOf(u"DelphiVersion=Delphi13 IconFile='img\\a.ico'"),
              testing::StartsWith("MAINICON ICON \"img/a.ico\"\n"));
  EXPECT_EQ(
      scriptOf(u"DelphiVersion=Delphi13 IconFile="),
      "/*\nInclude manifest xml for XP/Vista\n*/\n1 24 \"C:\\\\m.xml\"\nSea VCLSTYLE \"C:\\\\Sea.vsf\"\n");
}

TEST_F(CompilerRunThreads, WarnsOfWhatItsCodePagesLack) {
  FFolder.File(u"App.dpr", "program App;");
  for (TextView variable : {u"DELPHI7", u"DELPHI7_BRCC32"}) Tool(Text(variable), variable);
  // The name goes two ways: through the version information into App.rc, and through the script
  // that sets LibraryPath into App.cfg. So one call tests the warning for both files.
  const auto build = [this](TextView company) {
    return Build(Concat({u"ProjectFile=%Here%/App.dpr DelphiVersion=Delphi7 IncludeVerInfo=True "
                         u"VersionInfoKeys=CompanyName=", company}),
                 {{u"OnGenerateCFG", Concat({u"LibraryPath = 'C:\\\\", company, u"'"})}});
  };
  // Code page 1252 has the "ü" of Müller but neither the "Ł" nor the "ź" of Łódź.
  EXPECT_THAT(build(u"Müller"), testing::Each(testing::Not(testing::StartsWith("W"))));
  EXPECT_THAT(build(u"Łódź"),
              IsSupersetOf({"W Characters that code page 1252 lacks become \"?\" in ~/App.rc",
                            "W Characters that code page 1252 lacks become \"?\" in ~/App.cfg"}));
}

TEST_F(CompilerRunThreads, SaysWhatIsMissing) {
  FFolder.File(u"App.dpr", "program App;");
  FFolder.File(u"App.txt", "program App;");
  // The variable has a value here, but no file is there. The complaint is the same as for a
  // variable that isn't defined, like DELPHI12LINUX64 below.
  Define(u"DELPHI7", FFolder.File(u"nowhere.exe"));
  // With a Delphi 6 compiler in place, its rows get as far as the resource compiler and the .dof
  // file, which are missing.
  Tool(u"DELPHI6", u"dcc32.exe");
  Define(u"Nothing");
  const std::pair<TextView, std::string> cases[] = {
      {u"ProjectFile=%Here%/App.txt", "E The Delphi compiler requires either .dpr, .dpk or .pas files"},
      {u"ProjectFile=%Here%/No.dpr", "E Error : Project file not found : ~/No.dpr"},
      {u"ProjectFile=%Here%/App.dpr",
       "E The path of the Delphi compiler is taken from the variable DELPHI7"},
      {u"ProjectFile=%Here%/App.dpr DelphiVersion=Delphi12 Platform=Linux64",
       "E The path of the Delphi compiler is taken from the variable DELPHI12LINUX64"},
      {u"ProjectFile=%Here%/App.dpr DelphiVersion=Delphi6",
       "E The path of the resource compiler is taken from the variable DELPHI6_BRCC32"},
      {u"ProjectFile=%Here%/App.dpr DelphiVersion=Delphi2007 ConfigName=%Nothing%",
       "E No configuration specified, unable to load settings from project."},
      {u"ProjectFile=%Here%/App.dpr DelphiVersion=Delphi2007 UseProjectSettings=usLinker",
       "E Error loading settings from project : File does not exist : ~/App.dproj"},
      {u"ProjectFile=%Here%/App.dpr DelphiVersion=Delphi6 UseVersionFromDOF=True",
       "E Error loading version numbers from dof file\r\nSettings file does not exist : ~/App.dof"},
  };
  for (auto& [settings, complaint] : cases) {
    // A row may name its own DelphiVersion: it comes later in the line and wins over the Delphi7
    // given first.
    EXPECT_EQ(Build(Concat({u"DelphiVersion=Delphi7 ", settings})).back(), complaint);
    EXPECT_FALSE(Succeeded);
  }
}

TEST_F(CompilerRunThreads, GoesOnWithoutAGeneratorOfTypeLibraries) {
  FFolder.File(u"Ledger12.dpr", "program Ledger12;");
  Sample(u"Ledger12.dproj");
  Tool(u"DELPHI12WIN32", u"dcc32.exe");
  // The run without DELPHI12DIR must come first, as the variable stays defined afterwards. Then
  // the generator's path is known but no such file exists. Both times there is an error message,
  // and the build succeeds all the same.
  for (const bool hasIDE : {false, true}) {
    if (hasIDE) Define(u"DELPHI12DIR", FFolder.Path());
    const std::string complaint = hasIDE ? "E Error running TypeLib Generator : ~\\bin\\gentlb.exe"
                                         : "E Error detecting path to typlib generator";
    EXPECT_THAT(Build(u"ProjectFile=%Here%/Ledger12.dpr DelphiVersion=Delphi12 RegenerateResource=False"),
                Contains(testing::StartsWith(complaint)));
    EXPECT_TRUE(Succeeded);
  }
}

TEST_F(CompilerRunThreads, WarnsOfAConfigurationThatTheProjectLacks) {
  FFolder.File(u"Ledger12.dpr", "program Ledger12;");
  Sample(u"Ledger12.dproj");
  Tool(u"DELPHI12WIN32", u"dcc32.exe");
  const auto warning = Contains("W The project has no configuration \"Debugg\": default settings are used");
  const Text settings = u"ProjectFile=%Here%/Ledger12.dpr DelphiVersion=Delphi12 RegenerateResource=False "
                        u"CompileRIDL=False ";
  // The project is read in two cases: for the compiler settings, or for nothing but the search
  // path. Either must warn of the misspelt name, and "debug" must find Debug, since case doesn't
  // matter.
  for (TextView source : {u"UseProjectSettings=usCompiler", u"UseProjectSettings= AlwaysUseDOFSearchPath=True"}) {
    EXPECT_THAT(Build(Concat({settings, source, u" ConfigName=Debugg"})), warning);
    EXPECT_TRUE(Succeeded);
    EXPECT_THAT(Build(Concat({settings, source, u" ConfigName=debug"})), testing::Not(warning));
  }
  // If the configuration isn't found, the program must not get the version number of a new project.
  EXPECT_EQ(Build(settings + u"UseVersionFromDOF=True ConfigName=Debugg").back(),
            "E The project has no configuration \"Debugg\"");
}

TEST_F(CompilerRunThreads, ScriptsChangeVersionAndConfiguration) {
  FFolder.File(u"App.dpr", "program App;");
  Tool(u"DELPHI7_BRCC32", u"brcc32.exe");
  Tool(u"DELPHI7", u"dcc32.exe", u"cat App.cfg > seen.txt");
  // The first script changes the version before the resource script is written. The second empties
  // the configuration and adds one line made of the results of four functions.
  Build(u"ProjectFile=%Here%/App.dpr DelphiVersion=Delphi7 IncludeVerInfo=True",
        {{u"OnSetVersionNumbers", u"MajorVersion = cvDelphi13; BuildVersion = 8"},
         {u"OnCFGGenerated",
          u"CFGStrings.Clear(); CFGStrings.Add('-x' + Action.GetVersionInfoKey('FileVersion') + "
          u"DelphiToZorpCompilerVersionString('Delphi10Berlin') + "
          u"ZorpCompilerToDelphiCompilerVersion('10.4') + StringToDelphiPlatform('Linux64'))"}});
  EXPECT_NE(Read(u"App.rc").find("FILEVERSION 37,0,0,8"), std::string::npos);
  EXPECT_EQ(Read(u"seen.txt"), "-x0.0.0.010.1274\n");
  // The build used the script's 8, and the action then holds the number for the next one.
  EXPECT_EQ(Action()->GetClass().PropertyNamed(u"BuildVersion").GetText(*Action()), u"9");
}
