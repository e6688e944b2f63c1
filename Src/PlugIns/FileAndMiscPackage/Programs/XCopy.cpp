#include "PlugIns/FileAndMiscPackage/Programs/XCopy.h"

#include "Core/Actions/Complaints.h"
#include "Core/Utils/Files/FileInfo.h"
#include "Core/Utils/Files/PathUtils.h"
#include "Core/Utils/Strings/StringQuotes.h"
#include "Forms/Dialog.h"
#include "Forms/PathList.h"
#include "Runtime/CommandLine.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

#include <algorithm>

namespace Orvane::Files {

// ---- The action ----

const TSwitch<TPMXCopyAction> TPMXCopyAction::Switches[] = {
    {u"CopyHiddenAndSys", u"/H", &TPMXCopyAction::FCopyHiddenAndSys},
    {u"OverwriteReadOnly", u"/R", &TPMXCopyAction::FOverwriteReadOnly},
    {u"CopyAttributes", u"/K", &TPMXCopyAction::FCopyAttributes},
    {u"OnlyFilesThatAlreadyExist", u"/U", &TPMXCopyAction::FOnlyFilesThatAlreadyExist},
    {u"CopyNetworkedFiles", u"/Z", &TPMXCopyAction::FCopyNetworkedFiles},
    {u"Verify", u"/V", &TPMXCopyAction::FVerify},
    {u"IgnoreErrors", u"/C", &TPMXCopyAction::FIgnoreErrors},
    {u"CopyNewerFiles", u"/D", &TPMXCopyAction::FCopyNewerFiles},
};
const TSwitch<TPMXCopyAction> TPMXCopyAction::SwitchesBehindDate[] = {
    {u"CopyUsingShortNames", u"/N", &TPMXCopyAction::FCopyUsingShortNames},
    {u"CopyFileAuditSettings", u"/X", &TPMXCopyAction::FCopyFileAuditSettings},
    {u"CopyEncryptedIfNotSupportedInDest", u"/G", &TPMXCopyAction::FCopyEncryptedIfNotSupportedInDest},
    {u"CopyOwnershipAndACL", u"/O", &TPMXCopyAction::FCopyOwnershipAndACL},
};

void TPMXCopyAction::Describe(ClassBuilder<TPMXCopyAction>& c) {
  using T = TPMXCopyAction;
  c.Base<TPMExecuteAbstractAction>().Title(u"XCopy").HelpPage(3240, u"Plugins\\XCopy.html");
  c.Published(u"Source", &T::FSource);
  c.Published(u"Destination", &T::FDestination);
  c.Published(u"ExcludeFiles", &T::FExcludeFiles);
  c.Published(u"XCopyMode", &T::FXCopyMode).Default();
  c.Published(u"XCopyLogMode", &T::FXCopyLogMode).Default();
  c.Published(u"OnlyArchiveFiles", &T::FOnlyArchiveFiles).Default();
  c.Published(u"TurnOffArchiveBit", &T::FTurnOffArchiveBit).Default();
  c.Published(u"CopyEmptyDirectories", &T::FCopyEmptyDirectories).Default();
  PublishSwitches(c, Switches);
  c.Published(u"CopyFilesChnagedAfter", &T::FCopyFilesChangedAfter).Default();  // so projects spell it
  c.Published(u"ChangedAfterDate", &T::FChangedAfterDate);
  PublishSwitches(c, SwitchesBehindDate);
  c.Required(u"Source", u"A source must be specified", &T::FSource);
  c.Required(u"Destination", u"A destination must be specified", &T::FDestination);
  c.Help({u"ChangedAfterDate=With CopyFilesChnagedAfter"});
}

Text TPMXCopyAction::GetFormattedDescription() const {
  const auto describe = [this](TextView what, TextView to) {
    return Concat({GetActionName(), u" [ ", what, FSource, to, FDestination, u" ]"});
  };
  switch (FXCopyMode) {
    case TPMXCopyMode::mdNormal: break;
    case TPMXCopyMode::mdRecursive: return describe(u"Recursive copy ", u" to ");
    case TPMXCopyMode::mdTest: return describe(u"Test copy ", u" to ");
    case TPMXCopyMode::mdDirStructure: return describe(u"Create dir structure of ", u" in ");
  }
  return describe(u"Copy ", u" to ");
}

Text TPMXCopyAction::GetExecutable() { return Path::Join(TPathUtils::GetSysDirectory(), u"xcopy.exe"); }

TExpanded TPMXCopyAction::GetStartingDir(const TExpanded& /*executable*/) {
  const TExpanded folder = Expand(u"Source", FSource).Changed(StripQuotes).Changed(Path::Folder);
  return Path::IsAbsolute(folder.Value) ? folder : TExpanded();  // a relative one begins where we are
}

static Text QuotedPath(const Text& path) { return AlwaysQuoted(PathForProgram(StripQuotes(path))); }

bool TPMXCopyAction::GetCommandLine(TCommandLine& line) {
  using enum TPMXCopyMode;
  line.AddArgument(ExpandRequired(u"Source", FSource).Changed(QuotedPath));
  line.AddArgument(ExpandRequired(u"Destination", FDestination).Changed([](const Text& folder) {
    return QuotedPath(Path::WithSeparator(StripQuotes(folder)));
  }));
  line.AddSwitches({{u"/Y", true}, {u"/I", true}});
  AddExclusions(line);
  const bool takesFolders = FXCopyMode == mdRecursive || FXCopyMode == mdDirStructure;
  line.AddSwitches({{u"/Q", FXCopyLogMode == TPMXCopyLogMode::logQuiet},
                    {u"/F", FXCopyLogMode == TPMXCopyLogMode::logVerbose},
                    {u"/S", FXCopyMode == mdRecursive},
                    {u"/L", FXCopyMode == mdTest},
                    {u"/T", FXCopyMode == mdDirStructure},
                    {u"/E", FCopyEmptyDirectories && takesFolders},
                    {u"/A", FOnlyArchiveFiles && !FTurnOffArchiveBit},
                    {u"/M", FOnlyArchiveFiles && FTurnOffArchiveBit}});
  Orvane::AddSwitches(line, *this, Switches);
  if (FCopyFilesChangedAfter) line.AddArgument(TExpanded(FormatDateTime(u"\"/D:\"m-d-yyyy", FChangedAfterDate)));
  Orvane::AddSwitches(line, *this, SwitchesBehindDate);
  LogInfo(u"Using command line: xcopy ", line.GetAsLogString());
  return true;
}

// The tool takes exclusions only from a file.
void TPMXCopyAction::AddExclusions(TCommandLine& line) {
  const std::vector<Text> names = GetExcludedNames();
  if (names.empty()) return;
  const Text lines = Join(names, CrLf) + Text(CrLf);
  if (lines.find_first_of(u"*?") != Text::npos)
    LogWarning(u"Warning: Excluded file list contains wildcard characters. XCopy exclude list does not support "
               u"wildcards, substring matching only.");
  TryOrFail(u"Could not create temporary file for exclude list. ", [&] {
    FExclusionFile = TFileInfo::GetTemporaryFileName(u"xcp");
    FileSystem::SaveQuickly(FExclusionFile, ToUtf8(lines));
  });
  line.AddArgument(TExpanded(u"/EXCLUDE:" + QuoteArgument(FExclusionFile)));
}

std::vector<Text> TPMXCopyAction::GetExcludedNames() const {
  std::vector<Text> names;
  for (int i = 0; i < FExcludeFiles.GetCount(); i++)
    names.push_back(PathForProgram(Expand(u"Excluded file " + IntToText(i), FExcludeFiles[i]).Value));
  std::erase(names, Text());
  return names;
}

void TPMXCopyAction::AfterRun() {
  const Text file = std::exchange(FExclusionFile, {});
  if (FileSystem::FileExists(file)) FileSystem::DeleteFile(file);
}

// ---- Pages ----

namespace {

// A browse button that puts the folder there with a separator, and something behind it.
std::function<void()> AddingToFolder(TControl& control, std::function<void()> browse, TextView addition) {
  return [&control, browse = std::move(browse), addition = Text(addition)] {
    const Text before = control.GetText();
    browse();
    if (control.GetText() != before) control.SetText(Path::WithSeparator(control.GetText()) + addition);
  };
}

// Does something when the box is ticked, by the user or as the action has it.
void WhenTicked(PageBuilder& p, const TControl& box, std::function<void()> react) {
  const auto reactIfTicked = [&box, react = std::move(react)] {
    if (box.GetChecked()) react();
  };
  p.WhenChanged(box, reactIfTicked);
  p.AfterReading(reactIfTicked);
}

}  // namespace

void XCopyPage(PageBuilder& p) {
  p.Name(u"Main");
  p.Section(u"Source (file, directory, or directory with filespec)");
  TControl& source = p.FileOrFolderEdit(u"Source", u"All Files|*.*");
  source.SecondButtonClick = AddingToFolder(source, source.SecondButtonClick, u"*.*");
  p.Section(u"Destination directory");
  TControl& destination = p.FolderEdit(u"Destination", u"Select Directory");
  destination.ButtonClick = AddingToFolder(destination, destination.ButtonClick, {});
  p.Note(u"(existing destination files will be overwritten)");
  p.Section(u"Modes");
  p.Radio(u"XCopyMode", u"mdNormal", u"Normal file/directory copy mode");
  p.Radio(u"XCopyMode", u"mdRecursive", u"Recursive file/directory copy mode");
  p.Radio(u"XCopyMode", u"mdTest", u"Test mode (displays files that would be copied)");
  p.Radio(u"XCopyMode", u"mdDirStructure", u"Create directory structure (does not copy files)");
  p.Section(u"Logging options");
  p.Radio(u"XCopyLogMode", u"logNormal", u"Normal");
  p.Radio(u"XCopyLogMode", u"logQuiet", u"Quiet");
  p.Radio(u"XCopyLogMode", u"logVerbose", u"Verbose");
}

void XCopyOptionsPage(PageBuilder& p) {
  p.Name(u"Options");
  p.Check(u"OnlyFilesThatAlreadyExist", u"Only copy files which already exist in destination");
  p.Check(u"CopyUsingShortNames", u"Copy using short names");
  p.Check(u"CopyNetworkedFiles", u"Copy networked files in restartable mode");
  TControl& newer = p.Check(u"CopyNewerFiles", u"Only copy newer files");
  TControl& changedAfter = p.Check(u"CopyFilesChnagedAfter", u"Copy files changed after:");
  p.DateTime(u"ChangedAfterDate");
  WhenTicked(p, changedAfter, [&] { newer.SetChecked(false); });
  WhenTicked(p, newer, [&] { changedAfter.SetChecked(false); });
  p.Check(u"Verify", u"Verify files after copying");
  p.Check(u"IgnoreErrors", u"Continue copying if error occurs");
  p.Check(u"CopyEmptyDirectories", u"Copy empty directories (recursive copies only)");
}

void XCopyAttributesPage(PageBuilder& p) {
  p.Name(u"Attributes && Security");
  const TControl& archive = p.Check(u"OnlyArchiveFiles", u"Only copy files with the archive bit set");
  p.EnabledWhile(p.Check(u"TurnOffArchiveBit", u"and turn off archive bit of files copied"), archive);
  p.Check(u"CopyHiddenAndSys", u"Copy hidden and system files also");
  p.Check(u"OverwriteReadOnly", u"Overwrite readOnly files");
  p.Check(u"CopyAttributes", u"Copy attributes (normally read-only attributes will be reset)");
  TControl& ownership = p.Check(u"CopyOwnershipAndACL", u"Copy file ownership and ACL information");
  const TControl& audit = p.Check(u"CopyFileAuditSettings", u"Copy file audit settings");
  WhenTicked(p, audit, [&] { ownership.SetChecked(true); });
  p.Check(u"CopyEncryptedIfNotSupportedInDest",
          u"Allow copying of encrypted files to destination that does not support encryption");
}

namespace {

// The tool would look for the star itself.
bool AskToRemoveStars(Text& entry) {
  const Text name = Path::Name(entry), plain = ReplaceAll(name, u"*", {});
  if (name == plain) return true;
  const TAnswer answer = Ask(u"Invalid Wildcard",
                             Concat({u"Filename ", name, u" contains wildcard character *. \r\n\r\nXCopy does not "
                                     u"support wildcards, only substring matching. \r\n\r\nChange ", name, u" to ",
                                     plain, u"?"}));
  if (answer == TAnswer::Yes) entry = Path::Folder(entry) + plain;
  return answer != TAnswer::Cancel;
}

}  // namespace

void XCopyExclusionsPage(PageBuilder& p) {
  p.Name(u"Exclude Files");
  p.Section(u"Exclude Files");
  AddPathList(p, u"ExcludeFiles", {.OtherProposal = {}, .FolderMask = {}, .Check = AskToRemoveStars});
}

}  // namespace Orvane::Files
