#pragma once

#include "PlugIns/PackageTest.h"
#include "PlugIns/StandInTool.h"

#include "Core/Options/OptionsService.h"
#include "Core/Scripting/Managed/DotNetFrameworks.h"
#include "Runtime/Registry.h"

namespace Orvane {

// A machine with the frameworks v1.1, v2.0 and v4.0, of which only the newest one has an SDK.
class TDotNetTest : public TPackageTest {
protected:
  void SetUp() override {
    OptionsService()->LoadOptions();
    for (TextView folder : {u"v1.1", u"v2.0", u"v4.0", u"SDK"})
      FileSystem::CreateDirectories(FFolder.File(folder));
    const Text settings = KnownFolders::CommonSettings() + u"/Orvane";
    FileSystem::CreateDirectories(settings);
    FileSystem::SaveQuickly(settings + u"/DotNetConfig.xml", R"(<Frameworks>
      <Framework version="v1.1" integer="11"><Directory>v1.1</Directory></Framework>
      <Framework version="v2.0" integer="20"><Directory>v2.0</Directory></Framework>
      <Framework version="v4.0" integer="40"><Directory>v4.0</Directory>
        <SDKInstallPath><Key>Software\SDK</Key><Value>Folder</Value></SDKInstallPath></Framework>
    </Frameworks>)");
    Install(FFolder.Path(), FFolder.File(u"SDK"));
  }

  // Empty: nothing is installed.
  static void Install(const Text& frameworks, const Text& sdk) {
    constexpr TextView software = u"[HKEY_LOCAL_MACHINE\\Software\\WOW6432Node\\";
    ImportRegistry(Concat({software, u"Microsoft\\.NETFramework]\n\"InstallRoot\"=\"", frameworks, u"\"\n",
                           software, u"SDK]\n\"Folder\"=\"", sdk, u"\"\n"}));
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
