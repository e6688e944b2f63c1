#include "PlugIns/DotNetFrameWork/Compilers/Projects/ManagedProject.h"

#include "Core/Utils/Files/FileReader.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Path.h"

#include <algorithm>

namespace Orvane::DotNet {
namespace {

// "&quot;", "&#10;"; only the part behind the ampersand.
bool IsEntity(TextView text) {
  const size_t end = text.substr(0, 10).find(u';');
  if (end == TextView::npos || end == 0) return false;
  const TextView name = text.substr(0, end);
  constexpr TextView names[] = {u"amp", u"lt", u"gt", u"quot", u"apos"};
  return name[0] == u'#' || std::ranges::find(names, name) != std::end(names);
}

// These projects may hold ampersands that XML doesn't allow.
Text EscapeAmpersands(TextView xml) {
  Text escaped;
  for (size_t i = 0; i < xml.size(); i++) {
    escaped += xml[i];
    if (xml[i] == u'&' && !IsEntity(xml.substr(i + 1))) escaped += u"amp;";
  }
  return escaped;
}

bool ParseVisualStudioProject(TXmlDocument& document, const Text& file) {
  return document.LoadText(EscapeAmpersands(TFileReader::LoadFromFile(file)));
}

// "Debug|.NET" has the folder "Debug", and "Debug|Smart Device" has "Smart Device\Debug".
Text FolderOfConfiguration(const Text& name, bool isForDevices) {
  const size_t separator = name.find(u'|');
  if (separator == Text::npos) return name;
  const Text plain = name.substr(0, separator), platform = name.substr(separator + 1);
  return platform == (isForDevices ? u"Pocket PC" : u".NET") ? plain : Concat({platform, u"\\", plain});
}

class TVisualStudioReader {
public:
  explicit TVisualStudioReader(const TProjectRequest& request) : FRequest(request) {
    FProject.Options = request.Options;
    FProject.Folder = Path::Folder(Path::Absolute(request.File));
  }

  TManagedProject Read() {
    TXmlDocument document;
    if (!ParseVisualStudioProject(document, FRequest.File)) FailToParse(FRequest.File, document);
    const TXmlNode language = FindLanguage(document.Root()), build = language.Child(u"Build");
    const TXmlNode settings = build.Child(u"Settings");
    if (!settings) Fail(u"Unable to find Settings node in project document");
    ReadConfiguration(settings);
    ReadImports(build);
    ReadReferences(build, settings.Child(u"Platform").GetAttribute(u"Name"));
    ReadFiles(language.Child(u"Files").Child(u"Include").Elements(u"File"));
    return std::move(FProject);
  }

private:
  TXmlNode FindLanguage(const TXmlNode& root) const {
    const TManagedLanguage& language = FRequest.Language;
    const TXmlNode element = root.Child(FRequest.IsForDevices() ? language.DeviceElement : language.Element);
    if (element.HasAttribute(u"SchemaVersion")) return element;
    if (root.LocalName() == u"Project")  // the latest have no namespace
      Fail(FRequest.File,
           u" is a Visual Studio 2005 project file (MSBuild.) It needs to be compiled with the MSBuild "
           u"action.");
    Fail(u"Invalid Visual Studio Project Version");
  }

  Text InFolder(const Text& path) const { return Path::Absolute(path, FProject.Folder); }

  void ReadConfiguration(const TXmlNode& settings) {
    const auto configurations = settings.Elements(u"Config");
    if (configurations.empty()) Fail(u"Unable to load Config Nodes in project document");
    const TXmlNode configuration = ElementNamed(configurations, FRequest.Configuration);
    if (!configuration) Fail(u"Configuration : ", FRequest.Configuration, u" - not found in project file");
    // No setting is in both.
    const auto valueOf = [&](TextView name) {
      return configuration.GetAttribute(name, settings.GetAttribute(name));
    };
    const bool isForDevices = FProject.IsForDevices = FRequest.IsForDevices();
    FRequest.Language.ReadOptions(FProject.Options, valueOf, isForDevices);
    const bool isLibrary = SameText(valueOf(u"OutputType"), u"Library");
    FProject.AssemblyFile = Concat({valueOf(u"AssemblyName"), isLibrary ? u".dll" : u".exe"});
    FProject.FormNamespace = valueOf(u"RootNamespace");
    FProject.KeyFile = InFolder(valueOf(u"AssemblyOriginatorKeyFile"));
    SetOutput(FProject, valueOf(u"OutputPath"), FRequest.File);
    FProject.IntermediateFolder =
        FolderIn(FProject, u"obj\\" + FolderOfConfiguration(FRequest.Configuration, isForDevices));
  }

  void ReadImports(const TXmlNode& build) {
    std::vector<Text> namespaces;
    for (const TXmlNode& import : build.Child(u"Imports").Elements(u"Import"))
      namespaces.push_back(import.GetAttribute(u"Namespace"));
    if (namespaces.empty() && FRequest.Language.NeedsImports) Fail(u"Error loading compiler setttings!");
    FProject.Options.Imports = Join(namespaces, u",");
  }

  void ReadReferences(const TXmlNode& build, const Text& platform) {
    for (const TXmlNode& element : build.Child(u"References").Elements(u"Reference")) {
      const auto is = [&](TextView name) { return element.GetAttribute(name); };
      if (!platform.empty() && element.HasAttribute(u"Platform") && is(u"Platform") != platform) continue;
      FProject.References.push_back({.Name = is(u"Name"),
                                     .Project = is(u"Project"),
                                     .AssemblyName = is(u"AssemblyName"),
                                     .FolderKey = is(u"AssemblyFolderKey"),
                                     .HintPath = InFolder(is(u"HintPath")),
                                     .IsPrivate = is(u"Private") == u"True",
                                     .WrapperTool = LowerAscii(is(u"WrapperTool")),
                                     .Guid = is(u"Guid"),
                                     .MajorVersion = is(u"VersionMajor"),
                                     .MinorVersion = is(u"VersionMinor"),
                                     .Locale = is(u"Lcid")});
    }
  }

  void ReadFiles(const std::vector<TXmlNode>& files) {
    if (files.empty()) Fail(u"No Files to compile!");
    for (const TXmlNode& file : files) {
      const Text path = InFolder(file.GetAttribute(u"Link", file.GetAttribute(u"RelPath")));
      const Text use = file.GetAttribute(u"BuildAction"), form = file.GetAttribute(u"DependentUpon");
      if (use == u"Compile")
        FProject.Sources.push_back(path);
      else if (use == u"EmbeddedResource")
        FProject.EmbeddedFiles.push_back(
            {path, form.empty() ? Text() : Path::Absolute(form, Path::Folder(path))});
    }
  }

  const TProjectRequest& FRequest;
  TManagedProject FProject;
};

}  // namespace

TManagedProject ReadVisualStudioProject(const TProjectRequest& request) {
  return TVisualStudioReader(request).Read();
}

std::vector<Text> VisualStudioConfigurations(const Text& file, const TManagedLanguage& language) {
  TXmlDocument document;
  if (!FileSystem::FileExists(file) || !ParseVisualStudioProject(document, file)) return {};
  const bool isForDevices = TProjectRequest{file, {}, language}.IsForDevices();
  return NamesOf(document.Root()
                     .Child(isForDevices ? language.DeviceElement : language.Element)
                     .Child(u"Build")
                     .Child(u"Settings")
                     .Elements(u"Config"));
}

}  // namespace Orvane::DotNet
