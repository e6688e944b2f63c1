#pragma once

#include <set>
#include <sys/types.h>

namespace Orvane {

pid_t ParentOf(pid_t id);  // -1 when it has ended

// The running processes that belong to these sessions, and all that descend from them. The sessions of the
// descendants are added to the set: once a process's parent is gone, only its session tells where it comes
// from.
std::set<pid_t> FindFamily(std::set<pid_t>& sessions);

void KillFamily(std::set<pid_t> sessions);

}  // namespace Orvane
