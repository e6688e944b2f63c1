#include "PlugIns/DotNetFrameWork/Compilers/Projects/ManagedProject.h"

#include "Runtime/FileSystem.h"
#include "Runtime/NameSearch.h"
#include "Runtime/Path.h"

#include <algorithm>

namespace Orvane::DotNet {
namespace {

using B = TCompilerOptions;

constexpr TOptionSource CSharpBuilderOptions[] = {
    {.Name = u"Incremental", .IsOn = &B::Incremental},
    {.Name = u"DocumentationFile", .Value = &B::DocFile},
    {.Name = u"DefaultNamespace", .Value = &B::RootNameSpace},
    {.Name = u"Optimization", .IsOn = &B::Optimize},
    {.Name = u"Overflow", .IsOn = &B::Checked},
    {.Name = u"ivUnsafe", .IsOn = &B::CompileUnsafe},
    {.Name = u"WarningAsError", .IsOn = &B::WarnAsError},
    {.Name = u"Defines", .Value = &B::Defines},
    {.Name = u"TargetName", .Value = &B::OutputFile},
    {.Name = u"Main", .Value = &B::MainClass},
};

TXmlNode OptionSetsOf(const TXmlDocument& document) {
  return document.Root().Child(u"CSharp.Personality").Child(u"Options");
}

// <Options><Options Name="Main">App</Options></Options>
Text OptionOf(const TXmlNode& optionSet, TextView name) {
  for (const TXmlNode& group : optionSet.Elements(u"Options"))
    for (const TXmlNode& option : group.Elements(u"Options"))
      if (option.GetAttribute(u"Name") == name) return option.GetText();
  return {};
}

void ReadOptionSet(TManagedProject& project, const TXmlNode& optionSet, const Text& projectFile) {
  constexpr TextView targets[] = {u"Console", u"Assembly", u"Module", u"Windows"};
  const auto valueOf = [&](TextView name) { return OptionOf(optionSet, name); };
  ReadOptionTable(project.Options, CSharpBuilderOptions, valueOf);
  project.FormNamespace = project.Options.RootNameSpace;
  ReadTarget(project.Options, valueOf(u"TargetType"), targets);
  project.Options.WarningLevel = WarningLevelOf(valueOf(u"Warning"));
  project.Options.Debug = DebugOptionOf(optionSet.GetAttribute(u"DebugInformation"));
  project.Options.BaseAddress = optionSet.GetAttribute(u"BaseAddress");
  SetOutput(project, valueOf(u"OutputDirectory"), projectFile);
}

bool IsPicture(TextView container) {
  constexpr TextView kinds[] = {u"jpg", u"jpeg", u"bmp", u"gif", u"png", u"icon", u"cur", u"dib"};
  return IsOneOf(container, kinds);
}

void AddProjectFile(TManagedProject& project, const TXmlNode& file) {
  const Text container = file.GetAttribute(u"ContainerId"), name = file.GetAttribute(u"FileName"),
             form = file.GetAttribute(u"Parent");
  const Text path = Path::Absolute(name, project.Folder);
  if (container == u"CSharpCompiler")
    project.Sources.push_back(path);
  else if (container == u"DotNetAssemblyCompiler")
    project.References.push_back({.AssemblyName = name});
  else if (container == u"ResXCompiler" || IsPicture(container))
    project.EmbeddedFiles.push_back({path, Path::Absolute(form, project.Folder)});
}

}  // namespace

TManagedProject ReadCSharpBuilderProject(const TProjectRequest& request) {
  TXmlDocument document;
  if (!document.LoadFile(request.File)) FailToParse(request.File, document);
  const TXmlNode options = OptionSetsOf(document);
  if (!options) Fail(u"Unable to find Settings node in project document");
  const auto optionSets = options.Elements(u"OptionsSet");
  if (optionSets.empty()) Fail(u"Unable to load Config Nodes in project document");
  const TXmlNode optionSet = ElementNamed(optionSets, request.Configuration);
  if (!optionSet) Fail(u"OptionSet : ", request.Configuration, u" - not found in project file");

  TManagedProject project{.Folder = Path::Folder(Path::Absolute(request.File)), .Options = request.Options};
  ReadOptionSet(project, optionSet, request.File);
  project.IntermediateFolder = FolderIn(project, u"obj\\" + request.Configuration);
  const auto files = document.Root().Child(u"CSharp.Personality").Child(u"FileList").Elements(u"File");
  if (files.empty()) Fail(u"No Files to compile!");
  for (const TXmlNode& file : files) AddProjectFile(project, file);
  return project;
}

std::vector<Text> CSharpBuilderConfigurations(const Text& file) {
  TXmlDocument document;
  if (!FileSystem::FileExists(file) || !document.LoadFile(file)) return {};
  return NamesOf(OptionSetsOf(document).Elements(u"OptionsSet"));
}

}  // namespace Orvane::DotNet
