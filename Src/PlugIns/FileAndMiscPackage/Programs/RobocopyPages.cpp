#include "PlugIns/FileAndMiscPackage/Programs/RobocopyPages.h"

#include "Forms/PathList.h"
#include "PlugIns/FileAndMiscPackage/Programs/Robocopy.h"
#include "Runtime/Numbers.h"

namespace Orvane::Files {
namespace {

constexpr int64_t GreatestNumber = 10'000'000;

// By the members of TRobocopyAttribs; copied files can only be given the first ones.
constexpr TextView AttributeNames[] = {u"Read only", u"System",     u"Not content indexed", u"Archive",  u"Hidden",
                                       u"Temporary", u"Compressed", u"Offline",             u"Encrypted"};
constexpr size_t SettableAttributes = 6;

std::vector<TControl*> AddAttributeChecks(PageBuilder& p, TextView property) {
  std::vector<TControl*> checks;
  for (size_t i = 0; i < std::size(AttributeNames); i++)
    checks.push_back(
        &p.SetCheck(property, EnumInfo::Of<TRobocopyAttribs>().NameOf(int64_t(i)), AttributeNames[i]));
  return checks;
}

// Of each attribute, copied files get it, lose it, or keep what they have: then the box is undecided.
void AddSettableAttributes(PageBuilder& p) {
  using Set = TRobocopyAttribSet;
  std::vector<TControl*> boxes;
  for (size_t i = 0; i < SettableAttributes; i++) boxes.push_back(&p.Add(TControlKind::Check, AttributeNames[i]));
  const auto propertyOf = [](const TPMAction& action, bool sets) {
    return &action.GetClass().PropertyNamed(sets ? u"SetAttribInCopiedFiles" : u"TurnOffAttribInCopiedFiles");
  };
  p.Bind(
      u"SetAttribInCopiedFiles", *boxes[0],
      [=](TPMAction& action) {
        const auto get = [&](bool sets) {
          return ValueType<Set>::FromVariant(propertyOf(action, sets)->GetValue(action));
        };
        for (size_t i = 0; i < boxes.size(); i++) {
          const auto attribute = TRobocopyAttribs(i);
          const bool isSet = get(true).Contains(attribute);
          if (isSet == get(false).Contains(attribute))
            boxes[i]->SetUndecided();
          else
            boxes[i]->SetChecked(isSet);
        }
      },
      [=](TPMAction& action) {
        for (const bool sets : {true, false}) {
          Set chosen;
          for (size_t i = 0; i < boxes.size(); i++)
            if (!boxes[i]->GetUndecided() && boxes[i]->GetChecked() == sets) chosen.Include(TRobocopyAttribs(i));
          propertyOf(action, sets)->SetValue(action, ValueType<Set>::ToVariant(chosen));
        }
      });
}

// A limit in days, or a date.
void AddAgeFilter(PageBuilder& p, TextView isOn, TextView limit, TextView caption) {
  p.Section({});
  const TControl& filters = p.Check(isOn, caption);
  const Text usesDays = Concat({u"Use", limit, u"Days"});
  p.EnabledWhile(p.Radio(usesDays, u"True", u"days"), filters);
  p.EnabledWhile(p.Spin(Concat({limit, u"Days"}), 0, GreatestNumber), filters);
  p.EnabledWhile(p.Radio(usesDays, u"False", u"date"), filters);
  p.EnabledWhile(p.DateTime(Concat({limit, u"Date"})), filters);
}

void AddSizeFilter(PageBuilder& p, TextView isOn, TextView size, TextView caption) {
  p.Check(isOn, caption);
  p.Spin(size, 0, UINT32_MAX, u"bytes");
}

void AddPathListPage(PageBuilder& p, TextView property, TextView heading, TextView name,
                     const TPathListOptions& options) {
  p.Name(name);
  p.Section(heading);
  AddPathList(p, property, options);
}

}  // namespace

void RobocopyPage(PageBuilder& p) {
  p.Name(u"Settings");
  p.Section(u"Source directory");
  p.FolderEdit(u"SourceDir", u"Select Directory");
  p.Section(u"Destination directory");
  p.FolderEdit(u"DestDir", u"Select Directory");
  p.Section(u"Options");
  p.Spin(u"Retries", 0, GreatestNumber, u"Num of retries: ");
  p.Spin(u"RetryWaitSec", 0, GreatestNumber, u"Wait time (sec): ");
  p.Memo(u"ExtraCmdLine", u"Extra command line options");
}

void RobocopyCopyOptionsPage(PageBuilder& p) {
  p.Name(u"Options");
  TControl& subfolders = p.Check(u"IncludeSubDirs", u"Include subdirectories");
  TControl& empty = p.Check(u"IncludeEmptyDirs", u"Include empty subdirectories");
  p.WhenChanged(empty, [&] {
    if (empty.GetChecked()) subfolders.SetChecked(true);
  });
  p.WhenChanged(subfolders, [&] {
    if (!subfolders.GetChecked()) empty.SetChecked(false);
  });
  p.Check(u"OnlyListFiles", u"List files without copying, deleting or applying a time stamp to any files");
  p.Check(u"WaitForSharesToBeDefined",
          u"Wait for share names to be defined on a \"Network name not found\" error");
  p.Note(u"Insert delay after each 64k chunk of file data is copied (free up bandwith)");
  p.Spin(u"DelayToFreeUpBandwidth", 0, GreatestNumber, u"milliseconds");
  p.Check(u"RestartableMode", u"Copy files in restart mode");

  p.Section(u"Copy flags");
  constexpr TextView flags[] = {u"Data", u"Attributes", u"Timestamps", u"Security (NTFS ACLs)",
                                u"Ownership information", u"Auditing information"};
  for (size_t i = 0; i < std::size(flags); i++)
    p.SetCheck(u"CopyFlags", EnumInfo::Of<TRobocopyCopyFlags>().NameOf(int64_t(i)), flags[i]);
  p.Section(u"Set specified attributes in copied files");
  AddSettableAttributes(p);
}

void RobocopyMoveOptionsPage(PageBuilder& p) {
  p.Name(u"Move Options");
  p.Check(u"PreserveSourceDirTree", u"Preserve source directory tree");
}

// Empty folders are only copied together with all others.
void RobocopyMirrorOptionsPage(PageBuilder& p) {
  p.Name(u"Options");
  TControl& empty = p.Check(u"IncludeEmptyDirs", u"Include empty subdirectories");
  p.Bind(
      u"IncludeSubDirs", empty, [](TPMAction&) {},
      [&empty](TPMAction& action) {
        action.GetClass().PropertyNamed(u"IncludeSubDirs").SetText(action, BoolToText(empty.GetChecked()));
      });
}

void RobocopyIncludePage(PageBuilder& p) {
  p.Name(u"Include");
  const TControl& filters = p.Check(u"DoIncludeUsingAttrib", u"Only include files with the following attributes");
  for (TControl* check : AddAttributeChecks(p, u"IncludeFilesAttrib")) p.EnabledWhile(*check, filters);
  p.Section(u"Other inclusions");
  p.Check(u"OnlyArchiveFilesAndClearArchiveBit",
          u"Only include files with archive bit set and reset archive bit on copied files");
  p.Check(u"IncludeTaggedSame", u"Include files tagged as \"Same\"");
  p.Check(u"IncludeTaggedTweaked", u"Include files tagged as \"Tweaked\"");
}

void RobocopyExcludePage(PageBuilder& p) {
  p.Name(u"Exclude");
  p.Section(u"Exclude files with attributes");
  AddAttributeChecks(p, u"ExcludeFilesAttrib");
  p.Section(u"Other Exclusions");
  p.Check(u"ExcludeJunctionPoints", u"Exclude junction points");
  p.Check(u"ExcludeTaggedChanged", u"Exclude files tagged as \"Changed\"");
  p.Check(u"ExcludeTaggedNewer", u"Exclude files tagged as \"Newer\"");
  p.Check(u"ExcludeTaggedOlder", u"Exclude files tagged as \"Older\"");
  p.Check(u"ExcludeTaggedLonely", u"Exclude files and directories tagged as \"Lonely\"");
  p.Check(u"ExcludeTaggedExtra", u"Exclude files and directories tagged as \"Extra\"");
  AddSizeFilter(p, u"ExcludeLargeFiles", u"MaxFileSizeBytes", u"Exclude files larger than:");
  AddSizeFilter(p, u"ExcludeSmallFiles", u"MinFileSizeBytes", u"Exclude files smaller than: ");
  AddAgeFilter(p, u"ExcludeOldFiles", u"MaxAge", u"Exclude with last modified date older than:");
  AddAgeFilter(p, u"ExcludeNewFiles", u"MinAge", u"Exclude with last modified date newer than:");
  AddAgeFilter(p, u"ExcludeLADOldFiles", u"MaxLAD", u"Exclude with last access date older than:");
  AddAgeFilter(p, u"ExcludeLADNewFiles", u"MinLAD", u"Exclude with last access date newer than:");
}

void RobocopyJobFilesPage(PageBuilder& p) {
  AddPathListPage(p, u"JobFiles", u"Job Files", u"Job Files",
                  {.TakesFolders = false, .TakesOthers = false, .FileFilter = u"Job Files (*.rcj)|*.rcj"});
}

void RobocopyIncludeFilesPage(PageBuilder& p) {
  AddPathListPage(p, u"IncludeFiles", u"Include Files", u"Include Files",
                  {.TakesFolders = false, .FileFilter = u"*.*"});
}

void RobocopyExcludeFilesPage(PageBuilder& p) {
  AddPathListPage(p, u"ExcludeFiles", u"Exclude Files", u"Exclude Files",
                  {.TakesFolders = false, .FileFilter = u"*.*"});
}

void RobocopyExcludeFoldersPage(PageBuilder& p) {
  AddPathListPage(p, u"ExcludeDirs", u"Exclude Directories", u"Exclude Dirs",
                  {.TakesFiles = false, .FolderMask = {}});
}

void RobocopyLogPage(PageBuilder& p) {
  p.Name(u"Logging");
  p.Section(u"Log to file");
  p.FileEdit(u"LogFile", u"Select File", u"All Files|*.*");
  p.Check(u"AppendToLogFile", u"Append to log file");
  p.Section(u"Options");
  p.Check(u"ReportExtraFiles", u"Report all files tagged as \"Extra\"");
  p.Check(u"VerboseOutput", u"Verbose output (including skipped files)");
  p.Check(u"DisplayFileTimestamps", u"Display source file timestamps");
  p.Check(u"DisplayFullPathnames", u"Display full pathnames of files");
  p.Check(u"SuppressFileClasses", u"Suppress output of Robocopy file classes");
  p.Check(u"SuppressFileDirSizes", u"Suppress output of file and directory sizes");
  p.Check(u"DisableLoggingDirNames", u"Disable logging of directory names");
  p.Check(u"DisableLoggingFileNames", u"Disable logging of file names");
  p.Check(u"DisableLoggingJobHeader", u"Disable logging of job header");
  p.Check(u"DisableLoggingJobSummary", u"Disable logging of job summary");
}

void RobocopyOptionsPage(PageBuilder& p) {
  p.Name(u"Robocopy");
  p.Section(u"Robocopy location");
  p.FileEdit(u"RobocopyPath", u"Select File", u"Robocopy.exe|Robocopy.exe").Hint = u"Click to browse for location";
  p.Note(u"Robocopy is included in the Microsoft® Windows® Resource Kit.");
}

}  // namespace Orvane::Files
