#include "PlugIns/DotNetFrameWork/BuildTools/NAnt.h"

#include "Core/Actions/OtherLetters.h"
#include "Forms/ValueList.h"
#include "PlugIns/DotNetFrameWork/ToolPaths.h"
#include "Runtime/CommandLine.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Process.h"
#include "Runtime/VersionResource.h"

namespace Orvane::DotNet {

void TPMNAntOptions::Describe(ClassBuilder<TPMNAntOptions>& c) {
  c.Base<TPMOptionsObject>().Title(u"NAnt").StoredAs(u"NAnt");
  c.Published(u"NAntLocation", &TPMNAntOptions::NAntLocation);
}

// ---- The action ----

void TNAntAction::Describe(ClassBuilder<TNAntAction>& c) {
  using T = TNAntAction;
  c.Base<TPMExecuteAbstractAction>().Title(u"NAnt Project", u"BuildFile").HelpPage(2590, u"Plugins\\NAnt.html");
  c.Published(u"BuildFile", &T::FBuildFile);
  c.Published(u"Properties", &T::FProperties);
  c.Published(u"PropFile", &T::FPropFile);
  c.Published(u"LogLevel", &T::FLogLevel).Default();
  c.Published(u"OutputToLog", &T::FOutputToLog).Default();
  c.Published(u"LogFile", &T::FLogFile);
  c.Published(u"Targets", &T::FTargets);
  c.Published(u"IndentLevel", &T::FIndentLevel).Default();
  c.Published(u"NoLogo", &T::FNoLogo).Default();
  c.Published(u"Framework", &T::FFramework);
  c.Required(u"NAnt Options", u"Path to nant.exe not defined",
             [](const T&) { return !Options<TPMNAntOptions>()->NAntLocation.empty(); }, u"NAnt");
  c.Required(u"Build File", u"Build file has not been set", &T::FBuildFile);
  c.Help({u"PropFile=Does nothing",
          u"LogFile=With OutputToLog. A relative name starts from the folder of the BuildFile"});
}

TExpanded TNAntAction::GetStartingDir(const TExpanded& /*executable*/) {
  return ExpandFolderOf(*this, u"Starting Dir", FBuildFile);
}

// The switch for the framework has changed its name in 0.85.
static TextView FrameworkOptionOf(const Text& program) {
  const auto version = ReadVersionResource(program);
  if (!version || !version->Fixed) return u"-defaultframework:";
  const auto [major, minor, release, build] = version->Fixed->FileVersion;
  return major > 0 || minor >= 85 ? u"-targetframework:" : u"-defaultframework:";
}

bool TNAntAction::GetCommandLine(TCommandLine& line) {
  const TExpanded program = ExpandUnquoted(*this, u"NAntLocation", GetExecutable());
  const Text programFile = FindProgramFile(program.Value);
  if (!FileSystem::FileExists(programFile)) Fail(u"[", program, u"] not found, check location in Options");
  const TExpanded buildFile = ExpandRequired(u"Build File", FBuildFile).Changed(StripQuotes);
  if (!FileSystem::FileExists(buildFile.Value))
    Fail(u"Build file does not exist : ", buildFile, ButThereIs(buildFile));

  line.AddSwitches({{u"-quiet", FLogLevel == TNAntLogLevel::llQuiet},
                    {u"-verbose", FLogLevel == TNAntLogLevel::llVerbose},
                    {u"-debug", FLogLevel == TNAntLogLevel::llDebug}});
  AddFileArgument(line, u"-buildfile:", buildFile);
  line.AddOption(FrameworkOptionOf(programFile), u"Target Framework", FFramework);
  AddProperties(line);
  if (FOutputToLog) line.AddPath(u"-logfile:", u"Logfile", FLogFile, {.IsRequired = true});
  line.AddSwitches({{u"-nologo", FNoLogo}});
  if (FIndentLevel != TNAntIndent::iDefault)
    line.AddArgument(TExpanded(u"-indent:" + IntToText(int(FIndentLevel) - int(TNAntIndent::i0))));
  line.AddParameters(u"Targets", FTargets);
  return true;
}

void TNAntAction::AddProperties(TCommandLine& line) {
  for (int i = 0; i < FProperties.GetCount(); i++) {
    const Text name(Trim(GetPropertyName(FProperties, i)));
    if (name.empty()) continue;
    TExpanded argument(u"-D:");
    argument.Append(ExpandRequired(u"Property", name));
    argument.Append(u"=");
    argument.Append(ExpandRequired(u"Value", FProperties.GetValue(FProperties.GetName(i))).Changed(StripQuotes));
    line.AddArgument(argument.Changed(QuoteArgument));
  }
}

// ---- Pages ----

void NAntPage(PageBuilder& p) {
  constexpr TextView filter =
      u"Build Files (*.build)|*.build|XML Files (*.xml)|*.xml|Text Files (*.txt)|*.txt|All files|*.*";
  p.Name(u"NAnt");
  p.FileEdit(u"BuildFile", u"Select File", filter).Caption = u"Build file";
  p.Edit(u"Framework", u"Framework");
  p.Edit(u"Targets", u"Targets");
  p.Note(u"separate multiple targets with spaces");
  AddValueList(p, u"Properties", u"Properties").Columns[0].Caption = u"Property";
  p.Choice(u"LogLevel", {u"Quiet", u"Normal", u"Verbose", u"Debug"}, u"Log level");
  p.Choice(u"IndentLevel", {u"<default>", u"0", u"1", u"2", u"3", u"4", u"5", u"6"}, u"Indentation");
  p.Check(u"NoLogo", u"Suppress display of logo banner");
  const TControl& logs = p.Check(u"OutputToLog", u"Output to log file");
  p.EnabledWhile(p.SavedFileEdit(u"LogFile", u"Select File", u"All files|*.*"), logs);
}

void NAntOptionsPage(PageBuilder& p) {
  p.Name(u"NAnt");
  p.Section(u"NAnt location");
  p.FileEdit(u"NAntLocation", u"Select File", u"NAnt (nant.exe)|nant.exe");
}

}  // namespace Orvane::DotNet
