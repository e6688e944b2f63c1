#pragma once

#include "PlugIns/PackageTest.h"
#include "PlugIns/StandInTool.h"

#include "Core/Options/OptionsService.h"
#include "Core/Scripting/Managed/DotNetFrameworks.h"
#include "Runtime/Registry.h"

namespace Orvane {

// A machine with the frameworks v2.0 and v4.0, of which only the newer one has an SDK.
class TDotNetTest : public TPackageTest {
protected:
  void SetUp() override {
    OptionsService()->LoadOptions();
    for (TextView folder : {u"v2.0", u"v4.0", u"SDK"}) FileSystem::CreateDirectories(FFolder.File(folder));
    const Text settings = KnownFolders::CommonSettings() + u"/Orvane";
    FileSystem::CreateDirectories(settings);
    FileSystem::Save(settings + u"/DotNetConfig.xml", R"(<Frameworks>
      <Framework version="v2.0" integer="20"><Directory>v2.0</Directory></Framework>
      <Framework version="v4.0" integer="40"><Directory>v4.0</Directory>
        <SDKInstallPath><Key>Software\SDK</Key><Value>Folder</Value></SDKInstallPath></Framework>
    </Frameworks>)");
    Install(FFolder.Path(), FFolder.File(u"SDK"));
  }
  void TearDown() override { Install({}, {}); }

  static void Install(const Text& frameworks, const Text& sdk) {
    const auto plant = [](TextView key, TextView name, const Text& value) {
      TRegistryKey(TRegistryRoot::HKEY_LOCAL_MACHINE, key).Write(name, value);
    };
    plant(u"Software\\WOW6432Node\\Microsoft\\.NETFramework", u"InstallRoot", frameworks);
    plant(u"Software\\WOW6432Node\\SDK", u"Folder", sdk);
    DotNetFrameWorkInfoService().Refresh();
  }

  // The arguments that the tool gets, such as "v4.0/regsvcs.exe" or "SDK/sn.exe".
  std::vector<std::string> ArgumentsOf(TextView tool, TextView action, const Settings& settings) {
    const TStandInTool standIn(FFolder.File(tool));
    Run(action, settings, true);
    return standIn.Arguments();
  }
};

}  // namespace Orvane
