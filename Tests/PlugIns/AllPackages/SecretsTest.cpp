#include "Packages.h"

#include "Core/CustomActions/CustomActionServices.h"
#include "Core/CustomActions/SamplePackage.h"
#include "Core/OutlinedProject.h"
#include "Core/Utils/Crypto/CryptoSettings.h"
#include "Runtime/Process.h"

#include <fcntl.h>
#include <unistd.h>

using namespace Orvane;

namespace {

constexpr TextView Password = u"Tr0ub4dor-and-3", Token = u"Xk7-packaged-Q", KeyLine = u"MIIEpAIBAAKCAQEA",
                   Cipher = u"deciphered-by-script";

class Secrets : public TOutlineTest {
protected:
  static void SetUpTestSuite() {
    TOutlineTest::SetUpTestSuite();
    LoadAllPackages();
  }

  static Text NameOf(TextView type) {
    return TSerializationRegistry::FindSerializeName(*ClassInfo::FindByName(type));
  }
  // An action that asks a script for more, and may fail.
  static Text Scripted(TextView language, TextView script) {
    return Concat({u"action.group IgnoreFailure=True\n  tbuildscript Name=BeforeAction ScriptLanguage=", language,
                   u" Script='", script, u"'\n  action.group\n"});
  }

  static Text Raising(TextView message) {
    return Concat({u"action.try\n  action.raise ExceptionMessage=", message, u"\naction.catch\naction.end\n"});
  }
  static Text Enciphered(TextView text) {
    return TCryptoUtils::EncryptString(TCryptoAlgorithm::Blowfish, Text(text));
  }

  // A type of action and one of property sets, as users define them.
  void SavePackage() const {
    auto package = Make<TPMUserActionPackageDef>(u"Mine");
    auto& action = AddScripted(*package, u"group", u"group");
    action.PutScript(u"OnExecute", TPMScriptType::stFunction,
                     u"Context.StartMessageGroup(Context.GetVariable('Password')); Context.SendLogMessage('in it'); return true;");
    auto& set = AddNamed(package->PropertySets, u"Account");
    AddNamed(set.Properties, u"Token").IsEncrypted = true;
    const Text file = Folder.File(u"Mine.pmap");
    package->SaveToFile(file);
    CustomActionServices()->LoadPackages(Folder.Path(), true, false, file);  // so that outlines know them
  }

  // What the host prints.
  Text Print(TextView outline) const {
    Text text = TOutline::ToProjectText(outline);
    text.resize(text.size() - TextView(u"end\n").size());
    text += u"tvariablenamespace\nbegin\nvariable\nbegin\nname = Password\nvariabletype = btPassword\nend\n"
            u"variable\nbegin\nname = Url\nend\nvariable\nbegin\nname = I\nend\n"
            u"variable\nbegin\nname = Kept\nispersistent = True\nend\nvariable\nbegin\nname = Key\n"
            u"variabletype = btPassword\nend\nend\nend\n";
    const Text project = Folder.File(u"Leaks.pmp8", ToUtf8(text)), printed = Folder.File(u"printed");
    const int file = open(ToUtf8(printed).c_str(), O_CREAT | O_WRONLY | O_TRUNC, 0600);
    TProcess({.Program = FromUtf8(HOST_PROGRAM),
              .Arguments = {project, u"--packages", Folder.Path(), u"--show", u"Kept", u"--set",
                            Concat({u"Password=", Password}), u"--set",
                            Concat({u"Key=-- BEGIN --\n", KeyLine, u"\n-- END --"})},
              .Output = file,
              .Error = file})
        .Wait();
    close(file);
    return FromUtf8(FileSystem::ReadFile(printed));
  }

  TemporaryFolder Folder;
};

}  // namespace

// Whatever actions, scripts and the system say passes one gate.
TEST_F(Secrets, ReachNeitherTheScreenNorTheLog) {
  SavePackage();
  const Text outline = Concat({
      Scripted(u"JavaScript", u"Action.SetVariable(\"Url\", \"https://u:\" + Password); Action.SetLogTitle(Password);"
                              u"Action.SendProgress(Password, 5); alert(Password);"
                              u"Action.ChildActions(0).Description = Password;"),
      Raising(u"%Url%"),
      Scripted(u"VBScript", u"MsgBox Password"),
      Scripted(u"VBScript", u"Err.Raise 7, Password, Password"),
      u"custom.group ActionTypeID=group\n"
      u"action.propertyset.define PropertySetName=A\n"
      u"  propertyset.account CustomPropertySetTypeName=Account as.Token={enciphered}",
      TCryptoUtils::EncryptString(TCryptoAlgorithm::AES256, Token),
      u"\naction.propertyset.logvalues PropertySetName=A\naction.propertyset.savetopjd PropertySetName=A\n"
      u"action.propertyset.loadfrompjd PropertySetName=A\n"
      u"trundoscmdaction Command='test %A.Token% = ", Token, u" && echo as be\"\"fore'\n"
      u"action.group Description=%A.Token%\n", Raising(u"%A.Token%"), Raising(u"$(A.Token.ToLower)"),
      u"action.forloop UseFromVariable=True FromVariable=Password ToValue=2 PMVariable=I IgnoreFailure=True\n  action.group\n"
      u"action.fileset.define FileSetName=F IgnoreFailure=True\n  fileset BaseDirectory=/none/%Password%\n"
      u"action.log.export OutputFile=/none/%Password%/log.txt IgnoreFailure=True\n"
      u"action.variable.define PMVariable=%Password% IgnoreFailure=True\n"
      u"action.windows.cred.write Application=%Password% UserName=a Secret=",
      Enciphered(u"b"), u" IgnoreFailure=True\n"
      u"action.windows.cred.read Application=%Password% UserNameVariable=Url SecretVariable=Url IgnoreFailure=True\n"
      u"action.windows.cred.delete Application=%Password% IgnoreFailure=True\n",
      NameOf(u"TDateTimeAction"), u" PMVariable=I DateFormat='\"%Password%\"' IgnoreFailure=True\n",
      u"action.taskbench.package.encrypt ActionPackageFile=", Folder.File(u"Mine.pmap"),
      u" PWDCookie=",
      TCryptoUtils::EncryptStringWithKey(TCryptoAlgorithm::Blowfish, u"x",
                                         CryptoSettings::Current().PackagePasswordKey),
      u" OutputEncryptedFile=/none/%Password% IgnoreFailure=True\n"
      u"trundoscmdaction Command='echo \"%Key%\"; echo \"Dear %Password%\"' LogToVariable=Kept\n",
      Scripted(u"JavaScript", Concat({u"Action.Echo(DecryptString(\"", Enciphered(Cipher), u"\"))"})),
      u"action.group Description='The end'\n"});
  const Text printed = Print(outline);
  EXPECT_NE(printed.find(u"The end"), Text::npos) << ToUtf8(printed);
  for (TextView shown : {u"Dear *****", u"as before"})
    EXPECT_NE(printed.find(shown), Text::npos) << ToUtf8(shown) << ToUtf8(printed);
  const Bytes log = FileSystem::ReadFile(Folder.File(u"Leaks.pml8"));
  const Bytes kept = FileSystem::ReadFile(Folder.File(u"Leaks.pmpInf"));
  EXPECT_NE(log.find("The end"), Bytes::npos);
  for (TextView secret : {Password, Token, TextView(u"xk7-packaged-q"), KeyLine, Cipher}) {
    EXPECT_EQ(printed.find(secret), Text::npos) << ToUtf8(printed);
    EXPECT_EQ(log.find(ToUtf8(secret)), Bytes::npos) << ToUtf8(secret);
    EXPECT_EQ(kept.find(ToUtf8(secret)), Bytes::npos) << ToUtf8(secret);
  }
}
