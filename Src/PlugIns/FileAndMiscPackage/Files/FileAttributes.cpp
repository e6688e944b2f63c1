#include "PlugIns/FileAndMiscPackage/Files/FileAttributes.h"

#include "Core/Actions/FolderTree.h"
#include "Core/Utils/Dates/FileDate.h"
#include "Core/Utils/Strings/StringQuotes.h"
#include "PlugIns/FileAndMiscPackage/Files/FileSetPaths.h"
#include "Runtime/Finally.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

#include <algorithm>
#include <cmath>

namespace Orvane::Files {
namespace {

Text ComplaintOfFileSet(const Text& name) { return Concat({u"FileSet \"", name, u"\" not found."}); }

// Both actions choose their files in the same way. Returns the radio button for a specification.
TControl& AddFileSource(PageBuilder& p) {
  p.Section(u"File source");
  TControl& usesSpec = p.Radio(u"UseFileSet", u"False", u"File spec (eg C:\\MyDir\\*.exe)");
  TControl& spec = p.FileEdit(u"FileSpec", u"Select File", u"All Files (*.*)|*.*");
  spec.Hint = u"File Spec";
  TControl& usesSet = p.Radio(u"UseFileSet", u"True", u"FileSet");
  p.EnabledWhile(spec, usesSpec);
  p.EnabledWhile(p.FileSetList(u"FileSetName", {}, PageBuilder::Unset::ShowsEmpty), usesSet);
  return usesSpec;
}

}  // namespace

// ---- Set File Attributes ----

const TSetFileAttributesAction::TAttribute TSetFileAttributesAction::Attributes[] = {
    {TFileAttribute::faReadOnly, &TSetFileAttributesAction::FReadOnly, u"ReadOnly"},
    {TFileAttribute::faArchive, &TSetFileAttributesAction::FArchive, u"Archive"},
    {TFileAttribute::faSystem, &TSetFileAttributesAction::FSystemFile, u"System"},
    {TFileAttribute::faHidden, &TSetFileAttributesAction::FHidden, u"Hidden"}};

void TSetFileAttributesAction::Describe(ClassBuilder<TSetFileAttributesAction>& c) {
  using T = TSetFileAttributesAction;
  c.Base<TPMAction>().Title(u"Set File Attributes").HelpPage(556, u"Plugins\\SetFileAttributes.html");
  c.Published(u"FileSpec", &T::FFileSpec);
  c.Published(u"FileSetName", &T::FFileSetName);
  c.Published(u"Recurse", &T::FRecurse).Default();
  c.Published(u"ReadOnly", &T::FReadOnly).Default();
  c.Published(u"Archive", &T::FArchive).Default();
  c.Published(u"SystemFile", &T::FSystemFile).Default();
  c.Published(u"Hidden", &T::FHidden).Default();
  c.Published(u"LogAllFiles", &T::FLogAllFiles).Default();
  c.Published(u"FailIfFileNotFound", &T::FFailIfFileNotFound).Default();
  c.Published(u"UseFileSet", &T::FUseFileSet).Default();
  c.Required(u"File Spec", u"The file spec has not been set",
             [](const T& t) { return t.FUseFileSet || !t.FFileSpec.empty(); });
  c.Required(u"File Set", u"The file set has not been set",
             [](const T& t) { return !t.FUseFileSet || !t.FFileSetName.empty(); });
  c.Captions({u"[Attributes]", u"ReadOnly=Read Only", u"SystemFile=System File", u"Archive=Archive",
              u"Hidden=Hidden File", u"Recurse=Recurse Directories", u"FileSpec=File Specification",
              u"FailIfFileNotFound=Fail if file not found", u"[Logging]", u"LogAllFiles=Log All Files"});
  c.Help({u"ReadOnly=Determines what to do to the Read Only flag",
          u"SystemFile=Determines what to do to the System File flag",
          u"Archive=Determines what to do to the Archive flag",
          u"Hidden=Determines what to do to the Hidden flag", u"Recurse=Recurse Sub Directories",
          u"LogAllFiles=Log All Files processed to the output panel.",
          u"FileSpec=The file specification of the files to process. Wildcards (*, ?) may be used",
          u"FailIfFileNotFound=If no files are found specified by the file spec then the action will fail",
          u"FileSetName=With UseFileSet"});
}

Text TSetFileAttributesAction::GetFormattedDescription() const {
  Text text = Concat({GetActionName(), u" [", FUseFileSet ? FFileSetName : FFileSpec, u" -"});
  for (auto& [attribute, setting, name] : Attributes)
    if (this->*setting != TAttributeSetting::asNone)
      text += Concat({u" ", name, this->*setting == TAttributeSetting::asSet ? u":Set" : u":Clear"});
  return text + u"]";
}

bool TSetFileAttributesAction::Execute() {
  if (std::ranges::all_of(Attributes, [&](auto& a) { return this->*a.Setting == TAttributeSetting::asNone; }))
    Fail(u"No attributes were specified to change.");
  if (FUseFileSet) {
    ProcessFileSet();
  } else {
    const TExpanded spec = Expand(u"File Spec", FFileSpec).Changed(StripQuotes);
    if (spec.empty()) Fail(u"No file spec was specified.");
    LogInfo(u"File spec: ", spec);
    if (!ProcessMatches(spec)) {
      LogError(u"No files were found matching the file spec.");
      if (FFailIfFileNotFound) return false;
    }
  }
  LogSuccess(u"Attributes for files successfully changed");
  return true;
}

void TSetFileAttributesAction::ProcessFileSet() {
  const auto paths = PathsOfFileSet(*this, FFileSetName, ComplaintOfFileSet(FFileSetName));
  LogInfo(u"Using FileSet: ", FFileSetName);
  std::optional<TMessageGroup> group;
  if (FLogAllFiles) group.emplace(*this, u"Files changed");
  for (const Text& path : paths)
    if (const auto entry = FileSystem::Find(path)) Process(TExpanded(path), entry->Attributes);
    else LogWarning(u"Skipping file not found : ", path);
}

bool TSetFileAttributesAction::ProcessMatches(const TExpanded& path) {
  std::optional<TMessageGroup> group;
  if (FLogAllFiles) group.emplace(*this, u"Files changed");
  const TFileSpec spec(path, FFileSpec);
  bool found = false;
  ForEachMatch(*this, spec, {.Recurses = FRecurse}, [&](const Text& below, const TFileEntry& entry) {
    if (entry.IsDirectory()) return;
    found = true;
    Process(spec.PathOf(below), entry.Attributes);
  });
  return found;
}

void TSetFileAttributesAction::Process(const TExpanded& file, TFileAttributes attributes) {
  for (auto& [attribute, setting, name] : Attributes) {
    if (this->*setting == TAttributeSetting::asSet) attributes.Include(attribute);
    if (this->*setting == TAttributeSetting::asClear) attributes = attributes - TFileAttributes{attribute};
  }
  try {
    FileSystem::SetAttributes(file.Value, attributes);
  } catch (const EOSError& refusal) {
    Fail(u"Error Processing File ", file, u": ", ReasonOf(refusal));
  }
  if (FLogAllFiles) LogInfo(u"Processed File : ", file);
}

void SetFileAttributesPage(PageBuilder& p) {
  const TControl& usesSpec = AddFileSource(p);
  static constexpr std::pair<TextView, TextView> attributes[] = {{u"ReadOnly", u"Read Only :"},
                                                                 {u"Archive", u"Archive :"},
                                                                 {u"SystemFile", u"System :"},
                                                                 {u"Hidden", u"Hidden :"}};
  for (auto& [property, caption] : attributes) {
    p.Section(caption);
    p.Radio(property, u"asNone", u"Don't touch");
    p.Radio(property, u"asSet", u"Set attribute");
    p.Radio(property, u"asClear", u"Clear attribute");
  }
  p.Section(u"Options");
  p.EnabledWhile(p.Check(u"Recurse", u"Recurse directories"), usesSpec);
  p.Check(u"LogAllFiles", u"Log all affected files");
  p.EnabledWhile(p.Check(u"FailIfFileNotFound", u"Fail if no files are found"), usesSpec);
}

// ---- Touch File(s) ----

void TTouchFilesAction::Describe(ClassBuilder<TTouchFilesAction>& c) {
  using T = TTouchFilesAction;
  c.Base<TPMAction>().Title(u"Touch File(s)").Keywords(u"modified date time");
  c.HelpPage(980, u"Plugins\\TouchFiles.html");
  c.Published(u"DateTime", &T::FDateTime, &T::SetDateTime);
  c.Published(u"FileSpec", &T::FFileSpec);
  c.Published(u"TouchDate", &T::FTouchDate).Default();
  c.Published(u"TouchTime", &T::FTouchTime).Default();
  c.Published(u"TouchReadOnly", &T::FTouchReadOnly).Default();
  c.Published(u"Recurse", &T::FRecurse).Default();
  c.Published(u"FileCount", &T::GetFileCount);
  c.Published(u"UseNow", &T::FUseNow).Default();
  c.Published(u"DateTimeAsString", &T::GetDateTimeAsString, &T::SetDateTimeAsString).NotStored();
  c.Published(u"LogFilesAffected", &T::FLogFilesAffected).Default();
  c.Published(u"FileSetName", &T::FFileSetName);
  c.Published(u"UseFileSet", &T::FUseFileSet).Default();
  c.Published(u"TouchOperation", &T::FTouchOperation).Default();
  c.Published(u"VariableName", &T::FVariableName);
  c.Required(u"File Spec", u"File spec has not been set",
             [](const T& t) { return t.FUseFileSet || !t.FFileSpec.empty(); });
  c.Required(u"File Set", u"File Set has not been set",
             [](const T& t) { return !t.FUseFileSet || !t.FFileSetName.empty(); });
  c.Hide({u"DateTime", u"FileCount", u"DateTimeAsString"});
  c.Captions({u"[Touch]", u"TouchDate=Touch Date", u"TouchTime=Touch Time", u"Recurse=Recurse Directories",
              u"TouchReadOnly=Touch Read Only", u"DateTimeString=Date Time", u"FileSpec=File Specification",
              u"UseNow=Use Now", u"[Logging]", u"LogFilesAffected=Log Files Affected"});
  c.Help({u"TouchDate=Touch File Date", u"TouchTime=Touch File Time", u"Recurse=Recurse Directories",
          u"TouchReadOnly=Touch Read Only Files", u"FileSpec=File Specification (wildcards may be used)",
          u"DateTimeString=Date Time", u"DateTime=The new time. Without it, the present time counts",
          u"UseNow=Use Now for Date Time",
          u"LogFilesAffected=Log each file touched", u"FileSetName=With UseFileSet"});
}

Text TTouchFilesAction::GetFormattedDescription() const {
  return Concat({GetActionName(), u" [", FUseFileSet ? FFileSetName : FFileSpec, u"]"});
}

void TTouchFilesAction::CopyUnstored(const TPMAction& source) {
  TPMAction::CopyUnstored(source);
  FHasDate = static_cast<const TTouchFilesAction&>(source).FHasDate;
}

void TTouchFilesAction::TakeDateTime() {
  FIsExact = FUseNow || (!FHasDate && FVariableName.empty());
  if (FIsExact) {
    FDateTime = Now();
  } else if (!FVariableName.empty()) {
    const Variant value = GetVariableValue(FVariableName);
    FIsExact = value.Type() == VariantType::Date;
    if (FIsExact)
      FDateTime = value.ToDateTime();
    else
      LogWarning(u"There is no date in the variable ", FVariableName, u". This one counts: ",
                 DateTimeToText(FDateTime));
  }
  if (FDateTime == TDateTime(0)) Fail(u"There is no date to set");  // what the project says is none
}

bool TTouchFilesAction::Execute() {
  if (!FTouchDate && !FTouchTime) Fail(u"Both Touch Date and Touch Time are not set, nothing to do");
  TakeDateTime();
  FFileCount = 0;
  static constexpr TextView operations[] = {u"Touching Files Only", u"Touching Directories Only",
                                            u"Touching Files and Directories"};
  LogInfo(operations[size_t(FTouchOperation)]);
  const Finally closed([this] { FGroup.reset(); });
  bool succeeded = true;
  if (FUseFileSet) {
    const auto paths = PathsOfFileSet(*this, FFileSetName, ComplaintOfFileSet(FFileSetName));
    LogInfo(u"Using FileSet: ", FFileSetName);
    if (FLogFilesAffected) FGroup.emplace(*this, u"Files changed");
    for (const Text& path : paths)
      if (const auto entry = FileSystem::Find(path)) succeeded &= Touch(TExpanded(path), *entry);
      else LogWarning(u"Skipping file not found : ", path);
  } else {
    const TExpanded spec = Expand(u"File Spec", FFileSpec);
    if (spec.empty()) Fail(u"File spec is blank");
    LogInfo(u"Touching ", spec, u" using Date/Time: ", DateTimeToText(FDateTime));
    if (FLogFilesAffected) FGroup.emplace(*this, u"Files Touched");
    succeeded = TouchMatches(TFileSpec(spec, FFileSpec));
  }
  FGroup.reset();
  if (FFileCount == 0 && succeeded) LogWarning(u"No file was touched");
  LogSuccess(u"Processed ", IntToText(FFileCount), u" file(s)", succeeded ? u"" : u" before error occurred");
  return succeeded;
}

// A file that resists ends the work in its folder, but not in those below it.
bool TTouchFilesAction::TouchMatches(const TFileSpec& spec) {
  std::optional<Text> failedFolder;
  ForEachMatch(*this, spec, {.Recurses = FRecurse}, [&](const Text& below, const TFileEntry& entry) {
    const Text folder = Path::Folder(below);
    if (failedFolder != folder && !Touch(spec.PathOf(below), entry)) failedFolder = folder;
  });
  return !failedFolder;
}

bool TTouchFilesAction::Touch(const TExpanded& path, const TFileEntry& entry) {
  if (!IsWanted(entry)) return true;
  try {
    ChangeTime(path.Value, entry);
    if (FLogFilesAffected) LogInfo(u"Touched: ", path);
    return true;
  } catch (const EOSError& refusal) {
    FGroup.reset();
    LogError(u"Error touching file: ", path, u": ", ReasonOf(refusal));
    return false;
  }
}

bool TTouchFilesAction::IsWanted(const TFileEntry& entry) const {
  if (FTouchOperation == TTouchOperation::toFiles) return !entry.IsDirectory();
  return FTouchOperation == TTouchOperation::toFilesDirs ||
         (entry.IsDirectory() && !entry.IsHiddenOrSystem());
}

void TTouchFilesAction::ChangeTime(const Text& path, const TFileEntry& entry) {
  if (entry.Attributes.Contains(TFileAttribute::faReadOnly) && !FTouchReadOnly) return;
  const double old = entry.Modified, wanted = FDateTime;
  const double date = std::floor(FTouchDate ? wanted : old), time = FTouchTime ? wanted : old;
  const TDateTime changed = date + time - std::floor(time);
  // The date of a project goes in steps of two seconds, so that archives keep it. The present time doesn't: what
  // is touched must be newer than all that was built from it.
  FileSystem::SetTimes(path, FIsExact ? changed : ToFileDate(changed), std::nullopt, TReadOnlyFiles::Yield);
  FFileCount++;
}

void TouchFilesPage(PageBuilder& p) {
  const TControl& usesSpec = AddFileSource(p);
  p.Section(u"Touch date/time");
  p.DateTime(u"DateTime").Hint = u"File Date";
  p.Check(u"TouchDate", u"Touch date");
  p.Check(u"TouchTime", u"Touch time");
  TControl& usesNow = p.Check(u"UseNow", u"Use now for date/time");
  TControl& variable = p.VariableList(u"VariableName", u"Use Date/Time from Variable");
  p.WhenChanged(usesNow, [&] {
    if (usesNow.GetChecked()) variable.SetItemIndex(0);
  });
  p.WhenChanged(variable, [&] {
    if (!variable.GetText().empty()) usesNow.SetChecked(false);
  });
  p.Section(u"Touch");
  p.Radio(u"TouchOperation", u"toFiles", u"Files only");
  p.Radio(u"TouchOperation", u"toDirs", u"Directories only");
  p.Radio(u"TouchOperation", u"toFilesDirs", u"Files and directories");
  p.Section(u"Options");
  p.Check(u"TouchReadOnly", u"Touch read only files");
  p.EnabledWhile(p.Check(u"Recurse", u"Recurse directories"), usesSpec);
  p.Check(u"LogFilesAffected", u"Log files affected");
}

}  // namespace Orvane::Files
