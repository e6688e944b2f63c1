#pragma once

#include "PlugIns/DotNetFrameWork/Compilers/Projects/ManagedProject.h"

namespace Orvane::DotNet {

// What the steps before the compiler need of the action that builds a project.
struct TProjectBuilder {
  TPMAction& Action;  // whose log tells of them
  const TManagedLanguage& Language;
  // Runs a program in the folder, and returns its exit code.
  std::function<int32_t(const Text& program, const Text& folder, const std::vector<Text>& arguments)> Run;
  std::function<Text(TextView name)> SDKTool;         // its path; the file may be missing
  std::function<Text()> ResourceCompiler;             // fails the action when none is known
  std::function<Text(const Text& file)> FindProject;  // the assembly of another project, as a script knows it
  Text DeviceFolder;                                  // of the assemblies for small devices
  bool HasSearchPaths = false;                        // in which the compiler looks for references
};

// Each step adds what it has found or made to the compile, or fails the action.
void ResolveReferences(const TProjectBuilder& builder, const TManagedProject& project, TCompilation& job);
void EmbedFiles(const TProjectBuilder& builder, const TManagedProject& project, TCompilation& job);
// The compiled licences of the controls that a file lists.
TManagedResource CompileLicenses(const TProjectBuilder& builder, const TManagedProject& project,
                                 const Text& file);
void CopyConfigFiles(TPMAction& action, const TManagedProject& project);

// The full name of the first class in the source of a form; nothing when there is none.
std::optional<Text> FindFormClass(const Text& source, const TManagedLanguage& language,
                                  const Text& rootNamespace);

}  // namespace Orvane::DotNet
