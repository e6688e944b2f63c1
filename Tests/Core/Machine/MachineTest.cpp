#include "Core/Utils/Machine/RegistryUtils.h"
#include "Core/Utils/Machine/SystemUtils.h"
#include "Core/Utils/Machine/WindowsUtils.h"
#include "Support.h"

#include <gtest/gtest.h>

using namespace Orvane;
using namespace std::string_literals;
using enum PlatformRecord::Families;
using enum TOSProduct;
using enum TOSProductType;
using enum TRegistryRoot;

TEST(OSInfo, NamesEveryWindows) {
  using Extended = PlatformRecord::ExtendedRecord;
  const struct {
    PlatformRecord System;
    TOSProduct Product;
    TOSProductType Type;
    const char16_t *Edition, *ServicePack;
  } cases[] = {
      {{Win9x, 4, 0, 0, u"b"}, osWin95, ptNA, u"", u"OSR2"},
      {{Win9x, 4, 10, 0, u"A"}, osWin98, ptNA, u"", u"SE"},
      {{Win9x, 4, 90, 0, u"A"}, osWinMe, ptNA, u"", u""},
      {{WinNT, 4, 0, 0, u"", Extended{0, 0, 2, 2}},
       osWinNT4,
       ptNTDomainController,
       u"Server 4.0, Enterprise Edition",
       u""},
      {{WinNT, 5, 0, 0, u"", Extended{0, 0, 3, 130}}, osWin2000, ptNTServer, u"Datacenter Server", u""},
      {{WinNT, 5, 1, 0, u"Service Pack 3", Extended{3, 0, 1, 512}},
       osWinXP,
       ptNTWorkstation,
       u"Home Edition",
       u"Service Pack 3"},
      {{WinNT, 5, 2, 0, u"", Extended{0, 0, 3, 1024}}, osWinServer2003, ptNTServer, u"Web Edition", u""},
      {{WinNT, 6, 1, 0, u"", Extended{0, 0, 1, 0}}, osUnknown, ptNTWorkstation, u"", u""},
      {{Other, 5, 1}, osUnknown, ptNA, u"", u""},
  };
  for (auto& c : cases) {
    SCOPED_TRACE(ToUtf8(Concat({IntToText(c.System.Major), u".", IntToText(c.System.Minor)})));
    EXPECT_EQ(TOSInfo::Product(c.System), c.Product);
    EXPECT_EQ(TOSInfo::ProductType(c.System), c.Type);
    EXPECT_EQ(TOSInfo::Edition(c.System), c.Edition);
    EXPECT_EQ(TOSInfo::ServicePack(c.System), c.ServicePack);
    EXPECT_EQ(TWindowsUtils::IsVista(c.System), c.System.Major == 6);
  }
}

TEST(OSInfo, AsksTheRegistryWhereAnOldSystemDoesNotTell) {
  PlatformRecord system{WinNT, 4, 0, 0, u"Service Pack 6"};
  EXPECT_EQ(TOSInfo::ProductType(system), ptUnknown);
  EXPECT_EQ(TOSInfo::ServicePack(system), u"Service Pack 6");
  ImportRegistry(
      u"[HKEY_LOCAL_MACHINE\\SYSTEM\\CurrentControlSet\\Control\\ProductOptions]\n\"ProductType\"="
      u"\"ServerNT\"\n"
      u"[HKEY_LOCAL_MACHINE\\SOFTWARE\\Microsoft\\Windows NT\\CurrentVersion\\Hotfix\\Q246009]\n");
  EXPECT_EQ(TOSInfo::Edition(system), u"Advanced Server 4.0");
  EXPECT_TRUE(TOSInfo::IsServer(system));
  EXPECT_EQ(TOSInfo::ServicePack(system), u"Service Pack 6a");
}

TEST(SystemUtils, TellOfThisMachine) {
  EXPECT_EQ(TWindowsUtils::GetElapsedTime(0u - 296, 200), 496u);
  EXPECT_EQ(TSystemUtils::GetRGBColor(0x123456), 0x123456u);
  EXPECT_EQ(TSystemUtils::GetRGBColor(0xFF000018), 0xE1FFFFu);
  EXPECT_EQ(TSystemUtils::GetRGBColor(0x800000FF), 0u);
  EXPECT_EQ(TSystemUtils::GetRGBColor(TSystemUtils::NoColor), 0xFFFFFFFFu);
  EXPECT_EQ(TSystemUtils::GetRGBColor(TSystemUtils::DefaultColor), 0xFF000000u);
  EXPECT_NE(TSystemUtils::GetSystemProcessorAffinity(), 0u);
  EXPECT_NE(TWindowsUtils::MachineName(), u"");
  EXPECT_NE(TWindowsUtils::WindowsUserID(), u"");
  EXPECT_EQ(Split(TSystemUtils::GetIPAddress(), u'.').size(), 4u);
}

TEST(RegistryUtils, ReadOnlyValuesOfTheirOwnType) {
  Text text;
  uint32_t number;
  EXPECT_TRUE(RegSetString(HKEY_CURRENT_USER, u"Utils\\text", u"abc\0d"s));
  EXPECT_TRUE(RegSetExpandString(HKEY_CURRENT_USER, u"Utils\\expandable", u"%x%"));
  EXPECT_TRUE(RegSetMultiString(HKEY_CURRENT_USER, u"Utils\\multi", u"a\0b"s));
  EXPECT_TRUE(RegSetDWORD(HKEY_CURRENT_USER, u"Utils\\number", 5));

  EXPECT_TRUE(RegGetString(HKEY_CURRENT_USER, u"utils\\TEXT", text));
  EXPECT_EQ(text, u"abc");
  EXPECT_TRUE(RegGetExpandString(HKEY_CURRENT_USER, u"Utils\\expandable", text));
  EXPECT_EQ(text, u"%x%");
  EXPECT_TRUE(RegGetMultiString(HKEY_CURRENT_USER, u"Utils\\multi", text));
  EXPECT_EQ(text, u"a\0b\0"s);
  EXPECT_TRUE(RegGetDWORD(HKEY_CURRENT_USER, u"Utils\\number", number));
  EXPECT_EQ(number, 5u);
  EXPECT_FALSE(RegGetString(HKEY_CURRENT_USER, u"Utils\\number", text));
  EXPECT_EQ(text, u"");
  EXPECT_FALSE(RegGetString(HKEY_CURRENT_USER, u"Utils\\expandable", text));
  EXPECT_TRUE(RegGetValueType(HKEY_CURRENT_USER, u"Utils\\multi", number));
  EXPECT_EQ(number, 7u);
  EXPECT_FALSE(RegGetValueType(HKEY_CURRENT_USER, u"Utils\\missing", number));
  EXPECT_EQ(number, 0u);
}

TEST(RegistryUtils, TestListAndDeleteKeys) {
  Text list = u"old";
  EXPECT_TRUE(RegSetDWORD(HKEY_CURRENT_USER, u"Keys\\A\\value", 1));
  EXPECT_TRUE(RegSetDWORD(HKEY_CURRENT_USER, u"Keys\\B\\", 1));
  EXPECT_TRUE(RegEnumKeys(HKEY_CURRENT_USER, u"Keys", list));
  EXPECT_EQ(list, u"A\r\nB");
  EXPECT_TRUE(RegEnumKeys(HKEY_CURRENT_USER, u"Keys\\A", list));
  EXPECT_EQ(list, u"");
  EXPECT_TRUE(RegEnumValues(HKEY_CURRENT_USER, u"Keys\\A", list));
  EXPECT_EQ(list, u"value");
  EXPECT_FALSE(RegEnumKeys(HKEY_CURRENT_USER, u"Missing", list));

  EXPECT_TRUE(RegKeyExists(HKEY_CURRENT_USER, u"Keys\\A\\"));
  EXPECT_TRUE(RegValueExists(HKEY_CURRENT_USER, u"Keys\\A\\value"));
  EXPECT_FALSE(RegKeyExists(HKEY_CURRENT_USER, u"Keys"));  // no backslash: not a path
  EXPECT_FALSE(RegSetDWORD(HKEY_CURRENT_USER, u"Keys", 1));

  EXPECT_TRUE(RegDelValue(HKEY_CURRENT_USER, u"Keys\\A\\value"));
  EXPECT_FALSE(RegDelValue(HKEY_CURRENT_USER, u"Keys\\A\\value"));
  EXPECT_FALSE(RegDelKey(HKEY_CURRENT_USER, u"\\Keys"));  // it has subkeys
  EXPECT_FALSE(RegDelKey(HKEY_CURRENT_USER, u"Keys\\A\\"));
  EXPECT_TRUE(RegDelKey(HKEY_CURRENT_USER, u"Keys\\A"));
  EXPECT_FALSE(RegKeyExists(HKEY_CURRENT_USER, u"Keys\\A\\"));
}
