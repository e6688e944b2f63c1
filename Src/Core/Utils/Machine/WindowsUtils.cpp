#include "Core/Utils/Machine/WindowsUtils.h"

#include "Core/Utils/Machine/SystemUtils.h"
#include "Runtime/Environment.h"
#include "Runtime/Numbers.h"

#include <chrono>
#include <pwd.h>
#include <unistd.h>

namespace Orvane {

bool TWindowsUtils::IsVista(const PlatformRecord& system) {
  return TOSInfo::IsWinNT(system) && system.Major > 5;
}

bool TWindowsUtils::IsRemoteSession() { return Environment::Has(u"SSH_CONNECTION"); }

Text TWindowsUtils::MachineName() { return TSystemUtils::GetComputerName(); }

Text TWindowsUtils::WindowsUserID() {
  char buffer[16384];
  passwd entry, *user = nullptr;
  getpwuid_r(geteuid(), &entry, buffer, sizeof buffer, &user);
  return user ? FromUtf8(user->pw_name) : UIntToText(geteuid());  // containers run users that have no name
}

bool TWindowsUtils::IsAdministrator() { return geteuid() == 0; }

bool TWindowsUtils::IsElevated() { return IsAdministrator(); }

uint32_t TWindowsUtils::TickCount() {
  auto sinceStart = std::chrono::steady_clock::now().time_since_epoch();
  return uint32_t(std::chrono::duration_cast<std::chrono::milliseconds>(sinceStart).count());
}

}  // namespace Orvane
