#include "Core/Actions/Action.h"
#include "Core/Actions/Packages/PackagesList.h"
#include "Core/CustomActions/CustomActionServices.h"
#include "Core/Options/OptionsService.h"
#include "Core/Project/ProjectFormats.h"
#include "Core/ProjectObjects/PropertySetTypeRegistry.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Startup.h"
#include "Runtime/Path.h"
#include "Runtime/Streams.h"
#include "SamplePackage.h"

namespace Orvane {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class TScriptedSample : public TPMAction {
public:
  static void Describe(ClassBuilder<TScriptedSample>& c) { c.Base<TPMAction>(); }
};

class CustomActionPackages : public testing::Test {
protected:
  CustomActionPackages() {
    InitCore();
    Services->SetActionClass(TPMUserActionImplType::atScript, ClassInfo::Of<TScriptedSample>());
    Services->SetPackageErrorCallback(
        [this](TPackageErrorReason reason, const Text& file, const Text& error) {
          Errors.push_back(Concat({IntToText(int(reason)), u" ", Path::Name(file), u" ", error}));
        });
  }
  ~CustomActionPackages() override { Services->Clear(); }

  Text FileWith(TextView name, std::initializer_list<TextView> ids) {
    auto package = Make<TPMUserActionPackageDef>(name);
    for (TextView id : ids) AddScripted(*package, Concat({u"Do ", id}), id);
    const Text file = Folder.File(name);
    package->SaveToFile(file);
    return file;
  }
  // Makes the file look as if it was saved after the package was loaded.
  void Touch(const Text& file) { FileSystem::SetTimes(file, Now().Value + 1, {}); }
  void LoadAll(std::initializer_list<Text> files) {
    Services->LoadPackages(Folder.Path(), false, false, Join(std::vector<Text>(files), u";"));
  }

  TemporaryFolder Folder;
  std::vector<Text> Errors;
  const Ref<TPMCustomActionServices> Services = Make<TPMCustomActionServices>();
};

TEST_F(CustomActionPackages, ThatAreDamagedLeaveTheOthersAlone) {
  const Text plain = FileWith(u"plain.pmap", {u"{1}"}), secret = FileWith(u"secret.pmapx", {u"{2}"});
  const Text twice = FileWith(u"twice.pmap", {u"{3}", u"{1}", u"{4}"});
  const Text last = FileWith(u"last.pkg", {u"{5}"});
  const Bytes whole = FileSystem::ReadFile(plain), enciphered = FileSystem::ReadFile(secret);
  auto broken = Make<TPMUserActionPackageDef>(u"Broken");
  AddScripted(*broken, u"Broken", u"{6}").PutScript(u"OnExecute", TPMScriptType::stFunction, u"return (");
  broken->SaveToFile(Folder.File(u"broken.pmap"));

  LoadAll(
      {plain, secret, Folder.File(u"gone.pmap"), Folder.File(u"cut.pmap", whole.substr(0, whole.size() / 2)),
       Folder.File(u"cut.pmapx", enciphered.substr(0, enciphered.size() / 2)),
       Folder.File(u"later.pmap", "<p name='L' pmversion='99'/>"), twice, Folder.File(u"broken.pmap"), last});
  EXPECT_THAT(Errors,
              ElementsAre(Has(u"gone.pmap not found. This package has been removed"), Has(u"0 cut.pmap "),
                          Has(u"0 cut.pmapx "), u"0 later.pmap Invalid Action Package Version: 99",
                          Has(u"twice.pmap) contains actions which are already loaded.")));
  for (TextView id : {u"{1}", u"{2}", u"{3}", u"{5}", u"{6}"})
    EXPECT_EQ(ActionService()->GetTypeByID(id)->ActionClass, &ClassInfo::Of<TScriptedSample>()) << ToUtf8(id);
  EXPECT_EQ(Services->GetActionDef(u"{4}"), nullptr);
  EXPECT_EQ(Services->GetActionPackage(u"{1}")->GetFileName(), plain);
  // The author of a script hears that it can't be compiled.
  std::vector<Text> messages;
  Services->GetActionPackage(u"{6}")->Validate(messages);
  EXPECT_THAT(messages, ElementsAre(Has(u"Broken: OnExecute script error at line ")));

  // Unloading a package leaves the actions of other packages alone.
  EXPECT_TRUE(Services->UnloadPackage(twice));
  EXPECT_EQ(Services->GetActionDef(u"{3}"), nullptr);
  EXPECT_TRUE(Services->GetActionDef(u"{1}"));
}

TEST_F(CustomActionPackages, MisspeltScriptsAreTold) {
  auto package = Make<TPMUserActionPackageDef>(u"Typing");
  AddScripted(*package, u"Greet", u"{1}").PutScript(u"OnExecut", TPMScriptType::stFunction, u"return false");
  package->SaveToFile(Folder.File(u"typing.pmap"));
  std::vector<Text> warnings;
  AssignProjectWarningProc([&](const Text& warning) { warnings.push_back(Path::Name(warning)); });
  LoadAll({Folder.File(u"typing.pmap")});
  AssignProjectWarningProc(nullptr);
  EXPECT_THAT(warnings, ElementsAre(u"typing.pmap: Greet has no event OnExecut"));
}

TEST_F(CustomActionPackages, WhatTheirFilesSayInVainIsTold) {
  const Text file = Folder.File(u"placing.pmap",
                                "<p name='P' pmversion='80'>\n"
                                "<action name='Greet' id='{1}' serialize-as='greet' type='Script'>\n"
                                "<script name='OnExecute'><scriptcode>return false</scriptcode></script>\n"
                                "<properties><property name='Port' type='integer' defaultvalue='80'/>"
                                "</properties>\n"
                                "</action></p>");
  std::vector<Text> warnings;
  AssignProjectWarningProc([&](const Text& warning) { warnings.push_back(warning); });
  LoadAll({file});
  AssignProjectWarningProc(nullptr);
  EXPECT_THAT(warnings, ElementsAre(file + u", line 3: a <script> counts only within <scripts>",
                                    file + u", line 4: a <property> has no attribute defaultvalue"));
}

TEST_F(CustomActionPackages, BringPropertySetsAndOptions) {
  auto package = SamplePackage();
  package->SaveToFile(Folder.File(u"all.pmap"));
  LoadAll({Folder.File(u"all.pmap")});
  EXPECT_THAT(Errors, IsEmpty());
  EXPECT_TRUE(PropertySetTypeRegistry()->GetUserPropertySetDef(u"My Build.Info"));
  EXPECT_TRUE(OptionsService()->GetOptions(u"Tools", u"Zip options"));
  EXPECT_EQ(Services->GetOptionsDef(u"{o}")->OptionTitle, u"Zip options");
  EXPECT_EQ(ActionService()->GetTypeByID(u"{A}")->Name, u"Zip");
}

TEST_F(CustomActionPackages, WithoutAClassToRunThemAreNotOffered) {
  auto package = Make<TPMUserActionPackageDef>(u"Net");
  auto& action = AddScripted(*package, u"Net", u"{N}");
  action.ChangeImplType(TPMUserActionImplType::atDotNet);
  package->SaveToFile(Folder.File(u"net.pmap"));
  LoadAll({Folder.File(u"net.pmap")});
  EXPECT_EQ(Services->GetActionDef(u"{n}")->Name, u"Net");
  EXPECT_EQ(ActionService()->GetTypeByID(u"{N}")->ActionClass, nullptr);
}

TEST_F(CustomActionPackages, AreLoadedAgainOnlyIfTheyCanBeRead) {
  const Text file = FileWith(u"a.pmap", {u"{1}"});
  LoadAll({file});
  const auto before = Services->GetActionPackage(u"{1}");
  EXPECT_TRUE(Services->ReloadPackage(file));
  EXPECT_EQ(Services->GetActionPackage(u"{1}"), before);  // it hasn't changed

  FileSystem::Save(file, "<pmactionpackage name='A'><action></pmactionpackage>");
  Touch(file);
  EXPECT_THAT(ErrorOf([&] { Services->ReloadAllPackages(); }),
              Has(u"The following packages failed to reload:\r\n" + file));
  EXPECT_EQ(Services->GetActionPackage(u"{1}"), before);
  EXPECT_EQ(Errors.size(), 1u);

  FileWith(u"a.pmap", {u"{2}"});
  Touch(file);
  EXPECT_TRUE(Services->ReloadPackage(file));
  EXPECT_EQ(Services->GetActionPackage(u"{1}"), nullptr);
  EXPECT_EQ(TSerializationRegistry::FindClass(u"custom.do {1}"), nullptr);
  EXPECT_TRUE(Services->GetActionDef(u"{2}"));

  FileSystem::DeleteFile(file);
  EXPECT_EQ(ErrorOf([&] { Services->ReloadPackage(file); }), u"Package file not found : " + file);
  EXPECT_EQ(ErrorOf([&] { Services->ReloadPackage(u"x"); }), u"Package file not loaded : x");
}

TEST_F(CustomActionPackages, AreFoundInTheOptionsAndInTheFolder) {
  const Text known = FileWith(u"known.pmap", {u"{1}"}), added = FileWith(u"new.pmapx", {u"{2}"});
  TPMPackagesList list;
  list.AddPackage(known, u"The known one");
  list.AddPackage(Folder.File(u"gone.pmap"), u"");
  list.AddPackage(FileWith(u"off.pmap", {u"{3}"}), u"", false);
  list.Save();

  std::vector<Text> feedback;
  Services->SetPackageFeedbackCallback([&](const Text& message) { feedback.push_back(message); });
  Services->LoadPackages(Folder.Path(), false, false);
  EXPECT_THAT(feedback, ElementsAre(u"Loading : The known one...",
                                    Concat({u"Loading new package from ", added, u"..."})));
  EXPECT_EQ(Services->GetActionCount(), 2);

  TPMPackagesList saved;
  saved.Load();
  EXPECT_TRUE(saved.IsPackageFileEnabled(added));
  EXPECT_FALSE(saved.IsKnownPackage(Folder.File(u"gone.pmap")));
}

TEST_F(CustomActionPackages, ComeFromStreamsToo) {
  TMemoryStream stream(FileSystem::ReadFile(FileWith(u"a.pmapx", {u"{1}"})));
  EXPECT_TRUE(Services->LoadEncryptedPackageFromStream(stream, u"a", false));
  EXPECT_TRUE(Services->GetActionDef(u"{1}"));
  Services->ReloadAllPackages();  // there is no file to go to
  EXPECT_TRUE(Services->GetActionDef(u"{1}"));
  Services->Clear();
  EXPECT_EQ(Services->GetActionDef(u"{1}"), nullptr);
}

}  // namespace
}  // namespace Orvane
