#include "PlugIns/DotNetFrameWork/Tools/Manifests.h"

#include "Core/Utils/Strings/StringQuotes.h"
#include "PlugIns/DotNetFrameWork/PageParts.h"
#include "Runtime/CommandLine.h"
#include "Runtime/Path.h"

namespace Orvane::DotNet {

using enum TPMDotNetManifestMode;

void TPMMageAction::Describe(ClassBuilder<TPMMageAction>& c) {
  using T = TPMMageAction;
  c.Base<TPMDotNetAction>();
  c.Title(u"Manifest Generation and Editing Tool [MAGE]", u"ProjectName")
      .HelpPage(6900, u"Plugins\\DotNetMage.html");
  c.Published(u"ManifestType", &T::FManifestType).Default();
  c.Published(u"ProjectPath", &T::FProjectPath);
  c.Published(u"ProjectName", &T::FProjectName);
  c.Published(u"Version", &T::FVersion);
  c.Published(u"TargetProcessor", &T::FTargetProcessor);
  c.Published(u"Certificate", &T::FCertificate);
  c.Published(u"CertPassword", &T::FCertPassword).Encrypted();
  c.Published(u"SignManifest", &T::FSignManifest).Default();
  c.Published(u"ApplicationFilesPath", &T::FApplicationFilesPath);
  c.Published(u"AppToFile", &T::FAppToFile);
  c.Published(u"TrustLevel", &T::FTrustLevel);
  c.Published(u"AppManifestPath", &T::FAppManifestPath);
  c.Published(u"ProviderUrl", &T::FProviderUrl);
  c.Published(u"InstallLocal", &T::FInstallLocal).Default();
  c.Published(u"DeployToFile", &T::FDeployToFile);
  c.Published(u"UpdateTarget", &T::FUpdateTarget);
  c.Required(u"Project Path", u"Project path is not set", &T::FProjectPath);
  c.Required(u"Project Name", u"Project name is not set", &T::FProjectName);
  c.Required(u"Application Files", u"Application files path is not set",
             [](const T& t) { return t.FManifestType != mmApplication || !t.FApplicationFilesPath.empty(); });
  c.Required(u"Application Manifest Path", u"Path not set",
             [](const T& t) { return t.FManifestType != mmDeployment || !t.FAppManifestPath.empty(); });
  c.Required(u"Certificate Password", u"A Certificate has not been set",
             [](const T& t) { return t.FCertPassword.empty() || !t.FCertificate.empty(); });
  c.Help({u"AppToFile=Filename (leave blank for default). A relative name starts from the ProjectPath",
          u"DeployToFile=Filename (leave blank for default). A relative name starts from the ProjectPath",
          u"SignManifest=Does nothing: a manifest is signed when there is a Certificate"});
}

bool TPMMageAction::GetCommandLine(TCommandLine& line) {
  FHasComplained = false;
  if (FManifestType == mmApplication) AddApplication(line);
  if (FManifestType == mmDeployment) AddDeployment(line);
  if (FManifestType == mmUpdate) {
    line.AddInput(u"-Update", u"TargetManifest", FUpdateTarget, Required);
    AddCommonOptions(line);
  }
  LogInfo(line.GetAsLogString());
  return true;
}

void TPMMageAction::AddCommonOptions(TCommandLine& line) const {
  line.AddOption(u"-Name", u"ProjectName", FProjectName, Required);
  line.AddOption(u"-Version", u"Version", FVersion);
  if (FTargetProcessor != u"msil") line.AddArgument(u"-Processor", FTargetProcessor, TQuoted::qtAutoDouble);
  line.AddInput(u"-CertFile", u"Certificate", FCertificate);
  line.AddOption(u"-Password", u"CertPassword", FCertPassword, {.IsPassword = true});
}

void TPMMageAction::AddApplication(TCommandLine& line) const {
  line.AddArgument(TExpanded(u"-New Application"));
  AddCommonOptions(line);
  line.AddPath(u"-ToFile", u"ToFilename", FAppToFile);
  if (FTrustLevel != u"Intranet") line.AddArgument(u"-TrustLevel", FTrustLevel, TQuoted::qtAutoDouble);
  line.AddArgument(ExpandRequired(u"ApplicationFilesPath", FApplicationFilesPath).Changed([](const Text& folder) {
    return u"-FromDirectory " + QuoteArgument(PathOfInput(Path::WithoutSeparator(StripQuotes(folder))));
  }));
}

void TPMMageAction::AddDeployment(TCommandLine& line) const {
  line.AddArgument(TExpanded(u"-New Deployment"));
  AddCommonOptions(line);
  line.AddPath(u"-ToFile", u"ToFilename", FDeployToFile);
  line.AddInput(u"-AppManifest", u"AppManifestPath", FAppManifestPath, Required);
  line.AddOption(u"-ProviderUrl", u"ProviderUrl", FProviderUrl, Required);
  line.AddArgument(TExpanded(FInstallLocal ? u"-Install true" : u"-Install false"));
}

// The tool's return code doesn't tell of errors.
void TPMMageAction::OnOutputLine(const Text& line, bool isError) {
  TPMDotNetAction::OnOutputLine(line, isError);
  if (line.find(u"Unrecognized command line argument") != Text::npos) FHasComplained = true;
}

// ---- Pages ----

void MagePage(PageBuilder& p) {
  p.Name(u"Mage Options");
  p.Section(u"General options");
  p.FolderEdit(u"ProjectPath", u"Select Directory").Caption = u"Project path";
  p.Edit(u"ProjectName", u"Project name");
  p.Edit(u"Version", u"Project version");
  p.NameList(u"TargetProcessor", u"Target processor", [](TPMAction&) {
    return std::vector<Text>{u"msil", u"x86", u"ia64", u"amd64"};
  });
  p.NameList(u"TrustLevel", u"Trust level", [](TPMAction&) {
    return std::vector<Text>{u"Internet", u"Intranet", u"FullTrust"};
  });
  p.Section(u"Manifest signing");
  AddFileEdit(p, u"Certificate", u"Certificate Files (*.pfx)|*.pfx|All Files|*.*", u"Certificate path");
  p.Password(u"CertPassword", u"Certificate password");
  AddToolVersion(p);
}

void MageManifestPage(PageBuilder& p) {
  constexpr TextView manifests = u"Manifest Files (*.manifest)|*.manifest|All Files|*.*";
  constexpr TextView fileName = u"Filename (leave blank for default)";
  p.Name(u"Manifest Options");
  p.Section(u"Manifest options");
  const TControl& application = p.Radio(u"ManifestType", u"mmApplication", u"Application manifest");
  TControl& files = p.FolderEdit(u"ApplicationFilesPath", u"Select Directory");
  files.Caption = u"Application files";
  p.EnabledWhile(files, application);
  p.EnabledWhile(AddFileEdit(p, u"AppToFile", manifests, fileName), application);

  const TControl& deployment = p.Radio(u"ManifestType", u"mmDeployment", u"Deployment manifest");
  p.EnabledWhile(AddFileEdit(p, u"AppManifestPath", manifests, u"Application manifest path"), deployment);
  p.EnabledWhile(p.Edit(u"ProviderUrl", u"Provider URL"), deployment);
  p.EnabledWhile(p.Check(u"InstallLocal", u"Allow local install"), deployment);
  constexpr TextView applications = u"Application Files (*.application)|*.application|All Files|*.*";
  p.EnabledWhile(AddFileEdit(p, u"DeployToFile", applications, fileName), deployment);

  const TControl& update = p.Radio(u"ManifestType", u"mmUpdate", u"Update manifest");
  p.EnabledWhile(AddFileEdit(p, u"UpdateTarget", AllFiles, u"Target manifest"), update);
}

}  // namespace Orvane::DotNet
