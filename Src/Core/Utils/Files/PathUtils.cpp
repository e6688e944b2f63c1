#include "Core/Utils/Files/PathUtils.h"

#include "Runtime/Environment.h"
#include "Runtime/Exceptions.h"
#include "Runtime/FileSystem.h"
#include "Runtime/KnownFolders.h"
#include "Runtime/Path.h"
#include "Runtime/Process.h"
#include "Runtime/Registry.h"

namespace Orvane {
namespace {

// Projects list folders with ";", the variables of Linux with ":"; a drive has a ":" of its own.
std::vector<Text> FoldersOfSearchPath(TextView list) {
  std::vector<Text> folders;
  for (const Text& entry : Split(list, u';'))
    for (Text& folder : Split(entry, entry.starts_with(u'/') ? u':' : u';'))
      folders.push_back(std::move(folder));
  std::erase(folders, Text());
  return folders;
}

}  // namespace

Text TPathUtils::GetUserAppDataFolder() { return KnownFolders::UserSettings(); }
Text TPathUtils::GetMyDocumentsFolder() { return Path::WithSeparator(KnownFolders::UserDocuments()); }
Text TPathUtils::GetCommonFilesFolder() { return Path::WithSeparator(KnownFolders::CommonPrograms()); }
Text TPathUtils::GetCommonAppDataFolder() { return Path::WithSeparator(KnownFolders::CommonSettings()); }
Text TPathUtils::GetCommonDocumentsFolder() { return Path::WithSeparator(KnownFolders::CommonDocuments()); }
Text TPathUtils::GetSysDirectory() { return KnownFolders::SystemPrograms(); }
Text TPathUtils::GetWinDirectory() { return KnownFolders::System(); }
Text TPathUtils::GetAppPath() { return Path::WithSeparator(KnownFolders::Application()); }

Text TPathUtils::GetTemporaryPath() {
  Text folder = Path::WithoutSeparator(KnownFolders::Temporary());
  try {
    FileSystem::CreateDirectories(folder);
  } catch (const EOSError&) {
    throw Exception(Concat({u"Unable to find/create temporary path: ", folder}));
  }
  return folder;
}

Text TPathUtils::GetAppPathForApplication(TextView executable) {
  try {
    TRegistryKey programs(TRegistryRoot::HKEY_LOCAL_MACHINE,
                          u"SOFTWARE\\Microsoft\\Windows\\CurrentVersion\\App Paths");
    return programs.Subkey(executable).ReadText({});
  } catch (const Exception&) {
    return {};  // an unreadable registry names no programs
  }
}

bool TPathUtils::SearchPath(TextView path, TextView executable, Text& fullPath) {
  fullPath.clear();
  if (executable.empty()) return false;
  for (const Text& folder : FoldersOfSearchPath(path.empty() ? ProgramSearchPath() : Text(path))) {
    const Text candidate = FindProgramFile(Path::SeenFrom(executable, folder));
    if (!FileSystem::FileExists(candidate)) continue;
    fullPath = Path::Absolute(candidate);
    return true;
  }
  return false;
}

bool TPathUtils::DirectoryExists(TextView directory) { return FileSystem::DirectoryExists(directory); }

Text TPathUtils::ExpandRelativePath(TextView fileName, TextView relativeTo) {
  return Path::Absolute(fileName, relativeTo);
}

Text TPathUtils::ExtractRelativePath(TextView filePath, TextView basePath) {
  bool isBelow = Path::IsWithin(filePath, basePath, Path::IgnoresCase(basePath));
  return Text(isBelow ? filePath.substr(basePath.size()) : filePath);
}

Text TPathUtils::GetParentDir(TextView dir) { return Path::Parent(dir); }
Text TPathUtils::GetShortPath(TextView path) { return Text(path); }  // no file has a short name here

bool TPathUtils::IsPathRooted(TextView path) {
  // Projects write "\sub" for a folder below their own: only "/" is a root by itself. Two backslashes count
  // wherever they stand.
  if (path.starts_with(u'\\')) return Path::IsNetwork(path);
  return Path::IsAbsolute(path) || path.find(u"\\\\") != TextView::npos;
}

bool TPathUtils::IsRelativePath(TextView path) {
  return !Path::IsAbsolute(path) && Path::Drive(path).empty();
}

Text TPathUtils::CompressRelativePath(TextView basePath, TextView path) {
  if (path.empty() || basePath.empty()) return Path::Normalize(path);
  Text joined = IsPathRooted(path) ? Text(path) : Path::Join(basePath, path);
  Text normalized = Path::Normalize(joined);
  return Path::IsWithin(normalized, basePath) ? normalized : joined;
}

Text TPathUtils::CompressRelativePath(TextView path) { return CompressRelativePath({}, path); }

}  // namespace Orvane
