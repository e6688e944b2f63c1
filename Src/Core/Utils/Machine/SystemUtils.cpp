#include "Core/Utils/Machine/SystemUtils.h"

#include <arpa/inet.h>
#include <climits>
#include <ifaddrs.h>
#include <net/if.h>
#include <sched.h>
#include <unistd.h>

namespace Orvane {
namespace {

// From the scroll bar to the menu bar, as a fresh Windows shows them.
constexpr uint32_t SystemColors[] = {
    0xC8C8C8, 0x000000, 0xD1B499, 0xDBCDBF, 0xF0F0F0, 0xFFFFFF, 0x646464, 0x000000,
    0x000000, 0x000000, 0xB4B4B4, 0xFCF7F4, 0xABABAB, 0xD77800, 0xFFFFFF, 0xF0F0F0,
    0xA0A0A0, 0x6D6D6D, 0x000000, 0x000000, 0xFFFFFF, 0x696969, 0xE3E3E3, 0x000000,
    0xE1FFFF, 0x000000, 0xCC6600, 0xEAD1B9, 0xF2E4D7, 0xFF9933, 0xF0F0F0,
};

}  // namespace

uint32_t TSystemUtils::GetRGBColor(uint32_t color) {
  if (color == NoColor) return 0xFFFFFFFF;
  if (color == DefaultColor) return 0xFF000000;
  if (color >> 31 == 0) return color;
  uint32_t index = color & 0xFF;
  return index < std::size(SystemColors) ? SystemColors[index] : 0;
}

uint64_t TSystemUtils::GetSystemProcessorAffinity() {
  cpu_set_t processors;
  if (sched_getaffinity(0, sizeof processors, &processors) != 0) return 0;
  uint64_t mask = 0;
  for (int i = 0; i < 64; i++) mask |= uint64_t(CPU_ISSET(i, &processors) != 0) << i;
  return mask;
}

Text TSystemUtils::GetComputerName() {
  char name[HOST_NAME_MAX + 1];
  return gethostname(name, sizeof name) == 0 ? FromUtf8(name) : Text();
}

Text TSystemUtils::GetIPAddress() {
  ifaddrs* all = nullptr;
  if (getifaddrs(&all) != 0) return u"Unable to detect.";
  // The machine's own address only where it has no other.
  Text outer, loopback;
  for (ifaddrs* entry = all; entry; entry = entry->ifa_next) {
    if (!entry->ifa_addr || entry->ifa_addr->sa_family != AF_INET || !(entry->ifa_flags & IFF_UP)) continue;
    Text& address = entry->ifa_flags & IFF_LOOPBACK ? loopback : outer;
    char text[INET_ADDRSTRLEN];
    auto* internet = reinterpret_cast<const sockaddr_in*>(entry->ifa_addr);
    if (address.empty() && inet_ntop(AF_INET, &internet->sin_addr, text, sizeof text))
      address = FromUtf8(text);
  }
  freeifaddrs(all);
  return !outer.empty() ? outer : !loopback.empty() ? loopback : u"Unable to detect.";
}

}  // namespace Orvane
