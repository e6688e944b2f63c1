/*
 * Times how a file set finds its files in a large tree, beside a plain recursive walk that asks
 * the system for the status of each item. The benchmarks share one tree, which is created when
 * first asked for, before their timed loops. Its file names and extensions decide how many files
 * the patterns select.
 */
#include "Core/ProjectObjects/FileSets/FileSet.h"

#include "Runtime/KnownFolders.h"
#include "Runtime/Numbers.h"

#include <benchmark/benchmark.h>

#include <dirent.h>
#include <fcntl.h>
#include <ftw.h>
#include <sys/stat.h>
#include <unistd.h>

using namespace Orvane;

namespace {

// 100,000 files in 1,000 folders; the files are deleted when the program ends.
class SourceTree {
public:
  SourceTree() {
    constexpr TextView extensions[] = {u".cpp", u".h", u".txt", u".o"};
    for (int i = 0; i < 1000; i++) {
      // Makes 40 modules of 25 parts: folder 30 becomes module1/part5.
      Text folder = Concat({Path, u"/module", IntToText(i / 25), u"/part", IntToText(i % 25)});
      FileSystem::CreateDirectories(folder);
      // The extensions take turns, so each folder has 25 files of each kind and the tree 25,000.
      for (int j = 0; j < 100; j++)
        FileSystem::CreateNew(Concat({folder, u"/SourceFile", IntToText(j), extensions[j % 4]}));
    }
  }
  ~SourceTree() {
    auto removeItem = [](const char* path, const struct stat*, int, FTW*) { return remove(path); };
    // FTW_DEPTH visits the contents before their folder, since "remove" fails on a folder that
    // isn't empty. FTW_PHYS doesn't follow links, and at most 16 folders are kept open at once.
    nftw(ToUtf8(Path).c_str(), removeItem, 16, FTW_DEPTH | FTW_PHYS);
  }
  static const Text& Get() {
    static const SourceTree tree;
    return tree.Path;
  }

private:
  const Text Path = Concat({KnownFolders::Temporary(), u"/file-sets-", IntToText(getpid())});
};

int64_t StatTree(const std::string& folder) {
  int64_t count = 0;
  DIR* opened = opendir(folder.c_str());
  while (dirent* item = readdir(opened)) {
    std::string name = item->d_name;
    struct stat info;
    // Without the test for "." and ".." the recursion wouldn't end. Links aren't followed, so one
    // counts as a single item wherever it leads.
    if (name == "." || name == ".." || fstatat(dirfd(opened), item->d_name, &info, AT_SYMLINK_NOFOLLOW) != 0)
      continue;
    // A folder adds what lies below it but not itself, so the result is the number of files.
    count += S_ISDIR(info.st_mode) ? StatTree(folder + "/" + name) : 1;
  }
  closedir(opened);
  return count;
}

// What the system takes to tell size and time of each file.
void WalkWithStat(benchmark::State& state) {
  std::string root = ToUtf8(SourceTree::Get());
  for (auto _ : state) benchmark::DoNotOptimize(StatTree(root));
}
BENCHMARK(WalkWithStat)->Unit(benchmark::kMillisecond);

void RefreshFileSet(benchmark::State& state, std::initializer_list<TextView> patterns) {
  auto fileSet = Make<TPMFileSetObject>();
  fileSet->SetBaseDirectory(SourceTree::Get());
  for (TextView item : patterns) {
    auto pattern = fileSet->GetPatternList()->AddFileSetPattern();
    pattern->SetItem(Text(item));
    pattern->SetRecurse(true);
  }
  for (auto _ : state) fileSet->RefreshFileSet(nullptr);
  // Shown beside the time, so that a change in what the patterns select doesn't pass for a change
  // in speed.
  state.counters["files"] = fileSet->GetCount();
}
// "*.*" takes in the other two extensions as well, and many files match two patterns.
BENCHMARK_CAPTURE(RefreshFileSet, All, {u"*.cpp", u"*.h", u"*.*"})->Unit(benchmark::kMillisecond);
// No file ends in .c, so .cpp and .h leave 50,000 of the 100,000.
BENCHMARK_CAPTURE(RefreshFileSet, Half, {u"*.cpp", u"*.h", u"*.c"})->Unit(benchmark::kMillisecond);

}  // namespace
