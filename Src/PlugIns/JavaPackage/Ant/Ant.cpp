/*
 * Runs an Ant build file as an external program. GetCommandLine checks the surroundings and puts
 * together switches, properties, log settings and targets, and the run starts in the folder of the
 * build file. While Ant runs, OnOutputLine remembers whether an error line came, and
 * InterpretResult weighs that together with the exit code. The place of Ant comes from the shared
 * options, not from the action.
 */
#include "PlugIns/JavaPackage/Ant/Ant.h"

#include "Core/Actions/OtherLetters.h"
#include "PlugIns/JavaPackage/JavaPaths.h"
#include "Runtime/CommandLine.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

namespace Orvane::Java {

void TPMAntOptions::Describe(ClassBuilder<TPMAntOptions>& c) {
  c.Base<TPMOptionsObject>().Title(u"Apache Ant").StoredAs(u"ant");
  c.Published(u"AntLocation", &TPMAntOptions::AntLocation);
}

void TAntAction::Describe(ClassBuilder<TAntAction>& c) {
  using T = TAntAction;
  c.Base<TPMExecuteAbstractAction>().Title(u"Ant Project ").HelpPage(2580, u"Plugins\\Ant.html");
  c.Published(u"BuildFile", &T::FBuildFile);
  c.Published(u"Properties", &T::FProperties);
  c.Published(u"PropFile", &T::FPropFile);
  c.Published(u"LogLevel", &T::FLogLevel).Default();
  c.Published(u"EmacsFlag", &T::FEmacsFlag).Default();
  c.Published(u"OutputToLog", &T::FOutputToLog).Default();
  c.Published(u"LogFile", &T::FLogFile);
  c.Published(u"Targets", &T::FTargets);
  c.Published(u"CustomLogger", &T::FCustomLogger).Default();
  c.Published(u"LoggerClass", &T::FLoggerClass);
  c.Published(u"FailOnWarnings", &T::FFailOnWarnings).Default();
  // This looks at the shared option and not at the action, so without a location no Ant action is
  // complete.
  c.Required(u"Ant location", u"The Ant Location has not been set, please check Tools->Options",
             [](const T&) { return !Options<TPMAntOptions>()->AntLocation.empty(); }, u"Apache Ant");
  c.Required(u"Build File", u"The Build File has not been set", &T::FBuildFile);
  c.Help({u"PropFile=A file with more lines Name=Value",
          u"LogFile=With OutputToLog. A relative name starts from the folder of the BuildFile",
          u"LoggerClass=With CustomLogger: a class such as org.apache.tools.ant.NoBannerLogger"});
}

// ---- The command line ----

TExpanded TAntAction::GetBuildFile() const {
  // The path is made absolute because Ant is started in the folder of this very file. A relative
  // sub/build.xml would otherwise be looked for in sub/sub.
  return ExpandRequired(u"Build File", FBuildFile).Changed([](const Text& file) {
    return Path::Absolute(NativePath(file));
  });
}

bool TAntAction::GetCommandLine(TCommandLine& line) {
  // Checked first, so that a missing variable is reported under its name before any work on the
  // command line. The checks here rely on Fail not coming back.
  for (TextView name : {u"ANT_HOME", u"JAVA_HOME"})
    if (!IsVariableDefined(name)) Fail(name, u" environment variable not set.");
  // At most one of these is added; any other log level leaves Ant at its own default.
  line.AddSwitches(
      {{u"-quiet", FLogLevel == TAntLogLevel::llQuiet}, {u"-verbose", FLogLevel == TAntLogLevel::llVerbose}});
  const TExpanded buildFile = GetBuildFile();
  if (!FileSystem::FileExists(buildFile.Value))
    Fail(u"Build file does not exist : ", buildFile, ButThereIs(buildFile));
  AddPathOption(line, u"-buildfile", buildFile);
  AddProperties(line);
  AddPropertyFile(line);
  AddLogging(line);
  line.AddParameters(u"Targets", FTargets);
  // The executable isn't part of this line. It is expanded here only to report an empty location
  // with a hint where to set it.
  if (Expand(u"Ant Location", GetExecutable()).empty())
    Fail(u"Ant.bat not found, check location in Options: ", Options<TPMAntOptions>()->WhereToSet(u"AntLocation"));
  return true;
}

// Ant goes on without a file that isn't there. The file may also lie beside the build file.
void TAntAction::AddPropertyFile(TCommandLine& line) {
  const TExpanded file = Expand(u"Property file", FPropFile).Changed([](const Text& path) {
    return PathOfInput(NativePath(path));
  });
  // A relative path is tested from the starting folder, as that is where Ant will look. A missing
  // file gives only a warning, and the option is still added below.
  if (!file.empty() && !FileSystem::FileExists(Path::Absolute(file.Value, GetStartingDir({}).Value)))
    LogWarning(u"Property file does not exist : ", file, ButThereIsAmongFew(file));
  AddPathOption(line, u"-propertyfile", file);
}

// Of several lines with one name, all have the value of the first.
void TAntAction::AddProperties(TCommandLine& line) {
  for (int i = 0; i < FProperties.GetCount(); i++) {
    // Lines without a name are skipped, as they would give a -D with nothing to define.
    const Text name = GetPropertyName(FProperties, i);
    if (Trim(name).empty()) continue;
    TExpanded argument(u"-D");
    argument.Append(ExpandRequired(u"Property", name));
    argument.Append(u"=");
    // Quotes the user has typed are taken off before quoting, so that they don't end up doubled.
    // The value is looked up by name, not by line.
    argument.Append(ExpandRequired(u"Value", FProperties.GetValue(name)).Changed([](const Text& value) {
      return QuoteArgument(StripQuotes(value));
    }));
    line.AddArgument(argument);
  }
}

void TAntAction::AddLogging(TCommandLine& line) const {
  line.AddSwitches({{u"-emacs", FEmacsFlag}});
  // The path isn't made absolute, so a relative one counts from the starting folder. The file name
  // matters only with OutputToLog, just as the class below does only with CustomLogger.
  if (FOutputToLog) AddPathOption(line, u"-logfile", ExpandRequired(u"Logfile", FLogFile).Changed(NativePath));
  if (FCustomLogger) line.AddOption(u"-logger", u"Custom Logger Class", FLoggerClass, {.IsRequired = true});
}

// ---- The run ----

// Beside the batch file lies the same as a script.
Text TAntAction::GetExecutable() {
  // With bin/ant.bat in the options the result is bin/ant. A location with another extension, or
  // with none, is used as it stands.
  const Text location = StripQuotes(Options<TPMAntOptions>()->AntLocation);
  return SameText(Path::Extension(location), u".bat") ? Path::ChangeExtension(location, {}) : location;
}

TExpanded TAntAction::GetStartingDir(const TExpanded& /*executable*/) {
  return GetBuildFile().Changed(Path::Folder);
}

void TAntAction::OnExeNotFound(const TExpanded& executable) {
  TPMExecuteAbstractAction::OnExeNotFound(executable);
  LogError(u"Its place is told by ", Options<TPMAntOptions>()->WhereToSet(u"AntLocation"));
}

void TAntAction::BeforeExecute(TCommandLine& line) {
  // The flag has to be cleared for each run, or an error line from an earlier run would fail this
  // one.
  FHasWarned = false;
  LogInfo(u"Ant Command : ", Expand(u"Ant Location", GetExecutable()), u" ", line.GetAsLogString());
}

void TAntAction::OnOutputLine(const Text& line, bool isError) {
  TPMExecuteAbstractAction::OnOutputLine(line, isError);
  // Once set, the flag stays set until the next run, whatever lines follow.
  FHasWarned |= isError;
}

bool TAntAction::InterpretResult(uint32_t exitCode) {
  LogInfo(u"Ant.bat returned exit code ", UIntToText(exitCode));
  // A nonzero exit code fails regardless of the setting. Code 0 fails only if FailOnWarnings is on
  // and an error line was seen, which is the case left for the lines below.
  if (exitCode != 0 || !FFailOnWarnings || !FHasWarned) return exitCode == 0;
  LogError(u"\"Fail on Warnings\" property enabled. Failing because of Error/Warning log messages.");
  return false;
}

void TAntAction::OnFailure(int32_t /*runResult*/) { LogError(u"Failed"); }

}  // namespace Orvane::Java
