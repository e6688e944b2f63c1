/*
 * Generates the lines of a compiler's configuration file from options, project, version and
 * platform, and compares them with the expected switches. The tests change the options of the
 * fixture and call Lines, which runs GenerateCFG afresh on their present state. Generating has
 * effects of its own: it makes output folders, runs a script of the action, and reads the
 * registry, the settings file of the project and SDK files. The tests therefore plant these inputs
 * before they call Lines, and the failing ones compare the text of the error.
 */
#include "Core/ActionRuns/TestProject.h"
#include "Core/Startup.h"
#include "InstalledIDEs.h"
#include "PlugIns/DelphiPackage/Compiler/ConfigurationFile.h"
#include "PlugIns/DelphiPackage/IDE/IDEVariables.h"
#include "Runtime/Path.h"

namespace Orvane::Delphi {

using enum TCompilerVersion;
using enum TPlatform;
using testing::Contains;
using testing::ElementsAre;
using testing::IsSupersetOf;
using testing::Not;

// The base class provides the temporary folder and registers the Delphi options before each test,
// then removes the planted registry keys afterwards. Options, action and project are made anew for
// each test, so a setting of one can't reach the next.
class ConfigurationFile : public TInstalledIDEs {
protected:
  using TLines = std::vector<Text>;
  // GoogleTest calls this once before the first fixture is built, so the core is ready when the
  // members below are made.
  static void SetUpTestSuite() { InitCore(); }

  // The action belongs to a project that defines Here, so %Here% in an option expands to the
  // temporary folder. The body can use the members because their initialisers have run by then.
  ConfigurationFile() {
    FProject->Add(FAction);
    FProject->Define(u"Here", FFolder.Path());
  }
  // Takes FOptions and FSDK as they are at the call, so a test sets them first and calls again
  // after each change. Neither project file nor settings file has to exist; a test that needs
  // app.dof writes it under this very name.
  TLines Lines(TCompilerVersion version, TPlatform platform = Win32) {
    return GenerateCFG({.Action = *FAction,
                        .Options = *FOptions,
                        .ProjectFile = FFolder.File(u"app.dpr"),
                        .SettingsFile = FFolder.File(u"app.dof"),
                        .Target = {.Version = version, .Configuration = u"Release", .Platform = platform},
                        .SDK = FSDK});
  }
  // The lines that begin with `start`, with "~" for the folder of the project.
  TLines Lines(TextView start, TCompilerVersion version, TPlatform platform = Win32) {
    TLines lines = Lines(version, platform);
    // The filter sees the raw lines, before the folder is replaced, so a start with "~" in it
    // would match nothing.
    std::erase_if(lines, [&](auto& line) { return !line.starts_with(start); });
    // The temporary folder has no fixed name, so a short sign stands for it in the expected text.
    for (Text& line : lines) line = ReplaceAll(line, FFolder.Path(), u"~");
    return lines;
  }

  Ref<TTestProject> FProject = Make<TTestProject>();
  Ref<TWorkAction> FAction = Make<TWorkAction>();
  Ref<TDelphiCompilerOptions> FOptions = Make<TDelphiCompilerOptions>();
  TPlatformSDKSettings FSDK;
};

// Compares the whole file, order included, so a new or moved switch shows up here even if no other
// test asks for it.
TEST_F(ConfigurationFile, HoldsTheDefaults) {
  EXPECT_EQ(Join(Lines(Delphi7), u"\n"),
            u"-U\n-O\n-I\n-R\n-$A8\n-$B-\n-$C+\n-$D+\n-$E-\n-$F-\n-$G+\n-$H+\n-$I+\n-$J-\n-$K-\n-$L+\n-$M-\n-$N+\n"
            u"-$O+\n-$P+\n-$Q-\n-$R-\n-$S-\n-$T-\n-$U-\n-$V+\n-$W-\n-$X+\n-$YD\n-$Z1\n-cg\n"
            u"-AWinTypes=Windows;WinProcs=Windows;DbiTypes=BDE;DbiProcs=BDE;DbiErrs=BDE;\n-H+\n-W+\n"
            u"-$M16384,1048576\n-K$00400000\n-w-UNSAFE_TYPE\n-w-UNSAFE_CODE\n-w-UNSAFE_CAST");
  // Against the list for Delphi 7, the line with -K is gone and the unit scopes follow at the end
  // as -NS, without a closing semicolon.
  EXPECT_EQ(Join(Lines(Delphi12, Win64), u"\n"),
            u"-U\n-O\n-I\n-R\n-$A8\n-$B-\n-$C+\n-$D+\n-$E-\n-$F-\n-$G+\n-$H+\n-$I+\n-$J-\n-$K-\n-$L+\n-$M-\n-$N+\n"
            u"-$O+\n-$P+\n-$Q-\n-$R-\n-$S-\n-$T-\n-$U-\n-$V+\n-$W-\n-$X+\n-$YD\n-$Z1\n-cg\n"
            u"-AWinTypes=Windows;WinProcs=Windows;DbiTypes=BDE;DbiProcs=BDE;DbiErrs=BDE;\n-H+\n-W+\n"
            u"-$M16384,1048576\n-w-UNSAFE_TYPE\n-w-UNSAFE_CODE\n-w-UNSAFE_CAST\n"
            u"-NSSystem;Xml;Data;Datasnap;Web;Soap;Winapi;System.Win;Data.Win;Web.Win;Soap.Win");
}

// Each row changes one setting from its default and names one line that must then appear. Version
// and platform matter in the rows that give them: a true EmitRuntimeTypeInformation, for example,
// gives -$M+ for Delphi 2010 but -$M- for Delphi 7 and XE3.
TEST_F(ConfigurationFile, FollowsEachSetting) {
  struct TCase {
    TextView Setting, Value, Line;
    TCompilerVersion Version = Delphi7;
    TPlatform Platform = Win32;
  };
  // Numbers are written in two ways: the image base 268435456 becomes $10000000 for BCB6, while
  // Delphi 5 gets 4194304 in decimal as it was set. The stack size 4294967295 is the largest
  // unsigned 32-bit value and must not turn negative.
  const TCase cases[] = {
      {u"RecordFieldAlign", u"fa16", u"-$A16"},
      {u"RecordFieldAlign", u"fa2", u"-$A+", Delphi5},
      {u"RecordFieldAlign", u"fa1", u"-$A-", BCB5},
      {u"BoolEval", u"True", u"-$B+"},
      {u"Assertions", u"False", u"-$C-"},
      {u"DebugInfo", u"False", u"-$D-"},
      {u"HugeStrings", u"False", u"-$H-"},
      {u"IOChecking", u"False", u"-$I-"},
      {u"AssignableConst", u"True", u"-$J+"},
      {u"LocalSymbols", u"False", u"-$L-"},
      {u"EmitRuntimeTypeInformation", u"True", u"-$M-"},
      {u"EmitRuntimeTypeInformation", u"True", u"-$M+", Delphi2010},
      {u"EmitRuntimeTypeInformation", u"True", u"-$M-", DelphiXE3},
      {u"Optimisation", u"False", u"-$O-"},
      {u"OpenStrings", u"False", u"-$P-"},
      {u"OverflowChecking", u"True", u"-$Q+"},
      {u"RangeChecking", u"True", u"-$R+"},
      {u"TypedPointers", u"True", u"-$T+"},
      {u"SafeDivide", u"True", u"-$U+"},
      {u"VarStringChecks", u"False", u"-$V-"},
      {u"StackFrames", u"True", u"-$W+"},
      {u"ExtendedSyntax", u"False", u"-$X-"},
      {u"DefinitionsOnly", u"False", u"-$Y"},
      {u"ReferenceInfo", u"False", u"-$Y-"},
      {u"ConsoleApp", u"True", u"-cc"},
      {u"IncludeTD32", u"True", u"-vn", Delphi7, Win64},
      {u"IncludeTD32", u"True", u"-vt", DelphiXE},
      {u"IncludeRemoteSymbols", u"True", u"-vr", Delphi12, Win64},
      {u"ShowHints", u"False", u"-H-"},
      {u"ShowWarnings", u"False", u"-W-"},
      {u"MaxStackSize", u"4294967295", u"-$M16384,4294967295"},
      {u"ImageBase", u"4194304", u"-K4194304", Delphi5},
      {u"ImageBase", u"268435456", u"-K$10000000", BCB6},
      {u"Inlining", u"inAuto", u"--inline:auto", Delphi2009},
      {u"StringChecks", u"False", u"--string-checks:off", Delphi2010},
      {u"Mapfile", u"1", u"-GS"},
      {u"Mapfile", u"2", u"-GP"},
      {u"Mapfile", u"3", u"-GD"},
      {u"LinkerOutput", u"1", u"-J"},
      {u"LinkerOutput", u"2", u"-JP"},
      {u"LinkerOutput", u"3", u"-JL", Delphi2006},
      {u"LinkerOutput", u"3", u"-JF:COFFI", Delphi12, Win64x},
      {u"CompilerWarnings", u"-w+HIDDEN=2\r\n", u"-w^HIDDEN"},
      {u"CompilerWarnings", u"-w-HIDDEN=x\r\n", u"-w+HIDDEN"},
      {u"DefaultNamespace", u"My", u"--default-namespace:My", Delphi2005},
      {u"NamespacePrefixes", u"My;Own;", u"-NSMy;Own;", DelphiXE},
  };
  for (auto& each : cases) {
    // Fresh options for each row, or the settings of earlier rows would pile up and hide which one
    // made the line.
    FOptions = Make<TDelphiCompilerOptions>();
    ClassInfo::Of<TDelphiCompilerOptions>().PropertyNamed(each.Setting).SetText(*FOptions, each.Value);
    // Looks for one line among all of them; what else the setting changes is not checked here. The
    // name of the setting is printed on failure, as the rows have no other label.
    EXPECT_THAT(Lines(each.Version, each.Platform), Contains(each.Line)) << ToUtf8(each.Setting);
  }
}

TEST_F(ConfigurationFile, LeavesOutWhatACompilerDoesNotKnow) {
  struct TCase {
    TextView Start;
    TCompilerVersion Version;
    TPlatform Platform = Win32;
  };
  // Everything that could give these switches is turned on, so a missing line is due to the
  // version or platform and not to a default.
  FOptions->IncludeTD32 = FOptions->IncludeRemoteSymbols = true;
  FOptions->LinkerOutput = loGenerateAllCBuilder;
  FOptions->NamespacePrefixes = FOptions->DefaultNamespace = u"My";
  const TCase cases[] = {{u"-$Z", Delphi3},     {u"-$Z", BCB3},           {u"-v", Delphi13, Linux64},
                         {u"-vt", Delphi2010},  {u"-K", Delphi12, Win64}, {u"-K", BCB7},
                         {u"-J", Delphi7},      {u"-w", Delphi6},         {u"-w", BCB6},
                         {u"-NS", Delphi7},     {u"-JF", Delphi11, Win64}};
  // ElementsAre without arguments matches an empty list, so not one line may begin with this text.
  for (auto& [start, version, platform] : cases)
    EXPECT_THAT(Lines(start, version, platform), ElementsAre()) << ToUtf8(start);
  // The default namespace is the one long option written here, so inlining and string checks add
  // no line while they have their defaults.
  EXPECT_THAT(Lines(u"--", DelphiXE2), ElementsAre(u"--default-namespace:My"));
}

TEST_F(ConfigurationFile, WarningsCanBeErrorsAndLinkersWriteHeaders) {
  FOptions->WarningsLevel = TCodeGearTriState::wsError;
  // The caret makes warnings errors. Delphi 2007 is given the plain -W+ for the same level, so
  // warnings stay on there.
  EXPECT_THAT(Lines(u"-W", Delphi2009), ElementsAre(u"-W^"));
  EXPECT_THAT(Lines(u"-W", Delphi2007), ElementsAre(u"-W+"));
  FOptions->LinkerOutput = loGenerateCPlusObj;
  FOptions->GenerateHPP = FOptions->IncludeNamespaces = FOptions->ExportAllSymbols = true;
  // The three switches add the letters H, N and E to -JP, all in one line.
  EXPECT_THAT(Lines(u"-J", Delphi7), ElementsAre(u"-JPHNE"));
}

// ---- Where units are ----

TEST_F(ConfigurationFile, UnitsAreLookedForInAllFolders) {
  // One list with four cases: a plain folder, a variable in a folder with a space, an empty entry
  // and a folder in needless quotes. The result quotes just the second, keeps the empty entry as
  // ";;", and ends with a semicolon.
  FOptions->LibraryPath = u"C:\\A;%Here%\\my lib;;'C:\\B'";
  EXPECT_THAT(Lines(u"-U", DelphiXE2), ElementsAre(u"-UC:\\A;\"~\\my lib\";;C:\\B;"));
  FOptions->SearchPath = u" src ";
  // The search path comes before the library path and loses its outer spaces. For this version the
  // quotes are single ones.
  EXPECT_THAT(Lines(u"-R", DelphiXE3), ElementsAre(u"-Rsrc;C:\\A;'~\\my lib';;C:\\B;"));
  FOptions->SearchPath = u"one\r\ntwo\r\n";
  FOptions->LibraryPath = u"three";
  // Line breaks separate folders as semicolons do, and the one at the end adds no empty entry
  // between "two" and "three".
  EXPECT_THAT(Lines(u"-U", Delphi7), ElementsAre(u"-Uone;two;three;"));
  FOptions->LibraryPath = u"%Nowhere%";
  // A variable without a value in the library path stops the generation, and the error names the
  // option it stands in.
  EXPECT_TRUE(ErrorOf([&] { Lines(Delphi7); }).starts_with(u"Error expanding variables in Library Path : "));
}

TEST_F(ConfigurationFile, LongListsTakeSeveralLines) {
  // With its semicolon a folder takes 499 characters. Two of them, 998, share a line, but a third
  // would make 1497 and starts the next. The entry of 2000 characters is never cut; it gets a line
  // to itself, and "c" follows on a fourth.
  const Text folder(498, u'a'), tooLong(2000, u'b');
  FOptions->LibraryPath = Join({folder, folder, folder, tooLong, u"c"}, u";");
  EXPECT_THAT(Lines(u"-U", Delphi7), ElementsAre(Concat({u"-U", folder, u";", folder, u";"}),
                                                 u"-U" + folder + u";", u"-U" + tooLong + u";", u"-Uc;"));
  const TLines lines = Lines(Delphi7);
  for (size_t i = 0; i < 16; i++) EXPECT_EQ(lines[i].substr(2), lines[i - i % 4].substr(2));

  // Line break, comma and semicolon all separate symbols. "A;B;C;" and the 249 letters together
  // would be 255 characters, so the long symbol moves to a second line.
  FOptions->Conditionals = Concat({u"A\r\nB,C;", Text(249, u'd')});
  EXPECT_THAT(Lines(u"-D", Delphi7), ElementsAre(u"-D\"A;B;C\"", Concat({u"-D\"", Text(249, u'd'), u"\""})));

  FOptions->UsePackages = true;
  // Each name takes 10 characters with its semicolon, 2500 in all. A line takes 102 names, 1020
  // characters after the three of -LU, so 250 names need three lines, and none is split between
  // two of them.
  for (int i = 0; i < 250; i++) FOptions->Packages += u"package12;";
  const TLines packages = Lines(u"-LU", Delphi7);
  ASSERT_EQ(packages.size(), 3u);
  EXPECT_EQ(packages[0].size(), 3u + 1020);
  EXPECT_TRUE(packages[0].ends_with(u"package12;") && packages[1].ends_with(u"package12;"));
}

TEST_F(ConfigurationFile, AReferenceWithoutAValueIsNoPackage) {
  FOptions->UsePackages = true;
  FOptions->Packages = u"vcl\r\n%Missing%";
  // Unlike in the library path, an unknown variable is no error here: the reference is passed on
  // as it stands.
  EXPECT_THAT(Lines(u"-LU", Delphi7), ElementsAre(u"-LUvcl;%Missing%"));
}

TEST_F(ConfigurationFile, UnitsOfTheIDEComeWithTheirVariants) {
  // The debug folder c:\lib\debug has a release sibling in the search path, c:\lib\Release,
  // whereas c:\mylib\release has none. That difference is what the expectations below turn on.
  ImportRegistry(u"[HKEY_CURRENT_USER\\Software\\Embarcadero\\BDS\\23.0\\Library\\Win32]\n"
                 u"\"Search Path\"=\"c:\\\\lib\\\\Release;c:\\\\mylib\\\\release;d:\"\n"
                 u"\"Debug DCU Path\"=\"c:\\\\lib\\\\debug\"\n\"Translated Library Path\"=\"de\"\n");
  FOptions->AlwaysUseDelphiLibraryPath = true;
  EXPECT_THAT(Lines(u"-U", Delphi12), ElementsAre(u"-Uc:\\lib\\Release;c:\\mylib\\release;d:;"));
  FOptions->UseDebugDCU = true;
  // The debug folder takes the place of its own sibling and leaves the other release folder alone.
  EXPECT_THAT(Lines(u"-U", Delphi12), ElementsAre(u"-Uc:\\lib\\debug;c:\\mylib\\release;d:;"));
  FProject->Define(u"LANGDIR", u"de");
  // The translated folder is used once LANGDIR has a value, and it goes first so that its units
  // are found before the others.
  EXPECT_THAT(Lines(u"-U", Delphi12), ElementsAre(u"-Ude;c:\\lib\\debug;c:\\mylib\\release;d:;"));
}

TEST_F(ConfigurationFile, AScriptMayChangeTheLibraryPath) {
  FOptions->LibraryPath = u"a";
  auto script = FAction->AddScript(u"OnGenerateCFG");
  // The text of the script has no meaning; OnExecuteScript below does the work in its place.
  script->SetScript(u"x");
  script->GetParams().AddParam(u"Action", TScriptParamType::ptConst);
  // A variable parameter, since its value is read back after the script has run.
  script->GetParams().AddParam(u"LibraryPath", TScriptParamType::ptVar);
  auto context = Make<TRecordingContext>();
  context->OnExecuteScript = [&](TPMAction&, const Text&, Variant&) {
    Variant& path = script->GetParams().GetParamByName(u"LibraryPath")->Value;
    // The quotes and the line break are added on purpose: the list is tidied after the script, so
    // "b" arrives without either.
    path = path.ToText() + u";\"b\"\r\n";
    return true;
  };
  TLines lines;
  // The lines are generated while the context runs the action, so that the script is executed in
  // that context. The comma operator stores them and then reports success.
  FAction->Work = [&](TWorkAction&) { return lines = Lines(u"-U", Delphi7), true; };
  EXPECT_TRUE(context->Run(*FAction));
  EXPECT_THAT(lines, ElementsAre(u"-Ua;b;"));
}

TEST_F(ConfigurationFile, TheProjectMaySayWhereAndWhat) {
  // Writes the file that Lines passes as settings file, so the options below have something to
  // read.
  FFolder.File(u"app.dof", "[Directories]\r\nSearchPath=of project\r\nConditionals=OWN\r\n");
  FOptions->SearchPath = u"of action";
  FOptions->Conditionals = u"OTHER";
  FOptions->AlwaysUseDOFSearchPath = true;
  // The path of the project replaces that of the action; the two are not joined.
  EXPECT_THAT(Lines(u"-U", Delphi7), ElementsAre(u"-U\"of project\";"));
  // Each of the two flags works alone: the search path already comes from the project, the
  // conditionals do not yet.
  EXPECT_THAT(Lines(u"-D", Delphi7), ElementsAre(u"-D\"OTHER\""));
  FOptions->AlwaysUseConditionalsFromDOF = true;
  EXPECT_THAT(Lines(u"-D", Delphi7), ElementsAre(u"-D\"OWN\""));
  EXPECT_THAT(Lines(u"-D", Delphi12), ElementsAre());  // there are no such settings
}

// ---- Output ----

TEST_F(ConfigurationFile, OutputFoldersAreMade) {
  FOptions->OutputDir = u"%Here%/my out";
  FOptions->UnitOutputDir = u"units";
  FOptions->BPLOutputDir = u"../bpl/";
  FOptions->DCPOutputDir = u"dcp";
  // The same folder needs another switch in each of these versions: -N, -N0 and -NU.
  for (auto& [version, option] :
       {std::pair(Delphi2006, u"-N~/units"), {DelphiXE2, u"-N0~/units"}, {DelphiXE3, u"-NU~/units"}})
    EXPECT_THAT(Lines(u"-N", version), Contains(option));
  EXPECT_THAT(Lines(u"-E", DelphiXE3), ElementsAre(u"-E'~/my out'"));
  // The relative folder is resolved against that of the project, so "../bpl/" ends up beside it,
  // without its last slash.
  EXPECT_THAT(Lines(u"-L", Delphi7),
              ElementsAre(Concat({u"-LE\"", Path::Folder(FFolder.Path()), u"bpl\""}), u"-LN\"~/dcp\""));
  EXPECT_THAT(Lines(u"-N", Delphi7), ElementsAre(u"-N~/units"));
  // As long as no BPI folder is set, -NB and -NH fall back to the DCP folder; the next check sets
  // one and they follow it.
  EXPECT_THAT(Lines(u"-N", Delphi2007),
              ElementsAre(u"-N0~/units", u"-NO\"~/dcp\"", u"-NB\"~/dcp\"", u"-NH\"~/dcp\""));
  FOptions->BPIOutputDir = u"bpi";
  EXPECT_THAT(Lines(u"-N", Delphi2007),
              ElementsAre(u"-N0~/units", u"-NO\"~/dcp\"", u"-NB\"~/bpi\"", u"-NH\"~/bpi\""));
  // Nothing but the generation above has made these folders.
  for (TextView folder : {u"my out", u"units", u"../bpl", u"dcp", u"bpi"})
    EXPECT_TRUE(FileSystem::DirectoryExists(FFolder.File(folder))) << ToUtf8(folder);

  // A file stands where a folder would have to be, so making "file/in" must fail. The error shows
  // the full path, not the relative one of the option.
  FFolder.File(u"file", "");
  FOptions->UnitOutputDir = u"file/in";
  EXPECT_EQ(ErrorOf([&] { Lines(Delphi7); }),
            Concat({u"Unable to create the unit output directory [", FFolder.File(u"file/in"), u"]."}));
}

// ---- Other platforms ----

TEST_F(ConfigurationFile, OtherPlatformsNeedTheirSDK) {
  // The file names its root by %Here%, and its framework paths refer to the root in two spellings,
  // the first with a bracket too many.
  const Text file = FFolder.File(
      u"x.sdk",
      "<Project xmlns='http://schemas.microsoft.com/developer/msbuild/2003'><PropertyGroup>"
      "<Profile_sdkname>x</Profile_sdkname><Profile_sysroot>%Here%</Profile_sysroot>"
      "<Profile_librarypath>$(SDKROOT)/lib;/lib</Profile_librarypath>"
      "<Profile_frameworkroot>$(sdkroot))/a;$(SDKROOT)/b</Profile_frameworkroot></PropertyGroup></Project>");
  FSDK = {.Type = TPlatformSDKType::FileSDK, .File = u"%Here%/x.sdk"};
  // Framework paths lose the reference to the root, extra bracket included, and keep the rest. The
  // library path for Linux below has the root put in instead, which gives ~/lib.
  EXPECT_THAT(Lines(u"--", Delphi12, OSX64), ElementsAre(u"--syslibroot:~", u"--frameworkpath:/a;/b"));
  EXPECT_THAT(Lines(u"--", Delphi12, Linux64), ElementsAre(u"--syslibroot:~", u"--libpath:~/lib;/lib"));
  EXPECT_THAT(Lines(u"--", Delphi12, Win64), ElementsAre());
  EXPECT_THAT(Lines(u"--", DelphiXE4, OSX32), ElementsAre());
  // A custom SDK brings its paths in the settings themselves, so no file is read, though variables
  // are still expanded.
  FSDK = {.Type = TPlatformSDKType::CustomSDK, .SysRoot = u"/r", .LibPath = u"%Here%", .FrameworkPath = u"/f"};
  EXPECT_THAT(Lines(u"--", Delphi12, Linux64), ElementsAre(u"--syslibroot:/r", u"--libpath:~"));

  FSDK = {};
  // Settings left at their defaults make the variable SDK_Default_Linux64 of that version decide.
  // Without it no lines are written; once it names a file that can't be loaded, the generation
  // fails.
  EXPECT_THAT(Lines(u"--", DelphiXE7, Linux64), ElementsAre());
  TDelphiVariables::RegisterOrSetVariable(DelphiXE7, u"SDK_Default_Linux64", u"none.sdk");
  EXPECT_TRUE(ErrorOf([&] { Lines(DelphiXE7, Linux64); }).starts_with(u"Error loading sdk file : "));
}

TEST_F(ConfigurationFile, StandardUnitScopesAreAdded) {
  // Scopes given by the user stay in front in their own order, and standard ones are added if
  // missing. Case doesn't count: "xml" keeps Xml from being added again.
  const std::tuple<Text, TFrameWorkType, TPlatform, TextView> cases[] = {
      {u"Vcl;System", TFrameWorkType::VCL, Win32,
       u"Vcl;System;Xml;Data;Datasnap;Web;Soap;Winapi;System.Win;Data.Win;Web.Win;Soap.Win;Bde;Vcl.Imaging;"
       u"Vcl.Touch;"
       u"Vcl.Samples;Vcl.Shell"},
      {u"xml;", TFrameWorkType::FMX, Linux64, u"xml;System;Data;Datasnap;Web;Soap;Posix;FMX"},
      {u"", TFrameWorkType::None, OSX64, u"System;Xml;Data;Datasnap;Web;Soap;System.Mac;Macapi;Posix"},
      {u"", TFrameWorkType::FMX, OSXARM64, u"System;Xml;Data;Datasnap;Web;Soap;System.Mac;Macapi;Posix;FMX"},
  };
  for (auto& [namespaces, framework, platform, all] : cases)
    EXPECT_EQ(EnsureNamespaces(namespaces, framework, platform), all);
}

}  // namespace Orvane::Delphi
