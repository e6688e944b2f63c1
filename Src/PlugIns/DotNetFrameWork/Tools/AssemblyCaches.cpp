/*
 * Drives gacutil.exe to install, uninstall, or list and delete what was downloaded. The settings
 * for the assembly and for reference counting live in a common base class, whose GetCommandLine
 * writes the switches that installing and uninstalling share, before each of these adds its own.
 * What has to be filled in is checked by the Required rules of the actions and again by the pages,
 * so a new way to name an assembly has to be added to both. The action for the download cache
 * inherits the settings but uses none of them.
 */
#include "PlugIns/DotNetFrameWork/Tools/AssemblyCaches.h"

#include "PlugIns/DotNetFrameWork/PageParts.h"

namespace Orvane::DotNet {

// ---- All ----

void TPMGACAction::Describe(ClassBuilder<TPMGACAction>& c) {
  using T = TPMGACAction;
  c.Base<TPMDotNetAction>();
  c.Published(u"AssemblyName", &T::FAssemblyName);
  c.Published(u"AssemblyPath", &T::FAssemblyPath);
  c.Published(u"AssemblyListFile", &T::FAssemblyListFile);
  c.Published(u"UseListFile", &T::FUseListFile).Default();
  c.Published(u"Force", &T::FForce).Default();
  c.Published(u"ReferenceCount", &T::FReferenceCount).Default();
  c.Published(u"RefScheme", &T::FRefScheme);
  c.Published(u"RefID", &T::FRefID);
  c.Published(u"RefDescription", &T::FRefDescription);
  c.Help({u"AssemblyListFile=With UseListFile"});
}

// Writes the part that installing and uninstalling have in common, and the derived methods call it
// first. Without reference counting this is "/f" or nothing at all.
bool TPMGACAction::GetCommandLine(TCommandLine& line) {
  line.AddSwitches({{u"/f", FForce}});
  if (!FReferenceCount) return true;
  line.AddOption(u"/r", u"Scheme", FRefScheme, Required);
  // The ID and the description have no option of their own: the three values follow "/r" in this
  // order, and swapping them would change their meaning.
  line.AddOption({}, u"ID", FRefID, Required);
  line.AddOption({}, u"Description", FRefDescription, Required);
  return true;
}

// With "Assembly Path" and "a.dll" this gives the name of the action and then "[ Assembly Path:
// a.dll ]".
Text TPMGACAction::DescribedBy(TextView what, const Text& value) const {
  return Concat({GetActionName(), u" [ ", what, u": ", value, u" ]"});
}

// ---- Install ----

void TGACInstallAction::Describe(ClassBuilder<TGACInstallAction>& c) {
  using T = TGACInstallAction;
  c.Base<TPMGACAction>().Title(u"GAC Install").HelpPage(2630, u"Plugins\\GACInstall.html");
  // A condition returns true when all is well. Each of the two passes if the other source is
  // chosen, so at most one of them complains, and a path left over beside a list does not matter.
  c.Required(u"List File", u"Assembly list file has not been set",
             [](const T& t) { return !t.FUseListFile || !t.FAssemblyListFile.empty(); });
  c.Required(u"Assembly Path", u"Assembly path has not been set",
             [](const T& t) { return t.FUseListFile || !t.FAssemblyPath.empty(); });
}

Text TGACInstallAction::GetFormattedDescription() const {
  return FUseListFile ? DescribedBy(u"Assembly List", FAssemblyListFile)
                      : DescribedBy(u"Assembly Path", FAssemblyPath);
}

// An example with Force and a path: the base class adds "/f", then this method adds "/i" and the
// path.
bool TGACInstallAction::GetCommandLine(TCommandLine& line) {
  TPMGACAction::GetCommandLine(line);
  if (FUseListFile) line.AddPath(u"/il", u"Assembly Listfile", FAssemblyListFile, Required);
  else line.AddPath(u"/i", u"Assembly Path", FAssemblyPath, Required);
  return true;
}

// ---- Uninstall ----

void TGACUninstallAction::Describe(ClassBuilder<TGACUninstallAction>& c) {
  using T = TGACUninstallAction;
  c.Base<TPMGACAction>().Title(u"GAC Uninstall").HelpPage(2640, u"Plugins\\GACUninstall.html");
  c.Published(u"UseAssemblyPath", &T::FUseAssemblyPath).Default();
  c.Help({u"UseAssemblyPath=AssemblyPath counts, not AssemblyName"});
  // UseListFile is looked at first, then UseAssemblyPath, just as in GetCommandLine. So each
  // combination of the two flags makes exactly one of the three settings necessary.
  c.Required(u"List File", u"Assembly list file has not been set",
             [](const T& t) { return !t.FUseListFile || !t.FAssemblyListFile.empty(); });
  c.Required(u"Assembly Path", u"Assembly path has not been set",
             [](const T& t) { return t.FUseListFile || !t.FUseAssemblyPath || !t.FAssemblyPath.empty(); });
  c.Required(u"Assembly Name", u"Assembly name has not been set",
             [](const T& t) { return t.FUseListFile || t.FUseAssemblyPath || !t.FAssemblyName.empty(); });
}

Text TGACUninstallAction::GetFormattedDescription() const {
  if (FUseListFile) return DescribedBy(u"Assembly List", FAssemblyListFile);
  return FUseAssemblyPath ? DescribedBy(u"Assembly Path", FAssemblyPath)
                          : DescribedBy(u"Assembly Name", FAssemblyName);
}

// The flags are tested in the same order as in GetFormattedDescription, so the description names
// the setting that is really used.
bool TGACUninstallAction::GetCommandLine(TCommandLine& line) {
  TPMGACAction::GetCommandLine(line);
  if (FUseListFile) line.AddPath(u"/ul", u"Assembly Listfile", FAssemblyListFile, Required);
  else if (FUseAssemblyPath) line.AddPath(u"/u", u"Assembly Path", FAssemblyPath, Required);
  else line.AddOption(u"/u", u"Assembly", FAssemblyName, Required);
  return true;
}

// ---- What was downloaded ----

void TGACListAction::Describe(ClassBuilder<TGACListAction>& c) {
  c.Base<TPMGACAction>().Title(u"GAC Download Cache").HelpPage(2650, u"Plugins\\GACList.html");
  c.Published(u"DeleteDownloadCache", &TGACListAction::FDeleteDownloadCache).Default();
  // These properties are inherited from the base class and stay published, so the help says for
  // each that it has no effect. A property added to the base class needs its name here as well.
  for (TextView name : {u"AssemblyName", u"AssemblyPath", u"AssemblyListFile", u"UseListFile", u"Force",
                        u"ReferenceCount", u"RefScheme", u"RefID", u"RefDescription"})
    c.Help({Concat({name, u"=Does nothing here"})});
}

// The method of the base class is left out on purpose: "/f" and the reference do not belong to
// this command. One of the two switches is always sent, and listing is the default.
bool TGACListAction::GetCommandLine(TCommandLine& line) {
  line.AddSwitches({{FDeleteDownloadCache ? u"/cdl" : u"/ldl", true}});
  return true;
}

// ---- Pages ----

namespace {

constexpr TextView ListFiles = u"Text Files (*.txt)|*.txt|All Files (*.*)|*.*";

// A way to name the assembly: the radio button that chooses it, the control that holds its value,
// and what to say when that value is empty. It refers to the controls and does not own them.
struct TAssemblySource {
  const TControl &IsChosen, &Value;
  TextView Complaint;
};

// Ends both the install and the uninstall page: the fields for the reference, the check of the
// whole page and the choice of the tool version. It is called last, since the check needs the
// controls for the assembly, which have to exist by then.
void AddReference(PageBuilder& p, TextView caption, const std::vector<TAssemblySource>& sources) {
  const TControl& isCounted = p.Check(u"ReferenceCount", caption);
  std::vector<const TControl*> parts;
  for (TControl* part : {&p.Edit(u"RefScheme", u"Scheme :"), &p.Edit(u"RefID", u"ID :"),
                         &p.Edit(u"RefDescription", u"Description :")}) {
    p.EnabledWhile(*part, isCounted);
    parts.push_back(part);
  }
  // The sources and parts are copied into the function, because the locals of AddReference are
  // gone by the time it runs. The controls are merely referred to and have to live as long as the
  // check.
  p.Validate([&isCounted, sources, parts]() -> Text {
    // A source counts just while its button is checked, so an empty list file does not matter when
    // a path is chosen. The first complaint found is returned, and an empty text means that there
    // is none.
    for (auto& source : sources)
      if (source.IsChosen.GetChecked() && source.Value.GetText().empty()) return Text(source.Complaint);
    for (const TControl* part : parts)
      if (isCounted.GetChecked() && part->GetText().empty())
        return u"Scheme, ID, and Description are all required for reference counting.";
    return {};
  });
  AddToolVersion(p);
}

}  // namespace

void GACInstallPage(PageBuilder& p) {
  p.Name(u"GAC Install");
  p.Section(u"Assembly");
  const TControl& usesPath =
      p.Radio(u"UseListFile", u"False", u"Assembly path (name of a file which contains an assembly manifest)");
  const TControl& path =
      AddFileEdit(p, u"AssemblyPath", u"Assemblies (*.dll, *.exe)|*.dll;*.exe|All Files (*.*)|*.*");
  const TControl& usesList = p.Radio(u"UseListFile", u"True", u"Assembly list file");
  const TControl& list = AddFileEdit(p, u"AssemblyListFile", ListFiles);
  p.Check(u"Force", u"Force re-install (will overwrite an existing assembly with the same name)");
  AddReference(p, u"Add reference count",
               {{usesPath, path, u"Assembly Path is required."},
                {usesList, list, u"Assembly Listfile is required."}});
}

void GACUninstallPage(PageBuilder& p) {
  p.Name(u"GAC Uninstall");
  p.Section(u"Assembly");
  // One button stands for two properties. Name and path both need UseListFile to be False and
  // differ in UseAssemblyPath, while the button for the list sets UseListFile alone, as a list
  // wins over either value of the other flag.
  const TControl& usesName =
      p.Radio({{u"UseListFile", u"False"}, {u"UseAssemblyPath", u"False"}}, u"Assembly name");
  const TControl& name = p.Edit(u"AssemblyName");
  const TControl& usesList = p.Radio({{u"UseListFile", u"True"}}, u"Assembly list file");
  const TControl& list = AddFileEdit(p, u"AssemblyListFile", ListFiles);
  const TControl& usesPath =
      p.Radio({{u"UseListFile", u"False"}, {u"UseAssemblyPath", u"True"}}, u"Assembly path");
  const TControl& path = AddFileEdit(p, u"AssemblyPath", u"Assembly Files (*.dll)|*.dll|All Files (*.*)|*.*");
  p.Check(u"Force", u"Force uninstall (removes all references to the assembly)");
  AddReference(p, u"Uninstall reference to assembly",
               {{usesName, name, u"Assembly Name is required."},
                {usesPath, path, u"Assembly Path is required."},
                {usesList, list, u"Assembly Listfile is required."}});
}

// The action is not needed, but NameList passes it to the function that supplies its names.
static std::vector<Text> InstalledFrameworks(TPMAction&) {
  std::vector<Text> names;
  for (auto& framework : DotNetFrameWorkInfoService().GetFrameWorks())
    names.push_back(framework->FrameWorkVersion);
  return names;
}

// The version is chosen with controls of this page's own, placed at the top, where the other two
// pages end with AddToolVersion.
void GACDownloadCachePage(PageBuilder& p) {
  p.Name(u"GAC Download Cache");
  p.Section(u"SDK version");
  p.Radio(u"OverrideSDKDefault", u"False", u"Use default SDK version");
  p.Radio(u"OverrideSDKDefault", u"True", u"Use");
  p.NameList(u"SDKVersion", {}, &InstalledFrameworks);
  p.Section(u"Action");
  p.Radio(u"DeleteDownloadCache", u"False", u"Lists the contents of the downloaded files cache");
  p.Radio(u"DeleteDownloadCache", u"True", u"Deletes the contents of the download cache");
}

}  // namespace Orvane::DotNet
