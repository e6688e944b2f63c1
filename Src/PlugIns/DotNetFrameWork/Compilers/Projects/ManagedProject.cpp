#include "PlugIns/DotNetFrameWork/Compilers/Projects/ManagedProject.h"

#include "Runtime/NameSearch.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

namespace Orvane::DotNet {
namespace {

bool IsCSharpBuilderProject(const Text& file) { return SameText(Path::Extension(file), u".bdsproj"); }

}  // namespace

bool TProjectRequest::IsForDevices() const {
  return !Language.DeviceExtension.empty() && SameText(Path::Extension(File), Language.DeviceExtension);
}

TManagedProject ReadManagedProject(const TProjectRequest& request) {
  return IsCSharpBuilderProject(request.File) ? ReadCSharpBuilderProject(request)
                                              : ReadVisualStudioProject(request);
}

std::vector<Text> ConfigurationsOf(const Text& file, const TManagedLanguage& language) {
  return IsCSharpBuilderProject(file) ? CSharpBuilderConfigurations(file)
                                      : VisualStudioConfigurations(file, language);
}

void FailToParse(const Text& file, const TXmlDocument& document) {
  const TXmlError& error = document.GetParseError();
  Fail(u"Error Loading Project File : ", file, CrLf, u"Reason : ", error.Reason, CrLf, u"Line   : ",
       IntToText(error.Line));
}

Text FolderIn(const TManagedProject& project, const Text& name) {
  return name.empty() ? project.Folder : Path::WithSeparator(Path::Absolute(name, project.Folder));
}

void SetOutput(TManagedProject& project, const Text& folder, const Text& projectFile) {
  project.OutputFolder = FolderIn(project, folder);
  TCompilerOptions& options = project.Options;
  const bool isProgram = options.Target == TDotNetTarget::Exe || options.Target == TDotNetTarget::WindowsExe;
  const Text name =
      options.OutputFile.empty() ? Path::ChangeExtension(Path::Name(projectFile), {}) : options.OutputFile;
  options.OutputFile = Concat({project.OutputFolder, name, isProgram ? u".exe" : u".dll"});
}

TXmlNode ElementNamed(const std::vector<TXmlNode>& elements, TextView name) {
  const int32_t index =
      IndexOfNamed(elements, name, [](const TXmlNode& element) { return element.GetAttribute(u"Name"); });
  return index < 0 ? TXmlNode() : elements[size_t(index)];
}

std::vector<Text> NamesOf(const std::vector<TXmlNode>& elements) {
  std::vector<Text> names;
  for (const TXmlNode& element : elements) names.push_back(element.GetAttribute(u"Name"));
  return names;
}

}  // namespace Orvane::DotNet
