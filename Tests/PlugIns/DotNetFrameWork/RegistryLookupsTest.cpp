/*
 * Imports small registry scripts and checks what the lookups for type libraries and assembly
 * folders find in them. There is no fixture, so each test fills the registry before its first
 * lookup.
 */
#include "PlugIns/DotNetFrameWork/RegistryLookups.h"

#include <gtest/gtest.h>

using namespace Orvane;
using namespace Orvane::DotNet;

TEST(RegistryLookups, TypeLibrariesHaveHexadecimalOrDecimalVersions) {
  ImportRegistry(
      u"[HKEY_CLASSES_ROOT\\TypeLib\\{A}\\1.A\\409\\win32]\n@=\"hexadecimal\"\n"
      u"[HKEY_CLASSES_ROOT\\TypeLib\\{A}\\1.10\\409\\win32]\n@=\"decimal\"\n"
      u"[HKEY_CLASSES_ROOT\\TypeLib\\{A}\\1.11\\0\\win32]\n@=\"decimal too\"\n");
  // Minor version 10 matches both 1.A and 1.10 here, and the hexadecimal key wins; 11 has no 1.B,
  // so 1.11 is taken.
  EXPECT_EQ(FindTypLib(u"{A}", 1, 10, 0x409), u"hexadecimal");
  EXPECT_EQ(FindTypLib(u"{A}", 1, 11, 0), u"decimal too");
  EXPECT_EQ(FindTypLib(u"{A}", 2, 0, 0), u"");
}

TEST(RegistryLookups, FoldersAreFoundByKeys) {
  ImportRegistry(
      u"[HKEY_LOCAL_MACHINE\\SOFTWARE\\Microsoft\\.NETFramework\\AssemblyFolders\\Tool]\n@=\"/tool\"\n"
      u"[HKEY_CURRENT_USER\\Assemblies\\C:|Other|a.exe]\n"
      u"[HKEY_CURRENT_USER\\Assemblies\\C:|The Tool|b.exe]\n");
  EXPECT_EQ(FindAssemblyKeyFolder(u"hklm\\dn\\Tool"), u"/tool");
  EXPECT_EQ(FindAssemblyKeyFolder(u"Tool"), u"");
  // The bars in the key name become backslashes in the path.
  EXPECT_EQ(FindAssemblyPath(u"tool", TRegistryKey(TRegistryRoot::HKEY_CURRENT_USER, u"Assemblies")),
            u"C:\\The Tool\\b.exe");
}
