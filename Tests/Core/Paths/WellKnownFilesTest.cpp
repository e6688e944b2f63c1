#include "Core/Utils/Files/FileReader.h"
#include "Core/Utils/Files/PathUtils.h"
#include "Core/Utils/Files/WellKnownFiles.h"
#include "Core/Utils/HostHooks.h"
#include "Runtime/Environment.h"
#include "Runtime/Path.h"
#include "Support.h"

#include <gtest/gtest.h>

#include <sys/stat.h>
#include <thread>

using namespace Orvane;

TEST(HostHooks, ReportErrorsToTheHost) {
  static Text reported;
  TPMErrorHandlingProc hosts = [](const Text& message) { reported = message; };
  TPMErrorHandlingProc others = [](const Text&) {};
  Text refused = u"Unable to report global error : x";
  EXPECT_EQ(ErrorOf([] { ReportGlobalError(u"x"); }), refused);
  AssignGlobalErrorReportingProcedure(hosts);
  RemoveGlobalErrorReportingProcedure(others);
  ReportGlobalError(u"y");
  EXPECT_EQ(reported, u"y");
  RemoveGlobalErrorReportingProcedure(hosts);
  EXPECT_EQ(ErrorOf([] { ReportGlobalError(u"x"); }), refused);
}

TEST(WellKnownFiles, TheAnswerOnTheMachinesSettingsStays) {
  FileSystem::CreateDirectories(Path::Folder(GetProductIniFileName()));
  FileSystem::Save(GetProductIniFileName(), "");
  EXPECT_TRUE(IsPellmarINIWritable());
  FileSystem::DeleteFile(GetProductIniFileName());
  EXPECT_TRUE(IsPellmarINIWritable());
}

TEST(WellKnownFiles, TheProjectsFolderIsMadeOrEmpty) {
  Text folder = GetDefaultProjectDir();
  EXPECT_TRUE(folder.ends_with(u"/Documents/Pellmar Projects/"));
  EXPECT_TRUE(FileSystem::DirectoryExists(folder));
  TemporaryFolder temporary;
  Text root = Environment::Get(u"ORVANE_ROOT");
  Environment::Set(u"ORVANE_ROOT", temporary.File(u"file", "x"));
  EXPECT_EQ(GetDefaultProjectDir(), u"");
  WriteBugReportFile(u"nowhere to go, and no error");
  Environment::Set(u"ORVANE_ROOT", root);
}

TEST(BugReports, StandNewestFirstAndAreTrimmed) {
  Text path = GetBugReportFileName();
  WriteBugReportFile(u"first");
  struct stat info;
  ASSERT_EQ(stat(ToUtf8(path).c_str(), &info), 0);
  EXPECT_EQ(info.st_mode & 0777, 0600u);
  WriteBugReportFile(u"second\r\nline");
  EXPECT_EQ(TFileReader::LoadFromFile(path), u"second\r\nline\r\nfirst\r\n");

  FileSystem::Save(path, Bytes(600'000, 'x'));
  WriteBugReportFile(u"new");
  Text expected = u"new\r\n" + Text(0x80000, u'x') + u"\r\n(Excess information trimmed.)\r\n";
  EXPECT_TRUE(TFileReader::LoadFromFile(path) == expected);
}

TEST(BugReports, NeverFollowALink) {
  TemporaryFolder folder;
  Text victim = folder.File(u"victim", "precious");
  Text path = GetBugReportFileName();
  FileSystem::CreateDirectories(Path::Folder(path));
  unlink(ToUtf8(path).c_str());
  ASSERT_EQ(symlink(ToUtf8(victim).c_str(), ToUtf8(path).c_str()), 0);
  WriteBugReportFile(u"x");
  EXPECT_EQ(FileSystem::ReadFile(victim), "precious");
  unlink(ToUtf8(path).c_str());
}

TEST(BugReportsThreads, LoseNone) {
  unlink(ToUtf8(GetBugReportFileName()).c_str());
  std::thread writers[8];
  for (auto& writer : writers) writer = std::thread([] { WriteBugReportFile(u"report"); });
  for (auto& writer : writers) writer.join();
  EXPECT_EQ(SplitLines(TFileReader::LoadFromFile(GetBugReportFileName())).size(), 8u);
}
