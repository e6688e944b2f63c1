#include "PlugIns/DotNetFrameWork/Compilers/Projects/BuildSteps.h"

#include "Core/Utils/Files/FileReader.h"
#include "Runtime/CommandLine.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

namespace Orvane::DotNet {
namespace {

// Up to a blank, or to what may follow the name of a class or a namespace.
Text WordAt(TextView text) {
  text = TrimLeft(text);
  return Text(text.substr(0, text.find_first_of(u" :{")));
}

// The name that resources of a form are looked up by.
Text NameOfForm(const TProjectBuilder& builder, const TManagedProject& project, const Text& form) {
  if (!FileSystem::FileExists(form)) {
    builder.Action.LogError(u"File : ", form, u" - does not exist");
    Fail(u"Unable to determine namespace for resource file");
  }
  const Text& root = project.FormNamespace;
  if (auto name = FindFormClass(TFileReader::LoadFromFile(form), builder.Language, root)) return *name;
  builder.Action.LogWarning(u"Warning - unable to determine resource Namespace from file : ",
                            Path::Name(form));
  builder.Action.LogWarning(u"          using RootNamespace + FileName");
  const Text name = Path::ChangeExtension(Path::Name(form), {});
  return root.empty() ? name : Concat({root, u".", name});
}

}  // namespace

std::optional<Text> FindFormClass(const Text& source, const TManagedLanguage& language,
                                  const Text& rootNamespace) {
  constexpr TextView namespaceMark = u" namespace ", classMark = u" class ";
  Text space;
  for (const TextView line : SplitLines(source)) {
    const Text code = Concat({u" ", Trim(ReplaceAll(line, u"\t", u" "))});
    if (TextView(code).substr(1).starts_with(language.Comment)) continue;
    if (StartsText(code, namespaceMark)) {
      space = WordAt(TextView(code).substr(namespaceMark.size()));
    } else if (const size_t at = PosText(classMark, code);
               at > 0 && !(space.empty() && language.NeedsNamespace)) {
      Text name = WordAt(TextView(code).substr(at - 1 + classMark.size()));
      if (!space.empty()) name = Concat({space, u".", name});
      const bool hasRoot = language.FormsHaveRootName && !rootNamespace.empty();
      return hasRoot ? Concat({rootNamespace, u".", name}) : name;
    }
  }
  return std::nullopt;
}

namespace {

class TFileEmbedder {
public:
  TFileEmbedder(const TProjectBuilder& builder, const TManagedProject& project, TCompilation& job)
      : FBuilder(builder), FProject(project), FJob(job) {}

  void Embed(const TEmbeddedFile& file) {
    const Text &path = file.Path, &root = FJob.Options.RootNameSpace;
    const Text extension = LowerAscii(Path::Extension(path));
    if (!FileSystem::FileExists(path)) Fail(u"Error - File : ", path, u" - does not exist!");
    if (extension == u".resx")
      CompileResource(file);
    else if (extension == u".licx")
      FJob.Resources.push_back(CompileLicenses(FBuilder, FProject, path));
    else if (extension == u".res")
      AddWin32Resource(path);
    else if (extension == u".resources" || root.empty())
      FJob.Resources.push_back({path, {}});
    else
      FJob.Resources.push_back({path, ManifestName(root, path, FProject.Folder)});
  }

private:
  void CompileResource(const TEmbeddedFile& file) {
    const Text name = file.Form.empty() ? ManifestName(FJob.Options.RootNameSpace,
                                                       Path::ChangeExtension(file.Path, {}), FProject.Folder)
                                        : NameOfForm(FBuilder, FProject, file.Form);
    const Text output = Concat({FProject.IntermediateFolder, name, u".resources"});
    const int32_t exitCode = FBuilder.Run(FBuilder.ResourceCompiler(), FProject.Folder,
                                          {PathForProgram(file.Path), PathForProgram(output)});
    if (exitCode != 0) {
      FBuilder.Action.LogError(u"ResGen returned : ", IntToText(exitCode));
      Fail(u"Error compiling resource : ", file.Path);
    }
    FJob.Resources.push_back({output, {}});  // whose name tells where it belongs
  }

  void AddWin32Resource(const Text& path) const {
    Text& list = FJob.Options.Win32Resources;
    list = list.empty() ? path : Concat({list, u",", path});
  }

  const TProjectBuilder& FBuilder;
  const TManagedProject& FProject;
  TCompilation& FJob;
};

}  // namespace

void EmbedFiles(const TProjectBuilder& builder, const TManagedProject& project, TCompilation& job) {
  TFileEmbedder embedder(builder, project, job);
  for (const TEmbeddedFile& file : project.EmbeddedFiles) embedder.Embed(file);
}

}  // namespace Orvane::DotNet
