/*
 * Builds the command line for ilasm.exe from the settings of an assembler action and lays out the
 * page for them. Four numeric overrides share one table, Directives, from which Describe publishes
 * their properties and GetCommandLine makes their switches. The page repeats the property names by
 * hand, so a new row in the table also needs a control there.
 */
#include "PlugIns/DotNetFrameWork/Tools/Assembler.h"

#include "Core/Utils/Strings/StringQuotes.h"
#include "PlugIns/DotNetFrameWork/PageParts.h"
#include "Runtime/CommandLine.h"
#include "Runtime/Numbers.h"

namespace Orvane::DotNet {

// Each row ties a property name and an option to two fields: whether the override is on, and its
// value. With FOverrideImageBase set and FImageBase at 4194304, the row for ImageBase gives
// "/base=4194304".
const TPMMSILAssemblerAction::TDirective TPMMSILAssemblerAction::Directives[] = {
    {u"FileAlignment", u"/alignment=", &TPMMSILAssemblerAction::FOverrideFileAlignment,
     &TPMMSILAssemblerAction::FFileAlignment},
    {u"ImageBase", u"/base=", &TPMMSILAssemblerAction::FOverrideImageBase, &TPMMSILAssemblerAction::FImageBase},
    {u"ImageSubsystem", u"/subsystem=", &TPMMSILAssemblerAction::FOverrideImageSubsystem,
     &TPMMSILAssemblerAction::FImageSubsystem},
    {u"ImageFlags", u"/flags=", &TPMMSILAssemblerAction::FOverrideImageFlags,
     &TPMMSILAssemblerAction::FImageFlags},
};

void TPMMSILAssemblerAction::Describe(ClassBuilder<TPMMSILAssemblerAction>& c) {
  using T = TPMMSILAssemblerAction;
  c.Base<TPMDotNetAction>();
  c.Title(u"MSIL Assembler [ILASM]", u"SourceFile").HelpPage(6600, u"Plugins\\MSIL.html");
  c.Published(u"SourceFile", &T::FSourceFile, &T::SetSourceFile);
  c.Published(u"OutputFile", &T::FOutputFile);
  c.Published(u"BuildDLL", &T::FBuildDLL).Default();
  c.Published(u"Debug", &T::FDebug).Default();
  c.Published(u"Quiet", &T::FQuiet).Default();
  c.Published(u"UseKey", &T::FUseKey).Default();
  c.Published(u"Key", &T::FKey);
  c.Published(u"ResourceFile", &T::FResourceFile);
  // Publishes two properties for each row, such as OverrideImageBase and ImageBase. The page
  // builds the same names, so the prefix has to stay the same in both.
  for (const TDirective& directive : Directives) {
    c.Published(Concat({u"Override", directive.Property}), directive.IsOverridden).Default();
    c.Published(directive.Property, directive.Value).Default();
  }
  c.Required(u"Source File(s)", u"No source file specified.", &T::FSourceFile);
  c.Help({u"Key=With UseKey: a file, or @ and the name of a key container",
          u"FileAlignment=With OverrideFileAlignment",
          u"ImageBase=With OverrideImageBase",
          u"ImageSubsystem=With OverrideImageSubsystem",
          u"ImageFlags=With OverrideImageFlags"});
}

// Each line as an argument, which is a path.
static Text QuoteLines(const Text& lines) {
  // Every path is quoted by itself, as quoting the joined text would make a single argument of all
  // the sources. Quotes that the user typed are removed first, so that they are not doubled, and
  // empty lines are skipped, since they would become empty arguments.
  std::vector<Text> arguments;
  for (TextView line : SplitLines(lines))
    if (!line.empty()) arguments.push_back(QuoteArgument(PathForProgram(StripQuotes(line))));
  return Join(arguments, u" ");
}

bool TPMMSILAssemblerAction::GetCommandLine(TCommandLine& line) {
  // The text of each switch is built in any case; the flag next to it decides whether it is added.
  // A value of 0 is therefore passed on when its override is set.
  for (const TDirective& directive : Directives)
    line.AddSwitches(
        {{Concat({directive.Option, IntToText(this->*directive.Value)}), this->*directive.IsOverridden}});
  // One of "/dll" and "/exe" is always there, so the kind of output never depends on a default of
  // the tool.
  line.AddSwitches({{u"/debug", FDebug}, {FBuildDLL ? u"/dll" : u"/exe", true}, {u"/quiet", FQuiet}});
  // The name of a key container must not be treated as a path, which is why the kind of setting
  // differs. The test looks at the setting as typed, before it is handed over for expansion.
  const bool isInContainer = FKey.starts_with(u'@');  // else it is in a file
  if (FUseKey)
    line.AddOption(u"/key:", u"Key File/Key Source", FKey,
                   {.IsRequired = true, .Setting = isInContainer ? TToolSetting::Any : TToolSetting::Path});
  line.AddPath(u"/res:", u"Resource File", FResourceFile);
  line.AddPath(u"/output:", u"Output file name", FOutputFile);
  // The setting is expanded before it is split into lines, so a variable that holds several lines
  // gives several sources.
  line.AddArgument(ExpandRequired(u"Source file", FSourceFile).Changed(QuoteLines));
  return true;
}

void AssemblerPage(PageBuilder& p) {
  p.Name(u"Assembly Source");
  p.Section(u"Source file(s)");
  p.Note(u"(Put each source file on a new line)");
  AddFileLines(p, u"SourceFile", u"Select Source File", u"MSIL Source Files (*.il)|*.il|All Files (*.*)|*.*");
  p.FileEdit(u"ResourceFile", u"Select Resource File", u"Resource Files (*.res)|*.res|All Files (*.*)|*.*")
      .Caption = u"Resource file (optional):";
  p.FileEdit(u"OutputFile", u"Select Output File",
             u"Executables, DLL files (*.exe,*.dll)|*.exe;*.dll|All Files (*.*)|*.*")
      .Caption = u"Output file (optional):";
  p.Section(u"Compiler options");
  p.Radio(u"BuildDLL", u"False", u"Create executable file (/exe)");
  p.Radio(u"BuildDLL", u"True", u"Create DLL library file (/dll)");
  p.Check(u"Debug", u"Generate debug info (/debug)");
  p.Check(u"Quiet", u"Suppress assembler progress output (/quiet)");
  p.Check(u"UseKey", u"Sign with key (/key):");
  p.Edit(u"Key").Hint =
      u"(Specify a Key File name or a Key Source. If specifying a Key Source use the format "
      u"@SourceName.)";
  p.Section(u"Directive overrides");
  // Adds the check box and the number for one row of Directives. The limits are those of the
  // int32_t fields behind them, so an image base of 2147483648 or more cannot be entered as a
  // positive number.
  const auto addDirective = [&p](const Text& property, TextView caption) {
    p.Check(u"Override" + property, caption);
    p.Spin(property, INT32_MIN, INT32_MAX);
  };
  addDirective(u"ImageBase", u"Override image base (/base)");
  addDirective(u"FileAlignment", u"Override alignment (/alignment)");
  addDirective(u"ImageFlags", u"Override image flags (/flags)");
  addDirective(u"ImageSubsystem", u"Override image subsytem (/subsystem)");
}

}  // namespace Orvane::DotNet
