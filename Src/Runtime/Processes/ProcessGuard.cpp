#include "Runtime/Processes/ProcessGuard.h"

#include "Runtime/Exceptions.h"
#include "Runtime/Process.h"
#include "Runtime/Processes/SpawnProcess.h"

#include <algorithm>
#include <cstdio>
#include <fcntl.h>
#include <mutex>
#include <sys/mman.h>
#include <unistd.h>
#include <vector>

namespace Orvane {
namespace {

// The input of the script ends when this process does. Its standard output is the table of programs: a line for
// each, with 0 in free lines. In /proc/PID/stat the state, the parent, the group and the session come behind the
// name, on the last line: a name may have line breaks, and look like all this. The first round only looks around:
// once its parent is gone, nothing tells where a process with a session of its own comes from.
constexpr TextView GuardScript = uR"(
read -r never
while read -r id; do [ "$id" = 0 ] || sessions="$sessions $id "; done <&1
[ "$sessions" ] && for round in 1 2 3 4; do
  for process in /proc/[0-9]*; do
    stat=
    while read -r line; do stat=$line; done <"$process/stat"
    [ "$stat" ] && set -- "${process#/proc/}" ${stat##*) } || continue
    case "$sessions" in
      *" $5 "*) ;;
      *) case "$family" in *" $3 "*) ;; *) continue ;; esac ;;
    esac
    sessions="$sessions $5 " family="$family $1 "
  done
  [ $round = 1 ] || kill -9 $family
done
)";

class GuardedPrograms {
public:
  GuardedPrograms() : FTable(memfd_create("programs", MFD_CLOEXEC)) {}

  void Start() {
    std::lock_guard lock(FLock);
    if (!std::exchange(FHasGuard, true)) StartGuard();
  }
  void Add(pid_t leader) {
    std::lock_guard lock(FLock);
    Replace(0, leader);
  }
  void Remove(pid_t leader) {
    std::lock_guard lock(FLock);
    if (std::ranges::count(FLeaders, leader) > 0) Replace(leader, 0);
  }
  std::set<pid_t> List() {
    std::lock_guard lock(FLock);
    std::set<pid_t> leaders(FLeaders.begin(), FLeaders.end());
    leaders.erase(0);
    return leaders;
  }

private:
  void Replace(pid_t from, pid_t to) {
    auto place = std::ranges::find(FLeaders, from);
    if (place == FLeaders.end()) place = FLeaders.insert(place, 0);
    *place = to;
    char line[16];
    const int size = snprintf(line, sizeof line, "%10d\n", to);  // all lines are equally long
    [[maybe_unused]] ssize_t written = pwrite(FTable, line, size_t(size), (place - FLeaders.begin()) * size);
  }

  // Without it, programs may outlive us when we are killed. That is no reason not to run any.
  void StartGuard() {
    int pipe[2], nowhere = open("/dev/null", O_WRONLY | O_CLOEXEC);
    if (pipe2(pipe, O_CLOEXEC) == 0) {
      try {
        SpawnProcess({.Program = u"/bin/sh",
                      .Arguments = {u"-c", Text(GuardScript)},
                      .Folder = u"/",
                      .Input = pipe[0],
                      .Output = FTable,
                      .Error = nowhere});
      } catch (const EOSError&) {
      }
      close(pipe[0]);  // the other end stays open for as long as we live
    }
    close(nowhere);
  }

  std::mutex FLock;  // guards all
  std::vector<pid_t> FLeaders;  // 0 where a line is free
  const int FTable;
  bool FHasGuard = false;
};

GuardedPrograms& Programs() {
  static auto& programs = *new GuardedPrograms;
  return programs;
}

}  // namespace

void ProcessGuard::Start() { Programs().Start(); }
void ProcessGuard::Add(pid_t leader) { Programs().Add(leader); }
void ProcessGuard::Remove(pid_t leader) { Programs().Remove(leader); }
std::set<pid_t> ProcessGuard::List() { return Programs().List(); }

}  // namespace Orvane
