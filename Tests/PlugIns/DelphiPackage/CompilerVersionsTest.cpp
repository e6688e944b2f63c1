/*
 * Checks what is known of each compiler version: its title, the unit scopes that a platform and
 * framework bring, and the folder of its catalog repository. The last depends on the registry too,
 * so that test asks for the default first and then plants a value.
 */
#include "PlugIns/DelphiPackage/Settings/CompilerVersions.h"

#include "Runtime/Registry.h"
#include "Support.h"

#include <gmock/gmock.h>

namespace Orvane::Delphi {

using enum TCompilerVersion;

TEST(CompilerVersions, EveryVersionHasItsRow) {
  for (auto& [version, title] : {std::pair(Delphi7, u"Delphi 7"), {BCB7, u"C++ Builder 7"},
                                 {DelphiXE8, u"Delphi XE8"}, {Delphi10_3, u"Delphi 10.3 Rio"},
                                 {Delphi13, u"Delphi 13"}})
    EXPECT_EQ(CompilerOf(version).Title, title);
  // Holds while the enumerators run from zero without a gap and Delphi13 is the last, so a newer
  // version changes this line.
  EXPECT_EQ(EnumInfo::Of<TCompilerVersion>().Count(), int(Delphi13) + 1);
  EXPECT_THROW(CompilerOf(TCompilerVersion(31)), EArgumentOutOfRangeException);
}

TEST(CompilerVersions, UnitScopesDependOnPlatformAndFramework) {
  EXPECT_EQ(GetNamespacePrefixes(Delphi2010, TPlatform::Win32, TFrameWorkType::VCL), u"");
  EXPECT_EQ(GetNamespacePrefixes(DelphiXE2, TPlatform::Linux64, TFrameWorkType::None),
            u"System;Xml;Data;Datasnap;Web;Soap;");
  EXPECT_EQ(GetNamespacePrefixes(Delphi12, TPlatform::Win64x, TFrameWorkType::FMX),
            u"System;Xml;Data;Datasnap;Web;Soap;FMX;");
  EXPECT_EQ(GetNamespacePrefixes(DelphiXE7, TPlatform::Win32, TFrameWorkType::VCL),
            u"System;Xml;Data;Datasnap;Web;Soap;Winapi;System.Win;Data.Win;Web.Win;Soap.Win;Bde;"
            u"Vcl;Vcl.Imaging;Vcl.Touch;Vcl.Samples;Vcl.Shell;");
}

TEST(CompilerVersions, TheUserMayHaveMovedTheFoldersOfTheIDE) {
  EXPECT_TRUE(GetCatalogRepositoryPath(Delphi12).ends_with(u"Embarcadero\\Studio\\23.0\\CatalogRepository"));
  // Registry text doubles the backslashes within a value, so $(HOME)\Catalog is stored, and it
  // comes back with $(HOME) unexpanded.
  ImportRegistry(u"[HKEY_CURRENT_USER\\Software\\Embarcadero\\BDS\\23.0\\Environment Variables]\n"
                 u"\"BDSCatalogRepository\"=\"$(HOME)\\\\Catalog\"\n");
  EXPECT_EQ(GetCatalogRepositoryPath(Delphi12), u"$(HOME)\\Catalog");
  // The value was planted under 23.0, so the version that reads 22.0 keeps its default.
  EXPECT_TRUE(GetCatalogRepositoryPath(Delphi11).ends_with(u"22.0\\CatalogRepository"));
}

}  // namespace Orvane::Delphi
