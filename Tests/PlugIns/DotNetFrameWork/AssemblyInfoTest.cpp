/*
 * Runs the action that updates assembly attributes in source files, and the one that reads them
 * into a property set, and compares files and messages with what is expected. The first fixture
 * runs a single action on a file that it has just written and returns the bytes that result. The
 * second loads the text of a whole outline, so that property sets and scripts can take part.
 * Messages are compared as lines that begin with a letter for their kind, such as W for a warning
 * or E for an error.
 */
#include "PlugIns/PackageOutlineTest.h"
#include "PlugIns/PackageTest.h"

#include "Core/Actions/ActionEditing.h"

using namespace Orvane;
using testing::Contains;
using testing::Not;

namespace {

class AssemblyInfo : public TPackageTest {
protected:
  // What becomes of a source with this content.
  Bytes Update(TextView name, BytesView content, Settings settings, bool expected = true) {
    // An entry that the caller has given under this name would be kept, as emplace doesn't
    // replace. The file is written in either case, since the argument is evaluated first.
    settings.emplace(u"Selection", FFolder.File(name, content));
    FMessages = Run(u"AssemblyInfo Updater", settings, expected);
    return FileSystem::ReadFile(FFolder.File(name));
  }
  // The messages of the last Update, for tests that check the log after the content.
  std::vector<Text> FMessages;
};

}  // namespace

TEST_F(AssemblyInfo, GetsNewValuesAndKeepsAllElse) {
  struct TCase {
    TextView File, Attributes;
    BytesView Before, After;
  };
  const TCase cases[] = {
      {u"a.cs", u"AssemblyVersion=\"2.1.0.0\"", "using X;\n\t[assembly: AssemblyVersion( \"1.0.*\" )]  // ours",
       "using X;\n\t[assembly: AssemblyVersion( \"2.1.0.0\" )]  // ours"},
      {u"a.cs", u"AssemblyVersion=2\r\nAssemblyTitle=T",
       "[assembly: AssemblyTitleAttribute(\"a) \\\" // b\")] [assembly: AssemblyVersion(\"1\")]",
       "[assembly: AssemblyTitleAttribute(\"T\")] [assembly: AssemblyVersion(\"2\")]"},
      {u"a.cs", u"A=C:\\New\r\nB=x\r\nC=false",
       "[assembly: A(@\"C:\\\")]\r\n[assembly: B(\"y\")]\r[assembly: C(true)]\n\n",
       "[assembly: A(@\"C:\\New\")]\r\n[assembly: B(\"x\")]\r[assembly: C(false)]\n\n"},
      {u"a.vb", u"AssemblyCompany=Ann's", "<Assembly: AssemblyCompany(\"Bob's\")> ' Bob\r\n",
       "<Assembly: AssemblyCompany(\"Ann's\")> ' Bob\r\n"},
      {u"a.pas", u"AssemblyTitle=New", "[assembly: AssemblyTitle('It''s (old')]",
       "[assembly: AssemblyTitle('New')]"},
      {u"a.cs", u"A=\"The \"new\" C:\\\"\r\nB=a \\\"b\\\"\r\nC=c \"d\" \"\"e",
       "[assembly: A(\"\")][assembly: B(\"\")][assembly: C(@\"\")]",
       "[assembly: A(\"The \\\"new\\\" C:\\\\\")][assembly: B(\"a \\\"b\\\"\")]"
       "[assembly: C(@\"c \"\"d\"\" \"\"e\")]"},
      {u"a.cs", u"A=HOME\\user\r\nB=\\x41\\uABC", "[assembly: A(\"\")][assembly: B(\"\")]",
       "[assembly: A(\"HOME\\\\user\")][assembly: B(\"\\x41\\\\uABC\")]"},
      {u"a.cs", u"A=1\r\nSystem.Reflection.B=2",
       "[assembly: System.Reflection.AAttribute(\"\")][assembly: B(\"\")]",
       "[assembly: System.Reflection.AAttribute(\"1\")][assembly: B(\"2\")]"},
      {u"a.pas", u"A=\"It's\"", "[assembly: A('')]", "[assembly: A('It''s')]"},
      {u"a.cpp", u"AssemblyTitle=New", "[assembly:AssemblyTitle(\"\")];", "[assembly:AssemblyTitle(\"New\")];"},
      {u"a.fs", u"A=\"\"\r\nB=", "[<assembly: A(null)>][<assembly: B(0)>]",
       "[<assembly: A(\"\")>][<assembly: B()>]"},
  };
  // Everything around the value stays byte for byte, including comments, spaces and mixed line
  // ends. Names match with or without a namespace or the ending Attribute: A=1 reaches
  // System.Reflection.AAttribute, and System.Reflection.B=2 reaches B. A value given without
  // quotes keeps those in the source, so 2 becomes "2", while true becomes a bare false. An
  // explicit "" replaces null with an empty string, and an empty value leaves B().
  for (auto& [file, attributes, before, after] : cases)
    EXPECT_EQ(Update(file, before, {{u"Attributes", Text(attributes)}}), after);
}

TEST_F(AssemblyInfo, GetsTheAttributesItLacksInARegion) {
  struct TCase {
    TextView File;
    BytesView Before, After;
  };
  // An attribute inside a line comment doesn't count as present, so the first case still gets its
  // region. Line ends follow the file, with CRLF where it has none. In Delphi sources the region
  // goes below the heading and not to the end, because the compiler ignores what comes after the
  // final "end.".
  const TCase cases[] = {
      {u"a.cs", "// [assembly: A(\"1\")]\n",
       "// [assembly: A(\"1\")]\n\n#region Assembly Information Added By Pellmar\n"
       "[assembly: A(\"2\")]\n#endregion\n"},
      {u"a.vb", "x",
       "x\r\n#region \"Assembly Information Added By Pellmar\"\r\n<assembly: A(\"2\")>\r\n#end region\r\n"},
      {u"a.java", "x",
       "x\r\n// Assembly Information Added By Pellmar\r\n/** @assembly A(\"2\") */\r\n"
       "// End Assembly Information Added By Pellmar\r\n"},
      {u"a.dpk", "package P;\nend.\n",
       "package P;\n{$REGION 'Program/Assembly Information Added By Pellmar'}\n"
       "[assembly: A('2')]\n{$ENDREGION}\n\n"
       "end.\n"},
      {u"a.dpr", "program P;\n  [assembly: B('1')]\nend.\n",
       "program P;\n{$REGION 'Program/Assembly Information Added By Pellmar'}\n"
       "[assembly: A('2')]\n{$ENDREGION}\n\n"
       "  [assembly: B('1')]\nend.\n"},
      {u"a.pas", "unit P;\nimplementation\nend.",
       "unit P;\n{$REGION 'Program/Assembly Information Added By Pellmar'}\n[assembly: A('2')]\n{$ENDREGION}\n\n"
       "implementation\nend."},
  };
  for (auto& [file, before, after] : cases) {
    EXPECT_EQ(Update(file, before, {{u"Attributes", u"A=\"2\""}}), after);
    EXPECT_EQ(Update(file, after, {{u"Attributes", u"A='2'"}}), after) << "once is enough";
    // With UpdateOnly a lacking attribute is no reason to touch the file.
    EXPECT_EQ(Update(file, before, {{u"Attributes", u"A=\"2\""}, {u"UpdateOnly", u"True"}}), before);
  }
}

TEST_F(AssemblyInfo, TellsWhatNoFileHas) {
  FFolder.File(u"a.cs", "[assembly: A(\"1\")]");
  FFolder.File(u"b.cs", "[assembly: B(\"1\")]");
  const auto messages = Run(u"AssemblyInfo Updater",
                            {{u"Selection", FFolder.File(u"*.cs")},
                             {u"Attributes", u"A=\"2\"\r\nB=\"2\"\r\nC=\"2\""},
                             {u"UpdateOnly", u"True"}},
                            true);
  // A and B are each absent from one of the two files, which earns no warning. C is absent from
  // both and is told once for the whole run, not once for each file.
  EXPECT_THAT(messages, testing::Contains(u"W C is set nowhere: no file has it, and UpdateOnly adds none"));
  EXPECT_EQ(std::ranges::count_if(messages, [](auto& line) { return line.starts_with(u"W"); }), 1);
}

TEST_F(AssemblyInfo, KeepsItsEncoding) {
  const std::tuple<Bytes, TextView, Bytes> cases[] = {
      {"\xEF\xBB\xBF\xC3\xA9[assembly: A(\"1\")]", u"\u03A9", "\xEF\xBB\xBF\xC3\xA9[assembly: A(\"\xCE\xA9\")]"},
      {"\xE9[assembly: A(\"1\")]", u"\u00A9", "\xE9[assembly: A(\"\xA9\")]"},  // the ANSI code page
      {"[assembly: A(\"1\")]", u"\u00A9", "[assembly: A(\"\xC2\xA9\")]"}};
  for (auto& [before, value, after] : cases)
    EXPECT_EQ(Update(u"a.cs", before, {{u"Attributes", Concat({u"A=", value})}}), after);

  const Bytes ansi = "\xE9[assembly: A(\"1\")]";
  // Omega can't be written in that code page. The run fails and the file keeps its bytes, rather
  // than getting some other character in its place.
  EXPECT_EQ(Update(u"a.cs", ansi, {{u"Attributes", u"A=\u03A9"}}, false), ansi);
}

TEST_F(AssemblyInfo, IsBackedUpFirst) {
  Update(u"a.cs", "[assembly: A(\"1\")]", {{u"Attributes", u"A=2"}});
  EXPECT_EQ(FileSystem::ReadFile(FFolder.File(u"a.cs.bak")), "[assembly: A(\"1\")]");
  // The mask also matches a.cs.bak from the first run. The backup has to end up with 2, the value
  // just before this run, and not with 3.
  Run(u"AssemblyInfo Updater", {{u"Selection", FFolder.File(u"a.*")}, {u"Attributes", u"A=3"}}, true);
  EXPECT_EQ(FileSystem::ReadFile(FFolder.File(u"a.cs.bak")), "[assembly: A(\"2\")]") << "backups aren't updated";
  Update(u"b.cs", "[assembly: A(\"1\")]", {{u"Attributes", u"A=2"}, {u"BackupFiles", u"False"}});
  EXPECT_FALSE(FileSystem::FileExists(FFolder.File(u"b.cs.bak")));
}

TEST_F(AssemblyInfo, IsFoundByAMaskAndMustBeWritable) {
  FileSystem::CreateDirectories(FFolder.File(u"sub"));
  const Text first = FFolder.File(u"AssemblyInfo.cs", "[assembly: A(1)]");
  // The subfolder's file is empty, so the attribute is added there instead of updated. That is why
  // its content is searched for the line below and not compared as a whole.
  const Text second = FFolder.File(u"sub/AssemblyInfo.cs", "");
  const Settings settings{
      {u"Selection", FFolder.File(u"Assembly*.cs")}, {u"Recurse", u"True"}, {u"Attributes", u"A=2"}};
  Run(u"AssemblyInfo Updater", settings, true);
  EXPECT_EQ(FileSystem::ReadFile(first), "[assembly: A(2)]");
  EXPECT_THAT(FileSystem::ReadFile(second), testing::HasSubstr("[assembly: A(2)]"));

  // The same settings have just succeeded, so the attribute of the file is what makes this run
  // fail.
  FileSystem::SetAttributes(first, {TFileAttribute::faReadOnly});
  EXPECT_THAT(Run(u"AssemblyInfo Updater", settings, false),
              Contains(Concat({u"E File : ", first, u"- is read only!"})));
  FProject->Define(u"Empty", {});
  // An empty variable and a mask without matches are worth a warning each, but the run succeeds.
  // The blank line between them adds no message of its own, which ElementsAre would notice.
  EXPECT_THAT(Run(u"AssemblyInfo Updater", {{u"Selection", u"%Empty%\r\n\r\n" + FFolder.File(u"*.vb")}}, true),
              testing::ElementsAre(u"W No file is updated: %Empty% is empty",
                                   Concat({u"W No file is updated: none is named ", FFolder.File(u"*.vb")})));
  EXPECT_THAT(Run(u"AssemblyInfo Updater", {{u"Attributes", u"A=1"}}, true),
              testing::ElementsAre(u"W No file is updated: Selection is empty"));
  // A plain name, unlike a mask, promises a file, so its absence is an error.
  const Text missing = FFolder.File(u"none.cs");
  EXPECT_THAT(Run(u"AssemblyInfo Updater", {{u"Selection", missing}}, false),
              Contains(Concat({u"E File : ", missing, u"- does not exist!"})));
}

TEST_F(AssemblyInfo, ShowsNoSecrets) {
  FProject->Define(u"Key", u"hush", TVariableType::btPassword);
  // The secret does have to reach the file. The text up to and including the opening quote,
  // [assembly: A(", has 14 characters, so the value starts at index 14.
  EXPECT_EQ(Update(u"a.cs", "[assembly: A(\"1\")]", {{u"Attributes", u"A=%Key%\r\nB=\"%Key%\""}}).find("hush"),
            14u);
  // Covers the unquoted use in A as well as the quoted one in B, which is added to the file.
  EXPECT_THAT(FMessages, Not(Contains(testing::ResultOf([](const Text& line) { return ToUtf8(line); },
                                                        testing::HasSubstr("hush")))));
}

TEST_F(AssemblyInfo, FollowsRenamedVariables) {
  // Both ways to refer to a variable are renamed. OldOne merely begins with the old name and has
  // to stay.
  auto action = New(u"AssemblyInfo Updater", {{u"Attributes", u"A=%Old%.$(Old).%OldOne%"}});
  dynamic_cast<IActionRenameVariableReferences&>(*action).RenameVariableReference(TStrings{u"Old=New"});
  // The rewritten list ends with a line break that the setting didn't have.
  EXPECT_EQ(ValueOf(action, u"Attributes"), u"A=%New%.$(New).%OldOne%\r\n");
}

// ---- With property sets and scripts, which want a whole project ----

namespace {

class AssemblyInfoThreads : public TPackageOutlineTest {
protected:
  // Writes the file and returns its path, so a call can stand within the text of an action. A
  // later call replaces the content for whatever runs next.
  Text File(BytesView content) { return FFolder.File(u"a.cs", content); }
  Bytes Content() { return FileSystem::ReadFile(FFolder.File(u"a.cs")); }

  // Runs an action on the file, beside a set of versions.
  std::vector<Text> RunWithSet(TextView set, TextView action) {
    // The order matters: V has to be defined before the action can use it, and its values are
    // logged last, so that they show what the action has put into it.
    return Messages(Concat({u"action.propertyset.define PropertySetName=V\n  propertyset.dotnet.info ", set, u"\n",
                            action, u"\naction.propertyset.logvalues PropertySetName=V"}));
  }
};

}  // namespace

TEST_F(AssemblyInfoThreads, TakesVersionsFromAPropertySet) {
  // Attributes asks for version 9 while the set supplies one too. The set wins, and the warning
  // below tells of the clash.
  const Text action = Concat({u"tpmassemblyinfoupdateraction PropertySetForVersion=V UpdateAssemblyVersion=True "
                              u"UpdateAssemblyFileVersion=True Attributes=AssemblyVersion=9 Selection=",
                              File("[assembly: AssemblyVersion(\"0\")][assembly: AssemblyFileVersion(\"0\")]")});
  EXPECT_THAT(RunWithSet(u"MajorVersion=1 MinorVersion=2 BuildVersion=3 RevisionVersion=4", action),
              Contains(Starts(u"W Warning: AssemblyVersion is specified as an attribute to update")));
  EXPECT_EQ(Content(), "[assembly: AssemblyVersion(\"1.2.3.4\")][assembly: AssemblyFileVersion(\"1.2.3.4\")]");
  // File isn't called again, so this run works on what the first one left. Numbers that aren't
  // given count as 0, hence 5.0.0.0. With the link off, the file version takes nothing from
  // MajorVersion and becomes 0.7.0.0.
  RunWithSet(u"LinkFileVersion=False FileMinorVersion=7 MajorVersion=5", action);
  EXPECT_EQ(Content(), "[assembly: AssemblyVersion(\"5.0.0.0\")][assembly: AssemblyFileVersion(\"0.7.0.0\")]");
}

TEST_F(AssemblyInfoThreads, IsReadIntoAPropertySet) {
  // Ends with the equals sign because the path that File returns is appended directly.
  const Text action = u"tassemblyinfotopropsetaction PropertySetName=V AssemblyInfoPath=";
  const auto messages =
      RunWithSet(u"Title=x", action + File("[assembly: AssemblyVersion(\"1.2.3.4\")]\n"
                                           "[assembly: AssemblyTitleAttribute(\"T\")]\n"
                                           "[assembly: System.Reflection.AssemblyCompany(\"C\")]"));
  EXPECT_TRUE(Succeeded);
  EXPECT_THAT(messages, Contains(u"I Property RevisionVersion is set to 4"));
  EXPECT_THAT(messages, Contains(u"I Property Title is set to \"T\""));
  // Contains compares whole lines, so Company is expected to have no value here, although the
  // source has that attribute with its namespace in front.
  EXPECT_THAT(messages, Contains(u"I Property Company is set to "));

  // An incomplete version, an unreadable one, none at all and a lack of properties each have their
  // own message. The settings relax one check at a time: FailIncompleteVersion=False puts 0 for
  // the missing revision, and with an empty file it lets the run get as far as the check for
  // properties. FailNoProperties=False turns that last error into a warning.
  const std::tuple<BytesView, TextView, TextView> cases[] = {
      {"[assembly: AssemblyVersion(\"1.2.*\")]",
       {},
       u"E Failing because AssemblyVersion string is not a complete version number : \"1.2.*\""},
      {"[assembly: AssemblyVersion(\"1.2.*\")]", u" FailIncompleteVersion=False",
       u"I Setting RevisionVersion to \"0\""},
      {"[assembly: AssemblyVersion(\"one\")]", {}, u"E Unable to parse AssemblyVersion string : \"one\""},
      {"[assembly: AssemblyFileVersion(\"1.2.3.4\")]", {}, u"E No AssemblyVersion attribute was found."},
      {"", u" FailIncompleteVersion=False", u"E No properties were found to update."},
      {"", u" FailIncompleteVersion=False FailNoProperties=False",
       u"W Warning : No properties were found to update."}};
  for (auto& [content, settings, message] : cases)
    EXPECT_THAT(RunWithSet(u"Title=x", Concat({action, File(content), settings})), Contains(message));
}

TEST_F(AssemblyInfoThreads, ScriptsDecideToo) {
  // The paragraph sign separates lines within a value, so A and B are two entries.
  Load(Concat({u"tpmassemblyinfoupdateraction Attributes=A=1¶B=1 Selection=",
               File("[assembly: A(\"0\")][assembly: C(\"0\")]")}));
  TPMAction& action = *Project->GetActionLists()->GetStartActionList()->GetRootAction()->GetChildAction(0);
  // Changes the list before the file is updated: B, which the file lacks, is no longer added, and
  // D is added instead.
  SetScript(action, u"OnProcessFile", u"AssemblyInfo.RemoveEntry('B'); AssemblyInfo.AddEntry('D', 'x', true);");
  // Also reaches C, which isn't in Attributes. The script sees the value with its quotes, so "0"
  // has length 3 and the result is c3, which is then written within quotes.
  SetScript(action, u"OnProcessEntry", u"if (EntryName == 'C') EntryValue = 'c' + EntryValue.length;");
  const auto messages = Run();
  EXPECT_TRUE(Succeeded) << ToUtf8(Join(messages, u"\n"));
  EXPECT_EQ(Content(),
            "[assembly: A(\"1\")][assembly: C(\"c3\")]\r\n#region Assembly Information Added By Pellmar\r\n"
            "[assembly: D(\"x\")]\r\n#endregion\r\n");
}
