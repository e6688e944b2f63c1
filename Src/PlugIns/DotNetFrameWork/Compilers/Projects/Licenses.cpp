#include "PlugIns/DotNetFrameWork/Compilers/Projects/BuildSteps.h"

#include "Core/Utils/Files/FileReader.h"
#include "Runtime/CommandLine.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Finally.h"
#include "Runtime/Path.h"

namespace Orvane::DotNet {
namespace {

// A line names a class and its assembly: "Vendor.Grid, Vendor.Controls, Version=1.0.0.0". Gives the
// file of the latter.
Text ModuleOfLicense(TPMAction& action, const TManagedProject& project, TextView line) {
  action.LogInfo(u"Processing License string : ", line);
  const std::vector<Text> parts = Split(line, u',');
  const Text license = Concat({project.OutputFolder, Trim(parts[0]), u".lic"});
  if (!FileSystem::FileExists(license)) {
    action.LogWarning(u"Warning : Unable to locate Lic file : ", license);
    action.LogWarning(
        u"Lic files need to be copied to the Bin\\<ConfigName> folder otherwise the license compiler will "
        u"not find them!");
    action.LogWarning(u"If the control does not use .lic files then ignore this warning.");
  }
  return parts.size() < 2 ? Text() : Concat({Trim(parts[1]), u".dll"});
}

}  // namespace

// The tool looks for assemblies and licences beside itself, so a copy of it runs in the output folder.
TManagedResource CompileLicenses(const TProjectBuilder& builder, const TManagedProject& project,
                                 const Text& file) {
  const Text tool = builder.SDKTool(u"lc.exe"), copy = project.OutputFolder + u"lc.exe";
  if (!FileSystem::FileExists(tool))
    Fail(u"Error compiling licenses file : License Compiler not found at : ", tool);
  TPMAction& action = builder.Action;
  action.LogInfo(u"Processing Licenses file : ", file);
  std::vector<Text> arguments = {u"/target:" + project.AssemblyFile, u"/complist:" + PathForProgram(file)};
  const Text list = TFileReader::LoadFromFile(file);
  for (const TextView line : SplitLines(list)) {
    const Text module = Trim(line).empty() ? Text() : ModuleOfLicense(action, project, line);
    if (module.empty()) continue;
    action.LogInfo(u"Adding Module : ", module);
    arguments.push_back(u"/i:" + module);
  }
  arguments.push_back(u"/outdir:" + PathForProgram(Path::WithoutSeparator(project.IntermediateFolder)));
  const Finally cleanUp([&] {
    try {
      if (FileSystem::FileExists(copy)) FileSystem::DeleteFile(copy, TReadOnlyFiles::Yield);
    } catch (const Exception& error) {
      action.LogWarning(error.Message());
    }
  });
  FileSystem::Copy(tool, copy);
  if (builder.Run(copy, project.OutputFolder, arguments) != 0)
    Fail(u"Error compiling licenses file : ", file);
  return {Concat({project.IntermediateFolder, project.AssemblyFile, u".licenses"}), {}};
}

}  // namespace Orvane::DotNet
