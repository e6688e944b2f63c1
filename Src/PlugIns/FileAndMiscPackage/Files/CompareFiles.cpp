#include "PlugIns/FileAndMiscPackage/Files/CompareFiles.h"

#include "Core/Actions/Complaints.h"
#include "PlugIns/FileAndMiscPackage/Files/Checksums.h"
#include "Runtime/FileMutex.h"
#include "Runtime/FileStream.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

#include <cerrno>
#include <cmath>

namespace Orvane::Files {
namespace {

// Drops the folders of the files, one after the other, as long as the description is too long for a list.
Text Shortened(Text description, std::initializer_list<TextView> files) {
  constexpr size_t longest = 100;
  for (TextView file : files) {
    const Text folder = Path::Folder(file);
    const size_t at = description.find(folder);
    if (description.size() > longest && at != Text::npos) description.erase(at, folder.size());
  }
  return description;
}

}  // namespace

// ---- File Compare ----

void TPMFileCompareAction::Describe(ClassBuilder<TPMFileCompareAction>& c) {
  using T = TPMFileCompareAction;
  c.Base<TPMAction>().Title(u"File Compare").HelpPage(6090, u"Plugins\\FileCompare.html");
  c.Published(u"FileA", &T::FFileA);
  c.Published(u"FileB", &T::FFileB);
  c.Published(u"CompareDate", &T::FCompareDate).Default();
  c.Published(u"CompareSize", &T::FCompareSize).Default();
  c.Published(u"CompareMD5", &T::FCompareMD5).Default();
  c.Published(u"Fail", &T::FFail).Default();
  c.Published(u"Inverted", &T::FInverted).Default();
  c.Required(u"File Name", u"Missing file name.",
             [](const T& t) { return !t.FFileA.empty() && !t.FFileB.empty(); });
  c.Captions({u"[File Compare]", u"FileA=File A", u"FileB=File B", u"CompareDate=Compare File Dates",
              u"CompareSize=Compare File Sizes", u"CompareMD5=Compare MD5 Hashes", u"Fail=Fail Action",
              u"Inverted=Inverted Behaviour"});
  c.Help({u"FileA=The path/name to File A", u"FileB=The path/name to File B",
          u"CompareDate=The files will be compared by last modified date/time",
          u"CompareSize=The files will be compared by file size",
          u"CompareMD5=MD5 Hashes will be calculated for both files and then compared",
          u"Fail=If this is set, then the action will fail depending on if the files are the same or not.  If "
          u"this is not set, then child actions will be run depending on if the files are the same or not.",
          u"Inverted=This determines what action is taken if the files are the same or not"});
}

Text TPMFileCompareAction::GetFormattedDescription() const {
  return Shortened(Concat({GetActionName(), u" [", FFileA, u" and ", FFileB, u"]"}), {FFileA, FFileB});
}

bool TPMFileCompareAction::Execute() {
  const TExpanded a = ExpandRequired(u"First File", FFileA), b = ExpandRequired(u"Second File", FFileB);
  for (const TExpanded* file : {&a, &b})
    if (!FileSystem::FileExists(file->Value)) Fail(u"File doesn't Exist : ", *file, ButThereIs(*file));
  LogInfo(u"Comparing file ", a);
  LogInfo(u"with file ", b);
  if (!FCompareDate && !FCompareSize && !FCompareMD5)
    Fail(u"Nothing to compare files by! Choose one or more of date, size or checksum.");
  const auto entryA = FileSystem::Find(a.Value), entryB = FileSystem::Find(b.Value);
  if (!entryA || !entryB) throw EOSError(ENOENT);  // gone meanwhile
  bool areSame = !FCompareDate || HaveSameDate(*entryA, *entryB);
  if (FCompareSize) areSame &= HaveSameSize(*entryA, *entryB);
  if (FCompareMD5 && areSame) areSame = HaveSameContent(a, b);
  return Conclude(!areSame);
}

bool TPMFileCompareAction::HaveSameDate(const TFileEntry& a, const TFileEntry& b) {
  constexpr double millisecond = 1.0 / MillisecondsPerDay;
  const Text dateA = FormatDateTime(u"ddddd", a.Modified), dateB = FormatDateTime(u"ddddd", b.Modified);
  const bool areSame =
      std::abs(a.Modified - b.Modified) < 1.5 * millisecond;  // fractions of days aren't exact
  if (areSame)
    LogInfo(u"Files have the same date (", dateA, u")");
  else
    LogError(u"Files have different dates (", dateA, u" vs ", dateB, u")");
  return areSame;
}

bool TPMFileCompareAction::HaveSameSize(const TFileEntry& a, const TFileEntry& b) {
  if (a.Size == b.Size)
    LogInfo(u"Files are of identical size (", IntToText(a.Size), u" bytes)");
  else
    LogError(u"Files are different sizes (", IntToText(a.Size), u" vs ", IntToText(b.Size), u")");
  return a.Size == b.Size;
}

bool TPMFileCompareAction::HaveSameContent(const TExpanded& a, const TExpanded& b) {
  auto md5Of = [this](const TExpanded& file) {
    try {
      return MD5Of(*this, file.Value);
    } catch (const EOSError&) {
      LogError(u"Could not compute MD5 for ", file, u":");
      Orvane::Fail(u"Hash of file ", file, u" failed");
    }
  };
  const Text first = md5Of(a), second = md5Of(b);
  if (first == second) {
    LogInfo(u"Files have identical MD5 checksums (MD5: ", first, u")");
    return true;
  }
  LogError(u"Files have different MD5 checksums.");
  LogError(u"File 1 MD5: ", first);
  LogError(u"File 2 MD5: ", second);
  return false;
}

bool TPMFileCompareAction::Conclude(bool areDifferent) {
  const bool isPositive = areDifferent != FInverted;
  if (FFail) {
    const TextView outcome = areDifferent ? u"Files are different." : u"No differences found.";
    if (!isPositive) Orvane::Fail(outcome);
    LogSuccess(outcome);
    return Decide(true);
  }
  const TextView outcome = areDifferent ? u"Files are different - " : u"No differences found - ";
  // The one text of the four without its last letter is what logs have always shown.
  LogSuccess(outcome, isPositive     ? u"running child actions"
                      : areDifferent ? u"not running child action"
                                     : u"not running child actions");
  return Decide(isPositive);
}

void FileComparePage(PageBuilder& p) {
  p.Name(u"File Compare");
  p.Section(u"Files to compare");
  p.FileEdit(u"FileA", u"Select File", u"All Files (*.*)|*.*").Caption = u"File A:";
  p.FileEdit(u"FileB", u"Select File", u"All Files (*.*)|*.*").Caption = u"File B:";
  p.Section(u"Comparison");
  p.Check(u"CompareDate", u"Compare file dates");
  p.Check(u"CompareSize", u"Compare file sizes");
  p.Check(u"CompareMD5", u"Compare file checksums (MD5)");
  p.Section(u"Behaviour");
  auto add = [&](const char16_t* fails, const char16_t* inverted, TextView caption) {
    p.Radio({{u"Fail", fails}, {u"Inverted", inverted}}, caption);
  };
  add(u"True", u"False", u"Fail if files are the same");
  add(u"True", u"True", u"Fail if files are different");
  add(u"False", u"False", u"Execute child actions only if files are different");
  add(u"False", u"True", u"Execute child actions only if files are the same");
}

// ---- Concatenate Files ----

void TConcatAction::Describe(ClassBuilder<TConcatAction>& c) {
  using T = TConcatAction;
  c.Base<TPMAction>().Title(u"Concatenate Files").Keywords(u"join");
  c.HelpPage(1610, u"Plugins\\ConcatenateFiles.html");
  c.Published(u"SourceFile1", &T::FSourceFile1);
  c.Published(u"SourceFile2", &T::FSourceFile2);
  c.Published(u"DestinationFile", &T::FDestinationFile);
  c.Published(u"DestExistsAction", &T::FDestExistsAction).Default();
  c.Required(u"Source File 1", u"Source file 1 has not been set", &T::FSourceFile1);
  c.Required(u"Destination File", u"The destination file has not been set", &T::FDestinationFile);
  c.Captions({u"[Concatenate Files]]", u"SourceFile1=Source File 1", u"SourceFile2=Source File 2",
              u"DestinationFile=Destination File", u"DestExistsAction=If Destination Exists"});
  c.Help({u"SourceFile1=Source file 1 path/name",
          u"SourceFile2=Source file 2 path/name (optional if appending to destination file)",
          u"DestinationFile=Destination file path/name",
          u"DestExistsAction=The action to take if the destination file already exists, either Fail the action, "
          u"append to the destination file, or overwrite destination file."});
}

Text TConcatAction::GetFormattedDescription() const {
  const Text middle = !FSourceFile2.empty() ? Concat({u"+ ", FSourceFile2, u" ", Appends() ? u">" : u""})
                                            : Text(Appends() ? u">" : u"+ ? ");
  return Shortened(
      Concat({GetActionName(), u" [", FSourceFile1, u" ", middle, u"> ", FDestinationFile, u"]"}),
      {FSourceFile1, FSourceFile2, FDestinationFile});
}

std::vector<TExpanded> TConcatAction::ExpandSources() {
  const TExpanded first = Expand(u"source 1 filename", FSourceFile1);
  if (first.empty()) Fail(u"Source 1 filename is blank.");
  if (!FileSystem::FileExists(first.Value)) Fail(u"Source 1 file does not exist : ", first, ButThereIs(first));
  const TExpanded second = Expand(u"source 2 filename", FSourceFile2);
  if (Trim(second.Value).empty()) {
    if (!Appends())
      Fail(u"Source 2 filename is blank. It can only be blank if appending to an existing file.");
    if (!FSourceFile2.empty()) LogWarning(u"Source 2 filename is empty, so only the first file is added");
    return {first};
  }
  if (!FileSystem::FileExists(second.Value)) Fail(u"Source 2 file does not exist : ", second, ButThereIs(second));
  return {first, second};
}

bool TConcatAction::Execute() {
  const std::vector<TExpanded> sources = ExpandSources();
  const TExpanded target = Expand(u"destination filename", FDestinationFile);
  if (target.empty()) Fail(u"Destination filename is blank.");
  RefuseLineBreaks(u"Destination filename", FDestinationFile, target);
  const TFileMutex turn(target.Value);  // of two branches, only one may find that there is no such file yet
  const bool exists = FileSystem::FileExists(target.Value);
  if (exists && FDestExistsAction == TDestExistsAct::FailIfExists) Fail(u"Destination file exists: ", target);
  if (exists && !Appends() && !FileSystem::CanSave(target.Value))
    Fail(u"Unable to overwrite destination file : ", target);
  Write(sources, target);
  LogSuccess(u"Concatenation completed, destination file: ", target);
  return true;
}

// The old file stays until the new one is complete: it may be a source itself.
void TConcatAction::Write(const std::vector<TExpanded>& sources, const TExpanded& target) {
  auto tryTo = [this](TextView attempt, const TExpanded& file, auto work) {
    try {
      return work();
    } catch (const EOSError& refusal) {
      LogError(attempt, file);
      Fail(u"Error: ", ReasonOf(refusal));
    }
  };
  const bool exists = FileSystem::FileExists(target.Value);
  std::vector<Text> parts;
  if (exists && Appends()) parts.push_back(target.Value);
  std::vector<int64_t> sizes;
  for (const TExpanded& source : sources) {
    parts.push_back(source.Value);
    sizes.push_back(tryTo(u"Failed to open ", source,
                          [&] { return TFileStream(source.Value, FileMode::Read).GetSize(); }));
  }
  tryTo(exists ? u"Failed to open " : u"Failed to create ", target, [&] {
    FileSystem::SaveJoined(target.Value, parts, [this](int64_t, int64_t) {
      if (IsTerminated() || IsStopSignalled()) throw EOSError(ECANCELED);
    });
  });
  for (size_t i = 0; i < sources.size(); i++)
    LogInfo(u"Copied ", IntToText(sizes[i]), u" bytes from ", sources[i]);
}

void ConcatFilesPage(PageBuilder& p) {
  p.Name(u"Concat Files");
  p.Section(u"Files");
  p.FileEdit(u"SourceFile1", u"Select File").Caption = u"Source file one:";
  p.FileEdit(u"SourceFile2", u"Select File").Caption =
      u"Source file two (optional if appending file 1 to destination):";
  p.SavedFileEdit(u"DestinationFile", u"Select File").Caption = u"Destination file:";
  p.Section(u"If destination file exists");
  p.Radio(u"DestExistsAction", u"FailIfExists", u"Fail if exists");
  p.Radio(u"DestExistsAction", u"AppendIfExists", u"Append to if exists");
  p.Radio(u"DestExistsAction", u"OverwriteIfExists", u"Overwrite if exists");
}

}  // namespace Orvane::Files
