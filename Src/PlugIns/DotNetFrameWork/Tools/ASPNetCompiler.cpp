/*
 * Turns the settings of a precompile action into a command line for aspnet_compiler.exe, and lays
 * out the three pages on which a user edits them. Describe publishes the fields by name and the
 * pages bind their controls to the same names, so a name has to match in both places.
 * GetCommandLine writes the application, the target, the switches and the key in that order, and
 * each part leaves out what its mode does not use. The pages disable the controls of those same
 * settings, so a change to a mode concerns both halves.
 */
#include "PlugIns/DotNetFrameWork/Tools/ASPNetCompiler.h"

namespace Orvane::DotNet {

using enum TPathSpecifier;
using enum TStrongName;

void TASPNetCompilerAction::Describe(ClassBuilder<TASPNetCompilerAction>& c) {
  using T = TASPNetCompilerAction;
  c.Base<TPMDotNetAction>();
  c.Title(u"Precompile ASP.NET 2.0 Application").HelpPage(4950, u"Plugins\\DotNetASPCompiler.html");
  c.Published(u"UsePathSpecifier", &T::FUsePathSpecifier).Default();
  c.Published(u"VirtualDirPath", &T::FVirtualDirPath);
  c.Published(u"PhysicalDirPath", &T::FPhysicalDirPath);
  c.Published(u"FullMetabasePath", &T::FFullMetabasePath);
  c.Published(u"UseTargetDir", &T::FUseTargetDir).Default();
  c.Published(u"TargetDirPath", &T::FTargetDirPath);
  c.Published(u"MakeUpdatable", &T::FMakeUpdatable).Default();
  c.Published(u"Overwrite", &T::FOverwrite).Default();
  c.Published(u"Debug", &T::FDebug).Default();
  c.Published(u"FixedNames", &T::FFixedNames).Default();
  c.Published(u"FullRebuild", &T::FFullRebuild).Default();
  c.Published(u"ErrorStack", &T::FErrorStack).Default();
  c.Published(u"UseStrongName", &T::FUseStrongName).Default();
  c.Published(u"KeyFilePath", &T::FKeyFilePath);
  c.Published(u"KeyContainerName", &T::FKeyContainerName);
  c.Published(u"AllowPartiallyTrusted", &T::FAllowPartiallyTrusted).Default();
  c.Published(u"DelaySigning", &T::FDelaySigning).Default();
  c.Published(u"StartingDirectory", &T::FStartingDirectory);
  c.Help({u"TargetDirPath=Target output directory. A relative name starts from the StartingDirectory",
          u"VirtualDirPath=With apVirtual and apVirtualPhysical: the application",
          u"FullMetabasePath=With apMetabase: the application",
          u"KeyFilePath=With snKeyFile",
          u"KeyContainerName=With snKeyContainer",
          u"MakeUpdatable=With UseTargetDir: pages can be changed later",
          u"Overwrite=With UseTargetDir: replaces what is there",
          u"Debug=With UseTargetDir: adds debug information",
          u"FixedNames=With UseTargetDir: each page becomes an assembly of the same name each time",
          u"FullRebuild=Without UseTargetDir: compiles again what hasn't changed, too",
          u"AllowPartiallyTrusted=With snKeyContainer: callers need not be fully trusted",
          u"DelaySigning=With snKeyContainer: leaves room for the signature, which is made later"});
}

// Shows the setting as it was typed, without expanding it. With apVirtualPhysical this is still
// the virtual path and not the folder, and an action with default settings ends in "[ / ]".
Text TASPNetCompilerAction::GetFormattedDescription() const {
  return Concat(
      {GetActionName(), u" [ ", FUsePathSpecifier == apMetabase ? FFullMetabasePath : FVirtualDirPath, u" ]"});
}

// With default settings the result is just "-v /". With a target, MakeUpdatable and ErrorStack it
// is "-v / -u", then the target folder, then "-errorstack".
bool TASPNetCompilerAction::GetCommandLine(TCommandLine& line) {
  AddApplication(line);
  if (FUseTargetDir) AddTarget(line);
  // "-c" belongs to compiling in place, so a FullRebuild that is still set has no effect once
  // there is a target.
  line.AddSwitches({{u"-c", !FUseTargetDir && FFullRebuild}, {u"-errorstack", FErrorStack}});
  AddKey(line);
  return true;
}

// Names the application in one of three ways: "-m" with the metabase path, "-v" with the virtual
// path, or "-v" and "-p" with both paths. A metabase path identifies the application by itself, so
// that case returns before "-v" is added.
void TASPNetCompilerAction::AddApplication(TCommandLine& line) const {
  if (FUsePathSpecifier == apMetabase) {
    line.AddOption(u"-m", u"Full IIS Metabase Path", FFullMetabasePath, Required);
    return;
  }
  line.AddOption(u"-v", u"Virtual Directory Path", FVirtualDirPath, Required);
  // The folder adds to the virtual path and does not replace it, hence "-p" always follows a "-v".
  if (FUsePathSpecifier == apVirtualPhysical)
    line.AddInput(u"-p", u"Physical Directory Path", FPhysicalDirPath, Required);
}

void TASPNetCompilerAction::AddTarget(TCommandLine& line) const {
  line.AddSwitches({{u"-u", FMakeUpdatable}, {u"-f", FOverwrite}, {u"-d", FDebug}});
  // The target goes without an option name, so its place after the application is what marks it.
  // It is required here because GetCommandLine calls this method just when FUseTargetDir is set;
  // in other cases an empty path does no harm.
  line.AddPath({}, u"Target Directory Path", FTargetDirPath, Required);
  line.AddSwitches({{u"-fixednames", FFixedNames}});
}

// A key file and a key container exclude each other, and with snNone nothing is added. The last
// two switches go with a container alone: DelaySigning that is set together with snKeyFile is not
// passed on.
void TASPNetCompilerAction::AddKey(TCommandLine& line) const {
  if (FUseStrongName == snKeyFile) line.AddInput(u"-keyfile", u"Key File Path", FKeyFilePath, Required);
  if (FUseStrongName != snKeyContainer) return;
  line.AddOption(u"-keycontainer", u"Key Container Name", FKeyContainerName, Required);
  line.AddSwitches({{u"-aptca", FAllowPartiallyTrusted}, {u"-delaySign", FDelaySigning}});
}

void TASPNetCompilerAction::BeforeExecute(TCommandLine& line) {
  LogInfo(u"Command Line: aspnet_compiler.exe ", line.GetAsLogString());
}

// The setting alone decides, whatever the path of the executable is. It matters for a relative
// TargetDirPath, which starts from this folder.
TExpanded TASPNetCompilerAction::GetStartingDir(const TExpanded& /*executable*/) {
  return Expand(u"Starting Directory", FStartingDirectory);
}

// ---- Pages ----

void ASPNetCompilerPage(PageBuilder& p) {
  p.Name(u"Compiler Options");
  p.Section(u"Application");
  TControl& byVirtualPath = p.Add(TControlKind::Radio, u"IIS virtual path: (-v)");
  TControl& virtualPath = p.Edit(u"VirtualDirPath");
  TControl& byMetabase = p.Add(TControlKind::Radio, u"Full IIS metabase path: (-m)");
  p.EnabledWhile(p.Edit(u"FullMetabasePath"), byMetabase);
  p.Section(u"Physical directory");
  TControl& byServer = p.Add(TControlKind::Radio, u"Physical directory determined by IIS (default site)");
  TControl& byFolder = p.Add(TControlKind::Radio, u"Use physical directory: (-p)");
  TControl& folder = p.FolderEdit(u"PhysicalDirPath", u"Select Physical Directory");
  // The order of the two assignments counts: the folder reads byFolder.IsEnabled, which the first
  // one has just set. With a metabase path chosen, the folder is therefore disabled even while its
  // radio button stays checked.
  p.Rule([&] {
    virtualPath.IsEnabled = byServer.IsEnabled = byFolder.IsEnabled = byVirtualPath.GetChecked();
    folder.IsEnabled = byFolder.IsEnabled && byFolder.GetChecked();
  });
  // One property with three values is spread over two pairs of radio buttons, which a plain
  // binding by name cannot express. The first function shows the value and the second one stores
  // it.
  p.Bind(
      u"UsePathSpecifier", byVirtualPath,
      [&](TPMAction& action) {
        // Both pairs get a checked button for each value: apMetabase also checks byServer, so that
        // the disabled pair is not left without a choice. The cast throws if the page is ever used
        // with another kind of action.
        const TPathSpecifier path = dynamic_cast<TASPNetCompilerAction&>(action).GetUsePathSpecifier();
        (path == apMetabase ? byMetabase : byVirtualPath).SetChecked(true);
        (path == apVirtualPhysical ? byFolder : byServer).SetChecked(true);
      },
      [&](TPMAction& action) {
        // The metabase button goes before the folder button: with both checked, the result is
        // apMetabase.
        const TPathSpecifier whenVirtual = byFolder.GetChecked() ? apVirtualPhysical : apVirtual;
        dynamic_cast<TASPNetCompilerAction&>(action).SetUsePathSpecifier(byMetabase.GetChecked() ? apMetabase
                                                                                                 : whenVirtual);
      });
  p.Section(u"Starting directory");
  p.FolderEdit(u"StartingDirectory", u"Select Starting Directory").Caption = u"Starting directory:";
  AddToolVersion(p);
}

void ASPNetTargetPage(PageBuilder& p) {
  p.Name(u"Target");
  p.Section(u"Target output directory");
  p.Radio(u"UseTargetDir", u"False", u"Compile the application in-place");
  const TControl& hasTarget = p.Radio(u"UseTargetDir", u"True", u"Compile the application to target directory:");
  p.EnabledWhile(p.FolderEdit(u"TargetDirPath", u"Select Target Directory"), hasTarget);
  p.EnabledWhile(p.Check(u"MakeUpdatable", u"Create updatable application (-u)"), hasTarget);
  p.EnabledWhile(p.Check(u"Overwrite", u"Overwrite the target directory (-f)"), hasTarget);
  p.EnabledWhile(p.Check(u"Debug", u"Emit debug information (-d)"), hasTarget);
  TControl& rebuilds = p.Check(u"FullRebuild", u"Fully rebuild target application (-c)");
  // The opposite of the other options on this page: this one can be chosen just while compiling in
  // place. The check mark set here does not bring "-c" into the command line, since GetCommandLine
  // leaves it out when there is a target.
  p.Rule([&] {
    rebuilds.IsEnabled = !hasTarget.GetChecked();
    if (hasTarget.GetChecked()) rebuilds.SetChecked(true);  // there is nothing yet to keep
  });
  p.EnabledWhile(p.Check(u"FixedNames", u"Use fixed names for compiled assemblies (-fixednames)"), hasTarget);
  p.Check(u"ErrorStack", u"Show error stack if fails to compile (-errorstack)");
}

// The values of the radio buttons are the names of the TStrongName members, so renaming a member
// means changing them here, too.
void ASPNetStrongNamePage(PageBuilder& p) {
  p.Name(u"Strong Name");
  p.Section(u"Create strong name assembly");
  p.Radio(u"UseStrongName", u"snNone", u"Do not sign assembly with strong name key");
  const TControl& byFile = p.Radio(u"UseStrongName", u"snKeyFile", u"Use strong name key file: (-keyfile)");
  p.EnabledWhile(p.FileEdit(u"KeyFilePath", u"Select Key File", u"Key File (*.snk)|*.snk|All Files|*.*"), byFile);
  const TControl& byContainer =
      p.Radio(u"UseStrongName", u"snKeyContainer", u"Use strong name key container: (-keycontainer)");
  p.EnabledWhile(p.Edit(u"KeyContainerName"), byContainer);
  // Both options depend on the container and not on signing as such, in step with AddKey, which
  // ignores them for a key file.
  p.EnabledWhile(p.Check(u"AllowPartiallyTrusted", u"Allow partially trusted callers (-aptca)"), byContainer);
  p.EnabledWhile(p.Check(u"DelaySigning", u"Do not fully sign assembly at creation (-delaysign)"), byContainer);
}

}  // namespace Orvane::DotNet
