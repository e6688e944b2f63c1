#include "Core/BuiltInActions/FileSets/FileSetActions.h"

#include "Core/Actions/Complaints.h"
#include "Core/Actions/FolderTree.h"
#include "Core/Actions/MessageGroup.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

#include <algorithm>

namespace Orvane {
namespace {

constexpr TextView FileSetHelpPage = u"FileSets.html";

}  // namespace

// ---- Define ----

void TPMFileSetDefineAction::Describe(ClassBuilder<TPMFileSetDefineAction>& c) {
  using T = TPMFileSetDefineAction;
  c.Base<TObjectDefineAction>().StoredAs(u"action.fileset.define").Title(u"FileSet define", u"FileSetName");
  c.HelpPage(6230, FileSetHelpPage);
  c.Published(u"FileSetName", &T::GetObjectName, &T::SetObjectName);
  c.Published(u"FailIfNoFiles", &T::FFailIfNoFiles).Default();
  c.Published(u"BaseDirectory", &T::GetBaseDirectory, &T::SetBaseDirectory).NotStored();
  c.Published(u"IncludeDateSizeInLog", &T::FIncludeDateSizeInLog).Default();
  c.Public(u"FileSet", &T::GetFileSet);
  c.Captions({u"FileSetName=FileSet Name", u"FailIfNoFiles=Fail if no files found",
              u"BaseDirectory=Base Directory"});
  c.Help({u"IncludeDateSizeInLog=The log has the size and the date of each file",
          u"FileSetName=The name of the FileSet.  Use this name in other actions that refer to the FileSet",
          u"FailIfNoFiles=Fail the action if no files found that match the patterns and filters when the action "
          u"runs"});
}

TPMFileSetDefineAction::TPMFileSetDefineAction() : TObjectDefineAction(cFileSets) { SetCanTerminate(true); }

void TPMFileSetDefineAction::TerminateAction() {
  TObjectDefineAction::TerminateAction();
  StopSignalled();  // this is what ends the search
}

bool TPMFileSetDefineAction::ShowInCodeCompleteEx(const Text&, const Text& propertyName) const {
  return !SameText(propertyName, u"FileSetObject") && !SameText(propertyName, u"FileSet");
}

void TPMFileSetDefineAction::Define() {
  auto files = GetFileSet();
  TryOrFail(u"Failed to define file set: ", [&] { files->RefreshFileSet(this); });
  if (IsTerminated() || IsStopSignalled()) Fail(u"Stop Requested");
  if (files->GetCount() > 0) LogFiles(*files);
  else if (FFailIfNoFiles) Fail(u"Unable to define fileset, no files found.");
  LogOrder(*files);
  LogSuccess(u"FileSet ", GetObjectName(), u" defined.");
}

// Logs the files in several messages, as a log can't hold messages of any length.
void TPMFileSetDefineAction::LogFiles(TPMFileSetObject& files) {
  constexpr int mostLines = 250'001;
  TMessageGroup group(*this, Concat({u"Found ", IntToText(files.GetCount()), u" files"}));
  auto list = files.GetFileList();
  Text lines;
  for (int i = 0; i < files.GetCount() && !IsStopSignalled(); i++) {
    lines += files.GetFile(i);
    if (auto file = Cast<TFileRec>(list->GetObject(i)); file && FIncludeDateSizeInLog)
      lines += Concat({u", Size:", IntToText(file->Size), u", Date:", DateTimeToText(file->Time)});
    const bool isFull = (i + 1) % mostLines == 0 || i + 1 == files.GetCount();
    if (isFull) LogInfo(std::exchange(lines, {}));
    else lines += CrLf;
  }
}

void TPMFileSetDefineAction::LogOrder(const TPMFileSetObject& files) {
  static constexpr TextView orders[] = {{}, u"Files naturally sorted by name", u"Files ASCII sorted by name",
                                        u"Files sorted by size", u"Files sorted by date"};
  const TextView order = orders[size_t(files.GetSortBy())];
  if (!order.empty()) LogInfo(order, files.GetSortAscending() ? u"" : u" (Descending)");
}

// ---- What the others have in common ----

void TFileSetBaseAction::Describe(ClassBuilder<TFileSetBaseAction>& c) {
  c.Base<TObjectUseAction>().Published(u"FileSetName", &TFileSetBaseAction::FObjectName);
  c.Help({u"FileSetName=The name of the file set"});
}

bool TFileSetBaseAction::DoOperation(TProjectObject& object) {
  LogInfo(u"Using FileSet: ", FObjectName);
  return DoFileSetOperation(static_cast<TPMFileSetObject&>(object));
}

// ---- To Variable ----

void TPMFileSetToVariableAction::Describe(ClassBuilder<TPMFileSetToVariableAction>& c) {
  using T = TPMFileSetToVariableAction;
  c.Base<TFileSetBaseAction>().StoredAs(u"action.fileset.tovariable").Title(u"FileSet to Variable");
  c.HelpPage(6240, FileSetHelpPage);
  c.Published(u"PMVariable", &T::FPMVariable);
  c.Published(u"QuoteType", &T::FQuoteType).Default();
  c.Published(u"UseDefaultQuote", &T::FUseDefaultQuote).Default();
  c.Published(u"SeparatorType", &T::FSeparatorType).Default();
  c.Published(u"SeparatorChar", &T::FSeparatorChar);
  c.Published(u"UseDefaultSeparator", &T::FUseDefaultSeparator).Default();
  c.Help({u"PMVariable=The variable that gets the names of the files",
          u"QuoteType=Around each name. For a shell command, qtSingle",
          u"UseDefaultQuote=Takes the quotes of the file set",
          u"SeparatorType=Between two names",
          u"SeparatorChar=With spOther",
          u"UseDefaultSeparator=Takes the separator of the file set"});
  c.Needs({u"SeparatorChar=SeparatorType"});
}

Text TPMFileSetToVariableAction::GetFormattedDescription() const {
  return Concat({GetActionName(), u" [ ", FObjectName, u" ] -> [ ", FPMVariable, u" ]"});
}

Text TPMFileSetToVariableAction::GetFiles(const TPMFileSetObject& files) const {
  const TFileSetQuoteType quote = FUseDefaultQuote ? files.GetOutputQuoting() : FQuoteType;
  if (FUseDefaultSeparator) return files.GetFileListAsString(quote);
  if (FSeparatorType != TFileSetSepType::spOther) return files.GetFileListAsString(quote, FSeparatorType);
  return files.GetFileListAsString(quote, ExpandRequired(u"Separator", FSeparatorChar).Value);
}

bool TPMFileSetToVariableAction::DoFileSetOperation(TPMFileSetObject& files) {
  const Text list = GetFiles(files);
  if (FPMVariable.empty()) Fail(u"Error: Variable not set");
  LogInfo(u"Setting variable: ", FPMVariable);
  SetVariable(FPMVariable, list, {.IsLiteral = true});
  LogSuccess(u"Success");
  return true;
}

// ---- Log Files ----

void TPMFileSetLogFilesAction::Describe(ClassBuilder<TPMFileSetLogFilesAction>& c) {
  c.Base<TFileSetBaseAction>().StoredAs(u"action.fileset.logfiles").Title(u"FileSet log files", u"FileSetName");
  c.HelpPage(6250, FileSetHelpPage);
}

bool TPMFileSetLogFilesAction::DoFileSetOperation(TPMFileSetObject& files) {
  LogInfo(Join(files.GetPaths(), CrLf));
  LogSuccess(u"Logged ", IntToText(files.GetCount()), u" files");
  return true;
}

// ---- Refresh ----

void TPMFileSetRefreshAction::Describe(ClassBuilder<TPMFileSetRefreshAction>& c) {
  c.Base<TFileSetBaseAction>().StoredAs(u"action.fileset.refresh").Title(u"FileSet Refresh", u"FileSetName");
  c.HelpPage(6260, FileSetHelpPage);
}

bool TPMFileSetRefreshAction::DoFileSetOperation(TPMFileSetObject& files) {
  TryOrFail(u"Failed to refresh FileSet: ", [&] { files.RefreshFileSet(this); });
  LogInfo(u"Files found: ", IntToText(files.GetCount()));
  LogSuccess(u"FileSet ", FObjectName, u" refreshed");
  return true;
}

// ---- Delete Files ----

void TPMFileSetDeleteAction::Describe(ClassBuilder<TPMFileSetDeleteAction>& c) {
  using T = TPMFileSetDeleteAction;
  c.Base<TFileSetBaseAction>()
      .StoredAs(u"action.fileset.deletefiles")
      .Title(u"FileSet Delete Files", u"FileSetName");
  c.HelpPage(7570, FileSetHelpPage);
  c.Published(u"IgnoreDeleteFailures", &T::FIgnoreDeleteFailures).Default();
  c.Published(u"LogEachFileDelete", &T::FLogEachFileDelete).Default();
  c.Published(u"PurgeFolders", &T::FPurgeFolders).Default();
  c.Captions({u"FileSetName=FileSet name", u"IgnoreDeleteFailures=Ignore delete failures",
              u"LogEachFileDelete=Log each file deleted"});
  c.Help({u"PurgeFolders=Also deletes the folders in the set, with all that is in them",
          u"IgnoreDeleteFailures=Do not fail the action or stop deleting files if a file fails to be deleted",
          u"LogEachFileDelete=Write the filename to the log for each file as it's being deleted",
          u"FileSetName=The name of the FileSet to use"});
}

int32_t TPMFileSetDeleteAction::Delete(const Text& path, const Text& base) {
  const auto entry = FileSystem::Find(path, false);
  if (!entry && FPurgeFolders) return 0;  // it lay in a folder of the set that has gone before
  if (entry && entry->IsDirectory() && !entry->IsLink()) {
    if (!FPurgeFolders) return 0;  // it has just taken the place of a file
    const auto tell = [&](TDeletionStep step, const Text& below) {
      if (!FLogEachFileDelete) return;
      if (step == TDeletionStep::EntersFolder) LogInfo(u"Recursing directory [", Path::Name(below), u"]");
      if (step == TDeletionStep::RemovesFolder) LogInfo(u"Removing directory [", Path::Join(path, below), u"]");
      if (step == TDeletionStep::HasDeletedFile) LogInfo(u"Deleted: ", Path::Join(path, below));
    };
    const int32_t count = EmptyFolder(*this, path, {.ReadOnlyFiles = TReadOnlyFiles::Yield, .Tell = tell});
    DeleteFolder(*this, path);
    return count;
  }
  if (Path::IsWithin(path, base)) FileSystem::DeleteFileBelow(base, path.substr(Path::WithSeparator(base).size()));
  else FileSystem::DeleteFile(path);
  if (FLogEachFileDelete) LogInfo(u"Deleted: ", path);
  return 1;
}

bool TPMFileSetDeleteAction::DoFileSetOperation(TPMFileSetObject& files) {
  files.RefuseUnmeantRoot();
  const std::vector<Text> paths =
      FPurgeFolders ? files.GetPaths() : files.GetPathsOfFiles(*this, TLinkToFolder::IsFile);
  TMessageGroup group(*this, u"Files deleted");
  int32_t count = 0;
  for (const Text& path : paths) {
    try {
      count += Delete(path, files.GetExpandedBaseDirectory());
    } catch (const EOSError& refusal) {
      const Text message = Concat({u"Delete failed (", refusal.Message(), u") : ", path});
      if (!FIgnoreDeleteFailures) Fail(message);
      LogInfo(message);
    }
  }
  LogSuccess(u"Deleted ", IntToText(count), u" files.");
  return true;
}

}  // namespace Orvane
