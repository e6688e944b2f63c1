#include "PlugIns/DotNetFrameWork/Compilers/CompilerPages.h"

#include "Forms/EditPath.h"
#include "PlugIns/DotNetFrameWork/Compilers/ProjectCompilers.h"

namespace Orvane::DotNet {
namespace {

// A configuration that the project doesn't have, or that can't be seen from here, stays.
void ListConfigurations(TControl& list, const TControl& project, TPMAction* action) {
  if (!action) return;
  const Text file = action->ExpandExpression(project.GetText(), false), chosen = list.GetText();
  list.SetItems(ConfigurationsOf(file, dynamic_cast<TPMManagedCompilerAction&>(*action).GetLanguage()));
  list.SetText(chosen);
}

void AddProjectPage(PageBuilder& p, TextView name, TextView projectFilter) {
  p.Name(name);
  p.Section(u"Project file");
  p.Note(u"(Use the MSBuild action for Visual Studio 2005/.NET Framework 2.0 and newer.)");
  TControl& project = p.FileEdit(u"ProjectFile", u"Select File", projectFilter);
  TControl& configuration = p.Combo(u"ConfigName", {}, u"Configuration");
  const auto reload = [&, &page = p.Page()] { ListConfigurations(configuration, project, page.GetAction()); };
  project.ButtonClick = [reload, browse = project.ButtonClick] {
    browse();
    reload();
  };
  p.Add(TControlKind::Button, u"Reload").ButtonClick = reload;
  AddPathEdit(p, u"LibLocations", u"Assembly search paths",
              {.Caption = u"Assembly Search Paths",
               .Title = u"Add Search Path",
               .FileFilter = u"*.*",
               .Separator = u','});
  p.FileEdit(u"CFResGen", u"Select File", u"CF ResGen Compiler(CFResGen.exe)|CFResGen.exe").Caption =
      u"Compact framework resource compiler";
  p.AfterReading(reload);
}

void AddDeviceFolder(PageBuilder& p) {
  p.FolderEdit(u"SDKPath", u"Select Compact Framework SDK Path").Caption = u"Compact framework path";
  AddToolVersion(p);
}

}  // namespace

void CSharpProjectPage(PageBuilder& p) {
  AddProjectPage(
      p, u"C# Project",
      u"C# Project Files (*.csproj)|*.csproj|C# CF Project Files(*.csdproj)|*.csdproj|All Files (*.*)|*.*");
  AddDeviceFolder(p);
}

void VisualBasicProjectPage(PageBuilder& p) {
  AddProjectPage(p, u"VB.NET Project",
                 u"VB.Net Project Files (*.vbproj)|*.vbproj|VB.NET CF Project Files(*.vbdproj)|*.vbdproj|"
                 u"All Files (*.*)|*.*");
  AddDeviceFolder(p);
}

void JSharpProjectPage(PageBuilder& p) {
  AddProjectPage(p, u"J# Project", u"J# Project Files (*.vjsproj)|*.vjsproj|All Files (*.*)|*.*");
  AddToolVersion(p);
}

void CSharpBuilderProjectPage(PageBuilder& p) {
  AddProjectPage(p, u"C# Builder Project", u"C# Builder Files (*.bdsproj)|*.bdsproj|All Files (*.*)|*.*");
  AddDeviceFolder(p);
}

}  // namespace Orvane::DotNet
