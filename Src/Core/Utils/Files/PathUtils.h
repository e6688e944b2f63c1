#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// Folders of the machine and the user, and the path routines that projects and scripts call. What these lean
// on is in Runtime/Path.h and Runtime/KnownFolders.h.
struct TPathUtils {
  static Text GetUserAppDataFolder();
  static Text GetMyDocumentsFolder();  // this and the next three end in a separator
  static Text GetCommonFilesFolder();
  static Text GetCommonAppDataFolder();
  static Text GetCommonDocumentsFolder();
  static Text GetSysDirectory();   // the programs of the system
  static Text GetWinDirectory();   // the system itself
  static Text GetTemporaryPath();  // made when it is missing
  static Text GetAppPath();        // of the running program; ends in a separator

  // What the machine's registry names as an installed program of that name; else empty.
  static Text GetAppPathForApplication(TextView executable);

  // The first folder of the list, or else of PATH, that has the file, or a program of that name without ".exe".
  static bool SearchPath(TextView path, TextView executable, Text& fullPath);
  static bool DirectoryExists(TextView directory);
  static Text ExpandRelativePath(TextView fileName, TextView relativeTo);
  // What follows `basePath`, when the path begins with it; else the whole path. No separator comes or goes.
  static Text ExtractRelativePath(TextView filePath, TextView basePath);
  static Text GetParentDir(TextView dir);
  static Text GetShortPath(TextView path);
  static bool IsPathRooted(TextView path);
  static bool IsRelativePath(TextView path);
  // The path below the base, normalized only as long as that doesn't lead out of the base.
  static Text CompressRelativePath(TextView basePath, TextView path);
  static Text CompressRelativePath(TextView path);
};

}  // namespace Orvane
