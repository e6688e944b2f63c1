#include "Core/BuiltInActions/Host/SaveProjectAction.h"

#include "Core/Actions/ActionContext.h"
#include "Core/Actions/Complaints.h"
#include "Core/Project/Project.h"
#include "Core/Project/ProjectFormats.h"
#include "Core/Serialization/FileEncoding.h"
#include "Runtime/Path.h"

namespace Orvane {

void TPMSaveProjectAction::Describe(ClassBuilder<TPMSaveProjectAction>& c) {
  c.Base<TPMAction>().StoredAs(u"action.saveproject").Title(u"Save Pellmar Project");
  c.HelpPage(5200, u"SaveProject.html");
  c.Published(u"SaveAs", &TPMSaveProjectAction::FSaveAs).Default();
  c.Published(u"TargetPath", &TPMSaveProjectAction::FTargetPath);
  c.Help({u"SaveAs=Saves a copy",
          u"TargetPath=Its file, which ends in .pmp8 or .pmz8"});
  c.Needs({u"TargetPath=SaveAs"});
}

Text TPMSaveProjectAction::GetFormattedDescription() const {
  return FSaveAs ? u"Save copy of project as " + FTargetPath : GetActionName();
}

TExpanded TPMSaveProjectAction::GetTarget(const Text& ownFile) const {
  if (!FSaveAs) return TExpanded(ownFile);
  TExpanded path = ExpandRequired(u"Project Save Path", FTargetPath);
  RefuseLineBreaks(u"Project Save Path", FTargetPath, path);
  const Text extension = Path::Extension(path.Value);
  if (extension != u".pmp8" && extension != u".pmz8")
    Fail(u"Error : The project file extension must be either .pmp8 or .pmz8");
  return path;
}

bool TPMSaveProjectAction::Execute() {
  auto project = Cast<TPMProject>(GetActionContext()->GetProject());
  while (project->RootProject()) project = project->RootProject();
  const TExpanded path = GetTarget(project->GetFileName());
  try {
    auto writer = TProjectWriterFactory::CreateWriter(path.Value);
    if (!writer->WriteToFile(project, path.Value, GetDefaultFileEncoding()))
      throw Exception(u"Something in the project can't be stored");
    if (!FSaveAs) project->GetProjectInfo().Save();
  } catch (const Exception& error) {
    LogError(u"An error occured saving the project file to ", path, u":");
    Fail(MessageOf(error, path));
  }
  LogSuccess(u"Saved project file to ", path);
  return true;
}

}  // namespace Orvane
