/*
 * Checks how the list of changed files behind a trigger is filled from an XML file or a server's
 * context, written back as XML and read by scripts. Each test that needs a list makes its own and
 * compares it mainly through ToString, which gives one line per file with name, action, user and
 * comment between bars.
 */
#include "Core/BuildContext/HalyardContext.h"
#include "Core/Project/ProjectSupport.h"
#include "Core/Scripting/TriggerFiles.h"

using namespace Orvane;

namespace {

using TriggerFilesTest = ProjectTest;

// The first item has an escaped ampersand and no comment, the second has no values at all.
// ToString must therefore unescape the name, and leave missing fields empty while keeping their
// bars.
constexpr const char* TwoChanges = R"(<TriggerOutput TriggerName="Nightly"><ArrayOfModifications>
  <FileModificationItem name="/src/a &amp; b.c">
    <values>
      <value type="Version">12</value><value type="User">ann</value><value type="Action">edit</value>
    </values>
  </FileModificationItem>
  <FileModificationItem name="/src/new.c"/>
</ArrayOfModifications></TriggerOutput>)";

}  // namespace

TEST_F(TriggerFilesTest, AreReadFromTheFileOfTheTrigger) {
  TemporaryFolder folder;
  auto files = Make<TPMTriggerFiles>();
  const Text changes = folder.File(u"changes.xml", TwoChanges);
  ASSERT_TRUE(files->LoadFromFile(changes));
  EXPECT_EQ(files->GetFileName(), changes);
  EXPECT_EQ(files->ToString(), u"/src/a & b.c|edit|ann|\r\n/src/new.c|||\r\n");

  // A file that doesn't name its trigger leaves the old name.
  ASSERT_TRUE(files->LoadFromFile(folder.File(u"none.xml", "<TriggerOutput/>")));
  EXPECT_EQ(files->GetCount(), 0);
  EXPECT_EQ(files->GetTriggerName(), u"Nightly");

  // A missing file leaves the list as it was, so the count stays 1. A file that exists but can't
  // be parsed fails with the list already emptied, so the count drops to 0.
  files->Add(u"left", {}, {}, {}, {});
  EXPECT_FALSE(files->LoadFromFile(folder.File(u"missing.xml")));
  EXPECT_EQ(files->GetCount(), 1);
  EXPECT_FALSE(files->LoadFromFile(folder.File(u"broken.xml", "<TriggerOutput>")));
  EXPECT_EQ(files->GetCount(), 0);
}

TEST_F(TriggerFilesTest, AreThoseOfAllChangesOfTheServersBuild) {
  auto context = Make<TPMHalyardContext>();
  ASSERT_TRUE(context->LoadFromFile(FromUtf8(TEST_FILES_DIR "/../BuildContext/Context.xml")));
  auto files = Make<TPMTriggerFiles>();
  files->Add(u"old", {}, {}, {}, {});
  EXPECT_FALSE(files->LoadFromHalyardContext(nullptr));
  // Loading replaces the list rather than adding to it, which is why "old" is absent from the text
  // below.
  EXPECT_TRUE(files->LoadFromHalyardContext(context));
  EXPECT_EQ(files->ToString(), u"src/Cart.cs|Modified|Bo Berg|Fix <all> & more\r\n");
  EXPECT_EQ(files->GetItem(0)->GetVersion(), u"9f3c");
}

TEST_F(TriggerFilesTest, AreWrittenAsTheyAreRead) {
  // The empty user gets no value element at all, rather than an empty one.
  auto file = Make<TPMTriggerFileInfo>(u"a \"b\" & c.c", u"12", u"", u"edit", u"1 < 2");
  EXPECT_EQ(file->ToXMLString(),
            u"<FileModificationItem name=\"a &quot;b&quot; &amp; c.c\"><values>"
            u"<value type=\"Version\">12</value><value type=\"Action\">edit</value>"
            u"<value type=\"Comment\">1 &lt; 2</value></values>"
            u"</FileModificationItem>");
}

TEST_F(TriggerFilesTest, ScriptsReadThem) {
  auto files = Make<TPMTriggerFiles>();
  files->Add(u"main.c", u"12", u"ann", u"edit", u"Mended");
  auto call = [](IScriptObject& object, TextView name, std::initializer_list<Variant> arguments = {}) {
    return object.Invoke(object.GetIDOfName(name), arguments);
  };
  EXPECT_EQ(call(*files, u"count").ToInt(), 1);
  // A position outside the list gives a script a null object, not an error.
  EXPECT_EQ(call(*files, u"Item", {-1}).ToObject(), nullptr);
  auto file = Cast<IScriptObject>(call(*files, u"item", {0}).ToObject());
  EXPECT_EQ(call(*file, u"USERNAME"), u"ann");
  EXPECT_EQ(call(*file, u"ToString"), u"main.c|edit|ann|Mended");
}
