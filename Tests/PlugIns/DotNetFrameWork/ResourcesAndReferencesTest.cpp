/*
 * Checks the actions that compile resources and that repair a COM reference in a project file. The
 * first group compares the arguments that reach the tool and what the page writes into the action.
 * The second imports a registry that leads from a ProgID over a class to a type library, runs the
 * action on small project files and reads them back, since nothing but the reference may change.
 */
#include "DotNetTest.h"

#include "Forms/PropertyPage.h"

using namespace Orvane;
using testing::Contains;
using testing::ElementsAre;

namespace {

class ResourcesThreads : public TDotNetTest {
protected:
  std::vector<std::string> ArgumentsOfResGen(const Settings& settings) {
    return ArgumentsOf(u"SDK/resgen.exe", u"Resource Compiler [ResGen]", settings);
  }
};

class ComReference : public TPackageTest {
protected:
  void SetUp() override {
    // The path goes from Word.Document to class {1} and on to {lib}. Of its versions 1.9 and 1.a
    // the second is newer, as the minor number is hexadecimal: a is 10. FLAGS is no version and
    // must be passed over.
    ImportRegistry(u"[HKEY_CLASSES_ROOT\\Word.Document\\Clsid]\n@=\"{1}\"\n"
                   u"[HKEY_CLASSES_ROOT\\CLSID\\{1}\\TypeLib]\n@=\"{lib}\"\n"
                   u"[HKEY_CLASSES_ROOT\\TypeLib\\{lib}\\1.9]\n[HKEY_CLASSES_ROOT\\TypeLib\\{lib}\\1.a]\n"
                   u"[HKEY_CLASSES_ROOT\\TypeLib\\{lib}\\FLAGS]\n");
  }
  // The apostrophes in the reference name would break a search expression that merely wraps the
  // name in single quotes.
  std::vector<Text> Fix(const Text& file, bool expected, const Text& progID = u"Word.Document") {
    return Run(u"Fix TlbImp Project Reference",
               {{u"ProgID", progID}, {u"ReferenceName", u"My 'Word'"}, {u"ProjectFile", file}}, expected);
  }
};

}  // namespace

TEST_F(ResourcesThreads, TheToolGetsItsArguments) {
  EXPECT_THAT(ArgumentsOfResGen({{u"InputFiles", u"a b.resx"},
                                 {u"OutputFile", u"o.resources"},
                                 {u"CreateClassFile", u"True"},
                                 {u"ClassLanguage", u"C#"},
                                 {u"StrongClassName", u"MyRes"},
                                 {u"ClassFileName", u"my res.cs"},
                                 {u"IsPublicClass", u"True"},
                                 {u"TypeAssemblyFileName", u"t.dll"}}),
              ElementsAre("/str:C#,MyRes,my res.cs", "/publicClass", "/r:t.dll", "a b.resx", "o.resources"));
  // With more than one input the files follow /compile, and the output file is not passed on.
  const Settings several{{u"InputFiles", u"a.resx\r\nb c.resx"}, {u"OutputFile", u"o"}};
  EXPECT_THAT(ArgumentsOfResGen(several), ElementsAre("/compile", "a.resx", "b c.resx"));
}

TEST_F(ResourcesThreads, ATypedInputFileIsTakenOnce) {
  auto action = New(u"Resource Compiler [ResGen]", {{u"InputFiles", u"a.resx"}});
  auto page = PageOf(action, 1);
  dynamic_cast<TPropertyPage&>(*page).GetControls()[1]->SetText(u"b.resx");
  page->WriteActionData(action);
  // A second write must not add b.resx to the list again.
  page->WriteActionData(action);
  EXPECT_EQ(ValueOf(action, u"InputFiles"), u"a.resx\r\nb.resx\r\n");
}

TEST_F(ComReference, PointsAtTheLatestLibrary) {
  // Both references have the same wrapper tool, so only the name tells them apart. Guid gets its
  // new value in place, while the version attributes, which are absent, are added at the end of
  // the tag. The extension in capitals is recognised too.
  const Text older = FFolder.File(u"a.VJSPROJ",
                                  "<VisualStudioProject>\r\n  <VISUALJSHARP><Build><References>\r\n"
                                  "<Reference Name=\"Other\" WrapperTool=\"tlbimp\"/>"
                                  "<Reference Name=\"My 'Word'\" WrapperTool='tlbimp' Guid = '{old}' />\r\n"
                                  "</References></Build></VISUALJSHARP></VisualStudioProject>");
  EXPECT_THAT(Fix(older, true), Contains(u"S Project Reference for My 'Word' Updated OK."));
  EXPECT_EQ(FileSystem::ReadFile(older),
            "<VisualStudioProject>\r\n  <VISUALJSHARP><Build><References>\r\n"
            "<Reference Name=\"Other\" WrapperTool=\"tlbimp\"/>"
            "<Reference Name=\"My 'Word'\" WrapperTool='tlbimp' Guid = \"{lib}\" VersionMajor=\"1\" "
            "VersionMinor=\"10\" />"
            "\r\n</References></Build></VISUALJSHARP></VisualStudioProject>");

  // All else in the file stays as it is.
  const Bytes start = "<?xml version='1.0' encoding='utf-8'?>\n"
                      "<Project  ToolsVersion=\"4.0\" xmlns=\"urn:build\">"
                      "<ItemGroup/><ItemGroup><COMReference Include=\"My 'Word'\">",
              end = "</COMReference></ItemGroup>\n</Project>\n";
  // Existing elements are filled, even the empty VersionMinor. The single quotes and the double
  // space in the start of the file would be lost if the XML were parsed and written anew.
  const Text newer = FFolder.File(
      u"a.csproj", start + "<Guid>{old}</Guid><VersionMajor>8</VersionMajor><VersionMinor/>" + end);
  Fix(newer, true);
  EXPECT_EQ(FileSystem::ReadFile(newer),
            start + "<Guid>{lib}</Guid><VersionMajor>1</VersionMajor><VersionMinor>10</VersionMinor>" + end);
}

TEST_F(ComReference, TellsWhatIsMissing) {
  // Guid is absent but both version elements are there, so an action that filled those before it
  // looked for Guid would leave a half-changed file. The comparison after the loop rules that out.
  const Bytes incomplete = "<Project><ItemGroup><COMReference Include=\"My 'Word'\"><VersionMajor/><VersionMinor/>"
                           "</COMReference></ItemGroup></Project>";
  const Text project = FFolder.File(u"a.csproj", incomplete);
  const std::tuple<Text, Text, Text> cases[] = {
      {u"a.txt", u"Word.Document", u"E Project type is not supported by this action!"},
      {u"none.csproj", u"Word.Document", u"E Project file not found : none.csproj"},
      {project, u"No.Class", u"E Unable to find ProgID : No.Class in Registry."},
      {FFolder.File(u"b.csproj", "<Project/>"), u"Word.Document",
       u"E Unable to locate reference in project file!"},
      {project, u"Word.Document", u"E Unable to locate guid key in reference!"}};
  for (auto& [file, progID, message] : cases) EXPECT_EQ(Fix(file, false, progID).back(), message);
  EXPECT_EQ(FileSystem::ReadFile(project), incomplete);
}

TEST_F(ComReference, ThePageBrowsesForProjectsOfTheSameKind) {
  // An extension in capitals still puts the filter of its own language first.
  auto page = PageOf(New(u"Fix TlbImp Project Reference", {{u"ProjectFile", u"a.VBPROJ"}}));
  AssignSelectPathMethod([](const TPathDialog& dialog) {
    EXPECT_THAT(dialog.Filter, Starts(u"VB.NET Project Files (*.vbproj)|*.vbproj|C# Project Files"));
    return std::nullopt;
  });
  dynamic_cast<TPropertyPage&>(*page).Find(u"ProjectFile").ButtonClick();
  // The method is not bound to this test, so it is taken back lest a later dialog call it.
  AssignSelectPathMethod({});
}
