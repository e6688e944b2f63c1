#include "Runtime/Processes/ProcessFamily.h"

#include <algorithm>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <dirent.h>
#include <fcntl.h>
#include <memory>
#include <string>
#include <unistd.h>
#include <vector>

namespace Orvane {
namespace {

std::vector<pid_t> AllProcesses() {
  std::vector<pid_t> ids;
  std::unique_ptr<DIR, int (*)(DIR*)> processes(opendir("/proc"), closedir);
  while (dirent* entry = processes ? readdir(processes.get()) : nullptr)
    if (pid_t id = atoi(entry->d_name); id > 0) ids.push_back(id);
  return ids;
}

}  // namespace

pid_t ParentOf(pid_t id) {
  const int file = open(("/proc/" + std::to_string(id) + "/stat").c_str(), O_RDONLY | O_CLOEXEC);
  if (file < 0) return -1;
  char text[512];
  const ssize_t size = read(file, text, sizeof text - 1);
  close(file);
  text[std::max<ssize_t>(size, 0)] = 0;
  const char* behindName = strrchr(text, ')');
  if (!behindName || strlen(behindName) <= 4) return -1;
  const char state = behindName[2];  // one that has ended stays in the table until somebody asks how
  return state == 'Z' || state == 'X' ? -1 : atoi(behindName + 4);
}

std::set<pid_t> FindFamily(std::set<pid_t>& sessions) {
  const std::vector<pid_t> processes = AllProcesses();
  std::set<pid_t> family;
  size_t known;
  do {
    known = family.size();
    for (pid_t id : processes) {
      if (family.contains(id)) continue;
      const pid_t session = getsid(id), parent = ParentOf(id);
      if (session <= 0 || parent < 0 || (!sessions.contains(session) && !family.contains(parent))) continue;
      sessions.insert(session);
      family.insert(id);
    }
  } while (family.size() > known);
  return family;
}

void KillFamily(std::set<pid_t> sessions) {
  std::set<pid_t> killed;
  size_t known;
  do {
    known = killed.size();
    std::set<pid_t> family = FindFamily(sessions);
    for (pid_t session : sessions) kill(-session, SIGKILL);  // most are gone at one blow
    for (pid_t id : family)
      if (killed.insert(id).second) kill(id, SIGKILL);
  } while (killed.size() > known);  // those may have started more in the meantime
}

}  // namespace Orvane
