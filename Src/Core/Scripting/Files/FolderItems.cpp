#include "Core/Scripting/Files/FolderItems.h"

#include "Core/Scripting/Files/FileTrees.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Path.h"

#include <cerrno>

namespace Orvane {
namespace {

using enum TFileAttribute;
constexpr std::pair<TFileAttribute, int32_t> AttributeNumbers[] = {
    {faReadOnly, 1}, {faHidden, 2}, {faSystem, 4}, {faDirectory, 16}, {faArchive, 32}, {faLink, 1024}};

template <class Item> constexpr bool IsFolder = std::same_as<Item, TScriptFolder>;

}  // namespace

// ---- Files and folders ----

void TScriptFolderItem::Describe(ClassBuilder<TScriptFolderItem>& c) {
  using T = TScriptFolderItem;
  c.Public(u"Path", &T::GetPath);
  c.Public(u"ShortPath", &T::GetPath);
  c.Public(u"Name", &T::GetName, &T::SetName);
  c.Public(u"ShortName", &T::GetName);
  c.Public(u"Drive", &T::GetDrive);
  c.Public(u"ParentFolder", &T::GetParentFolder);
  c.Public(u"Attributes", &T::GetAttributes, &T::SetAttributes);
  c.Public(u"DateCreated", &T::GetDateCreated);
  c.Public(u"DateLastModified", &T::GetDateLastModified);
  c.Public(u"DateLastAccessed", &T::GetDateLastAccessed);
}

TScriptFolderItem::TScriptFolderItem(const Text& path)
    : FPath(Path::WithoutSeparator(Path::Absolute(path))) {}

Text TScriptFolderItem::GetName() const { return Path::Name(FPath); }
Text TScriptFolderItem::GetDrive() const { return Path::Drive(FPath); }

void TScriptFolderItem::SetName(const Text& value) {
  if (value.empty() || value.find_first_of(u"/\\") != Text::npos)
    throw EArgumentException(u"A name has no separators");
  MoveTo(Path::Join(Path::Folder(FPath), value));
}

Ref<TScriptFolder> TScriptFolderItem::GetParentFolder() const {
  return GetName().empty() ? nullptr : Make<TScriptFolder>(Path::Folder(FPath));
}

int32_t TScriptFolderItem::GetAttributes() const {
  int32_t sum = 0;
  const TFileAttributes attributes = Entry().Attributes;
  for (auto [attribute, number] : AttributeNumbers)
    if (attributes.Contains(attribute)) sum += number;
  return sum;
}

void TScriptFolderItem::SetAttributes(int32_t value) {
  TFileAttributes attributes;
  for (auto [attribute, number] : AttributeNumbers)
    if (value & number) attributes.Include(attribute);
  FileSystem::SetAttributes(FPath, attributes);
}

TFileEntry TScriptFolderItem::Entry() const {
  if (auto entry = FileSystem::Find(FPath)) return *entry;
  throw EOSError(ENOENT, Concat({u"Cannot open \"", FPath, u"\""}));
}

void TScriptFolderItem::MoveTo(const Text& path) {
  FileSystem::Rename(FPath, path, TExistingFile::Resists);
  FPath = Path::WithoutSeparator(Path::Absolute(path));
}

// ---- Files ----

void TScriptFile::Describe(ClassBuilder<TScriptFile>& c) {
  using T = TScriptFile;
  c.Base<TScriptFolderItem>();
  c.Public(u"Size", &T::GetSize);
  c.Public(u"Type", &T::GetType);
  c.Method(u"Copy", +[](T& t, const Text& target, std::optional<bool> replaces) {
    FileTrees::CopyFile(t.GetPath(), target, replaces.value_or(true));
  });
  c.Method(u"Move", &T::Move);
  c.Method(u"Delete", +[](T& t, std::optional<bool> force) {
    FileTrees::DeleteFile(t.GetPath(), force.value_or(false));
  });
  c.Method(u"OpenAsTextStream", +[](T& t, std::optional<int32_t> mode, std::optional<int32_t> format) {
    return TScriptTextStream::Open(t.GetPath(), mode, false, format);
  });
}

Text TScriptFile::GetType() const {
  const Text extension = Path::Extension(GetPath());
  return extension.size() < 2 ? Text(u"File") : UpperCase(extension.substr(1)) + u" File";
}

void TScriptFile::Move(const Text& target) { MoveTo(FileTrees::PlaceOfFile(GetPath(), target)); }

// ---- What is in a folder ----

template <class Item> void TScriptFolderItems<Item>::Describe(ClassBuilder<TScriptFolderItems>& c) {
  c.Public(u"Count", &TScriptFolderItems::GetCount);
  c.Method(u"Item", &TScriptFolderItems::GetItem);
  if constexpr (IsFolder<Item>) c.Method(u"Add", &TScriptFolderItems::Add);
}

template <class Item>
TScriptFolderItems<Item>::TScriptFolderItems(const Text& folder) : FFolder(folder) {
  for (const TFileEntry& entry : FileTrees::List(folder))
    if (entry.IsDirectory() == IsFolder<Item>) FNames.push_back(entry.Name);
}

template <class Item> Ref<Item> TScriptFolderItems<Item>::GetItem(const Variant& key) const {
  if (key.IsText()) {
    const Text path = Path::Join(FFolder, key.ToText());
    if (IsFolder<Item> ? FileSystem::DirectoryExists(path) : FileSystem::FileExists(path))
      return Make<Item>(path);
    throw EOSError(ENOENT, Concat({u"Cannot open \"", path, u"\""}));
  }
  const int64_t index = key.ToInt();
  if (index < 0 || index >= GetCount()) throw EListError(u"There is nothing of that number in the folder");
  return Make<Item>(Path::Join(FFolder, FNames[size_t(index)]));
}

template <class Item> Ref<Item> TScriptFolderItems<Item>::Add(const Text& name) const {
  return Make<Item>(FileTrees::CreateFolder(Path::Join(FFolder, name)));
}

template class TScriptFolderItems<TScriptFile>;
template class TScriptFolderItems<TScriptFolder>;

// ---- Folders ----

void TScriptFolder::Describe(ClassBuilder<TScriptFolder>& c) {
  using T = TScriptFolder;
  c.Base<TScriptFolderItem>();
  c.Public(u"Files", &T::GetFiles);
  c.Public(u"SubFolders", &T::GetSubFolders);
  c.Public(u"Size", &T::GetSize);
  c.Public(u"Type", &T::GetType);
  c.Public(u"IsRootFolder", &T::IsRootFolder);
  c.Method(u"Copy", +[](T& t, const Text& target, std::optional<bool> replaces) {
    FileTrees::CopyFolder(t.GetPath(), target, replaces.value_or(true));
  });
  c.Method(u"Move", &T::Move);
  c.Method(u"Delete", +[](T& t, std::optional<bool> force) {
    FileTrees::DeleteFolder(t.GetPath(), force.value_or(false));
  });
  c.Method(u"CreateTextFile",
           +[](T& t, const Text& name, std::optional<bool> replaces, std::optional<bool> isUtf16) {
             return FileTrees::CreateTextFile(Path::Join(t.GetPath(), name), replaces, isUtf16);
           });
}

Ref<TScriptFolderItems<TScriptFile>> TScriptFolder::GetFiles() const {
  return Make<TScriptFolderItems<TScriptFile>>(GetPath());
}
Ref<TScriptFolderItems<TScriptFolder>> TScriptFolder::GetSubFolders() const {
  return Make<TScriptFolderItems<TScriptFolder>>(GetPath());
}

int64_t TScriptFolder::GetSize() const { return FileTrees::SizeOf(GetPath()); }

void TScriptFolder::Move(const Text& target) { MoveTo(FileTrees::PlaceOf(GetPath(), target)); }

}  // namespace Orvane
