#pragma once

#include "Core/Actions/ExecuteAction.h"
#include "Core/Options/OptionsService.h"
#include "Core/Actions/Switches.h"

#include <array>

// Actions that copy, mirror or move folders by the tool robocopy, or run its job files.
namespace Orvane::Files {

struct TPMRobocopyOptions : TPMOptionsObject {
  static void Describe(ClassBuilder<TPMRobocopyOptions>& c);
  void LoadOptions(TPMOptionsStore& reader) override;
  Text RobocopyPath;
};
void RegisterRobocopyOptions();

enum class TRobocopyCopyFlags { cfData, cfAttrib, cfTimestamps, cfSecurity, cfOwnership, cfAuditing };
inline void Describe(EnumBuilder<TRobocopyCopyFlags>& e) {
  e.Members(u"cfData cfAttrib cfTimestamps cfSecurity cfOwnership cfAuditing");
}

enum class TRobocopyAttribs {
  aReadOnly, aSystem, aNotContentIndexed, aArchive, aHidden, aTemporary, aCompressed, aOffline, aEncrypted
};
inline void Describe(EnumBuilder<TRobocopyAttribs>& e) {
  e.Members(u"aReadOnly aSystem aNotContentIndexed aArchive aHidden aTemporary aCompressed aOffline aEncrypted");
}
using TRobocopyAttribSet = TSet<TRobocopyAttribs>;

// What all four Robocopy actions have in common.
class TPMRobocopyAction : public TPMExecuteAbstractAction {
public:
  static void Describe(ClassBuilder<TPMRobocopyAction>& c);
  Text GetFormattedDescription() const override;

protected:
  virtual TextView GetVerb() const { return u"Copy"; }
  virtual void AddFilesParameter(TCommandLine& /*line*/) {}
  // The texts in one argument, each in quotes where it needs them.
  TExpanded Joined(TextView setting, const TStrings& texts, Text (*change)(TextView) = nullptr) const;

  Text GetExecutable() override;
  TExpanded GetStartingDir(const TExpanded& /*executable*/) override { return {}; }
  bool GetCommandLine(TCommandLine& line) override;
  void BeforeExecute(TCommandLine& line) override;
  bool InterpretResult(uint32_t exitCode) override;

private:
  void AddFolder(TCommandLine& line, TextView setting, const Text& folder) const;

  static const TSwitch<TPMRobocopyAction> LogSwitches[];

  Text FSourceDir, FDestDir;
  int32_t FRetries = 10, FRetryWaitSec = 30;
  TStrings FExtraCmdLine;
  bool FReportExtraFiles = false, FVerboseOutput = false, FDisplayFileTimestamps = false;
  bool FDisplayFullPathnames = false, FSuppressFileClasses = false, FSuppressFileDirSizes = false;
  bool FDisableLoggingDirNames = false, FDisableLoggingFileNames = false;
  bool FDisableLoggingJobHeader = false, FDisableLoggingJobSummary = false;
  Text FLogFile;
  bool FAppendToLogFile = false;
};

class TPMRobocopyJobAction : public TPMRobocopyAction {
public:
  static void Describe(ClassBuilder<TPMRobocopyJobAction>& c);

protected:
  bool GetCommandLine(TCommandLine& line) override;

private:
  TStrings FJobFiles;
};

// The base of the actions that themselves say which files they take.
class TPMRobocopyMainAction : public TPMRobocopyAction {
public:
  static void Describe(ClassBuilder<TPMRobocopyMainAction>& c);

protected:
  void AddFilesParameter(TCommandLine& line) override;
  bool GetCommandLine(TCommandLine& line) override;

  bool FIncludeSubDirs = false;

private:
  void AddSizes(TCommandLine& line) const;
  void AddAges(TCommandLine& line) const;

  static const TSwitch<TPMRobocopyMainAction> TagSwitches[], LastSwitches[];

  bool FIncludeEmptyDirs = false, FDoIncludeUsingAttrib = false;
  TStrings FIncludeFiles, FExcludeFiles, FExcludeDirs;
  TRobocopyAttribSet FIncludeFilesAttrib, FExcludeFilesAttrib;
  bool FOnlyArchiveFilesAndClearArchiveBit = false, FIncludeTaggedSame = false, FIncludeTaggedTweaked = false;
  bool FExcludeJunctionPoints = false, FExcludeTaggedChanged = false, FExcludeTaggedNewer = false;
  bool FExcludeTaggedOlder = false, FExcludeTaggedExtra = false, FExcludeTaggedLonely = false;
  bool FExcludeLargeFiles = false, FExcludeSmallFiles = false;
  uint32_t FMaxFileSizeBytes = 0, FMinFileSizeBytes = 0;
  bool FOnlyListFiles = false, FWaitForSharesToBeDefined = false;
  uint32_t FDelayToFreeUpBandwidth = 0;

  // Leaves out files by the time of their last change or access: older ones, or newer.
  struct TAgeFilter {
    bool IsOn = false, UsesDays = false;
    uint32_t Days = 0;
    TDateTime Date;
  };
  std::array<TAgeFilter, 4> FAges;
};

class TPMRobocopyCopyAction : public TPMRobocopyMainAction {
public:
  static void Describe(ClassBuilder<TPMRobocopyCopyAction>& c);

protected:
  void AfterConstruction() override;
  bool GetCommandLine(TCommandLine& line) override;

private:
  static const TSwitch<TPMRobocopyCopyAction> Switches[];

  TSet<TRobocopyCopyFlags> FCopyFlags{TRobocopyCopyFlags::cfData, TRobocopyCopyFlags::cfAttrib,
                                      TRobocopyCopyFlags::cfTimestamps};
  TRobocopyAttribSet FSetAttribInCopiedFiles, FTurnOffAttribInCopiedFiles;
  bool FFATFileNames = false, FFATFileTimes = false, FRestartableMode = false;
};

class TPMRobocopyMirrorAction : public TPMRobocopyMainAction {
public:
  static void Describe(ClassBuilder<TPMRobocopyMirrorAction>& c);

protected:
  TextView GetVerb() const override { return u"Mirror"; }
  bool GetCommandLine(TCommandLine& line) override;
};

class TPMRobocopyMoveAction : public TPMRobocopyMainAction {
public:
  static void Describe(ClassBuilder<TPMRobocopyMoveAction>& c);

protected:
  TextView GetVerb() const override { return u"Move"; }
  bool GetCommandLine(TCommandLine& line) override;

private:
  bool FPreserveSourceDirTree = false;
};

}  // namespace Orvane::Files
