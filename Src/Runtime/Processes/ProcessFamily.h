#pragma once

#include <set>
#include <sys/types.h>

namespace Orvane {

// The processes that belong to these sessions or descend from such. Their sessions join the others: once its
// parent is gone, nothing else tells where a process comes from.
std::set<pid_t> FindFamily(std::set<pid_t>& sessions);

void KillFamily(std::set<pid_t> sessions);

}  // namespace Orvane
