#pragma once

#include "Core/Scripting/Files/TextStream.h"
#include "Runtime/FileSystem.h"

namespace Orvane {

class TScriptFolder;

// A file or a folder as scripts see it. It stands for its path, also in texts.
class TScriptFolderItem : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TScriptFolderItem>& c);
  explicit TScriptFolderItem(const Text& path);

  const Text& GetPath() const { return FPath; }
  Text GetName() const;
  void SetName(const Text& value);
  Text GetDrive() const;
  Ref<TScriptFolder> GetParentFolder() const;  // null for the root

  int32_t GetAttributes() const;  // the sum of the numbers that scripts know
  void SetAttributes(int32_t value);
  TDateTime GetDateCreated() const { return Entry().Created; }
  TDateTime GetDateLastModified() const { return Entry().Modified; }
  TDateTime GetDateLastAccessed() const { return Entry().Accessed; }

protected:
  TextView GetDefaultMember() const override { return u"Path"; }
  TFileEntry Entry() const;  // raises when the file has gone
  void MoveTo(const Text& path);

private:
  Text FPath;
};

class TScriptFile : public TScriptFolderItem {
public:
  static void Describe(ClassBuilder<TScriptFile>& c);
  using TScriptFolderItem::TScriptFolderItem;

  int64_t GetSize() const { return Entry().Size; }
  Text GetType() const;  // "TXT File"
  void Move(const Text& target);
};

// The files of a folder, or its subfolders, as they are when a script asks for them.
template <class Item>
class TScriptFolderItems : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TScriptFolderItems>& c);
  explicit TScriptFolderItems(const Text& folder);

  int32_t GetCount() const { return int32_t(FNames.size()); }
  Ref<Item> GetItem(const Variant& key) const;  // a name, or a number from 0
  Ref<Item> Add(const Text& name) const;        // a new folder

protected:
  TextView GetDefaultMember() const override { return u"Item"; }

private:
  const Text FFolder;
  std::vector<Text> FNames;
};

class TScriptFolder : public TScriptFolderItem {
public:
  static void Describe(ClassBuilder<TScriptFolder>& c);
  using TScriptFolderItem::TScriptFolderItem;

  Ref<TScriptFolderItems<TScriptFile>> GetFiles() const;
  Ref<TScriptFolderItems<TScriptFolder>> GetSubFolders() const;
  int64_t GetSize() const;  // of all that is in it
  bool IsRootFolder() const { return GetName().empty(); }
  Text GetType() const { return u"File folder"; }
  void Move(const Text& target);
};

}  // namespace Orvane
