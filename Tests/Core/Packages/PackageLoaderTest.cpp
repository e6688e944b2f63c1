/*
 * Tests the loader of package libraries: what it reports, how it unloads and reloads, how it finds
 * a library beside its package file, and how icons and saved options come in. The fixture drops
 * the shared loader and action service and collects the errors of the new loader in FReports. The
 * libraries come from the build's plugin folder, some of them through symbolic links that give
 * them another path. Results are read from the global ActionService and from the GoodPackage
 * variable.
 */
#include "Core/Actions/Action.h"
#include "Core/Actions/ActionService.h"
#include "Core/Actions/Packages/PackageLoadContext.h"
#include "Core/Actions/Packages/PackageLoader.h"
#include "Core/Actions/Packages/PackagesList.h"
#include "Core/CustomActions/CustomActionServices.h"
#include "Core/CustomActions/Definitions/PackageDef.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Startup.h"
#include "Core/Utils/CoreIoC.h"
#include "Core/Utils/HostHooks.h"
#include "Core/Variables/GlobalNamespaceManager.h"
#include "Support.h"

#include <gmock/gmock.h>

#include <dlfcn.h>

namespace Orvane {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

Text BuiltPackage(TextView name) { return Concat({FromUtf8(TEST_PLUGINS_DIR), u"/", name, u".bpl"}); }

// Each test begins with no packages and no actions.
class PackageLoader : public testing::Test {
protected:
  PackageLoader() {
    InitCore();
    // Both services are shared by the whole process, so what an earlier test loaded would
    // otherwise still be registered.
    TCoreIoC::ReleaseInstance<TCorePackageLoaderService>();
    TCoreIoC::ReleaseInstance<TCoreActionService>();
    FLoader = CorePackageLoaderService();
    FLoader->SetErrorCallback([this](TPackageErrorReason reason, const Text& package, const Text& error) {
      TextView kind = reason == TPackageErrorReason::erAlreadyLoaded ? u"again: " : u"failed: ";
      FReports.push_back(Concat({kind, package, u" ", error}));
    });
  }

  // Gives a built library a second path, with a name and a folder that the test chooses.
  Text Link(TextView target, TextView name) const {
    Text link = FFolder.File(name);
    EXPECT_EQ(symlink(ToUtf8(target).c_str(), ToUtf8(link).c_str()), 0);
    return link;
  }
  static Text StateOfGood() {
    return GlobalNamespaceManager()
        ->GetSystemVariableNamespace()
        ->GetVariableValue(u"GoodPackage")
        .ToText();
  }

  TemporaryFolder FFolder;
  Ref<TCorePackageLoaderService> FLoader;
  std::vector<Text> FReports;
};

TEST_F(PackageLoader, ReportsWhatFailsAndLoadsTheRest) {
  Dl_info library;
  // Asks the dynamic linker which file holds std::terminate. That is a real library, so it passes
  // the loading step and fails only as a package.
  ASSERT_TRUE(dladdr(reinterpret_cast<void*>(&std::terminate), &library));
  Text text = FFolder.File(u"Text.bpl", "a text"), missing = FFolder.File(u"Missing.bpl");
  Text foreign = Link(FromUtf8(library.dli_fname), u"Foreign.bpl");
  Text good = Link(BuiltPackage(u"Good"), u"Good.Bpl");
  // One entry for each outcome. The .pmap file is passed over without a report, and so is the
  // failure of Silent. The last entry is the library that the link before it has already loaded,
  // so it is reported as a repetition. What follows "=" is the description.
  std::vector<Text> list = {text,
                            missing,
                            foreign,
                            BuiltPackage(u"Silent"),
                            BuiltPackage(u"Failing"),
                            u"Actions.pmap",
                            good + u"=Good manners",
                            BuiltPackage(u"Good")};
  std::vector<Text> progress;
  FLoader->LoadPackages(false, false, Join(list, u";"), [&](const Text& line) { progress.push_back(line); });

  EXPECT_THAT(
      FReports,
      ElementsAre(Concat({u"failed: ", text, u" The module ", text, u" can't be loaded: file too short"}),
                  Concat({u"failed: ", missing, u" The module ", missing,
                          u" can't be loaded: cannot open shared object file: No such file or directory"}),
                  Concat({u"failed: ", foreign, u" The module ", foreign, u" is not a valid package"}),
                  Concat({u"failed: ", BuiltPackage(u"Failing"), u" The tools are missing"}),
                  Concat({u"again: ", BuiltPackage(u"Good"), u" (", BuiltPackage(u"Good"), u") "})));
  // Eight entries give six lines: the .pmap file and the repeated library have none. Only the link
  // has a description to show, and the empty line marks the end.
  EXPECT_THAT(progress,
              ElementsAre(u"Loading  : ...", u"Loading  : ...", u"Loading  : ...", u"Loading  : ...",
                          u"Loading  : ...", u"Loading  : Good manners...", u""));

  auto type = ActionService()->GetTypeByName(u"greet");
  // The package is known by the path it was loaded from, here the link, not by the link's target.
  EXPECT_EQ(type->Package, good);
  EXPECT_EQ(type->Category, u"Manners");
  EXPECT_EQ(type->ActionClass, TSerializationRegistry::FindClass(u"action.greet"));
  EXPECT_EQ(StateOfGood(), u"initialized");
  // The current package must be reset after loading, or later registrations would be put down to
  // the wrong one.
  EXPECT_EQ(ActionService()->GetCurrentPackage(), u"");
  EXPECT_TRUE(FLoader->IsPackageLoaded(good));
  EXPECT_FALSE(FLoader->IsPackageLoaded(BuiltPackage(u"Failing")));
  EXPECT_THAT(ActionService()->GetPropertyPages(*type->ActionClass), IsEmpty());  // this is no designer
}

TEST_F(PackageLoader, GivesPackagesUpAndTakesThemBack) {
  const TPackageLoadContext designer(true);
  Text good = BuiltPackage(u"Good");
  ASSERT_TRUE(FLoader->LoadPackage(good, designer));
  // Loading again succeeds but registers nothing twice; the single property page below shows it.
  ASSERT_TRUE(FLoader->LoadPackage(good, designer));
  const ClassInfo& greet = *ActionService()->GetTypeByName(u"Greet")->ActionClass;
  EXPECT_EQ(ActionService()->GetPropertyPages(greet).size(), 1u);
  // Made before the unloading, to be executed after it.
  auto action = Cast<TPMAction>(greet.Create());

  FLoader->UnloadAllPackages();
  EXPECT_EQ(StateOfGood(), u"given up");
  EXPECT_FALSE(FLoader->IsPackageLoaded(good));
  EXPECT_EQ(ActionService()->GetTypeByName(u"Greet")->ActionClass, nullptr);
  // The category stays behind, but without actions.
  EXPECT_THAT(ActionService()->GetCategories().at(0).Actions, IsEmpty());
  // Unloading withdraws the registrations only. The code must stay in memory, as actions that were
  // made earlier still run it.
  EXPECT_TRUE(action->Execute());

  EXPECT_TRUE(FLoader->LoadPackage(good, designer));
  // The class is the very same object as before, so pointers to it remain good across unloading
  // and reloading.
  EXPECT_EQ(ActionService()->GetTypeByName(u"Greet")->ActionClass, &greet);
  EXPECT_EQ(ActionService()->GetPropertyPages(greet).size(), 1u);
  // Two ways to fail: Silent gives false, while Failing raises its own message, which LoadPackages
  // above turns into a report.
  EXPECT_FALSE(FLoader->LoadPackage(BuiltPackage(u"Silent"), designer));
  EXPECT_EQ(ErrorOf([&] { FLoader->LoadPackage(BuiltPackage(u"Failing"), designer); }),
            u"The tools are missing");
}

TEST_F(PackageLoader, FindsTheCodeOfAPackageBesideIt) {
  const Text code = Link(BuiltPackage(u"Good"), u"Acme.bpl");
  // The package file names its library without a folder, so the loader has to look where the
  // package file lies.
  const Text file = FFolder.File(u"Acme.pmap", "<pmactionpackage name='Acme' pmversion='80'>"
                                               "<AssociatedBPL>Acme.bpl</AssociatedBPL></pmactionpackage>");
  Make<TPMCustomActionServices>()->LoadPackages(FFolder.Path(), false, false, file);
  EXPECT_TRUE(FLoader->IsPackageLoaded(code));
}

TEST_F(PackageLoader, BringsDesignersTheIcons) {
  using namespace std::string_literals;
  Text good = Link(BuiltPackage(u"Good"), u"Good.bpl");
  FileSystem::CreateDirectories(FFolder.File(u"Good"));
  // Icons lie in a folder named like the package without its ending. The file is called GREET and
  // the action Greet, so case doesn't matter. The bytes \x10 make the picture 16 by 16.
  FFolder.File(u"Good/GREET.png", "\x89PNG\r\n\x1A\n\0\0\0\rIHDR\0\0\0\x10\0\0\0\x10"s);
  auto inDesigner = [&] {  // a process is one for good
    SetIsIDE();
    FLoader->LoadPackages(true, false, good);
    // Greet gets the first index behind the fixed pictures; Wave has no file and so no picture.
    bool isRight = ActionService()->GetTypeByName(u"Greet")->ImageIndex == 15 &&
                   ActionService()->GetTypeByName(u"Wave")->ImageIndex == -1;
    // Leaves at once, without exit handlers or static destructors, and passes the result on as the
    // exit code.
    _exit(isRight ? 0 : 1);
  };
  // Runs the lambda in a child process, so that SetIsIDE doesn't reach the other tests.
  EXPECT_EXIT(inDesigner(), testing::ExitedWithCode(0), "");
}

TEST_F(PackageLoader, LoadsWhatTheOptionsEnable) {
  TPMPackagesList configured;
  configured.AddPackage(BuiltPackage(u"Failing"), u"Failing", false);
  configured.AddPackage(BuiltPackage(u"Good"), u"Good manners");
  configured.Save();
  // The list comes from the options saved above, as the text argument is empty. If the disabled
  // Failing were tried, its error would be in FReports.
  FLoader->LoadPackages(false, true, {});
  EXPECT_THAT(FReports, IsEmpty());
  EXPECT_TRUE(FLoader->IsPackageLoaded(BuiltPackage(u"Good")));
}

}  // namespace
}  // namespace Orvane
