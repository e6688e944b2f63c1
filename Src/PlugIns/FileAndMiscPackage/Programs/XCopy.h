#pragma once

#include "Core/Actions/ExecuteAction.h"
#include "Forms/PropertyPage.h"
#include "Core/Actions/Switches.h"

namespace Orvane::Files {

enum class TPMXCopyMode { mdNormal, mdRecursive, mdTest, mdDirStructure };
inline void Describe(EnumBuilder<TPMXCopyMode>& e) { e.Members(u"mdNormal mdRecursive mdTest mdDirStructure"); }
enum class TPMXCopyLogMode { logNormal, logQuiet, logVerbose };
inline void Describe(EnumBuilder<TPMXCopyLogMode>& e) { e.Members(u"logNormal logQuiet logVerbose"); }

// Copies files and folders by the system's xcopy.
class TPMXCopyAction : public TPMExecuteAbstractAction {
public:
  static void Describe(ClassBuilder<TPMXCopyAction>& c);
  Text GetFormattedDescription() const override;

protected:
  Text GetExecutable() override;
  bool GetCommandLine(TCommandLine& commandLine) override;
  TExpanded GetStartingDir(const TExpanded& executable) override;
  void AfterRun() override;

private:
  void AddExclusions(TCommandLine& commandLine);
  std::vector<Text> GetExcludedNames() const;

  static const TSwitch<TPMXCopyAction> Switches[], SwitchesBehindDate[];

  Text FSource, FDestination;
  TStrings FExcludeFiles;
  TPMXCopyMode FXCopyMode = TPMXCopyMode::mdNormal;
  TPMXCopyLogMode FXCopyLogMode = TPMXCopyLogMode::logNormal;
  bool FOnlyArchiveFiles = false, FTurnOffArchiveBit = false, FCopyEmptyDirectories = false;
  bool FCopyHiddenAndSys = false, FOverwriteReadOnly = false, FCopyAttributes = false;
  bool FOnlyFilesThatAlreadyExist = false, FCopyUsingShortNames = false, FCopyNetworkedFiles = false;
  bool FCopyNewerFiles = false, FVerify = false, FIgnoreErrors = false;
  bool FCopyOwnershipAndACL = false, FCopyFileAuditSettings = false;
  bool FCopyEncryptedIfNotSupportedInDest = false;
  bool FCopyFilesChangedAfter = false;
  TDateTime FChangedAfterDate = int64_t(Now());
  Text FExclusionFile;  // while it runs
};

void XCopyPage(PageBuilder& p);
void XCopyOptionsPage(PageBuilder& p);
void XCopyAttributesPage(PageBuilder& p);
void XCopyExclusionsPage(PageBuilder& p);

}  // namespace Orvane::Files
