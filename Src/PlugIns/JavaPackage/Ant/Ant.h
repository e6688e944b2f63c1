/*
 * Declares the action that runs Apache Ant on a build file, together with its options and property
 * pages. TAntAction overrides steps of the base action: it names the executable and the starting
 * folder, completes the command line, and is handed output lines and the exit code. The fields
 * hold what the user has set, except FHasWarned, which belongs to a single run.
 */
#pragma once

#include "Core/Actions/ExecuteAction.h"
#include "Core/Options/OptionsService.h"
#include "Forms/PropertyPage.h"

namespace Orvane::Java {

struct TPMAntOptions : TPMOptionsObject {
  static void Describe(ClassBuilder<TPMAntOptions>& c);
  Text AntLocation;  // of ant or ant.bat
};

// The log page lists its choices in this order, so a new level needs the same place there and in
// the names below.
enum class TAntLogLevel { llQuiet, llNormal, llVerbose };
inline void Describe(EnumBuilder<TAntLogLevel>& e) { e.Members(u"llQuiet llNormal llVerbose"); }

// Builds what a build file of Apache Ant describes.
class TAntAction : public TPMExecuteAbstractAction {
public:
  static void Describe(ClassBuilder<TAntAction>& c);

protected:
  bool GetCommandLine(TCommandLine& line) override;
  Text GetExecutable() override;
  TExpanded GetStartingDir(const TExpanded& executable) override;
  void OnExeNotFound(const TExpanded& executable) override;
  void BeforeExecute(TCommandLine& line) override;
  void OnOutputLine(const Text& line, bool isError) override;
  bool InterpretResult(uint32_t exitCode) override;
  void OnFailure(int32_t runResult) override;

private:
  TExpanded GetBuildFile() const;
  void AddProperties(TCommandLine& line);
  void AddPropertyFile(TCommandLine& line);
  void AddLogging(TCommandLine& line) const;

  Text FBuildFile, FPropFile, FTargets;
  TStrings FProperties;  // "name=value"
  TAntLogLevel FLogLevel = TAntLogLevel::llNormal;
  bool FEmacsFlag = false, FOutputToLog = false, FCustomLogger = false, FFailOnWarnings = true;
  Text FLogFile, FLoggerClass;
  bool FHasWarned = false;  // in this run
};

void AntPage(PageBuilder& p);
void AntLogPage(PageBuilder& p);
void AntOptionsPage(PageBuilder& p);

}  // namespace Orvane::Java
