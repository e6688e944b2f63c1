#pragma once

#include "Core/ProjectObjects/FileSets/FilePattern.h"
#include "Core/ProjectObjects/FileSets/Forward.h"
#include "Core/ProjectObjects/FileSets/PartList.h"
#include "Core/ProjectObjects/FileSets/Types.h"
#include "Core/ProjectObjects/Forward.h"

namespace Orvane {

// Which files a set includes or excludes; FilePattern.h says how its text is read.
class TPMFileSetPattern : public TFileSetPart {
public:
  static void Describe(ClassBuilder<TPMFileSetPattern>& c);

  const Text& GetItem() const { return FItem; }
  void SetItem(const Text& item) { FItem = item; }
  const Text& GetComment() const { return FComment; }
  void SetComment(const Text& comment) { FComment = comment; }
  bool GetRecurse() const { return FRecurse; }
  void SetRecurse(bool recurse) { FRecurse = recurse; }
  TIncludedAttributes GetIncludedAttributes() const { return FIncludedAttributes; }
  void SetIncludedAttributes(TIncludedAttributes included) { FIncludedAttributes = included; }
  // As older projects say it.
  bool GetDirectoriesOnly() const { return FIncludedAttributes == TIncludedAttributes::DirectoriesOnly; }
  void SetDirectoriesOnly(bool directoriesOnly);

  // Expands the text; false when that fails or leaves nothing. Without an action it stays as it is.
  bool Prepare(IPMActionInternal* action, TPatternUse use);
  const Text& GetExpandedItem() const { return FExpandedItem; }

  // Itself, for scripts.
  Ref<TObject> GetDispatch() const { return const_cast<TPMFileSetPattern*>(this); }

private:
  Text FItem, FComment, FExpandedItem;
  bool FRecurse = false;
  TIncludedAttributes FIncludedAttributes = TIncludedAttributes::FilesAndDirectories;
};

class TPMFileSetPatternList : public TFileSetPartList<TPMFileSetPattern> {
public:
  static void Describe(ClassBuilder<TPMFileSetPatternList>& c);

  const Text& GetName() const { return FName; }
  void SetName(const Text& name) { FName = name; }
  // Itself, for scripts.
  Ref<TObject> GetDispatch() const { return const_cast<TPMFileSetPatternList*>(this); }
  Ref<TPMFileSetPattern> AddFileSetPattern() { return Append(Make<TPMFileSetPattern>()); }

private:
  Text FName;
};

}  // namespace Orvane
