/*
 * Checks how TOVXMLReader and TOVXMLWriter treat old files, arbitrary texts and typed exports.
 * Document parses bytes into an XML document, and Reload sends an object through writer, document
 * and reader to get a second one for comparison. The fixture registers the classes and the type
 * conversion once for the suite, before a test reads anything. The handler for unknown classes
 * outlives a test, so TearDown takes it away each time.
 */
#include "Core/Project/OVXML.h"
#include "KeptInXml.h"
#include "Runtime/Streams.h"
#include "Support.h"

#include <gmock/gmock.h>

using namespace Orvane;
using namespace SampleProject;

namespace {

class TOldStep : public TSampleParent<> {
public:
  static void Describe(ClassBuilder<TOldStep>& c) {
    // One class answers to two generations of names: a file may say TPMOldStep for the class and
    // Title for what is Name today.
    c.Base<TSerializableObject>()
        .StoredAs(u"step")
        .OldClassName(u"TPMOldStep")
        .OldPropertyName(u"Title", u"Name");
    c.Published(u"Name", &TOldStep::FName);
    c.Published(u"Count", &TOldStep::FCount);
    c.Published(u"Ratio", &TOldStep::FRatio);
    c.Published(u"Format", &TOldStep::FFormat);
    c.Published(u"Enabled", &TOldStep::FEnabled);
    c.Published(u"Lines", &TOldStep::FLines);
    // Colour still appears in the export that ExportsSayWhatTypeAValueHas compares, whose writer
    // gets true as its second argument.
    c.Published(u"Colour", &TOldStep::FColour).NotStored().StoredIfForced();
  }
  void CreateEx(const Ref<TSerializableObject>& parent, TextView originalClass) override {
    TSampleParent::CreateEx(parent, originalClass);
    // The parent is held weakly: it owns its children through FChildren, and a strong reference
    // back would keep both alive for good.
    FParent = parent;
  }
  Text OriginalClass() const { return FOriginalClass; }

  Text FName;
  uint32_t FCount = 0;
  // The test of old files expects exactly this start value after loading, so the two have to be
  // changed together.
  double FRatio = 0.5;
  // Differs from the efText expected of the old file, as FEnabled differs from false, so a
  // property that was not read shows up.
  TExportFormat FFormat = TExportFormat::efXML;
  bool FEnabled = true;
  TStrings FLines;
  int32_t FColour = 0;
  WeakRef<TSerializableObject> FParent;
};

struct OVXML : testing::Test {
  static void SetUpTestSuite() {
    RegisterTypes();
    TSerializationRegistry::RegisterClass<TOldStep>();
    // The text passes through unchanged; only the name of the type is mapped to the one in use.
    TSerializationRegistry::RegisterTypeConversion(u"TOldFormat", u"TExportFormat",
                                                   [](const Text& value) { return value; });
  }
  void TearDown() override { AssignClassNotFoundProc(nullptr); }
};

Ref<TXmlDocument> Document(BytesView xml) {
  auto document = Make<TXmlDocument>();
  // EXPECT_TRUE records a failure but does not return, so the caller goes on with the document
  // even when loading failed.
  EXPECT_TRUE(document->LoadBytes(xml));
  return document;
}

template <class T>
Ref<T> Reload(const Ref<T>& object) {
  TOVXMLWriter writer(TEncoding::Unicode(), true);
  writer.WriteObject(object);
  // The temporary document lives until the end of the full expression, so it outlasts the reader
  // that works on it.
  return Cast<T>(TOVXMLReader(*Document(writer.Finish())).ReadObject());
}

}  // namespace

TEST_F(OVXML, OldFilesAreReadIntoThePropertiesOfToday) {
  auto document = Document(FileSystem::ReadFile(FromUtf8(TEST_FILES_DIR "/Old.ovxml")));
  TOVXMLReader reader(*document);
  auto step = Cast<TOldStep>(reader.ReadObject());
  EXPECT_EQ(step->OriginalClass(), u"TPMOldStep");
  EXPECT_EQ(step->GetObjectID(), u"{1}");
  EXPECT_EQ(step->FName, u"Build");
  EXPECT_EQ(step->FCount, 7u);
  EXPECT_EQ(step->FRatio, 0.5);  // nothing says how an integer becomes a double
  EXPECT_EQ(step->FFormat, TExportFormat::efText);
  EXPECT_FALSE(step->FEnabled);
  EXPECT_EQ(step->FLines.GetText(), u"a < b\r\n");
  ASSERT_EQ(step->FChildren.size(), 1u);
  auto child = Cast<TOldStep>(step->FChildren[0]);
  EXPECT_EQ(child->FName, u"two <words>");
  EXPECT_EQ(child->GetRootObject(), step);
  EXPECT_EQ(child->FParent.Data(), step);

  auto instance = Make<TSampleTarget>();
  // A new reader starts at the first object again. That one is a step, and the TSampleTarget
  // offered as its instance is answered with null.
  EXPECT_EQ(TOVXMLReader(*document).ReadObject(nullptr, instance), nullptr);
  // The first reader has kept its place and goes on behind the step. It fills the object passed in
  // and returns that same one, not a new one.
  EXPECT_EQ(reader.ReadObject(step, child), child);
  EXPECT_EQ(reader.ReadObject(), nullptr);

  // The call that succeeded at the top of the test throws now, because the handler returns true
  // for a class that is not registered.
  AssignClassNotFoundProc([](const Text&) { return true; });
  EXPECT_EQ(ErrorOf<ESerializableClassNotFound>([&] { TOVXMLReader(*document).ReadObject(); }),
            u"class : TGone not registered");
}

TEST_F(OVXML, NoTextIsTakenForSyntax) {
  // The fixed seed gives the same numbers on each run, so a failure can be repeated. The loop
  // stops after the first bad action.
  std::mt19937 random(1);
  for (int i = 0; i < 100 && !HasFailure(); i++) {
    auto action = HostileAction(random, 4);
    auto loaded = Reload(action);
    // Line breaks don't survive as they were, so KeptInXml supplies the expected form: CR, LF and
    // CR LF all end as CR LF, and "a\rb" becomes "a\r\nb".
    ExpectSame(*action, *loaded, KeptInXml, KeptInXml);
    EXPECT_EQ(loaded->GetObjectID(), action->GetObjectID());
  }
}

TEST_F(OVXML, ExportsSayWhatTypeAValueHas) {
  auto step = Make<TOldStep>();
  step->SetObjectID(u"{1}");
  step->FName = u"a < b";
  step->AddChildObject(Make<TSampleCustomAction>());
  step->FChildren[0]->SetObjectID(u"");
  TOVXMLWriter writer(TEncoding::Utf8(), true);
  writer.WriteObject(step);
  Text xml = ReplaceAll(FromUtf8(writer.Finish()), CrLf, u"\n");
  // The child's ID is not known beforehand. The one it has after writing is replaced by {2}, so
  // that the whole export can be compared with a fixed text.
  Text newID = step->FChildren[0]->GetObjectID();
  // Properties come sorted by name, not in the order of Describe, and the empty Lines is left out.
  // The "<" in the name is escaped even inside the CDATA section.
  EXPECT_EQ(ToUtf8(ReplaceAll(xml, newID, u"{2}")), R"(<?xml version="1.0" encoding="UTF-8"?>
<OVXML>
  <Object Class="TOldStep" XMLID="{1}">
    <Property name="Colour" type="Integer">0</Property>
    <Property name="Count" type="Cardinal">0</Property>
    <Property name="Enabled" type="Boolean">true</Property>
    <Property name="Format" type="TExportFormat">efXML</Property>
    <Property name="Name" type="string" MultiValue="1">
      <![CDATA[a &lt; b]]>
    </Property>
    <Property name="Ratio" type="Double">0.5</Property>
    <Object Class="TSampleCustomAction" XMLID="{2}">
      <CustomProperty name="file" type="ptString" MultiValue="0"/>
      <CustomProperty name="level" type="ptString" MultiValue="0">6</CustomProperty>
    </Object>
  </Object>
</OVXML>
)");
}
