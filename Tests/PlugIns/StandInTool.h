#pragma once

#include "Runtime/FileSystem.h"
#include "Runtime/Path.h"

#include <string>
#include <vector>

#include <sys/stat.h>

namespace Orvane {

// A script in the place of an outside tool. It notes its arguments, and then does what a test wants of the tool:
//
//   TStandInTool compiler(FFolder.File(u"cc.exe"), u"echo 'a.c(3): error C1'; exit 2");
class TStandInTool {
public:
  explicit TStandInTool(const Text& path, TextView behaviour = {}) : FPath(path) {
    FileSystem::CreateDirectories(Path::Folder(path));
    FileSystem::SaveQuickly(
        path, ToUtf8(Concat({u"#!/bin/sh\nfor a in \"$@\"; do printf '%s\\n' \"$a\"; done > \"$0.arguments\"\n",
                             behaviour, u"\n"})));
    chmod(ToUtf8(path).c_str(), 0755);
  }
  const Text& GetPath() const { return FPath; }

  // The arguments of the latest run. An argument of several lines counts as several.
  std::vector<std::string> Arguments() const {
    std::vector<std::string> lines;
    const Text notes = FromUtf8(FileSystem::ReadFile(FPath + u".arguments"));
    for (TextView line : SplitLines(notes)) lines.push_back(ToUtf8(line));
    return lines;
  }

private:
  Text FPath;
};

// What tools read may hold passwords.
inline bool IsForOwnerAlone(const Text& file) {
  struct stat status{};
  return stat(ToUtf8(file).c_str(), &status) == 0 && (status.st_mode & 0777) == 0600;
}

}  // namespace Orvane
