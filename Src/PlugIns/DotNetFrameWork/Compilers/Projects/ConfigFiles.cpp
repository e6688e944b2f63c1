#include "PlugIns/DotNetFrameWork/Compilers/Projects/BuildSteps.h"

#include "Runtime/FileSystem.h"

namespace Orvane::DotNet {

// Programs find their settings in a file that is named after them.
void CopyConfigFiles(TPMAction& action, const TManagedProject& project) {
  for (const TFileEntry& file : FileSystem::List(project.Folder, u"*.config")) {
    const Text path = project.Folder + file.Name;
    const bool isOfProgram = SameText(file.Name, u"app.config") && EndsText(project.AssemblyFile, u".exe");
    const Text target = project.OutputFolder + (isOfProgram ? project.AssemblyFile + u".config" : file.Name);
    if (file.IsDirectory() || (FileSystem::FileExists(target) && FileSystem::IsSameFile(path, target)))
      continue;
    if (isOfProgram)
      action.LogInfo(u"Copying : ", file.Name, u" to ", target);
    else
      action.LogInfo(u"Copying : ", file.Name, u" to Output Folder : ", project.OutputFolder);
    FileSystem::Copy(path, target);
  }
}

}  // namespace Orvane::DotNet
