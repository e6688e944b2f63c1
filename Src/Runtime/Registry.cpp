#include "Runtime/Registry.h"

#include "Runtime/Exceptions.h"
#include "Runtime/FileMutex.h"
#include "Runtime/FileStream.h"
#include "Runtime/FileSystem.h"
#include "Runtime/KnownFolders.h"
#include "Runtime/NativePath.h"
#include "Runtime/Numbers.h"
#include "Runtime/RegistryTree.h"

#include <cerrno>
#include <ctime>
#include <memory>
#include <mutex>
#include <sys/stat.h>
#include <tuple>

namespace Orvane {
namespace {

// Tells one state of a file from the next.
struct RegistryFileState {
  ino_t Node = 0;
  off_t Size = 0;
  time_t Seconds = 0;
  long Nanoseconds = 0;
  RegistryFileState() = default;
  explicit RegistryFileState(const struct stat& info)
      : Node(info.st_ino),
        Size(info.st_size),
        Seconds(info.st_mtim.tv_sec),
        Nanoseconds(info.st_mtim.tv_nsec) {}
  bool operator==(const RegistryFileState&) const = default;

  // Whether a change from now on will have another time. Files have that of the system's last tick.
  bool IsOver() const {
    timespec now;
    clock_gettime(CLOCK_REALTIME_COARSE, &now);
    return std::tie(now.tv_sec, now.tv_nsec) > std::tie(Seconds, Nanoseconds);
  }
};

// The file of one root. Readers share an unchanging copy of its content in memory.
class RegistryFile {
public:
  explicit RegistryFile(TRegistryRoot root) : FRoot(root) {
    bool isOfUser = root == TRegistryRoot::HKEY_CURRENT_USER;
    FFolder =
        (isOfUser ? KnownFolders::UserSettings() : KnownFolders::CommonSettings()) + u"/Orvane/Registry";
    FPath = Concat({FFolder, u"/", EnumInfo::Of<TRegistryRoot>().NameOf(int(root)), u".txt"});
    FNativePath = ToNativePath(FPath);
    FReaders = isOfUser ? FileSystem::SaveFor::Owner : FileSystem::SaveFor::Readers;
  }

  std::shared_ptr<const RegistryTree> Read() {
    std::lock_guard lock(FLock);
    if (!FState || CurrentState() != FState) std::tie(FTree, FState) = Load();
    return FTree;
  }

  // `change` tells whether it changed anything.
  template <class Change>
  bool Update(Change change) {
    const TFileMutex fileLock(FPath);
    std::shared_ptr<RegistryTree> tree = Load().first;  // with all that others have written
    if (!change(*tree)) return false;
    FileSystem::CreateDirectories(FFolder, FReaders);
    FileSystem::Save(FPath, ToUtf8(FormatRegistry(FRoot, *tree)), FReaders);
    return true;
  }

private:
  RegistryFileState CurrentState() const {
    struct stat info;
    return stat(FNativePath.c_str(), &info) == 0 ? RegistryFileState(info) : RegistryFileState();
  }

  using LoadedTree = std::pair<std::shared_ptr<RegistryTree>, std::optional<RegistryFileState>>;
  LoadedTree Load() const try {
    TFileStream file(FPath, FileMode::Read);
    struct stat info;
    if (fstat(file.GetHandle(), &info) != 0) RaiseLastOSError();
    const RegistryFileState state(info);
    const bool isOver = state.IsOver();  // asked before the file is read
    return {Parse(file.ReadToEnd()), isOver ? std::optional(state) : std::nullopt};
  } catch (const EOSError& error) {
    if (error.Code() != ENOENT) throw;
    return {std::make_shared<RegistryTree>(), RegistryFileState()};  // nobody has written to it yet
  }

  std::shared_ptr<RegistryTree> Parse(const Bytes& content) const try {
    Text text = FromUtf8(content);
    if (ToUtf8(text) != content) throw Exception(u"It is not in UTF-8");
    RegistryTrees trees = ParseRegistry(text);
    auto tree = std::make_shared<RegistryTree>(std::move(trees[FRoot]));
    if (trees.size() > 1) throw Exception(u"It has keys of another root");
    return tree;
  } catch (const Exception& error) {
    throw Exception(Concat({u"Cannot read registry file \"", FPath, u"\": ", error.Message()}));
  }

  TRegistryRoot FRoot;
  Text FFolder, FPath;
  Bytes FNativePath;
  FileSystem::SaveFor FReaders;
  std::mutex FLock;  // guards what follows
  std::shared_ptr<const RegistryTree> FTree;
  std::optional<RegistryFileState> FState;  // none while the file could change without another state
};

// Where the files are is settled once: a build that changes its environment doesn't move the store.
RegistryFile& FileOf(TRegistryRoot root) {
  using enum TRegistryRoot;
  static auto* files = new RegistryFile[]{RegistryFile(HKEY_CLASSES_ROOT), RegistryFile(HKEY_CURRENT_USER),
                                          RegistryFile(HKEY_LOCAL_MACHINE), RegistryFile(HKEY_USERS),
                                          RegistryFile(HKEY_CURRENT_CONFIG)};
  return files[int(root)];
}

bool IsWithin(TextView path, TextView key) {
  return StartsText(path, key) && (path.size() == key.size() || path[key.size()] == u'\\');
}

Text PathIn32BitView(TextView path) {
  static constexpr TextView software = u"\\Software";
  static constexpr TextView kept = u"\\Software\\WOW6432Node", shared = u"\\Software\\Classes";
  if (!IsWithin(path, software) || IsWithin(path, kept) || IsWithin(path, shared)) return Text(path);
  return Concat({kept, path.substr(software.size())});
}

}  // namespace

// The missing number belongs to a root that only Windows has.
static constexpr uint32_t RootNumbers[] = {0x80000000, 0x80000001, 0x80000002, 0x80000003, 0x80000005};

uint32_t NumberOf(TRegistryRoot root) { return RootNumbers[int(root)]; }

TRegistryRoot RegistryRootOf(uint32_t number) {
  for (int root = 0; root < int(std::size(RootNumbers)); root++)
    if (RootNumbers[root] == number) return TRegistryRoot(root);
  throw Exception(u"There is no root key of the registry with the number " + UIntToText(number));
}

TRegistryType TypeOf(const RegistryValue& value) {
  using enum TRegistryType;
  static constexpr TRegistryType types[] = {String, ExpandString, Binary, DWord, MultiString, QWord};
  return types[value.index()];
}

TRegistryKey::TRegistryKey(TRegistryRoot root, TextView path, TRegistryView view)
    : FRoot(root), FView(view), FPath(RegistryPath(path)) {
  if (root == TRegistryRoot::HKEY_LOCAL_MACHINE && view == TRegistryView::Bits32)
    FPath = PathIn32BitView(FPath);
}

TRegistryKey TRegistryKey::Subkey(TextView path) const {
  return TRegistryKey(FRoot, Concat({FPath, u"\\", path}), FView);
}

Text TRegistryKey::GetPath() const { return Copy(FPath, 2); }

bool TRegistryKey::Exists() const { return FileOf(FRoot).Read()->Find(FPath); }

std::vector<Text> TRegistryKey::KeyNames() const { return FileOf(FRoot).Read()->SubkeyNames(FPath); }

std::vector<Text> TRegistryKey::ValueNames() const {
  std::vector<Text> names;
  auto tree = FileOf(FRoot).Read();
  if (auto* values = tree->Find(FPath))
    for (auto& [name, value] : *values) names.push_back(name);
  return names;
}

std::optional<RegistryValue> TRegistryKey::Read(TextView name) const {
  auto tree = FileOf(FRoot).Read();
  auto* values = tree->Find(FPath);
  if (!values) return std::nullopt;
  auto found = values->find(name);
  if (found == values->end()) return std::nullopt;
  return found->second;
}

Text TRegistryKey::ReadText(TextView name, TextView fallback) const {
  RegistryValue value = Read(name).value_or(Text(fallback));
  if (auto* text = std::get_if<Text>(&value)) return std::move(*text);
  if (auto* text = std::get_if<ExpandableText>(&value)) return std::move(text->Value);
  return Text(fallback);
}

uint64_t TRegistryKey::ReadNumber(TextView name, uint64_t fallback) const {
  RegistryValue value = Read(name).value_or(fallback);
  if (auto* number = std::get_if<uint32_t>(&value)) return *number;
  if (auto* number = std::get_if<uint64_t>(&value)) return *number;
  return fallback;
}

void TRegistryKey::Create() const {
  FileOf(FRoot).Update([&](RegistryTree& tree) {
    bool isNew = !tree.Find(FPath);
    tree.Create(FPath);
    return isNew;
  });
}

void TRegistryKey::WriteAll(const std::vector<std::pair<Text, RegistryValue>>& values) const {
  FileOf(FRoot).Update([&](RegistryTree& tree) {
    bool isChanged = false;
    for (auto& [name, value] : values) {
      auto [place, isNew] = tree.Create(FPath).try_emplace(name);
      isChanged |= isNew || place->second != value;
      place->second = value;
    }
    return isChanged;
  });
}

bool TRegistryKey::DeleteValue(TextView name) const {
  return FileOf(FRoot).Update(
      [&](RegistryTree& tree) { return tree.Find(FPath) && tree.Create(FPath).erase(Text(name)) > 0; });
}

bool TRegistryKey::Delete() const {
  return FileOf(FRoot).Update([&](RegistryTree& tree) {
    if (FPath.empty() || !tree.Find(FPath) || !tree.SubkeyNames(FPath).empty()) return false;
    tree.Delete(FPath);
    return true;
  });
}

bool TRegistryKey::DeleteWithSubkeys() const {
  return FileOf(FRoot).Update([&](RegistryTree& tree) {
    // A whole root is never deleted: the name was left empty by mistake.
    if (FPath.empty() || !tree.Find(FPath)) return false;
    tree.Delete(FPath);
    return true;
  });
}

void ImportRegistry(TextView text) {
  for (auto& [root, added] : ParseRegistry(text))
    FileOf(root).Update([&](RegistryTree& tree) {
      tree.Merge(added);
      return true;
    });
}

}  // namespace Orvane
