#pragma once

#include <linux/capability.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace Orvane {

// Root may write into any folder. While this lives, the thread has no more rights than the owner of a file.
class WithoutRootsRights {
public:
  WithoutRootsRights() {
    syscall(SYS_capget, &FHeader, FBefore);
    __user_cap_data_struct rights[2] = {FBefore[0], FBefore[1]};
    rights[0].effective &= ~(1u << CAP_DAC_OVERRIDE | 1u << CAP_DAC_READ_SEARCH);
    syscall(SYS_capset, &FHeader, rights);
  }
  WithoutRootsRights(const WithoutRootsRights&) = delete;
  ~WithoutRootsRights() { syscall(SYS_capset, &FHeader, FBefore); }

private:
  __user_cap_header_struct FHeader{_LINUX_CAPABILITY_VERSION_3, 0};
  __user_cap_data_struct FBefore[2];
};

}  // namespace Orvane
