/*
 * Checks how the actions for the C#, Visual Basic and J# compilers turn settings into options, and
 * what they make of a compiler's output. Shell scripts take the compilers' places, so that
 * arguments, output and exit codes are under the tests' control. Most options travel in a response
 * file in the project folder, which OptionsOf reads back after a run. The last tests drive the
 * editing dialogs through replaceable functions that each test has to reset.
 */
#include "DotNetTest.h"

#include "Core/Utils/Files/FileReader.h"
#include "Forms/Dialog.h"
#include "Forms/PropertyPage.h"
#include "PlugIns/DotNetFrameWork/Compilers/CompilerDialogs.h"

#include <thread>

using namespace Orvane;
using namespace Orvane::DotNet;
using testing::Contains;
using testing::ElementsAre;
using testing::IsSupersetOf;
using testing::Not;

namespace {

class CompilersThreads : public TDotNetTest {
protected:
  // The lines of the response file that the compiler gets.
  std::vector<Text> OptionsOf(TextView compiler, TextView action, Settings settings) {
    // Merging adds the folder only where the caller has given none, and TheFolderMayBeRelative
    // depends on that.
    settings.merge(Settings{{u"ProjectDir", FFolder.Path()}});
    const auto arguments = ArgumentsOf(Concat({u"v4.0/", compiler}), action, settings);
    FResponseFile = FFolder.File(u"pmresp.rsp");
    // The file is named by an argument with @ in front. Checking this ensures that the lines
    // returned come from the file that the compiler was told to read.
    EXPECT_THAT(arguments, Contains("@" + ToUtf8(FResponseFile)));
    return LinesOfFile(FResponseFile);
  }
  static std::vector<Text> LinesOfFile(const Text& path) {
    const Text content = TFileReader::LoadFromFile(path);
    const auto lines = SplitLines(content);
    return {lines.begin(), lines.end()};
  }
  Text FResponseFile;
};

}  // namespace

TEST_F(CompilersThreads, CSharpOptions) {
  // ElementsAre fixes the order too. Lists may be separated by commas or semicolons, and just the
  // entries with spaces are quoted. No /doc line is expected next to /incremental+, though DocFile
  // is set; the next run isn't incremental and has one.
  EXPECT_THAT(OptionsOf(u"csc.exe", u"Microsoft C# Compiler",
                        {{u"Files", u"a.cs;My File.cs"},
                         {u"References", u"a.dll, b.dll;c.dll"},
                         {u"LibLocations", u"my libs,/lib"},
                         {u"Incremental", u"True"},
                         {u"DocFile", u"doc.xml"},
                         {u"BaseAddress", u"0x1000"},
                         {u"LinkResources", u"a.resources=App.A,b c.resources"},
                         {u"RecurseDir", u"src"},
                         {u"RecurseFiles", u"*.cs"}}),
              ElementsAre(u"/checked-", u"/incremental+", u"/warn:4", u"/lib:\"my libs\",/lib",
                          u"/target:library", u"/reference:a.dll", u"/reference:b.dll", u"/reference:c.dll",
                          u"/debug:full",
                          u"/linkresource:a.resources,App.A", u"/linkresource:\"b c.resources\"",
                          u"/baseaddress:0x1000", u"/recurse:src/*.cs", u"a.cs", u"\"My File.cs\""));
  // The base address is left out for an Exe, as it matters to libraries.
  EXPECT_THAT(
      OptionsOf(u"csc.exe", u"Microsoft C# Compiler",
                {{u"Files", u"a.cs"},
                 {u"DocFile", u"doc.xml"},
                 {u"Target", u"Exe"},
                 {u"BaseAddress", u"0x1000"},
                 {u"FileAlign", u"fa512"},
                 {u"Debug", u"DebugOff"}}),
      ElementsAre(u"/filealign:512", u"/doc:doc.xml", u"/checked-", u"/warn:4", u"/target:exe", u"a.cs"));
  // The C# compiler ignores /noconfig within a response file, so it has to be an argument of its
  // own, and /nostdlib goes along with it.
  const TStandInTool compiler(FFolder.File(u"v4.0/csc.exe"));
  Run(u"Microsoft C# Compiler",
      {{u"Files", u"a.cs"}, {u"ProjectDir", FFolder.Path()}, {u"NoConfig", u"True"}, {u"NoSTDLib", u"True"}},
      true);
  EXPECT_THAT(compiler.Arguments(), ElementsAre("/noconfig", "/nostdlib", "@" + ToUtf8(FResponseFile)));
}

TEST_F(CompilersThreads, ListsMayHaveALineForEachEntry) {
  // A line break at the end adds no empty entry. Backslashes become slashes in paths, but the
  // resource name A\A after the equals sign is no path and stays as it is.
  EXPECT_THAT(OptionsOf(u"csc.exe", u"Microsoft C# Compiler",
                        {{u"Files", u"src\\a.cs\r\nb.cs\r\n"},
                         {u"References", u"lib\\a.dll\r\nb.dll"},
                         {u"Resources", u"a.bmp=A\\A\r\nb.bmp"},
                         {u"LibLocations", u"x\r\ny"},
                         {u"Defines", u"DEBUG\r\nTRACE\r\n"}}),
              ElementsAre(u"/checked-", u"/warn:4", u"/lib:x,y", u"/target:library", u"/reference:lib/a.dll",
                          u"/reference:b.dll", u"/debug:full", u"/define:DEBUG;TRACE",
                          u"/resource:a.bmp,A\\A", u"/resource:b.bmp", u"src/a.cs", u"b.cs"));
  // Visual Basic separates its constants with commas, where C# has semicolons.
  const Settings basic{{u"Files", u"a.vb"}, {u"Defines", u"A=1\r\nB"}};
  EXPECT_THAT(OptionsOf(u"vbc.exe", u"Microsoft VB.NET Compiler", basic), Contains(u"/define:A=1,B"));
}

TEST_F(CompilersThreads, TheFolderMayBeRelative) {
  const Text folder = Path::Relative(FFolder.Path(), {});
  ASSERT_FALSE(Path::IsAbsolute(folder));
  // The check is in OptionsOf: the argument must still be the path that FFolder gives, not the
  // relative one.
  OptionsOf(u"csc.exe", u"Microsoft C# Compiler", {{u"Files", u"a.cs"}, {u"ProjectDir", folder}});
}

TEST_F(CompilersThreads, OnlyTheOwnerReadsSecrets) {
  FProject->Define(u"Key", u"hush", TVariableType::btPassword);
  // The first run creates the file without a secret, so the second finds it in place and still has
  // to restrict who may read it.
  for (TextView defines : {u"A", u"%Key%"})
    OptionsOf(u"csc.exe", u"Microsoft C# Compiler", {{u"Files", u"a.cs"}, {u"Defines", Text(defines)}});
  EXPECT_TRUE(IsForOwnerAlone(FResponseFile));
}

TEST_F(CompilersThreads, ResourcesAreNamedAfterTheRootNamespace) {
  // A .resources file is passed without a name. Other files are named after the namespace and
  // their path, so img\b.bmp becomes App.img.b.bmp, while a name that is given, such as Mine, gets
  // nothing in front.
  EXPECT_THAT(
      OptionsOf(u"vbc.exe", u"Microsoft VB.NET Compiler",
                {{u"Files", u"a.vb"},
                 {u"RootNameSpace", u"App"},
                 {u"TargetCF", u"True"},
                 {u"OptionCompare", u"OptCompareText"},
                 {u"Resources", u"a.resources,img\\b.bmp,c.bmp=Mine"}}),
      IsSupersetOf({u"/netcf", u"/optioncompare:text", u"/rootnamespace:App", u"/resource:a.resources",
                    u"/resource:img/b.bmp,App.img.b.bmp", u"/resource:c.bmp,Mine"}));
}

TEST_F(CompilersThreads, JSharpHasAFileOfAssociations) {
  constexpr TextView action = u"Microsoft J# Compiler";
  // This second response file is written only if there are associations, and the main one then
  // refers to it.
  const Text list = FFolder.File(u"jcpa.rsp");
  EXPECT_THAT(OptionsOf(u"vjc.exe", action, {{u"Files", u"a.jsl"}}),
              ElementsAre(u"/warn:4", u"/target:library", u"/debug:full", u"a.jsl"));
  EXPECT_FALSE(FileSystem::FileExists(list));
  EXPECT_THAT(OptionsOf(u"vjc.exe", action, {{u"Files", u"a.jsl"}, {u"JCPA", u"com.a=A"}}),
              Contains(Concat({u"/jcpa:@\"", list, u"\""})));
  EXPECT_THAT(LinesOfFile(list), ElementsAre(u"com.a=A"));
  OptionsOf(u"vjc.exe", action, {{u"Files", u"a.jsl"}});
  // With KeepResponseFile off, both files have to go even when the compiler fails.
  const TStandInTool compiler(FFolder.File(u"v4.0/vjc.exe"), u"exit 1");
  Run(action,
      {{u"Files", u"a.jsl"},
       {u"JCPA", u"com.a=A"},
       {u"ProjectDir", FFolder.Path()},
       {u"KeepResponseFile", u"False"}},
      false);
  EXPECT_FALSE(FileSystem::FileExists(list));
  EXPECT_FALSE(FileSystem::FileExists(FResponseFile));
}

// Both compilers are started before either of them reads its options.
TEST_F(CompilersThreads, RunSideBySideInOneFolder) {
  // Each process leaves a mark named after its process number and waits until there are two, then
  // prints the last line of its response file, which is the source. With one shared file both
  // would print the same name. If the second process never started, the first would wait for ever.
  const TStandInTool compiler(
      FFolder.File(u"v4.0/csc.exe"),
      u"touch \"$0-$$\"; until [ $(ls \"$0\"-* | wc -l) = 2 ]; do sleep 0.01; done; tail -n 1 \"${1#@}\"");
  const auto build = [this](TextView source) {
    return New(u"Microsoft C# Compiler", {{u"Files", Text(source)}, {u"ProjectDir", FFolder.Path()}});
  };
  const auto a = build(u"a.cs"), b = build(u"b.cs");
  std::vector<Text> messages;
  std::thread other([&] { messages = Run(a, true); });
  EXPECT_THAT(Run(b, true), Contains(u"I b.cs"));
  // The other thread writes to messages, so they may be read only after this.
  other.join();
  EXPECT_THAT(messages, Contains(u"I a.cs"));
}

TEST_F(CompilersThreads, ErrorsAndWarningsAreCounted) {
  const Text folder = FFolder.Path();
  // The error without a position isn't counted, which leaves one error and one warning. The script
  // exits with 0, and that decides on success, whatever errors it has printed.
  const TStandInTool cSharp(
      FFolder.File(u"v4.0/csc.exe"),
      u"echo 'a.cs(1,2): error CS1: x'; echo 'error CS2: no file'; echo 'a.cs(3,4): warning CS3: y'");
  EXPECT_THAT(
      Run(u"Microsoft C# Compiler", {{u"Files", u"a.cs"}, {u"ProjectDir", folder}}, true),
      IsSupersetOf({u"metric Compiler/Warnings=1", u"metric Compiler/Errors=1", u"S Project Compiled OK."}));
  // Output on the error stream is sorted into warnings in the same way.
  const TStandInTool mono(FFolder.File(u"v4.0/csc.exe"), u"echo 'a.cs(3,4): warning CS3: y' >&2");
  EXPECT_THAT(Run(u"Microsoft C# Compiler", {{u"Files", u"a.cs"}, {u"ProjectDir", folder}}, true),
              Contains(u"W a.cs(3,4): warning CS3: y"));
  // Visual Basic gives only the line and puts a space before the colon, which must count as well.
  const TStandInTool basic(FFolder.File(u"v4.0/vbc.exe"), u"echo 'a.vb(1) : error BC1: x'; exit 1");
  EXPECT_THAT(Run(u"Microsoft VB.NET Compiler", {{u"Files", u"a.vb"}, {u"ProjectDir", folder}}, false),
              IsSupersetOf({u"metric Compiler/Warnings=0", u"metric Compiler/Errors=1"}));
}

TEST_F(CompilersThreads, WhatCantBeCompiledIsTold) {
  constexpr TextView action = u"Microsoft C# Compiler";
  EXPECT_THAT(Run(action, {{u"ProjectDir", FFolder.Path()}}, false), Contains(u"E No Files to Compile!"));
  EXPECT_THAT(
      Run(action, {{u"ProjectDir", FFolder.File(u"none")}, {u"Files", u"a.cs"}}, false),
      Contains(Concat({u"E Could not create the response file: ", FFolder.File(u"none/pmresp.rsp")})));
  // A line break would start a new line in the response file, and /unsafe would then be taken for
  // an option.
  const Settings lines{
      {u"ProjectDir", FFolder.Path()}, {u"Files", u"a.cs"}, {u"OutputFile", u"o.exe\r\n/unsafe"}};
  EXPECT_THAT(Run(action, lines, false), Contains(u"E Output File can't have several lines"));
}

TEST(CompilerDialogs, ResourcesAreEditedInATable) {
  Text list = u"a.resources=Res.A,b.resources";
  // Accepting the dialog without a change must give back the same list.
  AssignShowDialogMethod([](TDialog&) { return true; });
  EditResourceList(list, {}, {});
  EXPECT_EQ(list, u"a.resources=Res.A,b.resources");
  // The controls are reached by position: the table, then the button that adds a row, then the one
  // that removes the selected row. The added row is the third, hence index 2.
  AssignShowDialogMethod([](TDialog& dialog) {
    TControl& table = *dialog.Controls[0];
    dialog.Controls[1]->ButtonClick();
    AssignSelectPathMethod([](const TPathDialog&) { return u"c.resources"; });
    table.CellButtonClick(2);
    AssignSelectPathMethod({});
    table.SetSelectedRow(0);
    dialog.Controls[2]->ButtonClick();
    return true;
  });
  EditResourceList(list, {}, {});
  EXPECT_EQ(list, u"b.resources,c.resources");
  AssignShowDialogMethod({});
}

TEST(CompilerDialogs, ACodePageHasToBeChosen) {
  Text codePage = u"1250", told;
  int shown = 0;
  AssignShowMessageMethod([&](TextView, TextView text, bool) { return told = text, TAnswer::Yes; });
  // The first time, the dialog is accepted as it is, which brings the message and shows it again.
  // The second time an entry is chosen, of which only the number in front is kept.
  AssignShowDialogMethod([&](TDialog& dialog) {
    if (shown++ > 0) dialog.Controls[0]->SetText(u"1252 - ANSI - Latin I");
    return true;
  });
  PickCodePage(codePage);
  EXPECT_EQ(codePage, u"1252");
  EXPECT_EQ(told, u"Please select a code page.");
  // The functions outlast the test and refer to its local variables, so they have to be reset
  // before it ends.
  AssignShowDialogMethod({});
  AssignShowMessageMethod({});
}
