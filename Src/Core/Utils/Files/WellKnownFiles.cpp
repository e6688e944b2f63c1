#include "Core/Utils/Files/WellKnownFiles.h"

#include "Core/Utils/Files/FileReader.h"
#include "Core/Utils/Files/PathUtils.h"
#include "Runtime/Exceptions.h"
#include "Runtime/FileMutex.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Path.h"
#include "Runtime/Strings.h"

namespace Orvane {
namespace {

constexpr TextView SettingsFolderName = u"Pellmar8";
constexpr size_t LongestBugReport = 0x80000;

Text UserFile(TextView name) {
  return Concat({Path::WithSeparator(TPathUtils::GetUserAppDataFolder()), SettingsFolderName, u"/", name});
}

void InsertBugReport(TextView fileName, TextView text) {
  const TFileMutex lock(fileName);  // or two writers would each save their report without the other's
  TStrings reports;
  if (auto entry = FileSystem::Find(fileName)) {
    // Under another user's rights, as with sudo, a planted link would have us overwrite any file.
    if (entry->IsLink()) return;
    Text old = TFileReader::LoadFromFile(fileName);
    reports.SetText(TextView(old).substr(0, LongestBugReport));
    if (old.size() > LongestBugReport) reports.Add(u"(Excess information trimmed.)");
  }
  reports.Insert(0, Text(text));
  const TEncoding& unicode = TEncoding::Unicode();
  Bytes content = Bytes(unicode.Preamble()) + unicode.GetBytes(reports.GetText());
  FileSystem::Save(fileName, content, FileSystem::SaveFor::Owner);
}

}  // namespace

Text GetProductIniFileName() {
  return Concat({TPathUtils::GetCommonAppDataFolder(), u"Orvane/", SettingsFolderName, u"/Pellmar8.ini"});
}

Text GetProductUserIniFileName() { return UserFile(u"Pellmar8.ini"); }
Text GetPMUserVariablesIniFileName() { return UserFile(u"PMUserVariables.ini"); }
Text GetUserPersistentVarFile() { return UserFile(u"PMPersistentVars.xml"); }
Text GetBugReportFileName() { return UserFile(u"pellmar BugReport.txt"); }

bool IsPellmarINIWritable() {
  static const bool isWritable = FileSystem::CanSave(GetProductIniFileName());
  return isWritable;
}

Text GetDefaultProjectDir() {
  try {
    Text folder = TPathUtils::GetMyDocumentsFolder() + u"Pellmar Projects/";
    FileSystem::CreateDirectories(folder);
    return folder;
  } catch (const Exception&) {
    return {};
  }
}

void WriteBugReportFile(TextView text) {
  try {
    Text fileName = GetBugReportFileName();
    FileSystem::CreateDirectories(Path::Folder(fileName), FileSystem::SaveFor::Owner);
    InsertBugReport(fileName, text);
  } catch (const std::exception&) {
    // The caller is reporting an error already, which an error of the report would hide.
  }
}

}  // namespace Orvane
