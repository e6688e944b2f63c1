#pragma once

#include "Core/Utils/Machine/OSInfo.h"

namespace Orvane {

// The user, the machine, and what the process may do.
struct TWindowsUtils {
  static bool IsVista(const PlatformRecord& system = TOSInfo::Current());  // or later
  static bool IsRemoteSession();
  static Text MachineName();
  static Text WindowsUserID();
  static bool IsAdministrator();  // root, as for the next
  static bool IsElevated();
  static bool IsPowerUser() { return false; }  // a group that Linux doesn't have
  static bool IsAdminOrPowerUser() { return IsAdministrator() || IsPowerUser(); }
  static bool IsWin64() { return false; }  // whether a 32-bit process runs on a 64-bit Windows

  // Milliseconds, for measuring only. The count begins anew every 49.7 days, which GetElapsedTime allows for.
  static uint32_t TickCount();
  static uint32_t GetElapsedTime(uint32_t lastTick, uint32_t currentTick = TickCount()) {
    return currentTick - lastTick;
  }
};

}  // namespace Orvane
