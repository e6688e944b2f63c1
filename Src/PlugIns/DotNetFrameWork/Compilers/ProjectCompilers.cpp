#include "PlugIns/DotNetFrameWork/Compilers/ProjectCompilers.h"

#include "Core/Actions/ActionProcess.h"
#include "Core/Actions/ActionScript.h"
#include "Core/Actions/OtherLetters.h"
#include "Runtime/CommandLine.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Path.h"

namespace Orvane::DotNet {

static constexpr TextView ProjectScript = u"OnResolveProjectReference";

void TProjectCompilerAction::Describe(ClassBuilder<TProjectCompilerAction>& c) {
  using T = TProjectCompilerAction;
  c.Base<TPMManagedCompilerAction>();
  c.Published(u"ProjectFile", &T::FProjectFile);
  c.Published(u"ConfigName", &T::FConfigName);
  c.Published(u"LibLocations", &T::FLibLocations);
  c.Published(u"CFResGen", &T::FCFResGen);
  c.Required(u"Project File", u"Project file has not been set", &T::FProjectFile);
  c.Required(u"Configuration", u"The configuration to use has not been set", &T::FConfigName);
}

void TScriptedProjectCompilerAction::Describe(ClassBuilder<TScriptedProjectCompilerAction>& c) {
  c.Base<TProjectCompilerAction>();
  c.Event(ProjectScript,
          {{u"AssemblyName", u"String"}, {u"ResolvedAssemblyFilePath", u"String", Passing::InOut}});
}

// ---- A run ----

TCompilation TProjectCompilerAction::PrepareCompilation() {
  const TManagedProject project = ReadProject();
  TCompilation job{.Options = project.Options,
                   .Folder = TExpanded(project.Folder),
                   .Files = project.Sources,
                   .IsForDevices = project.IsForDevices};
  for (const Text& folder : {project.OutputFolder, project.IntermediateFolder})
    FileSystem::CreateDirectories(folder);
  const TProjectBuilder builder = GetBuilder(project);
  ResolveReferences(builder, project, job);
  EmbedFiles(builder, project, job);
  if (FCopyConfigFiles) CopyConfigFiles(*this, project);
  return job;
}

TManagedProject TProjectCompilerAction::ReadProject() const {
  const TExpanded file = ExpandRequired(u"ProjectFile", FProjectFile),
                  configuration = ExpandRequired(u"ConfigName", FConfigName);
  if (!FileSystem::FileExists(file.Value)) Fail(u"Project file does not exist : ", file, ButThereIs(file));
  return ReadManagedProject({.File = Path::Absolute(file.Value),
                             .Configuration = configuration.Value,
                             .Language = GetLanguage(),
                             .Options = {.LibLocations = FLibLocations, .SDKPath = FSDKPath}});
}

TProjectBuilder TProjectCompilerAction::GetBuilder(const TManagedProject& project) {
  const Text resGen = FindResGen();
  const bool isForDevices = project.IsForDevices;
  return {
      .Action = *this,
      .Language = GetLanguage(),
      .Run = [this](auto&... what) { return RunTool(what...); },
      .SDKTool =
          [this](TextView name) { return GetFramework()->GetToolPath(Text(name), ttSDK, GetArchitecture()); },
      .ResourceCompiler =
          [=, this] {
            if (!isForDevices) return resGen;
            const TExpanded own = Expand(u"CFResGen", FCFResGen).Changed(Trim);
            if (own.empty()) Fail(u"Compact Framework resource compiler not specified!");
            return own.Value;
          },
      .FindProject = [this](const Text& file) { return FindProject(file); },
      .DeviceFolder = isForDevices ? Path::WithSeparator(Expand(u"SDK Path", FSDKPath).Value) : Text(),
      .HasSearchPaths = !FLibLocations.empty()};
}

int32_t TProjectCompilerAction::RunTool(const Text& program, const Text& folder,
                                        const std::vector<Text>& arguments) {
  std::vector<Text> quoted;
  for (const Text& argument : arguments) quoted.push_back(QuoteArgument(argument));
  auto process = NewActionProcess();
  process->SetExecutable(program);
  process->SetStartDir(folder);
  process->SetParams(Join(quoted, u" "));
  const int32_t exitCode =
      RunForAction(*this, *process, [this](const Text& line, bool isError) { OnOutputLine(line, isError); });
  if (!CheckProcessCleanExit(*process)) Fail();
  return exitCode;
}

Text TProjectCompilerAction::FindResGen() const {
  const auto framework = GetFramework();
  if (!framework) Fail(u".NET Framework Version ", GetSDKVersion(), u" - not detected on this machine");
  const Text path = framework->GetToolPath(u"resgen.exe", ttSDK, GetArchitecture());
  if (framework->GetFolder(ttSDK, GetArchitecture()).empty() || !FileSystem::FileExists(path))
    Fail(u"SDK for .NET Framework ", framework->FrameWorkVersion, u" - not detected on this machine");
  return path;
}

// ---- The script that finds other projects ----

Text TProjectCompilerAction::FindProject(const Text& file) {
  TScriptCall call(*this, ProjectScript);
  if (!call) return file;
  call[u"AssemblyName"] = file;
  call[u"ResolvedAssemblyFilePath"] = file;
  call.Run();
  return call[u"ResolvedAssemblyFilePath"].ToText();
}

// ---- The languages ----

void TPMCSProjCompilerAction::Describe(ClassBuilder<TPMCSProjCompilerAction>& c) {
  using T = TPMCSProjCompilerAction;
  c.Base<TScriptedProjectCompilerAction>()
      .Title(u"Microsoft C# Project Compiler", u"ProjectFile")
      .HelpPage(2520, u"Plugins\\CSharpProjectCompiler.html");
  c.Published(u"CopyConfigFiles", &T::FCopyConfigFiles).Default();
  c.Published(u"SDKPath", &T::FSDKPath);
}

void TPMVBProjCompilerAction::Describe(ClassBuilder<TPMVBProjCompilerAction>& c) {
  using T = TPMVBProjCompilerAction;
  c.Base<TScriptedProjectCompilerAction>()
      .Title(u"Microsoft VB.Net Project Compiler", u"ProjectFile")
      .Keywords(u"Visual Basic")
      .HelpPage(2540, u"Plugins\\VBDotNetProjectCompiler.html");
  c.Published(u"CopyConfigFiles", &T::FCopyConfigFiles).Default();
  c.Published(u"SDKPath", &T::FSDKPath);
}

void TPMJSProjCompilerAction::Describe(ClassBuilder<TPMJSProjCompilerAction>& c) {
  c.Base<TProjectCompilerAction>()
      .Title(u"Microsoft J# Project Compiler", u"ProjectFile")
      .HelpPage(2560, u"Plugins\\JSharpProjectCompiler.html");
  c.Published(u"CopyConfigFiles", &TPMJSProjCompilerAction::FCopyConfigFiles).Default();
}

void TPMBorlandCSBuilderProjCompilerAction::Describe(ClassBuilder<TPMBorlandCSBuilderProjCompilerAction>& c) {
  c.Base<TProjectCompilerAction>()
      .Title(u"Build C# Builder Project", u"ProjectFile")
      .HelpPage(2570, u"Plugins\\BorlandCSBuilderProjCompiler.html");
  c.Published(u"SDKPath", &TPMBorlandCSBuilderProjCompilerAction::FSDKPath);
}

}  // namespace Orvane::DotNet
