#include "PlugIns/FileAndMiscPackage/Programs/Robocopy.h"

#include "Core/Actions/PathOfTool.h"
#include "Core/Utils/Files/PathUtils.h"
#include "Core/Utils/Strings/StringQuotes.h"
#include "Runtime/CommandLine.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"
#include "Runtime/Process.h"

namespace Orvane::Files {

// ---- Where the tool is ----

void TPMRobocopyOptions::Describe(ClassBuilder<TPMRobocopyOptions>& c) {
  c.Base<TPMOptionsObject>().Title(u"Robocopy").StoredAs(u"Robocopy");
  c.Published(u"Location", &TPMRobocopyOptions::RobocopyPath);
  c.Public(u"RobocopyPath", &TPMRobocopyOptions::RobocopyPath);
}

void TPMRobocopyOptions::LoadOptions(TPMOptionsStore& reader) {
  TPMOptionsObject::LoadOptions(reader);
  const Text usual = FindProgramFile(Path::Join(TPathUtils::GetSysDirectory(), u"robocopy.exe"));
  if (RobocopyPath.empty() && FileSystem::FileExists(usual)) RobocopyPath = usual;
}

void RegisterRobocopyOptions() {
  OptionsService()->RegisterOption<TPMRobocopyOptions>({.Category = u"Archivers", .Icon = u"ROBOCOPYICON"});
}

// ---- All ----

const TSwitch<TPMRobocopyAction> TPMRobocopyAction::LogSwitches[] = {
    {u"SuppressFileDirSizes", u"/NS", &TPMRobocopyAction::FSuppressFileDirSizes},
    {u"DisableLoggingJobHeader", u"/NJH", &TPMRobocopyAction::FDisableLoggingJobHeader},
    {u"DisableLoggingFileNames", u"/NFL", &TPMRobocopyAction::FDisableLoggingFileNames},
    {u"DisableLoggingDirNames", u"/NDL", &TPMRobocopyAction::FDisableLoggingDirNames},
    {u"DisableLoggingJobSummary", u"/NJS", &TPMRobocopyAction::FDisableLoggingJobSummary},
    {u"DisplayFileTimestamps", u"/TS", &TPMRobocopyAction::FDisplayFileTimestamps},
    {u"SuppressFileClasses", u"/NC", &TPMRobocopyAction::FSuppressFileClasses},
    {u"VerboseOutput", u"/V", &TPMRobocopyAction::FVerboseOutput},
    {u"DisplayFullPathnames", u"/FP", &TPMRobocopyAction::FDisplayFullPathnames},
    {u"ReportExtraFiles", u"/X", &TPMRobocopyAction::FReportExtraFiles},
};

void TPMRobocopyAction::Describe(ClassBuilder<TPMRobocopyAction>& c) {
  using T = TPMRobocopyAction;
  c.Base<TPMExecuteAbstractAction>().Title(u"Robocopy").HelpPage(3250);
  c.Published(u"SourceDir", &T::FSourceDir);
  c.Published(u"DestDir", &T::FDestDir);
  c.Published(u"Retries", &T::FRetries).Default();
  c.Published(u"RetryWaitSec", &T::FRetryWaitSec).Default();
  c.Published(u"ExtraCmdLine", &T::FExtraCmdLine);
  c.Published(u"HideWindow", &T::FHideWindow).Default();
  PublishSwitches(c, LogSwitches);
  c.Published(u"LogFile", &T::FLogFile);
  c.Published(u"AppendToLogFile", &T::FAppendToLogFile).Default();
  c.Help({u"HideWindow=Hide program's Window while running"});
  c.Required(u"Robocopy Options", u"The Robocopy.exe file path has not been specified",
             [](const T&) { return !Options<TPMRobocopyOptions>()->RobocopyPath.empty(); }, u"Robocopy");
  c.Required(u"Source Directory", u"The source directory must be specified", &T::FSourceDir);
  c.Required(u"Destination Directory", u"The destination directory must be specified", &T::FDestDir);
}

Text TPMRobocopyAction::GetFormattedDescription() const {
  return Concat({GetActionName(), u" [ ", GetVerb(), u" ", FSourceDir, u" to ", FDestDir, u" ]"});
}

Text TPMRobocopyAction::GetExecutable() { return PathOfTool<TPMRobocopyOptions>(u"Location"); }

bool TPMRobocopyAction::GetCommandLine(TCommandLine& line) {
  AddFolder(line, u"Source Dir", FSourceDir);
  AddFolder(line, u"Destination Dir", FDestDir);
  AddFilesParameter(line);
  for (const Text& text : {Text(u"/NP"), u"/R:" + IntToText(FRetries), u"/W:" + IntToText(FRetryWaitSec)})
    line.AddArgument(TExpanded(text));
  for (int i = 0; i < FExtraCmdLine.GetCount(); i++)
    line.AddParameters(u"Extra Command Line line " + IntToText(i), FExtraCmdLine[i]);
  Orvane::AddSwitches(line, *this, LogSwitches);
  const int32_t count = line.GetCount();
  line.AddPath(FAppendToLogFile ? u"/LOG+:" : u"/LOG:", u"Log file", FLogFile);
  line.AddSwitches({{u"/TEE", line.GetCount() > count}});
  return true;
}

// With a separator before the closing quote, the tool would take that for a part of the path.
void TPMRobocopyAction::AddFolder(TCommandLine& line, TextView setting, const Text& folder) const {
  line.AddArgument(ExpandRequired(setting, folder).Changed([](const Text& text) {
    const Text path = PathForProgram(StripQuotes(text));
    return QuoteArgument(path.find(u' ') == Text::npos ? path : Path::WithoutSeparator(path));
  }));
}

TExpanded TPMRobocopyAction::Joined(TextView setting, const TStrings& texts, Text (*change)(TextView)) const {
  TExpanded joined;
  for (auto& [text, object] : texts) {
    const TExpanded expanded = Expand(Concat({setting, text}), text).Changed([&](const Text& value) {
      const Text path = PathForProgram(StripQuotes(value));
      return change ? change(path) : path;
    });
    if (expanded.empty()) continue;
    if (!joined.empty()) joined.Append(u" ");
    joined.Append(expanded.Changed(QuoteArgument));
  }
  return joined;
}

void TPMRobocopyAction::BeforeExecute(TCommandLine& line) {
  TPMExecuteAbstractAction::BeforeExecute(line);
  LogInfo(u"Calling Robocopy with command line: ", line.GetAsLogString());
}

// Each bit says what the tool has met.
bool TPMRobocopyAction::InterpretResult(uint32_t exitCode) {
  switch (exitCode) {
    case 0: LogSuccess(u"Done - No changes"); break;
    case 1: LogSuccess(u"Done - Copy successful"); break;
    case 2: LogSuccess(u"Done - Extra files"); break;
    case 4: LogError(u"Done - Mismatches"); break;
    case 8: LogError(u"Done - Failed Copies"); break;
    case 16: LogError(u"Done - Fatal Error"); break;
    default: break;
  }
  return exitCode < 4;
}

// ---- Jobs ----

void TPMRobocopyJobAction::Describe(ClassBuilder<TPMRobocopyJobAction>& c) {
  c.Base<TPMRobocopyAction>().Title(u"Run Robocopy Job").HelpPage(3251, u"Plugins\\RobocopyJob.html");
  c.Published(u"JobFiles", &TPMRobocopyJobAction::FJobFiles);
}

bool TPMRobocopyJobAction::GetCommandLine(TCommandLine& line) {
  TPMRobocopyAction::GetCommandLine(line);
  if (FJobFiles.IsEmpty())
    Fail(
        u"Error : No Robocopy jobs have been specified. To run Robocopy without jobs, use the \"Robocopy\" "
        u"action.");
  for (int i = 0; i < FJobFiles.GetCount(); i++)
    line.AddPath(u"/JOB:", u"Jobfile " + IntToText(i), FJobFiles[i]);
  return true;
}

// ---- Files and folders ----

namespace {

struct TAgeSwitch {
  TextView IsOn, Limit;  // the names of the properties: "ExcludeOldFiles", "MaxAge"
};
constexpr TAgeSwitch AgeSwitches[] = {{u"ExcludeOldFiles", u"MaxAge"},
                                      {u"ExcludeNewFiles", u"MinAge"},
                                      {u"ExcludeLADOldFiles", u"MaxLAD"},
                                      {u"ExcludeLADNewFiles", u"MinLAD"}};

// A letter for each member, in their order.
constexpr TextView AttributeLetters = u"RSNAHTCOE", CopyFlagLetters = u"DATSOU";

template <class E> Text LettersOf(TSet<E> set, TextView letters) {
  Text found;
  for (size_t i = 0; i < letters.size(); i++)
    if (set.Contains(E(i))) found += letters[i];
  return found;
}

void AddForEachAttribute(TCommandLine& line, TextView option, TRobocopyAttribSet attributes) {
  for (char16_t letter : LettersOf(attributes, AttributeLetters))
    line.AddArgument(TExpanded(Text(option) + letter));
}

void AddList(TCommandLine& line, TextView option, const TExpanded& list) {
  if (!list.empty()) line.AddArgument(list.Changed([&](const Text& text) { return Concat({option, text}); }));
}

void AddNumber(TCommandLine& line, TextView option, uint32_t value) {
  if (value > 0) line.AddArgument(TExpanded(Text(option) + UIntToText(value)));
}

}  // namespace

const TSwitch<TPMRobocopyMainAction> TPMRobocopyMainAction::TagSwitches[] = {
    {u"OnlyArchiveFilesAndClearArchiveBit", u"/M", &TPMRobocopyMainAction::FOnlyArchiveFilesAndClearArchiveBit},
    {u"ExcludeJunctionPoints", u"/XJ", &TPMRobocopyMainAction::FExcludeJunctionPoints},
    {u"ExcludeTaggedChanged", u"/XC", &TPMRobocopyMainAction::FExcludeTaggedChanged},
    {u"ExcludeTaggedNewer", u"/XN", &TPMRobocopyMainAction::FExcludeTaggedNewer},
    {u"ExcludeTaggedOlder", u"/XO", &TPMRobocopyMainAction::FExcludeTaggedOlder},
    {u"ExcludeTaggedExtra", u"/XX", &TPMRobocopyMainAction::FExcludeTaggedExtra},
    {u"ExcludeTaggedLonely", u"/XL", &TPMRobocopyMainAction::FExcludeTaggedLonely},
};
const TSwitch<TPMRobocopyMainAction> TPMRobocopyMainAction::LastSwitches[] = {
    {u"IncludeTaggedSame", u"/IS", &TPMRobocopyMainAction::FIncludeTaggedSame},
    {u"IncludeTaggedTweaked", u"/IT", &TPMRobocopyMainAction::FIncludeTaggedTweaked},
    {u"OnlyListFiles", u"/L", &TPMRobocopyMainAction::FOnlyListFiles},
    {u"WaitForSharesToBeDefined", u"/TBD", &TPMRobocopyMainAction::FWaitForSharesToBeDefined},
};

void TPMRobocopyMainAction::Describe(ClassBuilder<TPMRobocopyMainAction>& c) {
  using T = TPMRobocopyMainAction;
  c.Base<TPMRobocopyAction>();
  c.Published(u"IncludeSubDirs", &T::FIncludeSubDirs).Default();
  c.Published(u"IncludeEmptyDirs", &T::FIncludeEmptyDirs).Default();
  c.Published(u"IncludeFiles", &T::FIncludeFiles);
  c.Published(u"DoIncludeUsingAttrib", &T::FDoIncludeUsingAttrib).Default();
  c.Published(u"IncludeFilesAttrib", &T::FIncludeFilesAttrib).Default();
  c.Published(u"ExcludeFilesAttrib", &T::FExcludeFilesAttrib).Default();
  PublishSwitches(c, TagSwitches);
  c.Published(u"ExcludeFiles", &T::FExcludeFiles);
  c.Published(u"ExcludeDirs", &T::FExcludeDirs);
  c.Published(u"ExcludeLargeFiles", &T::FExcludeLargeFiles).Default();
  c.Published(u"MaxFileSizeBytes", &T::FMaxFileSizeBytes).Default();
  c.Published(u"ExcludeSmallFiles", &T::FExcludeSmallFiles).Default();
  c.Published(u"MinFileSizeBytes", &T::FMinFileSizeBytes).Default();
  for (size_t i = 0; i < std::size(AgeSwitches); i++) {
    const auto& [isOn, limit] = AgeSwitches[i];
    c.Published(isOn, &T::FAges, i, &TAgeFilter::IsOn).Default();
    c.Published(Concat({u"Use", limit, u"Days"}), &T::FAges, i, &TAgeFilter::UsesDays).Default();
    c.Published(Concat({limit, u"Days"}), &T::FAges, i, &TAgeFilter::Days).Default();
    c.Published(Concat({limit, u"Date"}), &T::FAges, i, &TAgeFilter::Date);
    c.Help({Concat({u"Use", limit, u"Days=", limit, u"Days counts, not ", limit, u"Date"}),
            Concat({limit, u"Days=With ", isOn}), Concat({limit, u"Date=With ", isOn})});
  }
  PublishSwitches(c, LastSwitches);
  c.Published(u"DelayToFreeUpBandwidth", &T::FDelayToFreeUpBandwidth).Default();
  c.Help({u"IncludeSubDirs=Include subdirectories",
          u"IncludeEmptyDirs=With IncludeSubDirs: also empty ones",
          u"IncludeFilesAttrib=With DoIncludeUsingAttrib: files with one of these attributes are copied",
          u"ExcludeFilesAttrib=Files with one of these attributes are left out",
          u"OnlyListFiles=List files without copying them",
          u"WaitForSharesToBeDefined=Wait for the names of shares to be defined",
          u"DelayToFreeUpBandwidth=Pause between two packets, in milliseconds"});
}

void TPMRobocopyMainAction::AddFilesParameter(TCommandLine& line) {
  AddList(line, {}, Joined(u"Include file: ", FIncludeFiles));
}

bool TPMRobocopyMainAction::GetCommandLine(TCommandLine& line) {
  TPMRobocopyAction::GetCommandLine(line);
  line.AddSwitches({{u"/S", FIncludeSubDirs}, {u"/E", FIncludeSubDirs && FIncludeEmptyDirs}});
  if (FDoIncludeUsingAttrib) AddForEachAttribute(line, u"/IA:", FIncludeFilesAttrib);
  AddForEachAttribute(line, u"/XA:", FExcludeFilesAttrib);
  Orvane::AddSwitches(line, *this, TagSwitches);
  AddSizes(line);
  AddAges(line);
  AddList(line, u"/XF ", Joined(u"Exclude file: ", FExcludeFiles));
  AddList(line, u"/XD ", Joined(u"Exclude dir: ", FExcludeDirs, Path::WithoutSeparator));
  Orvane::AddSwitches(line, *this, LastSwitches);
  AddNumber(line, u"/IPG:", FDelayToFreeUpBandwidth);
  return true;
}

void TPMRobocopyMainAction::AddSizes(TCommandLine& line) const {
  if (FExcludeLargeFiles) AddNumber(line, u"/MAX:", FMaxFileSizeBytes);
  if (FExcludeSmallFiles) AddNumber(line, u"/MIN:", FMinFileSizeBytes);
}

void TPMRobocopyMainAction::AddAges(TCommandLine& line) const {
  for (size_t i = 0; i < FAges.size(); i++) {
    const TAgeFilter& age = FAges[i];
    const Text limit = age.UsesDays ? UIntToText(age.Days) : FormatDateTime(u"yyyymmdd", age.Date);
    if (age.IsOn) line.AddArgument(TExpanded(Concat({u"/", UpperAscii(AgeSwitches[i].Limit), u":", limit})));
  }
}

// ---- Copy, mirror and move ----

const TSwitch<TPMRobocopyCopyAction> TPMRobocopyCopyAction::Switches[] = {
    {u"FATFileTimes", u"/FFT", &TPMRobocopyCopyAction::FFATFileTimes},
    {u"FATFileNames", u"/FAT", &TPMRobocopyCopyAction::FFATFileNames},
    {u"RestartableMode", u"/Z", &TPMRobocopyCopyAction::FRestartableMode},
};

void TPMRobocopyCopyAction::Describe(ClassBuilder<TPMRobocopyCopyAction>& c) {
  using T = TPMRobocopyCopyAction;
  c.Base<TPMRobocopyMainAction>().HelpPage(3252, u"Plugins\\RobocopyCopy.html");
  c.Published(u"CopyFlags", &T::FCopyFlags).Default();
  c.Published(u"SetAttribInCopiedFiles", &T::FSetAttribInCopiedFiles).Default();
  c.Published(u"TurnOffAttribInCopiedFiles", &T::FTurnOffAttribInCopiedFiles).Default();
  PublishSwitches(c, Switches);
  c.Help({u"CopyFlags=What is copied of a file",
          u"SetAttribInCopiedFiles=Attributes that the copies get",
          u"TurnOffAttribInCopiedFiles=Attributes that the copies lose",
          u"FATFileTimes=Times of files count to two seconds",
          u"FATFileNames=The copies get short names, such as LONGNA~1.TXT"});
}

void TPMRobocopyCopyAction::AfterConstruction() {
  TPMRobocopyMainAction::AfterConstruction();
  FIncludeSubDirs = true;
}

bool TPMRobocopyCopyAction::GetCommandLine(TCommandLine& line) {
  TPMRobocopyMainAction::GetCommandLine(line);
  line.AddArgument(TExpanded(u"/COPY:" + LettersOf(FCopyFlags, CopyFlagLetters)));
  AddForEachAttribute(line, u"/A+:", FSetAttribInCopiedFiles);
  AddForEachAttribute(line, u"/A-:", FTurnOffAttribInCopiedFiles);
  Orvane::AddSwitches(line, *this, Switches);
  return true;
}

void TPMRobocopyMirrorAction::Describe(ClassBuilder<TPMRobocopyMirrorAction>& c) {
  c.Base<TPMRobocopyMainAction>().Title(u"Robocopy Mirror").HelpPage(3253, u"Plugins\\RobocopyMirror.html");
}

bool TPMRobocopyMirrorAction::GetCommandLine(TCommandLine& line) {
  TPMRobocopyMainAction::GetCommandLine(line);
  line.AddSwitches({{u"/MIR", true}});
  return true;
}

void TPMRobocopyMoveAction::Describe(ClassBuilder<TPMRobocopyMoveAction>& c) {
  c.Base<TPMRobocopyMainAction>().Title(u"Robocopy Move").HelpPage(3254, u"Plugins\\RobocopyMove.html");
  c.Published(u"PreserveSourceDirTree", &TPMRobocopyMoveAction::FPreserveSourceDirTree).Default();
}

bool TPMRobocopyMoveAction::GetCommandLine(TCommandLine& line) {
  TPMRobocopyMainAction::GetCommandLine(line);
  line.AddSwitches({{FPreserveSourceDirTree ? u"/MOV" : u"/MOVE", true}});
  return true;
}

}  // namespace Orvane::Files
