/*
 * Checks what is derived from installed IDEs: system variables, the variables of each version,
 * platform SDK files and the EurekaLog compiler. Each test plants registry keys or files in the
 * temporary folder and then calls the code that looks for them. System variables arise in one
 * pass, so the registry and the options have to be ready before it. SDK files and the EurekaLog
 * compiler are looked up at each call, which lets those tests add files step by step and ask
 * again.
 */
#include "InstalledIDEs.h"

#include "Core/Startup.h"
#include "Core/Variables/GlobalNamespaceManager.h"
#include "PlugIns/DelphiPackage/IDE/EurekaLog.h"
#include "PlugIns/DelphiPackage/IDE/IDEVariables.h"
#include "PlugIns/DelphiPackage/IDE/PlatformSDK.h"
#include "Runtime/Path.h"

namespace Orvane::Delphi {

using enum TCompilerVersion;

class InstalledIDEs : public TInstalledIDEs {
protected:
  static void SetUpTestSuite() { InitCore(); }
  // Returns "(none)" for a missing variable, so that it can be told from one whose value is empty.
  static Text SystemVariable(TextView name) {
    const auto variable =
        GlobalNamespaceManager()->GetSystemVariableNamespace()->GetVariable(name);
    return variable ? variable->GetDefaultValue() : u"(none)";
  }
  static Text Variable(TCompilerVersion version, TextView name) {
    return TDelphiVariables::IsVariableDefined(version, name) ? TDelphiVariables::GetVariable(version, name)
                                                              : u"(none)";
  }
  void Touch(TextView name) {
    // The parent folders come first, as the file is written into them.
    FileSystem::CreateDirectories(Path::Folder(FFolder.File(name)));
    FFolder.File(name, "");
  }
};

TEST_F(InstalledIDEs, BecomeVariables) {
  ImportRegistry(
      u"[HKEY_LOCAL_MACHINE\\Software\\WOW6432Node\\Borland\\Delphi\\7.0]\n\"RootDir\"=\"C:\\\\D7\\\\\"\n"
      u"[HKEY_LOCAL_MACHINE\\Software\\Embarcadero\\BDS\\23.0]\n\"RootDir\"=\"/ide\"\n"
      u"[HKEY_CURRENT_USER\\Software\\Embarcadero\\BDS\\23.0\\MUI]\n\"Translated Library Directory\"=\"de\"\n"
      u"[HKEY_CURRENT_USER\\Software\\Embarcadero\\BDS\\23.0\\PlatformSDKs]\n\"Default_OSX64\"=\"Mac.sdk\"\n"
      u"[HKEY_CURRENT_USER\\Software\\Embarcadero\\BDS\\23.0\\Environment Variables]\n"
      u"\"PATH\"=\"x\"\n\"MYLIB\"=\"/my/lib\"\n");
  // Must come before InitSystemVariables; this is what lets the environment variables of this IDE,
  // such as MYLIB, in.
  DelphiOptions()->SetReadEnvironmentVars(Delphi12, true);
  InitSystemVariables(TPackageLoadContext(false));

  // The registry value ends with a backslash, which is dropped, so the paths built on it have no
  // doubled one.
  EXPECT_EQ(SystemVariable(u"DELPHI7DIR"), u"C:\\D7");
  EXPECT_EQ(SystemVariable(u"DELPHI7"), u"C:\\D7\\bin\\dcc32.exe");
  EXPECT_EQ(SystemVariable(u"DELPHI7_BRCC32"), u"C:\\D7\\bin\\brcc32.exe");
  EXPECT_EQ(SystemVariable(u"DELPHI7WIN64"), u"(none)");
  // The variable of a version refers to the system variable and doesn't hold the folder itself.
  EXPECT_EQ(Variable(Delphi7, u"DELPHI"), u"%DELPHI7DIR%");
  EXPECT_EQ(Variable(Delphi7, u"BDS"), u"(none)");

  EXPECT_EQ(SystemVariable(u"DELPHI12WIN64_x64"), u"/ide\\bin64\\dcc64.exe");
  EXPECT_EQ(SystemVariable(u"DELPHI12_BRCC32"), u"/ide\\bin\\cgrc.exe");
  EXPECT_EQ(SystemVariable(u"MYLIB"), u"/my/lib");
  // PATH is among the environment variables of the IDE too, but it must not replace the real one.
  EXPECT_NE(SystemVariable(u"PATH"), u"x");
  // CC_SUFFIX exists with an empty value, while "(none)" stands for a variable that isn't defined.
  const std::pair<TextView, TextView> cases[] = {
      {u"BDS", u"/ide"},          {u"BDSLIB", u"%DELPHI12DIR%\\lib"},
      {u"ZorpCompiler", u"12.0"}, {u"LANGDIR", u"de"},
      {u"CC_SUFFIX", u""},        {u"CG_BOOST_ROOOT", u"(none)"},
      {u"MYLIB", u"/my/lib"},     {u"SDK_Default_OSX64", u"Mac.sdk"}};
  for (auto& [name, value] : cases) EXPECT_EQ(Variable(Delphi12, name), value) << ToUtf8(name);
  EXPECT_TRUE(Variable(Delphi12, u"BDSUSERDIR").ends_with(u"Embarcadero\\Studio\\23.0"));
  // Names are matched regardless of case, and a reference to an unknown variable stays as it is.
  EXPECT_EQ(TDelphiVariables::ExpandVariables(Delphi12, u"$(bds)\\lib;$(Other)"), u"/ide\\lib;$(Other)");
  // BDS belongs to the version whose IDE was planted; for another version the reference is left
  // alone.
  EXPECT_EQ(TDelphiVariables::ExpandVariables(Delphi11, u"$(BDS)"), u"$(BDS)");
}

TEST_F(InstalledIDEs, KeepTheirVariablesToTheirActions) {
  TDelphiVariables::RegisterOrSetVariable(Delphi6, u"Lib", u"old");
  TDelphiVariables::RegisterOrSetVariable(Delphi6, u"Bin", u"b");
  // The same variable in other letters: it gets the new value but keeps its first spelling and its
  // place before Bin.
  TDelphiVariables::RegisterOrSetVariable(Delphi6, u"LIB", u"new");
  TStrings names;
  TDelphiVariables::CollectVariableNames(Delphi6, names, true, false);
  EXPECT_EQ(names.GetCommaText(), u"Lib=btString,Bin=btString");

  auto project = Make<TVariableNamespace>(), action = Make<TVariableNamespace>();
  project->AddVariable({.Name = u"Lib", .DefaultValue = u"of the project"});
  action->SetParentNamespace(project);
  // Writes into the namespace of the action, which hides the variable of its parent. The project
  // keeps its own value, so other actions are not affected.
  TDelphiVariables::UpdateVariableNameSpace(Delphi6, *action);
  EXPECT_EQ(action->GetVariableValue(u"Lib").ToText(), u"new");
  EXPECT_EQ(project->GetVariable(u"Lib")->GetDefaultValue(), u"of the project");
}

TEST_F(InstalledIDEs, PlatformSDKsAreRead) {
  const auto load = [&](const Bytes& elements,
                        const Bytes& space = "schemas.microsoft.com/developer/msbuild/2003") {
    // The first PropertyGroup is empty, so the elements have to be found in a later one.
    return TPlatformSDK::LoadFromFile(
        FFolder.File(u"sdk", "<Project xmlns='http://" + space + "'><PropertyGroup/><PropertyGroup>" + elements +
                                 "</PropertyGroup></Project>"));
  };
  const TPlatformSDK sdk = load(
      "<Profile_sdkname>Mac</Profile_sdkname><Profile_sysroot>/a</Profile_sysroot>"
      "<Profile_sysroot>/b</Profile_sysroot><Profile_librarypath>/lib</Profile_librarypath>");
  EXPECT_EQ(sdk.Name, u"Mac");
  // Of two elements with the same name the first counts.
  EXPECT_EQ(sdk.SystemRoot, u"/a");
  EXPECT_EQ(sdk.LibPaths, u"/lib");
  // A missing framework path is no error, unlike a missing name or root.
  EXPECT_EQ(sdk.FrameworkPaths, u"");
  // The name element may be empty; it has to be there, and the complaint is then about the root.
  EXPECT_EQ(ErrorOf([&] { load("<Profile_sdkname/>"); }), u"Invalid sdk file - no sysroot element");
  // In another XML namespace the same element doesn't count, so the name is reported as missing.
  EXPECT_EQ(ErrorOf([&] { load("<Profile_sdkname/>", "other"); }), u"Invalid sdk file - no name element");
  EXPECT_TRUE(ErrorOf([&] { TPlatformSDK::LoadFromFile(u"/none"); }).starts_with(u"Error loading sdk file : "));
}

TEST_F(InstalledIDEs, HaveCompilersOfEurekaLog) {
  const auto found = [](TCompilerVersion version) {
    // Brings the separators to one form, so the result can be compared with paths of the temporary
    // folder.
    return ReplaceAll(FindEurekaLogCompiler(version), u"\\", u"/");
  };
  const auto install = [&](TextView key, TextView name, TextView folder) {
    ImportRegistry(Concat(
        {u"[HKEY_LOCAL_MACHINE\\Software\\", key, u"]\n\"", name, u"\"=\"", FFolder.File(folder), u"\"\n"}));
  };
  install(u"Embarcadero\\\\BDS\\\\15.0", u"RootDir", u"ide");
  Touch(u"ide/bin/ecc32.exe");
  EXPECT_EQ(found(DelphiXE7), u"");  // without EurekaLog it is something else

  install(u"EurekaLab\\\\EurekaLog\\\\7.0", u"AppDir", u"el7/");
  Touch(u"el7/Bin/process.exe");
  EXPECT_EQ(found(DelphiXE7), FFolder.File(u"ide/bin/ecc32.exe"));
  Touch(u"el7/Packages/Studio21/ecc32.exe");
  // A compiler in the package folder of EurekaLog goes before the one beside the IDE, which is
  // still there.
  EXPECT_EQ(found(DelphiXE7), FFolder.File(u"el7/Packages/Studio21/ecc32.exe"));
  Touch(u"el7/Packages/Delphi6/ecc32.exe");
  // C++ Builder 6 has no Delphi compiler in a folder of its own here and uses that of Delphi 6.
  EXPECT_EQ(found(BCB6), FFolder.File(u"el7/Packages/Delphi6/ecc32.exe"));
  Touch(u"el7/Packages/CBuilder6/emake.exe");  // which isn't for Delphi code
  EXPECT_EQ(found(BCB6), FFolder.File(u"el7/Packages/Delphi6/ecc32.exe"));
  EXPECT_EQ(found(Delphi6), FFolder.File(u"el7/Packages/Delphi6/ecc32.exe"));

  install(u"EurekaLab\\\\EurekaLog\\\\8.0", u"AppDir", u"el8");
  Touch(u"el8/Bin/process.exe");
  // The newer EurekaLog decides alone: its folder has no compiler for this version, and neither
  // the one of 7.0 nor that of the IDE is used instead.
  EXPECT_EQ(found(DelphiXE7), u"");
}

}  // namespace Orvane::Delphi
