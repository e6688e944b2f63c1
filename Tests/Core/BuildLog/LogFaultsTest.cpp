/*
 * Puts the build log through faults: killed processes, full disks, deleted or damaged files, links
 * of other users, and files of older and later versions. A build is told to a channel, the log
 * writes it to an SQLite file, and the tests read it back through an archive or an export.
 * Committed messages must stay readable, and a build whose log has gaps must say so in its
 * LastError. One archive at a time may write a file, so tests close the first before a second one
 * opens it, unless that one only reads.
 */
#include "LoggedBuild.h"

#include "Core/BuildLog/ProjectLog.h"
#include "Core/Options/RegisterOptionTypes.h"
#include "Core/Utils/Files/PathUtils.h"
#include "Core/Utils/HostHooks.h"
#include "Runtime/Path.h"

#include <csignal>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace Orvane;
using testing::ElementsAre;
using testing::StartsWith;

namespace {

Text Report;  // what the host was told of

class LogFaultsThreads : public TLogTest {
protected:
  LogFaultsThreads() {
    // Report and the hook are global and outlive a test, so the constructor empties the one and
    // the destructor removes the other.
    Report.clear();
    AssignGlobalErrorReportingProcedure([](const Text& message) { Report = message; });
  }
  ~LogFaultsThreads() override { AssignGlobalErrorReportingProcedure(nullptr); }

  void StartAction() {
    Build.Start();
    Build.StartTarget(1, u"Default");
    Build.StartAction(2, u"Work", 1);
  }
  // Gives 0 if action 2 has no entry in the latest build. The archive must hold at least one
  // build, because the latest is dereferenced.
  size_t CountMessages(TPMLogArchive& archive) {
    const auto build = *archive.GetLatestBuildHistoryItem();
    const auto work = archive.GetLogsForAction(build.BuildID, IDOf(2));
    return work.empty() ? 0 : archive.GetMessagesForLogItem(build.BuildID, work[0].LogID).size();
  }
  void Damage(const Text& file) {
    // SQLite keeps recent pages in the -wal file; left in place, they could stand in for the
    // overwritten ones.
    for (TextView side : {u"-wal", u"-shm"})
      if (FileSystem::FileExists(Concat({file, side}))) FileSystem::DeleteFile(Concat({file, side}));
    FileSystem::Save(file, "This is no database, but long enough to be taken for the beginning of one.......");
  }
};

// Runs builds until the process is killed, and writes a byte for each message. If `fallsSilent`, the first
// build stops after its first line.
void RunBuilds(const Text& file, int progress, bool fallsSilent) {
  auto channel = TMessageChannelFactory::CreateChannel();
  auto archive = Make<TPMLogArchive>();
  archive->Open(file);
  archive->SetMaxEntries(1000);
  auto receiver = Make<TPMLogReceiver>(channel, archive);
  TToldBuild build(channel);
  while (true) {
    build.Start();
    build.StartTarget(1, u"Default");
    build.StartAction(2, u"Work", 1);
    for (int i = 0; i < 10; i++) {
      build.Say(2, IntToText(i));
      // _exit skips the clean-up at exit that the child has inherited from the test program.
      if (write(progress, "", 1) != 1) _exit(1);
      if (fallsSilent) pause();
    }
    build.EndAction(2, 1);
    build.End();
    receiver->WaitForExportReady();
  }
}

#ifdef __SANITIZE_ADDRESS__
constexpr int Kills = 5;  // each takes half a second
#else
constexpr int Kills = 40;
#endif

// Polls until another reader can see a build without an end, which means that its start was
// committed. Earlier rounds must have left a build in the file; those have all been ended, so an
// open one belongs to the running child.
void WaitForAnOpenBuild(const Text& file) {
  auto reader = Make<TPMLogArchive>();
  reader->OpenReadOnly(file);
  while (reader->GetLatestBuildHistoryItem()->EndTime) usleep(10'000);
}

TEST(KilledBuilds, LoseNothingThatWasCommitted) {
  TemporaryFolder folder;
  const Text file = folder.File(u"Killed.pml8");
  size_t known = 0, terminated = 0;
  // A round forks a child that logs builds to the shared file, kills it and opens the file for
  // writing, which ends builds left open. `known` counts the builds already checked, so a round
  // looks at the new ones alone.
  for (int round = 0; round < Kills; round++) {
    int progress[2];
    ASSERT_EQ(pipe(progress), 0);
    const pid_t child = fork();
    const bool isLast = round == Kills - 1;
    if (child == 0) RunBuilds(file, progress[1], isLast);
    char byte;
    // Reads one byte more than `messages`. As 7919 % 40 is 39, rounds 0, 1 and 2 start at 0, 39
    // and 38 and wait for 1, 40 and 39 messages. A build has ten, so the kills fall on different
    // places in it.
    for (int messages = isLast ? 0 : round * 7919 % 40; messages >= 0; messages--)
      ASSERT_EQ(read(progress[0], &byte, 1), 1);
    // The other kills may all miss a committed open build. This round makes sure of one, so
    // `terminated` can't stay 0.
    if (isLast) WaitForAnOpenBuild(file);
    kill(child, SIGKILL);
    // Once the child is reaped, its locks are gone and the file can be opened for writing.
    waitpid(child, nullptr, 0);
    for (int end : progress) close(end);

    auto archive = Make<TPMLogArchive>();
    archive->Open(file);
    auto builds = archive->GetBuildHistory(false, false);
    std::ranges::sort(builds, {}, &TPMBuildHistoryItem::LogID);  // all rounds begin at the same time
    ASSERT_GE(builds.size(), known);
    for (; known < builds.size(); known++) {
      const auto& build = builds[known];
      ASSERT_TRUE(build.EndTime);
      if (!build.Result) terminated++;
      else ASSERT_EQ(archive->GetMessagesForLogItem(build.BuildID, build.LogID + 2).size(), 10u);
      ASSERT_EQ(build.LastError, build.Result ? Text() : Text(cBuildTerminated));
    }
  }
  // Finished and cut-off builds must both have occurred, or one branch of the checks above was
  // never used.
  EXPECT_GT(known, terminated);
  EXPECT_GT(terminated, 0u);
}

TEST_F(LogFaultsThreads, AKilledBuildEndsWithItsLastMessageAndNotWithTheStartOfItsLastAction) {
  StartAction();
  Build.Say(2, u"one");
  Log().Commit();
  const Text left = Folder.File(u"Left.pml8");
  // The copy is what a killed process would leave. The committed message may still be in the -wal
  // file, so that has to come along.
  for (TextView side : {u"", u"-wal"}) FileSystem::Copy(Concat({File, side}), Concat({left, side}));
  auto archive = Make<TPMLogArchive>();
  archive->Open(left);
  const auto build = *archive->GetLatestBuildHistoryItem();
  EXPECT_EQ(build.LastError, cBuildTerminated);
  EXPECT_GT(*build.EndTime, Now() - 1);
}

TEST_F(LogFaultsThreads, OthersReadWhileABuildWrites) {
  StartAction();
  Build.Say(2, u"one");
  Log().ExportBuildLog({.FileName = Folder.File(u"log.txt"), .Format = TExportFormat::efText});  // commits
  auto reader = Make<TPMLogArchive>();
  reader->OpenReadOnly(File);
  EXPECT_EQ(CountMessages(*reader), 1u);
  EXPECT_FALSE(reader->GetLatestBuildHistoryItem()->EndTime);
  // A build that falls silent keeps nothing back for long.
  Build.Say(2, u"two");
  // Waits up to five seconds, 500 times 10 ms, for the log to commit without being asked.
  for (int i = 0; i < 500 && CountMessages(*reader) < 2; i++) usleep(10'000);
  EXPECT_EQ(CountMessages(*reader), 2u);
  EXPECT_EQ(ErrorOf([&] { reader->Clear(); }), u"Log file is read only: " + File);
}

TEST_F(LogFaultsThreads, OneAtATimeWrites) {
  StartAction();
  auto second = Make<TPMLogArchive>();
  EXPECT_EQ(ErrorOf([&] { second->Open(File); }), u"Log file is locked by another Pellmar instance");
  Build.End();
  EXPECT_EQ(Log().GetLogCount(), 1);
  // The folder x doesn't exist, so the save fails; 25 characters are the fixed text before the
  // file name. The log must keep its old file, where `second` then finds the build.
  EXPECT_EQ(ErrorOf([&] { Log().SaveAs(Folder.File(u"x/y.pml8"), true); }).substr(0, 25), u"Error saving log file as ");
  Archive->Close();
  second->Open(File);
  EXPECT_EQ(second->GetLogCount(), 1);
}

// Files can't grow beyond this many bytes.
class TFullDisk {
public:
  explicit TFullDisk(rlim_t limit) {
    // By default this signal ends the process at a write beyond the limit. Ignored, it lets the
    // write fail with an error, as on a full disk.
    signal(SIGXFSZ, SIG_IGN);
    getrlimit(RLIMIT_FSIZE, &FOld);
    // Lowers the soft limit alone, because an ordinary process can't raise the hard one again. It
    // holds for the whole process, so tests keep it to a short scope.
    const rlimit full{limit, FOld.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
  }
  ~TFullDisk() { setrlimit(RLIMIT_FSIZE, &FOld); }

private:
  rlimit FOld;
};

TEST_F(LogFaultsThreads, AFullDiskIsTold) {
  const Text line(200'000, u'x');
  StartAction();
  Build.Say(2, u"before");
  Log().ExportBuildLog({.FileName = Folder.File(u"log.txt"), .Format = TExportFormat::efText});  // commits
  {
    const TFullDisk disk(1'000'000);
    // Ten lines of 200,000 characters are twice the limit.
    for (int i = 0; i < 10; i++) Build.Say(2, line);
    Build.End();
    Log();
  }
  // Told once, not for each line that was lost. The message committed earlier is still there.
  EXPECT_EQ(Errors.size(), 1u);
  EXPECT_EQ(CountMessages(*Archive), 1u);
  EXPECT_THAT(ToUtf8(Archive->GetLatestBuildHistoryItem()->LastError),
              StartsWith("The log of this build is incomplete"));

  StartAction();
  Log();
  {
    const TFullDisk disk(1000);
    for (int i = 0; i < 10; i++) Build.Say(2, line);
    // With 1000 bytes not even the end of the build can be stored, so the next opening finds it
    // open and marks it as terminated.
    EXPECT_NE(ErrorOf([&] { Log().Close(); }), u"(no error)");
  }
  Archive->Open(File);
  EXPECT_EQ(Archive->GetLatestBuildHistoryItem()->LastError, cBuildTerminated);
}

TEST_F(LogFaultsThreads, AnotherBuildIsNotExportedForOneThatCannotBeWritten) {
  StartAction();
  Build.End();
  Log();
  const TFullDisk disk(1000);
  StartAction();
  Log();
  // The finished first build could be exported, but a request without a BuildID must not fall back
  // to it when the current one can't be written.
  EXPECT_THAT(ToUtf8(ErrorOf([&] { Log().ExportBuildLog({.FileName = Folder.File(u"log.txt")}); })),
              StartsWith("The log of this build is incomplete: "));
}

TEST_F(LogFaultsThreads, AnExportThatFindsTheDiskFullLeavesTheEndOfTheBuild) {
  const auto tell = [&] {
    StartAction();
    for (int i = 0; i < 7; i++) Build.Say(2, Text(200'000, u'x'));  // they wait to be written
    Log();
  };
  tell();
  {
    const TFullDisk disk(1'000'000);
    // The waiting 1.4 million characters have to be written before the export, which exceeds the
    // limit.
    EXPECT_NE(ErrorOf([&] { Archive->ExportBuildLog({.FileName = Folder.File(u"log.txt")}); }), u"(no error)");
  }
  Build.End(false, 2);
  Log().Close();
  Archive->Open(File);
  // With room again, the end of the build can be stored together with the earlier error. The text
  // must not name an action with an empty name.
  const Text error = Archive->GetLatestBuildHistoryItem()->LastError;
  EXPECT_THAT(ToUtf8(error), StartsWith("The log of this build is incomplete: "));
  EXPECT_EQ(error.find(u"Action \"\""), Text::npos);
}

// As "git clean" does in the first step of a build.
TEST_F(LogFaultsThreads, ADeletedLogIsExportedAndThenTold) {
  StartAction();
  Build.Say(2, u"before");
  Log().Commit();
  // A deleted file stays usable for a process that has it open, so the messages from before and
  // after can still be exported. The loss is told when the build ends.
  for (auto& entry : FileSystem::List(Folder.Path())) FileSystem::DeleteFile(Folder.File(entry.Name));
  Build.Say(2, u"behind");
  using enum TPMLogExportOption;
  for (auto format : {TExportFormat::efText, TExportFormat::efHTML}) {
    const Text file = Folder.File(u"log.txt");
    Log().ExportBuildLog({.FileName = file, .Format = format, .Options = {eoIncludeActionOutput}});
    EXPECT_THAT(FileSystem::ReadFile(file),
                testing::AllOf(testing::HasSubstr("before"), testing::HasSubstr("behind")));
  }
  EXPECT_THAT(Errors, ElementsAre());
  Build.End();
  Log();
  EXPECT_THAT(Errors, ElementsAre(Concat(
                          {u"The log of this build isn't kept: ", File, u" was deleted meanwhile"})));

  StartAction();
  Build.End();
  EXPECT_EQ(Log().GetLogCount(), 1);
  EXPECT_TRUE(FileSystem::FileExists(File));
  EXPECT_EQ(Errors.size(), 1u);
}

TEST_F(LogFaultsThreads, TemporaryLogsAreForTheirOwnerAloneAndEndWithTheirProcess) {
  RegisterOptionTypes();
  const Text folder = TPathUtils::GetTemporaryPath();
  const auto logs = [&] {
    std::vector<Text> names;
    for (auto& entry : FileSystem::List(folder, u"PMTempLog-*")) names.push_back(Path::Join(folder, entry.Name));
    return names;
  };
  const Text ofKilled = Path::Join(folder, u"PMTempLog-killed");
  // No process holds these, so opening a temporary log must clear them away.
  for (TextView end : {u".pml8", u".pml8-wal", u".pm8lck"}) FileSystem::Save(Concat({ofKilled, end}), "");
  TProjectLog log(Channel);
  log.OpenNewTemporary();
  const auto files = logs();
  EXPECT_GT(files.size(), 1u);
  for (const Text& file : files) {
    EXPECT_FALSE(file.starts_with(ofKilled)) << ToUtf8(file);
    struct stat info;
    ASSERT_EQ(stat(ToUtf8(file).c_str(), &info), 0);
    // The lock file may have other rights; the rest must be mode 0600. The mask leaves out the
    // file type.
    const bool isLock = file.ends_with(u".pm8lck");
    EXPECT_TRUE(isLock || (info.st_mode & 0777) == 0600) << ToUtf8(file);
  }
  {
    // The second log must add files, remove them at the end of the scope and leave those of the
    // first, which is still open.
    TProjectLog other(Channel);
    other.OpenNewTemporary();
    EXPECT_GT(logs().size(), files.size());
  }
  EXPECT_EQ(logs(), files);
}

TEST_F(LogFaultsThreads, AnExportOfNothingIsAnError) {
  StartAction();
  Build.End();
  TPMLogExport what{.FileName = Folder.File(u"log.txt"), .Format = TExportFormat::efText};
  what.BuildID = LatestBuild();
  what.Scope = TLogExportScope::Action;
  what.ScopeID = IDOf(2);
  what.MustExist = true;
  // Action 2 is in the log, so this passes. Action 3 isn't, and MustExist turns that into an
  // error.
  Log().ExportBuildLog(what);
  what.ScopeID = IDOf(3);
  EXPECT_EQ(ErrorOf([&] { Log().ExportBuildLog(what); }),
            Concat({u"Neither the project nor this log has an action with the id \"", IDOf(3), u"\""}));
  Log().DeleteBuildLog(what.BuildID);
  // ScopeID still names the absent action, but the deleted build is the reason that must be given.
  EXPECT_EQ(ErrorOf([&] { Log().ExportBuildLog(what); }), u"The log of this build was deleted");
}

TEST_F(LogFaultsThreads, AnExportTakesTheOldFilesPlaceOnlyWhenItIsWhole) {
  StartAction();
  Build.End();
  Log();
  const Text file = Folder.File(u"log.txt", "old"), link = Folder.File(u"link.txt");
  ASSERT_EQ(symlink(ToUtf8(file).c_str(), ToUtf8(link).c_str()), 0);
  const TPMLogExport what{.FileName = link, .Format = TExportFormat::efText};
  {
    // The new log breaks off at 10 bytes. Writing straight into the target would have destroyed
    // `old` by then.
    const TFullDisk disk(10);
    EXPECT_NE(ErrorOf([&] { Archive->ExportBuildLog(what); }), u"(no error)");
  }
  EXPECT_EQ(FileSystem::ReadFile(file), "old");
  Archive->ExportBuildLog(what);
  EXPECT_THAT(FileSystem::ReadFile(file), testing::HasSubstr("Target : Default"));  // the link still leads there
}

TEST_F(LogFaultsThreads, LinksOfOthersArentFollowed) {
  if (getuid() != 0) GTEST_SKIP() << "only root can make a link of another user";
  StartAction();
  Build.End();
  Log();
  const Text shared = Folder.File(u"shared"), link = Path::Join(shared, u"link.pml8");
  FileSystem::CreateDirectories(shared);
  // Writable for everyone and with the sticky bit, as shared temporary folders usually are. The
  // link's target doesn't exist, so following the link would create `theirs` beside this folder.
  ASSERT_EQ(chmod(ToUtf8(shared).c_str(), 01777), 0);
  ASSERT_EQ(symlink("../theirs", ToUtf8(link).c_str()), 0);
  ASSERT_EQ(lchown(ToUtf8(link).c_str(), 65534, 65534), 0);
  const Text refusal = Concat({u"A link of another user isn't followed: \"", link, u"\""});
  EXPECT_EQ(ErrorOf([&] { Archive->ExportBuildLog({.FileName = link, .Format = TExportFormat::efText}); }), refusal);
  EXPECT_EQ(ErrorOf([&] { Archive->Open(link); }), refusal);
  EXPECT_FALSE(FileSystem::FileExists(Folder.File(u"theirs")));
}

TEST_F(LogFaultsThreads, AfterAnErrorOnlyTheEndIsWritten) {
  StartAction();
  Build.Say(2, u"kept");
  // Action 3 was never started, so the message has no parent. After this error `lost` isn't
  // written either, but the end of the build is, and its result stays true.
  Build.Say(3, u"of an action that nobody has started");
  Build.Say(2, u"lost");
  Build.End();
  EXPECT_EQ(CountMessages(Log()), 1u);
  ASSERT_EQ(Errors.size(), 1u);
  const auto build = *Log().GetLatestBuildHistoryItem();
  EXPECT_TRUE(build.Result);
  EXPECT_THAT(ToUtf8(build.LastError),
              StartsWith("The log of this build is incomplete: Unable to find parent id"));
}

TEST_F(LogFaultsThreads, WhatCannotBeWrittenKeepsNobodyFromReading) {
  StartAction();
  Build.StartAction(2, u"The same run once more", 1);
  // The second start of the same run can't be written, yet reading during the build must give 0
  // messages and not throw.
  EXPECT_EQ(CountMessages(Log()), 0u);
  Build.End();
  EXPECT_TRUE(Log().GetLatestBuildHistoryItem()->Result);
  EXPECT_EQ(Errors.size(), 1u);
}

TEST_F(LogFaultsThreads, ADamagedFileIsPutAside) {
  Log().Close();
  Damage(File);
  // Occupies the first name for a damaged file, so that one has to become Small.2.pml8.
  Folder.File(u"Small.1.pml8", "taken");
  auto reader = Make<TPMLogArchive>();
  // Opening to read fails without a report; putting the file aside is left to an opening for
  // writing.
  EXPECT_NE(ErrorOf([&] { reader->OpenReadOnly(File); }), u"(no error)");
  EXPECT_EQ(Report, u"");
  Archive->Open(File);
  EXPECT_THAT(ToUtf8(Report), testing::HasSubstr("The log file Small.pml8 is corrupt.\r\n"));
  EXPECT_THAT(FileSystem::ReadFile(Folder.File(u"Small.2.pml8")), StartsWith("This is no database"));
  StartAction();
  Build.End();
  EXPECT_EQ(Log().GetLogCount(), 1);
}

TEST_F(LogFaultsThreads, AFileOfNoKnownFormatIsDamaged) {
  Log().Close();
  const Bytes sound = FileSystem::ReadFile(File);
  for (size_t place : {18u, 47u}) {
    // Starts from the sound bytes in each pass, so a single byte is wrong. Both places lie in the
    // header of an SQLite file, its first 100 bytes.
    Bytes damaged = sound;
    damaged[place] = 99;
    FileSystem::Save(File, damaged);
    Report.clear();
    Archive->Open(File);
    EXPECT_THAT(ToUtf8(Report), testing::HasSubstr("The log file Small.pml8 is corrupt.\r\n")) << place;
    Archive->Close();
  }
}

TEST_F(LogFaultsThreads, ALaterVersionIsLeftAlone) {
  Archive->Close();
  // The temporary connection closes at the end of the statement, before the archive opens the
  // file.
  TSQLite(File, TSQLite::Access::Write).Run("UPDATE PMAdmin SET IntValue = 200");
  EXPECT_EQ(ErrorOf([&] { Archive->Open(File); }),
            u"The log file is of version 200, which only a later version of this program can read");
  EXPECT_EQ(Report, u"");
  EXPECT_EQ(ErrorOf([&] { Archive->Open(Folder.File(u"x.log")); }), u"Log files must have extension : .pml8");
}

TEST_F(LogFaultsThreads, AnOlderVersionIsBroughtUpToDate) {
  const Text file = Folder.File(u"Old.pml8");
  {
    // Makes a file of version 6 by hand, with action 8 under build 7 and two messages. The block
    // closes the connection before the archive opens the file.
    TSQLite old(file, TSQLite::Access::Write);
    for (const char* sql :
         {"CREATE TABLE PMAdmin (Property, IntValue)", "INSERT INTO PMAdmin VALUES ('Version', 6)",
          "CREATE TABLE PMLog (LogID INTEGER PRIMARY KEY, ParentID, BuildID, ActionID, Instance, LogType, "
          "StartTime, EndTime, Result, ItemName, ActionName, ActionType, Status, Hidden)",
          "INSERT INTO PMLog (LogID, BuildID, LogType, StartTime, EndTime, Result, ItemName) "
          "VALUES (7, '{B}', 1, 40000, 40001, 0, 'Old')",
          "INSERT INTO PMLog VALUES (8, 7, '{B}', '{A}', 1, 3, 40000, 40001, 0, 'Work', 'Line', 'T', 6, 0)",
          "CREATE TABLE PMMessages (MessageID INTEGER PRIMARY KEY, ParentID, Message, Tag)",
          "INSERT INTO PMMessages VALUES (1, 8, 'first', 0), (2, 8, 'then', 3)"})
      old.Run(sql);
  }
  std::vector<int> progress;
  Archive->Open(file, [&](TextView, int percent, bool) { progress.push_back(percent); });
  EXPECT_THAT(progress, ElementsAre(0, 100));
  const auto build = *Archive->GetLatestBuildHistoryItem();
  // Put together from the failed action's entry: the type comes from ActionName, the name from
  // ItemName, and the messages follow in order.
  EXPECT_EQ(build.LastError, u"Action Type: Line, Action Name: Work\r\nError Details:\r\nfirst\r\nthen");
  EXPECT_TRUE(build.ErrorActions == 1 && build.TotalActions == 1 && build.BuildTitle == u"Old");
  // Stored as {B} and {A}, so the lookup must ignore case.
  EXPECT_EQ(Archive->GetLogsForAction(u"{b}", u"{a}").size(), 1u);
}

TEST_F(LogFaultsThreads, ASavedLogGoesOnInItsNewFile) {
  StartAction();
  EXPECT_EQ(ErrorOf([&] { Log().SaveAs(Folder.File(u"New.pml8"), true); }), u"Can't close log file while running");
  Build.Say(2, u"one");
  Build.End();
  const Text file = Folder.File(u"New.pml8", "what was there before");
  EXPECT_EQ(ErrorOf([&] { Log().SaveAs(file, false); }),
            Concat({u"Error saving log file as : ", file, u"\r\nFile exists"}));
  EXPECT_EQ(Log().GetFileName(), File);
  // The saved build moves to the new file and the next one joins it, which makes 2, while the old
  // file keeps its 1.
  Log().SaveAs(file, true);
  StartAction();
  Build.End();
  EXPECT_EQ(Log().GetLogCount(), 2);
  Archive->Open(File);
  EXPECT_EQ(Archive->GetLogCount(), 1);
}

}  // namespace
