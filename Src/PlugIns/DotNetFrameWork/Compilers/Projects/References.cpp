#include "PlugIns/DotNetFrameWork/Compilers/Projects/BuildSteps.h"

#include "PlugIns/DotNetFrameWork/RegistryLookups.h"
#include "PlugIns/DotNetFrameWork/ToolPaths.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

namespace Orvane::DotNet {
namespace {

Text WithDll(const Text& name) { return EndsText(name, u".dll") ? name : name + u".dll"; }

class TReferenceResolver {
public:
  TReferenceResolver(const TProjectBuilder& builder, const TManagedProject& project, TCompilation& job)
      : FBuilder(builder), FProject(project), FJob(job) {}

  void Resolve(TProjectReference reference) {
    if (!reference.Project.empty() && !reference.Name.empty()) FindProject(reference);
    if (!reference.AssemblyName.empty())
      Add(FindAssembly(reference));
    else if (reference.WrapperTool == u"primary")
      AddPrimaryInterop(reference);
    else if (reference.WrapperTool == u"tlbimp")
      AddInterop(reference);
    else if (reference.WrapperTool == u"aximp")
      AddActiveXInterop(reference);
  }

private:
  void Add(const Text& path) {
    FJob.References.push_back(path);
    FBuilder.Action.LogInfo(u"Adding Reference : ", path);
  }
  // A private assembly lies beside the output once it has been built or copied there.
  bool IsInOutput(const TProjectReference& reference, const Text& file) const {
    return reference.IsPrivate && FileSystem::FileExists(FProject.OutputFolder + file);
  }

  // ---- Assemblies ----

  // Turns a reference to a project into one to that project's assembly.
  void FindProject(TProjectReference& reference) const {
    FBuilder.Action.LogWarning(u"Warning! - Attempting to resolve project reference : ", reference.Name);
    const Text file = WithDll(reference.Name);
    Text path = FProject.OutputFolder + file;
    if (!FileSystem::FileExists(path)) path = FBuilder.FindProject(file);
    if (!FileSystem::FileExists(path)) {
      if (!FBuilder.HasSearchPaths) Fail(u"Unable to resolve project reference: ", reference.Name);
      path = Path::Name(path);
    }
    reference.AssemblyName = Path::Name(path);
    if (!Path::Folder(path).empty()) reference.HintPath = path;
  }

  Text FindAssembly(const TProjectReference& reference) const {
    const Text file = WithDll(reference.AssemblyName);
    if (IsInOutput(reference, file)) return FProject.OutputFolder + file;
    if (!reference.FolderKey.empty()) {
      const Text path = Path::WithSeparator(FindAssemblyKeyFolder(reference.FolderKey)) + file;
      if (reference.HintPath.empty() || FileSystem::FileExists(path)) return path;
    }
    if (!reference.HintPath.empty())
      return FileSystem::FileExists(reference.HintPath) ? reference.HintPath : Path::Name(reference.HintPath);
    return file.starts_with(u"System.") ? FBuilder.DeviceFolder + file : file;
  }

  // ---- Type libraries ----

  void AddPrimaryInterop(const TProjectReference& reference) {
    const Text path = FindPrimaryInterop(reference.Guid, TextToInt32(reference.MajorVersion),
                                         TextToInt32(reference.MinorVersion));
    if (!path.empty()) Add(path);
  }

  void AddInterop(const TProjectReference& reference) {
    const Text file = WithDll(u"Interop." + reference.Name), path = FProject.OutputFolder + file;
    if (!IsInOutput(reference, file)) {
      const Text library = FindLibrary(reference, reference.Name);
      FBuilder.Action.LogInfo(u"Generating Interop for TypeLib : ", library);
      Generate(u"tlbimp.exe",
               {TypeLibraryForProgram(library), u"/out:" + PathForProgram(path), u"/nologo", u"/silent",
                u"/namespace:" + reference.Name});
      FBuilder.Action.LogInfo(u"Interop Assembly Generated : ", path);
    }
    Add(path);
  }

  // The tool makes two: one of the library, and one of its controls, which begins with "Ax".
  void AddActiveXInterop(const TProjectReference& reference) {
    Text name = reference.Name;
    if (name.size() > 2 && StartsText(name, u"Ax")) name.erase(0, 2);
    const Text file = WithDll(name), controls = u"Ax" + file;
    if (!IsInOutput(reference, file) || !IsInOutput(reference, controls)) {
      const Text library = FindLibrary(reference, name);
      FBuilder.Action.LogInfo(u"Generating AxInterop for TypeLib : ", library);
      Generate(u"aximp.exe", {TypeLibraryForProgram(library), u"/nologo", u"/verbose"});
      FBuilder.Action.LogInfo(u"Interop Assembly Generated : ", name);
    }
    Add(FProject.OutputFolder + controls);
    Add(FProject.OutputFolder + file);
  }

  Text FindLibrary(const TProjectReference& reference, const Text& name) const {
    FBuilder.Action.LogInfo(u"Resolving Type Library for : ", name);
    const Text library = FindTypLib(reference.Guid, TextToInt32(reference.MajorVersion),
                                    TextToInt32(reference.MinorVersion), TextToInt32(reference.Locale));
    // "C:\a.dll\2" is the second library in the file.
    const bool hasIndex = library.size() > 2 && Path::IsSeparator(library[library.size() - 2]);
    if (!FileSystem::FileExists(hasIndex ? library.substr(0, library.size() - 2) : library))
      Fail(u"Unable to locate Type Library for : ", name);
    return library;
  }

  void Generate(TextView tool, std::vector<Text> arguments) const {
    if (!FProject.KeyFile.empty()) arguments.push_back(u"/keyfile:" + PathForProgram(FProject.KeyFile));
    if (FBuilder.Run(FBuilder.SDKTool(tool), FProject.OutputFolder, arguments) != 0)
      Fail(u"Interop Assembly Generation Failed!");
  }

  const TProjectBuilder& FBuilder;
  const TManagedProject& FProject;
  TCompilation& FJob;
};

}  // namespace

void ResolveReferences(const TProjectBuilder& builder, const TManagedProject& project, TCompilation& job) {
  builder.Action.LogInfo(u"Resolving References....");
  TReferenceResolver resolver(builder, project, job);
  for (const TProjectReference& reference : project.References) resolver.Resolve(reference);
}

}  // namespace Orvane::DotNet
