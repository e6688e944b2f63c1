/*
 * Compares file actions of the host program with tools of the system. Each entry of a table holds
 * a command, the text of an action and a preparation, and is registered twice, as "/Tool" and as
 * "/Action". Both ways end in Measure, which prepares with the clock stopped and then times one
 * process. The test files are made when Files is first called and are removed at the end of the
 * program.
 */
#include "Runtime/Exceptions.h"
#include "Runtime/FileStream.h"
#include "Runtime/FileSystem.h"
#include "Runtime/KnownFolders.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"
#include "Runtime/Process.h"

#include <benchmark/benchmark.h>

#include <unistd.h>

// Projects of one action beside the tools of the system that do the same; both are whole processes.
namespace Orvane {
namespace {

// Sends the output to /dev/null, so that nobody has to read it. A program that fails throws, since
// its time would say nothing about the work.
void RunProcess(const Text& program, const std::vector<Text>& arguments) {
  const auto nowhere = Make<TFileStream>(u"/dev/null", FileMode::Write);
  const TProcess process({.Program = program, .Arguments = arguments, .Output = nowhere->GetHandle()});
  process.Wait();
  if (process.GetExitCode() != 0) throw Exception(program + u" has failed");
}

class TFiles {
public:
  // FFolder has its value before this body runs, as members are initialized first, so In can be
  // used here.
  TFiles() {
    FileSystem::CreateDirectories(In(u"many"));
    // Spreads the files over 100 folders of 100: file 250 goes to many/2. The folder is created
    // when i is a multiple of 100, just before its first file.
    for (int i = 0; i < 10'000; i++) {
      const Text folder = Concat({In(u"many/"), IntToText(i / 100)});
      if (i % 100 == 0) FileSystem::CreateDirectories(folder);
      TFileStream(Concat({folder, u"/file", IntToText(i), u".txt"}), FileMode::Create)
          .WriteAll(Bytes(2000, 'x'));
    }
    TFileStream large(In(u"large"), FileMode::Create);
    Bytes block(1 << 20, '\0');
    // Varied bytes instead of zeros; the cast keeps the lowest byte of each number.
    for (size_t i = 0; i < block.size(); i++) block[i] = char(i * i / 7);
    // 2,048 blocks of 1 MiB make a file of 2 GiB.
    for (int i = 0; i < 2048; i++) large.WriteAll(block);
    TFileStream text(In(u"text"), FileMode::Create), longText(In(u"longText"), FileMode::Create);
    for (int i = 0; i < 100'000; i++) text.WriteAll("One of many lines, with a needle in it.\n");
    // Reads the text back while its stream is still open, so this relies on WriteAll having passed
    // everything on to the file.
    for (int i = 0; i < 4; i++) longText.WriteAll(FileSystem::ReadFile(In(u"text")));
  }
  ~TFiles() { RunProcess(u"rm", {u"-r", FFolder}); }
  Text In(TextView name) const { return Path::Join(FFolder, name); }

private:
  // The process ID keeps two runs at the same time out of each other's files.
  const Text FFolder = Concat({KnownFolders::Temporary(), u"/file-actions-", IntToText(getpid())});
};
// Created on demand: registering the benchmarks alone writes no files.
const TFiles& Files() {
  static const TFiles files;
  return files;
}

using TPrepare = void (*)();
void Measure(benchmark::State& state, const Text& program, const std::vector<Text>& arguments,
             TPrepare prepare) {
  for (auto _ : state) {
    // The preparation is needed before each pass, because a command changes what it works on: a
    // deleted tree must be there again, and a copy must be gone.
    state.PauseTiming();
    prepare();
    state.ResumeTiming();
    RunProcess(program, arguments);
  }
}

// "%Here%" stands for the folder of the files, "¶" for a line break.
void Tool(benchmark::State& state, TextView command, TPrepare prepare) {
  // The command is split at blanks and no shell is involved. So an argument can't contain a blank,
  // quotes would stay in it, and a pattern such as *7.txt reaches "find" as it is.
  auto words = Split(ReplaceAll(command, u"%Here%", Files().In(u"")), u' ');
  Measure(state, words.front(), {words.begin() + 1, words.end()}, prepare);
}
void Action(benchmark::State& state, TextView action, TPrepare prepare) {
  const Text project = Files().In(u"project.pmp8");
  const Text lines = ReplaceAll(ReplaceAll(action, u"%Here%", Files().In(u"")), u"¶", u"\n");
  // The first of the four ends closes the action itself; the others close the root action, the
  // target and the project.
  FileSystem::Save(
      project, ToUtf8(Concat({u"project\nbegin\ntarget\nbegin\nname = Default\ntrootaction\nbegin\n", lines,
                              u"\nend\nend\nend\nend\n"})));
  Measure(state, FromUtf8(HOST_PROGRAM), {project}, prepare);
}

void Nothing() {}
// With -f a missing copy is no error; otherwise the first preparation would throw.
void RemoveCopy() { RunProcess(u"rm", {u"-rf", Files().In(u"copy")}); }
// The old copy has to go first: "cp -r" into an existing folder would put the files into
// copy/many.
void MakeCopy() {
  RemoveCopy();
  RunProcess(u"cp", {u"-r", Files().In(u"many"), Files().In(u"copy")});
}

// An action must leave out its last "end", which Action adds. If several actions stand in one
// text, as in FindAndReplace, those before the last close themselves.
const struct {
  const char* Name;
  TextView Tool, Action;
  TPrepare Prepare;
} Cases[] = {
    {"CopyManyFiles", u"cp -r %Here%many %Here%copy",
     u"tcopyfilesaction¶begin¶filespec = \"%Here%many/*\"¶target = \"%Here%copy\"¶recurse = True¶force = "
     u"True¶"
     u"targetisdir = True¶logfilesaffected = False",
     RemoveCopy},
    {"CopyLargeFile", u"cp %Here%large %Here%copy",
     u"tcopyfilesaction¶begin¶filespec = \"%Here%large\"¶target = \"%Here%copy\"", RemoveCopy},
    {"DeleteTree", u"rm -r %Here%copy",
     u"tdeletedirectoryaction¶begin¶fileordirectory = \"%Here%copy\"¶deletetree = True", MakeCopy},
    // Replaces text in a thousand files.
    {"FindAndReplace", u"find %Here%copy -name *7.txt -exec sed -i s/^x/y/ {} +",
     u"action.fileset.define¶begin¶filesetname = F¶includedatesizeinlog = False¶fileset¶begin¶"
     u"basedirectory = \"%Here%copy\"¶tpmfilesetpatternlist¶begin¶name = PATTERNLIST¶tpmfilesetpattern¶begin¶"
     u"item = *7.txt¶recurse = True¶end¶end¶end¶end¶tpmtextfindaction¶begin¶usefileset = True¶filesetname = F¶"
     u"matchregexpr = True¶searchstring = ^x¶replacementtext = y¶replacementmode = trOriginalFile", MakeCopy},
    // Finds 100,000 matches in one text, and then four times as many.
    {"FindAndReplaceInText", u"sed -n s/needle/thread/w%Here%changed %Here%text",
     u"tpmtextfindaction¶begin¶sourcepath = \"%Here%text\"¶searchstring = needle¶replacementtext = thread¶"
     u"replacementmode = trDestinationFile¶destinationfile = \"%Here%changed\"", Nothing},
    {"FindAndReplaceInLongText", u"sed -n s/needle/thread/w%Here%changed %Here%longText",
     u"tpmtextfindaction¶begin¶sourcepath = \"%Here%longText\"¶searchstring = needle¶replacementtext = thread¶"
     u"replacementmode = trDestinationFile¶destinationfile = \"%Here%changed\"", Nothing},
    {"MD5", u"md5sum %Here%large", u"tfilehashaction¶begin¶filename = \"%Here%large\"¶algorithm = MD5",
     Nothing},
    {"SHA256", u"sha256sum %Here%large",
     u"tfilehashaction¶begin¶filename = \"%Here%large\"¶algorithm = SHA256", Nothing},
};

// Initializing this constant registers the cases before main starts, as the BENCHMARK macros do
// for theirs. The value itself has no meaning.
const bool AreRegistered = [] {
  for (auto& [name, tool, action, prepare] : Cases) {
    const std::string title(name);
    for (auto* timed : {benchmark::RegisterBenchmark((title + "/Tool").c_str(), Tool, tool, prepare),
                        benchmark::RegisterBenchmark((title + "/Action").c_str(), Action, action, prepare)})
      timed->UseRealTime()->Unit(benchmark::kMillisecond)->Iterations(5);
  }
  return true;
}();

}  // namespace
}  // namespace Orvane
