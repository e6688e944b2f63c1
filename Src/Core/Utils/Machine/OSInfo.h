#pragma once

#include "Runtime/Text.h"

#include <optional>

namespace Orvane {

enum class TOSProduct { osUnknown, osWin95, osWin98, osWinMe, osWinNT4, osWin2000, osWinXP, osWinServer2003 };
enum class TOSProductType {
  ptNA, ptUnknown, ptNTWorkstation, ptNTServer, ptNTDomainController, ptNTAdvancedServer
};

// What a system says of itself. Linux belongs to neither family; its version is that of the kernel.
struct PlatformRecord {
  enum class Families { Other, Win9x, WinNT };
  struct ExtendedRecord {
    int ServicePackMajor = 0, ServicePackMinor = 0;
    int ProductType = 0;
    uint32_t SuiteMask = 0;
  };

  Families Family = Families::Other;
  int Major = 0, Minor = 0, Build = 0;
  Text Service;  // "Service Pack 2"
  std::optional<ExtendedRecord> Extended;
  bool IsMediaCenter = false, IsTablet = false;

  static const PlatformRecord& OfThisMachine();
};

// What projects ask about the version of Windows, of this machine or of any record.
struct TOSInfo {
  using Record = PlatformRecord;
  static const Record& Current() { return Record::OfThisMachine(); }

  static bool IsWin9x(const Record& system = Current()) { return system.Family == Record::Families::Win9x; }
  static bool IsWinNT(const Record& system = Current()) { return system.Family == Record::Families::WinNT; }
  static TOSProduct Product(const Record& system = Current());
  static TOSProductType ProductType(const Record& system = Current());
  static bool IsServer(const Record& system = Current());
  static Text Edition(const Record& system = Current());
  static Text ServicePack(const Record& system = Current());
  static int ServicePackMajor(const Record& system = Current());
  static int ServicePackMinor(const Record& system = Current());
  static int BuildNumber(const Record& system = Current()) { return system.Build; }
  static bool CheckSuite(uint32_t mask, const Record& system = Current());
  static bool IsMediaCenter(const Record& system = Current()) { return system.IsMediaCenter; }
  static bool IsTablet(const Record& system = Current()) { return system.IsTablet; }
  static bool IsNT4SP6a(const Record& system = Current());
  static bool IsWOW64() { return false; }  // nothing emulates another system for us
};

}  // namespace Orvane
