#include "PlugIns/PackageTest.h"
#include "PlugIns/StandInTool.h"

#include "Core/Options/OptionsService.h"

using namespace Orvane;
using testing::Contains;
using testing::ElementsAre;

namespace {

class NAntThreads : public TPackageTest {
protected:
  void SetUp() override {
    auto options = OptionsService()->GetOptions(u"Build Tools", u"NAnt");
    options->GetClass().PropertyNamed(u"NAntLocation").SetText(*options, FNAnt.GetPath());
  }
  TStandInTool FNAnt{FFolder.File(u"tools/nant.exe")};
  Text FBuildFile = FFolder.File(u"my app.build", "");
};

}  // namespace

TEST_F(NAntThreads, GetsItsOptions) {
  Run(u"NAnt Project", {{u"BuildFile", FBuildFile}, {u"LogFile", u"x"}}, true);
  EXPECT_THAT(FNAnt.Arguments(), ElementsAre(ToUtf8(u"-buildfile:" + FBuildFile)));

  FProject->Define(u"Dir", u"C:\\my out\\");
  Run(u"NAnt Project",
      {{u"BuildFile", Path::Relative(FBuildFile, {})},
       {u"LogLevel", u"llDebug"},
       {u"Framework", u"net-4.0"},
       {u"Properties", u"dir=%Dir%\r\n=x\r\nconfig=release"},
       {u"OutputToLog", u"True"},
       {u"LogFile", u"/a log"},
       {u"NoLogo", u"True"},
       {u"IndentLevel", u"i0"},
       {u"Targets", u"clean build"}},
      true);
  EXPECT_THAT(FNAnt.Arguments(), ElementsAre("-debug", ToUtf8(u"-buildfile:" + FBuildFile),
                                             "-defaultframework:net-4.0", "-D:dir=C:\\my out\\",
                                             "-D:config=release", "-logfile:/a log", "-nologo",
                                             "-indent:0", "clean", "build"));
}

TEST_F(NAntThreads, NeedsItsFiles) {
  EXPECT_THAT(Run(u"NAnt Project", {{u"BuildFile", u"/none"}}, false),
              Contains(u"E Build file does not exist : /none"));
  FileSystem::DeleteFile(FNAnt.GetPath());
  EXPECT_THAT(Run(u"NAnt Project", {{u"BuildFile", FBuildFile}}, false),
              Contains(Concat({u"E [", FNAnt.GetPath(), u"] not found, check location in Options"})));
}
