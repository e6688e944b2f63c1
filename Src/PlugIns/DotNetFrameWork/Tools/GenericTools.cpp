#include "PlugIns/DotNetFrameWork/Tools/GenericTools.h"

namespace Orvane::DotNet {

void TGenericToolAction::Describe(ClassBuilder<TGenericToolAction>& c) {
  c.Base<TPMDotNetAction>();
  c.Published(u"Options", &TGenericToolAction::FOptions);
  c.Published(u"StartDir", &TGenericToolAction::FStartDir);
}

bool TGenericToolAction::GetCommandLine(TCommandLine& line) {
  for (TextView options : SplitLines(FOptions)) line.AddParameters(u"Options", Text(options));
  return true;
}

TExpanded TGenericToolAction::GetStartingDir(const TExpanded& /*executable*/) {
  return ExpandWorkingFolder(FStartDir);
}

void TSNGenericSN::Describe(ClassBuilder<TSNGenericSN>& c) {
  c.Base<TGenericToolAction>().Title(u"Run SN.EXE").HelpPage(2740, u"Plugins\\DotNetRunSN.html");
  c.Required(u"Starting directory", u"Starting directory has not been set", &TSNGenericSN::FStartDir);
}

void TALGenericAL::Describe(ClassBuilder<TALGenericAL>& c) {
  c.Base<TGenericToolAction>().Title(u"Run AL.EXE").HelpPage(2750, u"Plugins\\DotNetAL.html");
  c.Required(u"Working folder", u"Working folder has not been set", &TALGenericAL::FStartDir);
}

// ---- Registration with the web server ----

void TASPIISRegGeneric::Describe(ClassBuilder<TASPIISRegGeneric>& c) {
  c.Base<TGenericToolAction>().Title(u"ASP.Net IIS Registration").HelpPage(2760, u"Plugins\\DotNetASPIISReg.html");
  c.Required(u"Working folder", u"Working folder has not been set", &TASPIISRegGeneric::FStartDir);
}

bool TASPIISRegGeneric::GetCommandLine(TCommandLine& line) {
  FHasComplained = false;
  return TGenericToolAction::GetCommandLine(line);
}

// The tool's return code doesn't tell of wrong arguments, but then it prints how to use it.
void TASPIISRegGeneric::OnOutputLine(const Text& line, bool isError) {
  TGenericToolAction::OnOutputLine(line, isError);
  const auto says = [&line](TextView text) { return line.find(text) != Text::npos; };
  if (isError || says(u"Invalid arguments") || says(u"ASP.NET REGISTRATION OPTIONS")) FHasComplained = true;
}

// ---- Pages ----

static void AddGenericTool(PageBuilder& p, TextView name, TextView heading) {
  p.Name(name);
  p.Section(heading);
  p.Memo(u"Options");
  p.FolderEdit(u"StartDir", u"Select the working folder").Caption = u"Working folder";
  AddToolVersion(p);
}

void GenericStrongNamePage(PageBuilder& p) { AddGenericTool(p, u"Run SN.EXE", u"SN.EXE command line options"); }

void GenericAssemblyLinkerPage(PageBuilder& p) {
  AddGenericTool(p, u"Run AL.EXE", u"AL.EXE command line options");
}

void ASPNetRegistrationPage(PageBuilder& p) {
  AddGenericTool(p, u"ASP .Net IIS Install", u"ASPNET_REGIISS.EXE command line options");
}

}  // namespace Orvane::DotNet
