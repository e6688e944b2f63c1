#pragma once

#include "PlugIns/DotNetFrameWork/Compilers/Language.h"
#include "Runtime/Xml.h"

namespace Orvane::DotNet {

// What a project needs besides its sources. What the project file leaves out is empty.
struct TProjectReference {
  Text Name;     // of another project, or of a type library
  Text Project;  // its identifier
  Text AssemblyName;
  Text FolderKey, HintPath;                       // where the assembly may be
  bool IsPrivate = false;                         // a copy lies beside the output
  Text WrapperTool;                               // that makes an assembly of a type library
  Text Guid, MajorVersion, MinorVersion, Locale;  // of that library
};

struct TEmbeddedFile {
  Text Path;
  Text Form;  // the source of the form that it belongs to
};

// Any project file once it is read. Folders have their separator, and all paths are absolute.
struct TManagedProject {
  Text Folder, OutputFolder, IntermediateFolder;
  Text AssemblyFile;   // "app.exe"
  Text KeyFile;        // signs assemblies that are made of type libraries
  Text FormNamespace;  // where the classes of forms are
  TCompilerOptions Options;
  bool IsForDevices = false;
  std::vector<TProjectReference> References;
  std::vector<Text> Sources;
  std::vector<TEmbeddedFile> EmbeddedFiles;
};

struct TProjectRequest {
  Text File, Configuration;
  const TManagedLanguage& Language;
  TCompilerOptions Options = {};  // that the project doesn't decide
  bool IsForDevices() const;
};

// Fails the action when the file isn't such a project, or lacks the configuration.
TManagedProject ReadManagedProject(const TProjectRequest& request);
// Empty when the file can't be read.
std::vector<Text> ConfigurationsOf(const Text& file, const TManagedLanguage& language);

// Reading a format, which its extension chooses.
TManagedProject ReadVisualStudioProject(const TProjectRequest& request);
std::vector<Text> VisualStudioConfigurations(const Text& file, const TManagedLanguage& language);
TManagedProject ReadCSharpBuilderProject(const TProjectRequest& request);
std::vector<Text> CSharpBuilderConfigurations(const Text& file);

// ---- What the formats share ----

[[noreturn]] void FailToParse(const Text& file, const TXmlDocument& document);
Text FolderIn(const TManagedProject& project, const Text& name);  // its own, when the name is empty
// Sets the output folder and the assembly in it, which has the name of the project unless the options name
// it.
void SetOutput(TManagedProject& project, const Text& folder, const Text& projectFile);
// The element of that name, ignoring case; nothing when there is none.
TXmlNode ElementNamed(const std::vector<TXmlNode>& elements, TextView name);
std::vector<Text> NamesOf(const std::vector<TXmlNode>& elements);

}  // namespace Orvane::DotNet
