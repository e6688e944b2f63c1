/*
 * Takes whole project files through TXMLProjectReader and the project writers: reading, writing,
 * error texts, odd names and saving to disk. Load and Write work on bytes in memory, so most
 * checks are round trips that compare bytes or objects; only the saving test writes files, in a
 * temporary folder. Classes are registered once for the suite. A test may install a handler for
 * unknown classes, and TearDown removes it so that the next test starts without one.
 */
#include "Core/Project/XMLProject.h"
#include "Core/Serialization/FileEncoding.h"
#include "Runtime/Streams.h"
#include "KeptInXml.h"
#include "Support.h"

#include <gmock/gmock.h>

using namespace Orvane;
using namespace SampleProject;
using testing::HasSubstr;

namespace {

struct XMLProject : testing::Test {
  static void SetUpTestSuite() { RegisterTypes(); }
  void TearDown() override { AssignClassNotFoundProc(nullptr); }
};

Ref<TSampleProject> Load(BytesView xml) {
  // The stream gets its own copy of the bytes, so the view needs to last only for this call.
  auto stream = Make<TMemoryStream>(Bytes(xml));
  return Cast<TSampleProject>(TXMLProjectReader(cCurrentProjectFileVersion).LoadFromStream(*stream));
}

Bytes Write(const Ref<TSampleProject>& project, const TEncoding& encoding = TEncoding::Utf8(),
            bool pretty = true) {
  auto stream = Make<TMemoryStream>();
  // A failed write is recorded, yet whatever the stream holds is returned; callers that compare
  // the result may then report a second failure.
  EXPECT_TRUE(TXMLProjectWriter().WriteToStream(project, *stream, encoding, pretty));
  return stream->Content();
}

Bytes SampleFile(TextView name) { return FileSystem::ReadFile(Concat({FromUtf8(TEST_FILES_DIR "/"), name})); }

}  // namespace

TEST_F(XMLProject, ProjectsWrittenByHandComeBackInOneForm) {
  // Capturing has to begin before Load, which prints the complaint about "many", and
  // GetCapturedStdout ends it again.
  testing::internal::CaptureStdout();
  auto project = Load(SampleFile(u"ByHand.pmx8"));
  EXPECT_THAT(testing::internal::GetCapturedStdout(), HasSubstr("many"));  // it is no number
  Bytes written = Write(project);
  EXPECT_EQ(ToUtf8(ReplaceAll(FromUtf8(written), CrLf, u"\n")), SampleFile(u"AsWritten.pmx8"));
  // The written form is stable: loading and writing it again gives the same bytes. The next line
  // takes a detour through UTF-16 without pretty printing and must arrive at them too.
  EXPECT_EQ(Write(Load(written)), written);
  EXPECT_EQ(Write(Load(Write(project, TEncoding::Unicode(), false))), written);
}

TEST_F(XMLProject, ErrorsSayWhereTheyAre) {
  // Line and Char count from 1, and Char points just behind the trouble: <name> and &file; take 6
  // characters each, so the entity is reported at 13.
  struct {
    BytesView xml;
    TextView error;
  } cases[] = {
      {"", u"Document is empty\r\nLine : 1\r\nChar : 1"},
      {"<pellmar>\n  <project>\n</pellmar>",
       u"Opening and ending tag mismatch: project line 2 and pellmar\r\nLine : 3\r\nChar : 11"},
      {"<pellmar><project>\n<name>&file;</name></project></pellmar>",
       u"The entity \"file\" is not expanded\r\nLine : 2\r\nChar : 13"},
      {"<projects><project/></projects>", u"Invalid project file"},
      {"<pellmar/>", u"Invalid project file"},
      {"<pellmar>project</pellmar>", u"Invalid project file: \"pellmar\" may hold elements only"},
      {"<pellmar><target/></pellmar>", u"Invalid project file: \"target\" is no project"},
      {"<pellmar><project><target><!-- --></target></project></pellmar>",
       u"Invalid project file: \"target\" may hold elements only"},
  };
  // The whole message is compared, and the XML is printed with a mismatch to show which case
  // failed.
  for (auto& [xml, error] : cases) EXPECT_EQ(ToUtf8(ErrorOf([&] { Load(xml); })), ToUtf8(error)) << xml;
}

TEST_F(XMLProject, NoTextIsTakenForSyntax) {
  std::mt19937 random(1);
  for (int i = 0; i < 100 && !HasFailure(); i++) {
    auto action = HostileAction(random, 4);
    auto project = Make<TSampleProject>();
    project->AddChildObject(action);
    // Gives level 1 for each third action and 0 for the others.
    project->FCryptoLevel = i % 3 == 0;
    // The remainders by 2, 3 and 5 vary independently, so within 30 rounds each mix of encoding,
    // level and layout occurs. Round 0 is UTF-16, level 1, not pretty.
    Bytes xml = Write(project, i % 2 ? TEncoding::Utf8() : TEncoding::Unicode(), i % 5);
    auto loaded = Load(xml);
    ExpectSame(*action, *Cast<TSampleAction>(loaded->FChildren.at(0)), KeptInXml);
    // Both sides use the default encoding and layout, since the first bytes may have been written
    // with others.
    EXPECT_EQ(Write(Load(Write(loaded))), Write(loaded));
    if (HasFailure()) ADD_FAILURE() << xml;
  }
}

TEST_F(XMLProject, ObjectsAndPropertiesMayHaveAnyName) {
  struct TOddlyNamed : TSampleCustomAction {
    // The names must be in the map before loading, as UpdateProperty accepts no new ones. Their
    // values differ from those saved below, so equality proves that all three were read.
    TOddlyNamed() { FProperties = {{u"50% (max.)", u""}, {u"größe", u""}, {u"x_x0020_", u"1"}}; }
    static void Describe(ClassBuilder<TOddlyNamed>& c) { c.Base<TSampleCustomAction>(); }
    Text GetSerializeAs() const override { return u"propertyset.r&d"; }
  };
  TSerializationRegistry::RegisterClass<TOddlyNamed>(u"propertyset.r&d");
  auto custom = Make<TOddlyNamed>();
  // The names hold characters that XML names may not, and x_x0020_ already looks like an escaped
  // space. The values test blanks alone, a line break and a leading blank, which are easily lost
  // in XML.
  custom->FProperties = {{u"50% (max.)", u"  "}, {u"größe", u"a\r\nb"}, {u"x_x0020_", u" a b"}};
  auto project = Make<TSampleProject>();
  project->AddChildObject(custom);
  auto loaded = Cast<TOddlyNamed>(Load(Write(project))->FChildren.at(0));
  EXPECT_EQ(loaded->FProperties, custom->FProperties);
}

TEST_F(XMLProject, FilesAreWrittenWhole) {
  TemporaryFolder folder;
  auto project = Make<TSampleProject>();
  auto save = [&](TextView name) {
    // The writer is chosen by the file name, so the extension matters here.
    return TProjectWriterFactory::CreateWriter(name)->WriteToFile(project, name, GetDefaultFileEncoding());
  };
  // The name stays as it is spelled, for elsewhere it would be another file.
  Text file = folder.File(u"Build.PMX8");
  EXPECT_TRUE(save(file));
  Bytes written = FileSystem::ReadFile(file);
  EXPECT_THAT(
      ToUtf8(TEncoding::Unicode().GetString(written)),
      HasSubstr("<?xml version=\"1.0\" encoding=\"UTF-16\"?>\r\n<pellmar>\r\n  <project/>\r\n</pellmar>"));
  // Asked for a.pmp8, the XML writer saves under its own extension, as the next check shows.
  EXPECT_TRUE(TXMLProjectWriter().WriteToFile(project, folder.File(u"a.pmp8"), TEncoding::Utf8()));
  EXPECT_TRUE(FileSystem::FileExists(folder.File(u"a.pmx8")));

  struct TNameless : TSerializableObject {
    static void Describe(ClassBuilder<TNameless>& c) { c.Base<TSerializableObject>(); }
  };
  // TNameless has neither a stored name nor a registration, which makes the next save fail.
  project->AddChildObject(Make<TNameless>());
  EXPECT_FALSE(save(file));
  // The failed save must leave the earlier file byte for byte as it was, and no state behind on
  // the project.
  EXPECT_EQ(FileSystem::ReadFile(file), written);
  EXPECT_TRUE(project->GetObjectStates().IsEmpty());
}

TEST_F(XMLProject, TheHostDecidesAboutUnknownClasses) {
  // Returning true asks for an exception. Below a project that happens only for names with a
  // point; directly below the root, a plain "gone" throws as well.
  AssignClassNotFoundProc([](const Text&) { return true; });
  // A name without a point may as well be an old property.
  EXPECT_NE(Load("<pellmar><project><gone/></project></pellmar>"), nullptr);
  EXPECT_EQ(ErrorOf<ESerializableClassNotFound>(
                [] { Load("<pellmar><project><Action.Gone/></project></pellmar>"); }),
            u"line 1: class : action.gone not registered");
  EXPECT_EQ(ErrorOf<ESerializableClassNotFound>([] { Load("<pellmar><gone/></pellmar>"); }),
            u"class not found for : gone");
}
