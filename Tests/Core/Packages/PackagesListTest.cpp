/*
 * Tests the list of known packages: how it is saved to and loaded from the machine's options, how
 * entries are found by path or bare name, and how they are disabled and removed. Entries that
 * differ only in .pmap and .pmapx count as one package in these lookups.
 */
#include "Core/Actions/Packages/PackagesList.h"

#include "Core/Options/OptionsStore.h"
#include "Support.h"

#include <gtest/gtest.h>

namespace Orvane {
namespace {

TEST(PackagesList, ComesBackAsItWasSaved) {
  TPMPackagesList saved;
  // The description contains "=", which must not be confused with the sign between name and value.
  saved.AddPackage(u"packages/Files.bpl", u"Files = and folders");
  saved.AddPackage(u"/opt/Tools.bpl", u"", false);
  saved.AddPackage(u"/opt/Mine.pmapx", u"Mine");
  // Deleting also records the package as removed, and that record is saved with the list.
  saved.DeletePackage(2);
  saved.Save();

  auto store = NewOptionsReader(TPMOptionType::ktMachine);
  store->SetKey(u"KnownPackages");
  // The options keep the relative path; only the loaded list puts the application's folder before
  // it.
  EXPECT_TRUE(store->ValueExists(u"packages/Files.bpl"));  // wherever the program will be

  TPMPackagesList loaded;
  loaded.Load();
  ASSERT_EQ(loaded.GetCount(), 2);
  EXPECT_EQ(loaded.GetPackageFile(0), KnownFolders::Application() + u"/packages/Files.bpl");
  EXPECT_EQ(loaded.GetPackageDescription(0), u"Files = and folders");
  EXPECT_TRUE(loaded.IsPackageEnabled(0));
  EXPECT_FALSE(loaded.IsPackageEnabled(1));
  // It is remembered although there is no such file in the current folder.
  EXPECT_TRUE(loaded.IsRemovedActionDefPackage(u"/elsewhere/MINE.pmapx"));
}

TEST(PackagesList, FindsPackagesByPathAndByName) {
  TPMPackagesList list;
  list.AddPackage(u"Files.bpl", u"");
  list.AddPackage(u"/opt/tools.bpl", u"");
  list.AddPackage(u"Mine.pmapx", u"");
  const struct {
    TextView File;
    int Index;
  } cases[] = {{u"Files.bpl", 0}, {u"TOOLS.BPL", 1},       {u"/opt/tools.bpl", 1}, {u"/usr/tools.bpl", -1},
               {u"Mine.pmap", 2}, {u"/opt/Mine.pmap", -1}, {u"Other.bpl", -1},     {u"", -1}};
  // A bare name matches the file name of any entry, regardless of case. A name with a folder must
  // match the whole path, so /usr/tools.bpl doesn't find /opt/tools.bpl.
  for (auto& [file, index] : cases) EXPECT_EQ(list.KnownPackageIndex(file), index) << ToUtf8(file);
}

TEST(PackagesList, DisablesAndForgetsPackages) {
  TPMPackagesList list;
  list.AddPackage(u"/a/Mine.pmapx", u"", false);
  list.AddPackage(u"/b/Mine.pmap", u"");
  EXPECT_FALSE(list.IsPackageEnabled(1));  // the same package, not enciphered
  list.EnablePackage(u"/b/Mine.pmap");
  // Enabling one of the two entries enables the other as well.
  EXPECT_TRUE(list.IsPackageEnabled(0));
  list.DisablePackage(u"Mine.pmap");
  EXPECT_FALSE(list.IsPackageFileEnabled(u"/b/Mine.pmap"));

  // Clearing counts as removing each package, so both endings are remembered as removed.
  list.Clear();
  EXPECT_TRUE(list.IsRemovedActionDefPackage(u"Mine.pmap"));
  EXPECT_TRUE(list.IsRemovedActionDefPackage(u"Mine.pmapx"));
  // Adding the package again, even from another folder, ends that record, and the earlier
  // disabling doesn't come back with it.
  list.AddPackage(u"/c/Mine.pmap", u"");
  EXPECT_FALSE(list.IsRemovedActionDefPackage(u"Mine.pmap"));
  EXPECT_TRUE(list.IsPackageEnabled(0));
}

}  // namespace
}  // namespace Orvane
