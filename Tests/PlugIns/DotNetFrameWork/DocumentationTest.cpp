/*
 * Checks the command lines that the NDoc and Sandcastle actions give to their tools, and the
 * property pages on which the NDoc and MRefBuilder actions are edited. The tools are scripts that
 * record their arguments, and SetUp makes the program look for them in the test's own folder.
 * Tests of pages call the controls directly and replace the dialogs for paths, questions and
 * editing by functions, which are reset after use.
 */
#include "PlugIns/PackageTest.h"
#include "PlugIns/StandInTool.h"

#include "Core/Options/OptionsService.h"
#include "Core/ProjectObjects/FileSets/FileSet.h"
#include "Forms/Dialog.h"
#include "Forms/PropertyPage.h"
#include "Runtime/Environment.h"

using namespace Orvane;
using testing::Contains;
using testing::ElementsAre;

namespace {

class DocumentationThreads : public TPackageTest {
protected:
  void SetUp() override {
    // Comes before the options are loaded, so that what they take from this variable already leads
    // to the test's folder.
    Environment::Set(u"PROGRAMFILES", FFolder.Path());
    OptionsService()->LoadOptions();
    auto options = OptionsService()->GetOptions(u"Help Compilers", u"NDoc");
    // NDoc lies in a folder of its own, so its location is set explicitly.
    options->GetClass().PropertyNamed(u"NDoc13Location").SetText(*options, FNDoc.GetPath());
  }
  void TearDown() override { Environment::Remove(u"PROGRAMFILES"); }

  // A whole path: tools are started in other folders than ours.
  static std::string Whole(TextView path) { return ToUtf8(Path::Absolute(path)); }
  static Text InSandcastle(TextView name) { return Concat({u"Sandcastle/ProductionTools/", name}); }
  std::vector<std::string> ArgumentsOfNDoc(Settings settings) {
    // Replaces any version that a caller gives, because SetUp sets the location for this one
    // alone.
    settings[u"NDocVersion"] = u"NDoc13";
    Run(u"NDoc", settings, true);
    return FNDoc.Arguments();
  }

  // The tool fails if it is started in its own folder, where relative paths would lead elsewhere.
  TStandInTool FNDoc{FFolder.File(u"tools/NDocConsole.exe"), u"test ! -e NDocConsole.exe"};
  TStandInTool FReflector{FFolder.File(InSandcastle(u"MRefBuilder.exe"))};
  TStandInTool FAssembler{FFolder.File(InSandcastle(u"BuildAssembler.exe"))};
  TStandInTool FTransformer{FFolder.File(InSandcastle(u"XslTransform.exe"))};
};

}  // namespace

TEST_F(DocumentationThreads, NDocGetsWhatItsModeNeeds) {
  // With a project file, the documenter's own properties are left out: Title is set here but isn't
  // passed.
  EXPECT_THAT(ArgumentsOfNDoc({{u"ProjectFile", u"my.ndoc"},
                               {u"Documenter", u"docMSDN"},
                               {u"MSDNProps", u"Title=Left to the project"},
                               {u"Verbose", u"True"}}),
              ElementsAre("-documenter=MSDN", "-project=" + Whole(u"my.ndoc"), "-verbose"));
  FProject->Define(u"Nothing", {});
  // The second line is dropped although it names an XML file, because its assembly is empty once
  // the variable is replaced. An XML file follows its assembly after a comma, and Version, which
  // has no value, isn't passed.
  EXPECT_THAT(ArgumentsOfNDoc({{u"NDocMode", u"ndocAssemblies"},
                               {u"Assemblies", u"a.dll=\r\n%Nothing%=x.xml\r\nb c.dll=b c.xml\r\nd.dll"},
                               {u"Documenter", u"docVSDotNet2003"},
                               {u"VSDotNet2003Props", u"Title=My Docs\r\nVersion="},
                               {u"NamespaceSummFile", u"names.txt"}}),
              ElementsAre(Whole(u"a.dll"), Whole(u"b c.dll") + "," + Whole(u"b c.xml"), Whole(u"d.dll"),
                          "-documenter=VS.NET_2003", "-Title=My Docs", "-namespacesummaries=names.txt"));
  // The slash at the end has to go, also where a depth is appended after a comma.
  const Text folder = FFolder.Path() + u"/";
  EXPECT_THAT(ArgumentsOfNDoc({{u"NDocMode", u"ndocFindAssemblies"}, {u"FindDirectory", folder}}),
              ElementsAre("-recurse=" + ToUtf8(FFolder.Path())));
  EXPECT_THAT(ArgumentsOfNDoc(
                  {{u"NDocMode", u"ndocFindAssemblies"}, {u"FindDirectory", folder}, {u"MaximumDepth", u"2"}}),
              ElementsAre("-recurse=" + ToUtf8(FFolder.Path()) + ",2"));
}

TEST_F(DocumentationThreads, StoredSettingsGainThoseThatTheyLack) {
  // OfAPlugIn is a setting that the action doesn't know. It has to be kept, in its place, with the
  // lacking ones added behind it.
  auto action = New(u"NDoc", {{u"LaTeXProps", u"Title=Mine\r\nOfAPlugIn=1"}});
  action->Loaded();
  const Text settings = ValueOf(action, u"LaTeXProps");
  EXPECT_THAT(settings, Starts(u"Title=Mine\r\nOfAPlugIn=1\r\nOutputDirectory=\r\n"));
  // The count would be higher if Title, which is stored already, were added once more.
  EXPECT_EQ(SplitLines(settings).size(), 45u);
}

TEST_F(DocumentationThreads, TheDocumenterPageFollowsTheVersion) {
  // The documenter page learns the chosen version from another page, which it reaches through its
  // owner. This is the least owner that can offer both.
  struct TPages : IPropertyPageOwner {
    Ref<IPropertyPage> GetPage(int32_t index) override { return Pages.at(size_t(index)); }
    int32_t GetPageCount() override { return int32_t(Pages.size()); }
    std::vector<Ref<IPropertyPage>> Pages;
  } pages;
  auto action = New(u"NDoc", {{u"NDocVersion", u"NDoc13"}, {u"Documenter", u"docMSDN2003"}});
  pages.Pages = {PageOf(action, 0), PageOf(action, 1)};
  auto& versions = dynamic_cast<TPropertyPage&>(*pages.Pages[0]);
  auto& documenters = dynamic_cast<TPropertyPage&>(*pages.Pages[1]);
  documenters.SetOwner(&pages);
  TControl& choice = documenters.Find(u"Documenter");
  TControl& settings =
      documenters.Find(u"Documenter properties (these have no effect if using an NDoc project file)");

  settings.SetCell(0, 1, u"out");  // is kept while others are shown
  // Each documenter has its own table: XML begins with OutputFile, MSDN 2003 with OutputDirectory.
  // Switching away and back must not lose the cell that was typed.
  choice.SetText(u"XML");
  EXPECT_EQ(settings.GetRows()[0][0], u"OutputFile");
  choice.SetText(u"MSDN 2003");
  EXPECT_EQ(settings.GetRows()[0][1], u"out");

  versions.Find(u"1.2").SetChecked(true);
  // The page notices the other version only now. Its documenter isn't offered for 1.2, so the
  // choice falls back to unspecified, but the properties typed for it are still written.
  documenters.OnPageActivate();
  EXPECT_EQ(choice.GetText(), u"<unspecified>");
  EXPECT_FALSE(settings.IsEnabled);
  documenters.WriteActionData(action);
  EXPECT_EQ(ValueOf(action, u"Documenter"), u"docDefault");
  EXPECT_THAT(ValueOf(action, u"MSDN2003Props"), Starts(u"OutputDirectory=out\r\n"));
}

TEST_F(DocumentationThreads, AssembliesAreEditedInADialog) {
  // Lies beside the assembly that is chosen below, so the dialog can fill in the documentation
  // file without asking for it.
  FileSystem::Save(FFolder.File(u"a.xml"), {});
  auto action = New(u"NDoc", {{u"Assemblies", u"old.dll"}});
  auto page = PageOf(action);
  auto& controls = dynamic_cast<TPropertyPage&>(*page);
  // Has to be set before Add is clicked, as the button within the dialog asks for the path at
  // once.
  AssignSelectPathMethod([&](const TPathDialog&) { return FFolder.File(u"a.dll"); });
  AssignShowDialogMethod([](TDialog& dialog) { return dialog.Controls[0]->ButtonClick(), true; });
  controls.Find(u"Add").ButtonClick();
  AssignSelectPathMethod({});
  AssignShowDialogMethod({});
  TControl& list = controls.Find(u"Assemblies");
  // Row 0 is still old.dll. The list shows the bare name of the XML file, whereas the stored value
  // has its whole path.
  EXPECT_EQ(list.GetRows()[1][0], FFolder.File(u"a.dll") + u" (a.xml)");
  list.SetSelectedRow(0);
  // Remove asks first, and this answers the question.
  AssignShowMessageMethod([](TextView, TextView, bool) { return TAnswer::Yes; });
  controls.Find(u"Remove").ButtonClick();
  AssignShowMessageMethod({});
  page->WriteActionData(action);
  EXPECT_EQ(ValueOf(action, u"Assemblies"), Concat({FFolder.File(u"a.dll"), u"=", FFolder.File(u"a.xml"), CrLf}));
}

TEST_F(DocumentationThreads, SandcastleReadsAssemblies) {
  const Text output = FFolder.File(u"out.xml");
  Run(u"SandCastle - MRefBuilder",
      {{u"Assemblies", u"a.dll\r\nb c.dll"}, {u"DependencyAssemblies", u"d.dll"}, {u"OutputFile", output}}, true);
  // A name with a space is one argument and needs no quotes.
  EXPECT_THAT(FReflector.Arguments(),
              ElementsAre("a.dll", "b c.dll", "/dep:d.dll", "/out:" + ToUtf8(output), "/internal-"));

  const std::pair<Settings, Text> withoutInput[] = {
      {{{u"UseInputFileSet", u"True"}, {u"InputFileSetName", u"Missing"}},
       u"E There is no FileSetObject named Missing"},
      {{{u"Assemblies", u""}}, u"E One or more input assemblies must be specified"}};
  // Copied and not bound by reference, because the output file is added to settings that are const
  // in the array.
  for (auto [settings, complaint] : withoutInput) {
    settings[u"OutputFile"] = output;
    EXPECT_THAT(Run(u"SandCastle - MRefBuilder", settings, false), Contains(complaint));
  }
}

TEST_F(DocumentationThreads, SandcastleTransformsAndBuilds) {
  FProject->Define(u"Title", u"My Docs");
  // The quotes only hold the words together and aren't passed on. The transforms keep their order,
  // which matters as each works on the result of the one before. The input becomes a whole path,
  // while the transforms and the output are passed as given.
  Run(u"SandCastle - XslTransform",
      {{u"TransformFiles", u"b.xsl\r\na 1.xsl"}, {u"Arguments", u"\"key=some words\"\r\ntitle=%Title%"},
       {u"InputFile", u"in.xml"}, {u"OutputFile", u"out.xml"}},
      true);
  EXPECT_THAT(FTransformer.Arguments(),
              ElementsAre("/xsl:b.xsl", "/xsl:a 1.xsl", Whole(u"in.xml"), "/arg:key=some words",
                          "/arg:title=My Docs", "/out:out.xml"));

  const Text builder = u"SandCastle - BuildAssembler";
  // Here the configuration becomes a whole path and the manifest doesn't.
  Run(builder, {{u"ManifestFile", u"m.xml"}, {u"ConfigFile", u"c.config"}}, true);
  EXPECT_THAT(FAssembler.Arguments(), ElementsAre("m.xml", "/config:" + Whole(u"c.config")));
  EXPECT_THAT(Run(builder, {{u"ManifestFile", u"m.xml"}}, false), Contains(u"E Configuration is empty"));
}

TEST_F(DocumentationThreads, FilesAreAddedToTheirList) {
  auto action = New(u"SandCastle - MRefBuilder", {{u"Assemblies", u"a.dll"}});
  auto page = PageOf(action);
  auto& controls = dynamic_cast<TPropertyPage&>(*page);
  // Taken by position: this is the field for a new entry, and its second button moves the text to
  // the list and clears it.
  TControl& entry = *controls.GetControls()[2];
  entry.SetText(u"b.dll");
  entry.SecondButtonClick();
  EXPECT_EQ(entry.GetText(), u"");
  // Using a file set disables the field, but the list is kept and written as well, so switching
  // back loses nothing.
  controls.Find(u"Use FileSet").SetChecked(true);
  EXPECT_FALSE(entry.IsEnabled);
  page->WriteActionData(action);
  EXPECT_EQ(ValueOf(action, u"Assemblies"), u"a.dll\r\nb.dll\r\n");
  EXPECT_EQ(ValueOf(action, u"UseInputFileSet"), u"True");
}
