/*
 * Measures what it costs to write a build log into an SQLite file and to list its builds.
 * LogMessages takes the whole way, from a channel through the receiver to the archive, while
 * InsertBareRows hands as many rows straight to SQLite. LogActions and ListBuilds fill their files
 * through the log writer, without a channel. Whatever opens a log file is declared after its
 * TLogFile, so it is gone before the destructor deletes the file.
 */
#include "Core/BuildLog/LogArchive.h"
#include "Core/BuildLog/LogReceiver.h"
#include "Core/Messaging/MessageChannel.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Guid.h"
#include "Runtime/KnownFolders.h"

#include <benchmark/benchmark.h>
#include <sqlite3.h>
#include <thread>

using namespace Orvane;

namespace {

constexpr int Messages = 1'000'000;
constexpr TextView Line = u"[ 42%] Building CXX object Source/Engine/CMakeFiles/Engine.dir/Render.cpp.o";
constexpr TextView Action = u"{C0000000-0000-4000-8000-000000000001}";

struct TLogFile {
  ~TLogFile() { FileSystem::DeleteFile(Name); }
  // A new GUID for each object, so no pass finds the rows of an earlier one.
  const Text Name = Concat({KnownFolders::Temporary(), u"/", NewGUIDString(), u".pml8"});
};

// Measures messages from their posting until they are in the file.
void LogMessages(benchmark::State& state) {
  for (auto _ : state) {
    const TLogFile file;
    auto channel = TMessageChannelFactory::CreateChannel();
    auto archive = Make<TPMLogArchive>();
    archive->Open(file.Name);
    auto receiver = Make<TPMLogReceiver>(channel, archive);
    std::thread build([&] {  // the main thread would be spared the back-pressure
      channel->Send(TCoreBuildStartMessage{.ProjectFile = u"Engine.pmp8"});
      channel->Send(TCoreActionStartMessage{.ActionID = Action, .TargetCurrentID = Action});
      for (int i = 0; i < Messages; i++)
        channel->Send(TCoreActionStatusMessage{.ActionID = Action, .MessageText = Line});
      channel->Send(TCoreBuildEndMessage{.BuildResult = true});
    });
    build.join();
    // After the join every message has been posted, the end of the build included, so the wait
    // starts behind the last one. Waiting and closing are timed too, because the rows count only
    // once they are in the file.
    receiver->WaitForExportReady();
    archive->Close();
  }
  // Counts the status messages alone; the three that frame them don't matter beside a million.
  state.SetItemsProcessed(state.iterations() * Messages);
}
BENCHMARK(LogMessages)->UseRealTime()->Unit(benchmark::kMillisecond);

// Inserts the same rows into a bare database: LogMessages should take less than one and a half times as long.
void InsertBareRows(benchmark::State& state) {
  // Converted once, so the bare rows don't pay for a conversion to UTF-8 each time.
  const Bytes line = ToUtf8(Line);
  for (auto _ : state) {
    const TLogFile file;
    TSQLite database(file.Name, TSQLite::Access::Write);
    PrepareTables(database, {});
    sqlite3_stmt* insert = nullptr;
    sqlite3_prepare_v2(database, "INSERT INTO PMMessages (ParentID, Message, Tag) VALUES (?, ?, ?)", -1, &insert,
                       nullptr);
    // One transaction for all rows: without it SQLite would commit each insert by itself, which
    // takes far longer.
    database.Begin();
    for (int i = 0; i < Messages; i++) {
      sqlite3_bind_int64(insert, 1, 2);
      // SQLITE_STATIC makes SQLite use the bytes in place, without a copy. That holds because the
      // line outlives the statement.
      sqlite3_bind_text(insert, 2, line.data(), int(line.size()), SQLITE_STATIC);
      sqlite3_bind_int64(insert, 3, 0);
      sqlite3_step(insert);
      // A statement that has been stepped must be reset before values can be bound to it again.
      sqlite3_reset(insert);
    }
    // Has to come before the database is closed, since SQLite doesn't fully close a connection
    // with open statements.
    sqlite3_finalize(insert);
    database.Commit();
  }
  state.SetItemsProcessed(state.iterations() * Messages);
}
BENCHMARK(InsertBareRows)->UseRealTime()->Unit(benchmark::kMillisecond);

// One action that runs again and again, as in a loop: what it costs mustn't grow with its runs.
void LogActions(benchmark::State& state) {
  for (auto _ : state) {
    const TLogFile file;
    TSQLite database(file.Name, TSQLite::Access::Write);
    PrepareTables(database, {});
    TPMLogWriter writer(database);
    writer.Write(TCoreBuildStartMessage{.ProjectFile = u"Engine.pmp8"});
    for (int i = 0; i < state.range(0); i++) {
      // All runs share one ActionID, and only the instance tells them apart.
      writer.Write(TCoreActionStartMessage{.ActionID = Action, .ActionInstance = i, .TargetCurrentID = Action});
      writer.Write(TCoreActionSetLogTitleMessage{.ActionID = Action, .ActionInstance = i, .LogTitle = Line});
      writer.Write(TCoreActionEndMessage{.ActionID = Action, .ActionInstance = i, .ActionResult = true});
    }
    writer.Write(TCoreBuildEndMessage{.BuildResult = true});
  }
  state.SetItemsProcessed(state.iterations() * state.range(0));
}
// With ten times the runs the rate of items should stay about the same; a falling rate means that
// a run costs more the more there are before it.
BENCHMARK(LogActions)->Arg(10'000)->Arg(100'000)->UseRealTime()->Unit(benchmark::kMillisecond);

// A viewer shows the builds of a log: that should take less than 50 ms.
void ListBuilds(benchmark::State& state) {
  const TLogFile file;
  {
    // Fills the log once, before the timing, with 1,000 builds of 100 lines each. The block ends
    // here so that the writer and the database are gone before the first archive opens the file.
    TSQLite database(file.Name, TSQLite::Access::Write);
    PrepareTables(database, {});
    TPMLogWriter writer(database);
    writer.SetMaxEntries(1000);
    for (int i = 0; i < 1000; i++) {
      writer.Write(TCoreBuildStartMessage{.ProjectFile = u"Engine.pmp8"});
      writer.Write(TCoreActionStartMessage{.ActionID = Action, .TargetCurrentID = Action});
      for (int j = 0; j < 100; j++)
        writer.Write(TCoreActionStatusMessage{.ActionID = Action, .MessageText = Line});
      writer.Write(TCoreBuildEndMessage{.ErrorActionID = Action});
    }
  }
  for (auto _ : state) {
    // A new archive on each pass, so opening the file counts as it would for a viewer.
    auto archive = Make<TPMLogArchive>();
    archive->OpenReadOnly(file.Name);
    benchmark::DoNotOptimize(archive->GetBuildHistory());
  }
}
BENCHMARK(ListBuilds)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
