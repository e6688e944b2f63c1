#pragma once

#include <set>
#include <sys/types.h>

namespace Orvane {

// Knows the programs that must end with this process, by the leaders of their sessions. When this process is
// killed, a small shell script that runs beside it ends them.
namespace ProcessGuard {
void Start();  // the script, before the first program; later calls do nothing
void Add(pid_t leader);
void Remove(pid_t leader);
std::set<pid_t> List();
}  // namespace ProcessGuard

}  // namespace Orvane
