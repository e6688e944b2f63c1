#pragma once

#include <set>
#include <sys/types.h>

namespace Orvane {

// Knows the programs that end with us, by what leads their sessions. A small shell script beside us ends them when
// we are killed and can't do it ourselves.
namespace ProcessGuard {
void Add(pid_t leader);
void Remove(pid_t leader);
std::set<pid_t> List();
}  // namespace ProcessGuard

}  // namespace Orvane
