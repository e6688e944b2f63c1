#include "Core/CustomActions/Definitions/PackageXml.h"
#include "Runtime/Streams.h"
#include "SamplePackage.h"

namespace Orvane {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

Ref<TPMUserActionPackageDef> Loaded(const Text& file) {
  auto package = Make<TPMUserActionPackageDef>();
  package->Load(file);
  return package;
}

// Other programs write this format too. The sample file beside this test shows any change of it.
TEST(ActionPackageFiles, AreWrittenAgainAsTheyWere) {
  TemporaryFolder folder;
  const Bytes stored = FileSystem::ReadFile(FromUtf8(TEST_FILES_DIR "/Tools.pmap"));
  const Text plain = folder.File(u"plain.pmap"), enciphered = folder.File(u"secret.PMAPX");
  SamplePackage()->SaveToFile(plain);
  EXPECT_EQ(FileSystem::ReadFile(plain), stored);

  Loaded(plain)->SaveToFile(enciphered);
  EXPECT_THAT(FileSystem::ReadFile(enciphered), Not(HasSubstr("Zip")));
  Loaded(enciphered)->SaveToFile(plain);
  EXPECT_EQ(FileSystem::ReadFile(plain), stored);
}

TEST(ActionPackageFiles, HaveAllThatWasDefined) {
  auto package = Loaded(FromUtf8(TEST_FILES_DIR "/Tools.pmap"));
  EXPECT_EQ(package->Name, u"Tools & \"more\"");
  EXPECT_THAT(package->Mistakes, testing::IsEmpty());
  EXPECT_EQ(package->Description, u"For <all>\r\nof 'us' &amp; them ]]>");
  EXPECT_EQ(package->GetCommonScript(u"JAVASCRIPT"), u"function both(a, b) { return a && b; }");

  const TPMUserActionDef& action = package->Actions.at(0);
  EXPECT_EQ(action.Scripts.size(), 16u);  // those of every such action, the common one, and a further one
  EXPECT_EQ(action.Events.at(0).Parameters.at(0).Name, u"File & folder");
  EXPECT_TRUE(action.Properties.at(1).IsEncrypted);
  EXPECT_EQ(action.ResolveSharedPages(*package).at(0)->ControlEvents.at(0).Parameters.at(1), u"Value");
}

TEST(ActionPackageFiles, LackWhatIsTheDefault) {
  TemporaryFolder folder;
  auto package = Loaded(folder.File(u"old.pkg", R"(<pmactionpackage name="Old">
    <CommonJScript><![CDATA[var old;]]></CommonJScript>
    <action name="A" type="RuntimeScript" language="VBScript"><events><event name="E">
      <parameter name="P"/><parameter name="Q" type="INOUT"/></event></events>
      <scripts><script name="OnExecute" scripttype="1"><scriptcode><![CDATA[x = 1]]></scriptcode></script></scripts>
    </action>
    <action name="Off" typeenabled="0"/>
  </pmactionpackage>)"));
  EXPECT_EQ(package->GetCommonScript(u"JavaScript"), u"var old;");
  ASSERT_EQ(package->Actions.size(), 1u);
  const TPMUserActionDef& action = package->Actions[0];
  EXPECT_EQ(action.Category, u"Custom");
  EXPECT_EQ(action.ActionImplType, TPMUserActionImplType::atRuntimeScript);
  EXPECT_EQ(action.Events.at(0).Parameters.size(), 1u);
  EXPECT_EQ(action.Scripts.at(0).ScriptType, TPMScriptType::stFunction);  // as every such action has it
  EXPECT_EQ(action.Scripts.at(0).Code.GetText(), u"x = 1");
  EXPECT_EQ(action.Scripts.at(1).Code.GetText(),
            u"OnValidate = True");  // of no text it would count as failed
}

TEST(ActionPackageFiles, ThatCantBeReadSayWhy) {
  TemporaryFolder folder;
  const struct {
    BytesView Content;
    TextView Error;
  } cases[] = {
      {"<pmactionpackage/>", u"Missing action package name attribute"},
      {"<pmactionpackage name='A' pmversion='81'/>", u"Invalid Action Package Version: 81"},
      {"<p name='A'><action type='Cobol'/></p>", u"Unknown PMUserActionType : Cobol"},
      {"<p name='A'><action base='Loop'/></p>", u"Unknown PMUserActionBaseType : Loop"},
      {"<p name='A'><options><properties><property type='char'/></properties></options></p>",
       u"Unknown PMUserActionPropertyType : char"},
      {"<p name='A'><action><events><event><parameter name='P' type='out'/></event></events></action></p>",
       u"Unknown PMEventParamType : out"},
      {"<p name='A'><action><scripts><script scripttype='7'/></scripts></action></p>",
       u"There is no type of scripts 7"},
  };
  for (auto& [content, error] : cases)
    EXPECT_EQ(ErrorOf([&] { Loaded(folder.File(u"bad.pmap", content)); }), error);

  const Bytes whole = FileSystem::ReadFile(FromUtf8(TEST_FILES_DIR "/Tools.pmap"));
  for (TextView name : {u"cut.pmap", u"garbage.pmapx"})
    EXPECT_THAT(ErrorOf([&] { Loaded(folder.File(name, whole.substr(0, whole.size() / 2))); }),
                Not(testing::AnyOf(u"", u"(no error)")));
}

TEST(ActionPackageFiles, AreHandedOutWithAPassword) {
  TemporaryFolder folder;
  const Text file = folder.File(u"out.pmapx");
  ExportActionPackage(*SamplePackage(), u"open", file);
  EXPECT_EQ(Loaded(file)->Actions.size(), 1u);  // the engine itself needs none

  TMemoryStream exported(FileSystem::ReadFile(file)), plain;
  auto asked = Make<TPMUserActionPackageDef>();
  EXPECT_EQ(ErrorOf([&] { asked->LoadEncryptedFromStream(exported); }), u"Incorrect password");
  EXPECT_TRUE(asked->Actions.empty());
  SamplePackage()->SaveToStream(plain, u"open");
  asked->LoadFromStream(plain, u"open", u"a name");
  EXPECT_EQ(asked->GetFileName(), u"a name");

  const Bytes before = FileSystem::ReadFile(file);
  FileSystem::SetAttributes(file, {TFileAttribute::faReadOnly});
  EXPECT_EQ(ErrorOf([&] { ExportActionPackage(*SamplePackage(), u"", file); }),
            u"Cannot overwrite read only file!");
  EXPECT_EQ(FileSystem::ReadFile(file), before);
}

TEST(ActionPackageFiles, CountVersions) {
  TemporaryFolder folder;
  const Text file = folder.File(u"a.pmap");
  auto package = SamplePackage();
  package->Actions[0].AutoIncVer = true;
  package->SaveToFile(file);
  package->SaveToFile(file, true);
  EXPECT_EQ(Loaded(file)->Actions.at(0).ActionVersion, 2);
  EXPECT_NE(Loaded(file)->Actions.at(0).ActionID, u"{A}");
}

TEST(ActionPackageFiles, AreNotWrittenWithBrokenControls) {
  TemporaryFolder folder;
  const Text file = folder.File(u"a.pmap", "old");
  auto package = SamplePackage();
  package->SharedPages[0].ControlsXMLSource = u"<controls>";
  EXPECT_THAT(ErrorOf([&] { package->SaveToFile(file); }), Has(u"The controls of the page Login"));
  EXPECT_EQ(FileSystem::ReadFile(file), "old");
}

TEST(ActionPackageFiles, GiveSingleActionsToEditors) {
  TPMUserActionDef copy;
  ReadXML(ToXML(SamplePackage()->Actions[0]), copy);
  EXPECT_EQ(ToXML(copy), ToXML(SamplePackage()->Actions[0]));
  EXPECT_EQ(copy.Name, u"Zip");
}

}  // namespace
}  // namespace Orvane
