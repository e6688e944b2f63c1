#include "Core/Utils/Machine/OSInfo.h"

#include "Runtime/Numbers.h"
#include "Runtime/Registry.h"

#include <cstdio>
#include <sys/utsname.h>

namespace Orvane {
namespace {

using enum TOSProduct;
using enum TOSProductType;

enum WindowsSuite : uint32_t {
  EnterpriseSuite = 2, DataCenterSuite = 128, PersonalSuite = 512, WebSuite = 1024
};

struct VersionOfWindows {
  PlatformRecord::Families Family;
  int Major, Minor;
  TOSProduct Product;
};
constexpr auto Windows9x = PlatformRecord::Families::Win9x, WindowsNT = PlatformRecord::Families::WinNT;
constexpr VersionOfWindows VersionsOfWindows[] = {
    {Windows9x, 4, 0, osWin95},         {Windows9x, 4, 10, osWin98},  {Windows9x, 4, 90, osWinMe},
    {WindowsNT, 4, 0, osWinNT4},        {WindowsNT, 5, 0, osWin2000}, {WindowsNT, 5, 1, osWinXP},
    {WindowsNT, 5, 2, osWinServer2003},
};

TOSProductType ProductTypeInRegistry() {
  TRegistryKey options(TRegistryRoot::HKEY_LOCAL_MACHINE,
                       u"SYSTEM\\CurrentControlSet\\Control\\ProductOptions");
  Text type = options.ReadText(u"ProductType");
  if (SameText(type, u"WINNT")) return ptNTWorkstation;
  if (SameText(type, u"LANMANNT")) return ptNTServer;
  if (SameText(type, u"SERVERNT")) return ptNTAdvancedServer;
  return ptUnknown;
}

Text EditionByProductType(const PlatformRecord& system) {
  TOSProductType type = TOSInfo::ProductType(system);
  if (type == ptUnknown) return {};
  TextView name = type == ptNTWorkstation ? u"WorkStation"
                  : type == ptNTServer    ? u"Server"
                                          : u"Advanced Server";
  return Concat({name, u" ", IntToText(system.Major), u".", IntToText(system.Minor)});
}

Text ServerEdition(const PlatformRecord& system) {
  auto has = [&](WindowsSuite suite) { return TOSInfo::CheckSuite(suite, system); };
  switch (TOSInfo::Product(system)) {
    case osWinNT4: return has(EnterpriseSuite) ? u"Server 4.0, Enterprise Edition" : u"Server 4.0";
    case osWin2000:
      return has(DataCenterSuite)   ? u"Datacenter Server"
             : has(EnterpriseSuite) ? u"Advanced Server"
                                    : u"Standard Edition";
    case osWinServer2003:
      return has(DataCenterSuite)   ? u"DataCenter Edition"
             : has(EnterpriseSuite) ? u"Enterprise Edition"
             : has(WebSuite)        ? u"Web Edition"
                                    : u"Standard Edition";
    default: return {};
  }
}

Text WorkstationEdition(const PlatformRecord& system) {
  switch (TOSInfo::Product(system)) {
    case osWinNT4: return u"Workstation 4.0";
    case osWin2000: return u"Professional";
    case osWinXP:
      return system.IsMediaCenter                         ? u"Media Center Edition"
             : system.IsTablet                            ? u"Tablet PC Edition"
             : TOSInfo::CheckSuite(PersonalSuite, system) ? u"Home Edition"
                                                          : u"Professional";
    default: return {};
  }
}

}  // namespace

const PlatformRecord& PlatformRecord::OfThisMachine() {
  static const PlatformRecord record = [] {
    PlatformRecord linux;
    utsname names;
    if (uname(&names) == 0) std::sscanf(names.release, "%d.%d.%d", &linux.Major, &linux.Minor, &linux.Build);
    return linux;
  }();
  return record;
}

TOSProduct TOSInfo::Product(const Record& system) {
  for (auto& version : VersionsOfWindows)
    if (version.Family == system.Family && version.Major == system.Major && version.Minor == system.Minor)
      return version.Product;
  return osUnknown;
}

TOSProductType TOSInfo::ProductType(const Record& system) {
  if (!IsWinNT(system)) return ptNA;
  if (!system.Extended) return ProductTypeInRegistry();
  switch (system.Extended->ProductType) {
    case 1: return ptNTWorkstation;
    case 2: return ptNTDomainController;
    case 3: return ptNTServer;
    default: return ptUnknown;
  }
}

bool TOSInfo::IsServer(const Record& system) {
  TOSProductType type = ProductType(system);
  return type == ptNTServer || type == ptNTDomainController || type == ptNTAdvancedServer;
}

Text TOSInfo::Edition(const Record& system) {
  if (!IsWinNT(system)) return {};
  if (!system.Extended) return EditionByProductType(system);
  return IsServer(system) ? ServerEdition(system) : WorkstationEdition(system);
}

Text TOSInfo::ServicePack(const Record& system) {
  if (IsWinNT(system)) return IsNT4SP6a(system) ? u"Service Pack 6a" : system.Service;
  TOSProduct product = Product(system);
  auto begins = [&](TextView letter) { return StartsText(system.Service, letter); };
  if (product == osWin95 && (begins(u"B") || begins(u"C"))) return u"OSR2";
  if (product == osWin98 && begins(u"A")) return u"SE";
  return {};
}

int TOSInfo::ServicePackMajor(const Record& system) {
  return system.Extended ? system.Extended->ServicePackMajor : 0;
}

int TOSInfo::ServicePackMinor(const Record& system) {
  return system.Extended ? system.Extended->ServicePackMinor : 0;
}

bool TOSInfo::CheckSuite(uint32_t mask, const Record& system) {
  return system.Extended && (system.Extended->SuiteMask & mask) != 0;
}

bool TOSInfo::IsNT4SP6a(const Record& system) {
  static constexpr TextView hotfix = u"SOFTWARE\\Microsoft\\Windows NT\\CurrentVersion\\Hotfix\\Q246009";
  return Product(system) == osWinNT4 && SameText(system.Service, u"Service Pack 6") &&
         TRegistryKey(TRegistryRoot::HKEY_LOCAL_MACHINE, hotfix).Exists();
}

}  // namespace Orvane
