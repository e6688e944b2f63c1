#pragma once

#include "Core/Actions/FolderTree.h"
#include "Core/Actions/MessageGroup.h"
#include "Forms/PropertyPage.h"

namespace Orvane::Files {

enum class TAttributeSetting { asNone, asSet, asClear };
inline void Describe(EnumBuilder<TAttributeSetting>& e) { e.Members(u"asNone asSet asClear"); }

class TSetFileAttributesAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TSetFileAttributesAction>& c);
  Text GetFormattedDescription() const override;
  bool Execute() override;

private:
  struct TAttribute {
    TFileAttribute Attribute;
    TAttributeSetting TSetFileAttributesAction::*Setting;
    TextView Name;
  };
  static const TAttribute Attributes[4];

  void ProcessFileSet();
  bool ProcessMatches(const TExpanded& spec);  // false when there are none
  void Process(const TExpanded& file, TFileAttributes attributes);

  Text FFileSpec, FFileSetName;
  TAttributeSetting FReadOnly = TAttributeSetting::asNone, FArchive = TAttributeSetting::asNone;
  TAttributeSetting FSystemFile = TAttributeSetting::asNone, FHidden = TAttributeSetting::asNone;
  bool FRecurse = false, FLogAllFiles = false, FFailIfFileNotFound = true, FUseFileSet = false;
};
void SetFileAttributesPage(PageBuilder& p);

enum class TTouchOperation { toFiles, toDirs, toFilesDirs };
inline void Describe(EnumBuilder<TTouchOperation>& e) { e.Members(u"toFiles toDirs toFilesDirs"); }

// Gives files and folders another time of their last change.
class TTouchFilesAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TTouchFilesAction>& c);
  Text GetFormattedDescription() const override;
  bool Execute() override;

protected:
  void CopyUnstored(const TPMAction& source) override;

private:
  void SetDateTime(TDateTime value) { FDateTime = value, FHasDate = true; }
  Text GetDateTimeAsString() const { return DateTimeToText(FDateTime); }
  void SetDateTimeAsString(const Text& value) { SetDateTime(TextToDateTime(value)); }
  int32_t GetFileCount() const { return FFileCount; }

  void TakeDateTime();
  bool TouchMatches(const TFileSpec& spec);
  bool Touch(const TExpanded& path, const TFileEntry& entry);  // false when it resists
  bool IsWanted(const TFileEntry& entry) const;
  void ChangeTime(const Text& path, const TFileEntry& entry);

  TDateTime FDateTime = Now();
  bool FHasDate = false;  // or else the present time counts, as "touch" has it
  bool FIsExact = false;  // the date comes from the run, not from the project
  Text FFileSpec, FFileSetName;
  TVariableName FVariableName;
  TTouchOperation FTouchOperation = TTouchOperation::toFiles;
  bool FTouchDate = true, FTouchTime = true, FTouchReadOnly = false, FRecurse = false, FUseNow = false;
  bool FLogFilesAffected = false, FUseFileSet = false;
  int32_t FFileCount = 0;
  std::optional<TMessageGroup> FGroup;  // errors stand outside of it
};
void TouchFilesPage(PageBuilder& p);

}  // namespace Orvane::Files
