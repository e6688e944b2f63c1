#include "Core/Scripting/Files/FileSystemObject.h"

#include "Core/Scripting/Files/FileTrees.h"
#include "Core/Scripting/Files/FolderItems.h"
#include "Core/Scripting/ScriptingService.h"
#include "Core/Utils/Files/PathUtils.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Guid.h"
#include "Runtime/KnownFolders.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"
#include "Runtime/VersionResource.h"

#include <cerrno>

namespace Orvane {
namespace {

Text WithoutExtension(const Text& path) { return Path::ChangeExtension(Path::Name(path), {}); }

Text ExtensionName(const Text& path) {
  const Text extension = Path::Extension(path);
  return extension.empty() ? extension : extension.substr(1);
}

// The version of a program for Windows; empty for other files.
Text FileVersion(const Text& path) {
  const auto resource = ReadVersionResource(path);
  if (!resource || !resource->Fixed) return {};
  std::vector<Text> numbers;
  for (uint16_t number : resource->Fixed->FileVersion) numbers.push_back(IntToText(number));
  return Join(numbers, u".");
}

Ref<TScriptFile> GetFile(const Text& path) {
  if (FileSystem::FileExists(path)) return Make<TScriptFile>(path);
  throw EOSError(ENOENT, Concat({u"Cannot open file \"", path, u"\""}));
}

Ref<TScriptFolder> GetFolder(const Text& path) {
  if (FileSystem::DirectoryExists(path)) return Make<TScriptFolder>(path);
  throw EOSError(ENOENT, Concat({u"Cannot open folder \"", path, u"\""}));
}

Ref<TScriptFolder> GetSpecialFolder(int32_t number) {
  switch (number) {
    case 0: return GetFolder(KnownFolders::System());
    case 1: return GetFolder(KnownFolders::SystemPrograms());
    case 2: return GetFolder(TPathUtils::GetTemporaryPath());
    default: throw EArgumentException(u"The special folders have the numbers 0, 1 and 2");
  }
}

// The files that a mask finds go into the target folder, even without a separator at its end.
Text TargetOf(const Text& source, const Text& target) {
  return source.find_first_of(u"*?") == Text::npos ? target : Path::WithSeparator(target);
}

class TFileSystemObject : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TFileSystemObject>& c) {
    DescribePaths(c);
    DescribeFiles(c);
    DescribeFolders(c);
  }

private:
  using Builder = ClassBuilder<TFileSystemObject>;
  using Flag = std::optional<bool>;
  using Number = std::optional<int32_t>;

  static void DescribePaths(Builder& c) {
    c.Function(u"BuildPath", +[](const Text& folder, const Text& name) { return Path::Join(folder, name); });
    c.Function(u"GetAbsolutePathName", +[](const Text& path) { return Path::Absolute(path); });
    c.Function(u"GetBaseName", &WithoutExtension).Function(u"GetExtensionName", &ExtensionName);
    c.Function(u"GetFileName", +[](const Text& path) { return Path::Name(Path::WithoutSeparator(path)); });
    c.Function(u"GetDriveName", +[](const Text& path) { return Path::Drive(path); });
    c.Function(u"GetParentFolderName", +[](const Text& path) {
      return Path::WithoutSeparator(Path::Folder(Path::WithoutSeparator(path)));
    });
    c.Function(u"GetTempName", +[] { return Concat({u"rad", NewGUIDString().substr(1, 8), u".tmp"}); });
  }

  static void DescribeFiles(Builder& c) {
    c.Function(u"FileExists", +[](const Text& path) { return FileSystem::FileExists(path); });
    c.Function(u"GetFile", &GetFile).Function(u"GetFileVersion", &FileVersion);
    c.Function(u"CopyFile", +[](const Text& source, const Text& target, Flag replaces) {
      for (const Text& file : FileTrees::FindFiles(source))
        FileTrees::CopyFile(file, TargetOf(source, target), replaces.value_or(true));
    });
    c.Function(
        u"MoveFile", +[](const Text& source, const Text& target) {
          for (const Text& file : FileTrees::FindFiles(source))
            FileTrees::MoveFile(file, TargetOf(source, target));
        });
    c.Function(u"DeleteFile", +[](const Text& path, Flag force) {
      for (const Text& file : FileTrees::FindFiles(path)) FileTrees::DeleteFile(file, force.value_or(false));
    });
    c.Function(u"CreateTextFile", &FileTrees::CreateTextFile);
    c.Function(u"OpenTextFile", +[](const Text& path, Number mode, Flag create, Number format) {
      return TScriptTextStream::Open(path, mode, create, format);
    });
  }

  static void DescribeFolders(Builder& c) {
    c.Function(u"FolderExists", +[](const Text& path) { return FileSystem::DirectoryExists(path); });
    c.Function(u"GetFolder", &GetFolder).Function(u"GetSpecialFolder", &GetSpecialFolder);
    c.Function(u"CreateFolder",
               +[](const Text& path) { return Make<TScriptFolder>(FileTrees::CreateFolder(path)); });
    c.Function(u"CopyFolder", +[](const Text& source, const Text& target, Flag replaces) {
      for (const Text& folder : FileTrees::FindFolders(source))
        FileTrees::CopyFolder(folder, TargetOf(source, target), replaces.value_or(true));
    });
    c.Function(u"MoveFolder", +[](const Text& source, const Text& target) {
      for (const Text& folder : FileTrees::FindFolders(source))
        FileTrees::MoveFolder(folder, TargetOf(source, target));
    });
    c.Function(u"DeleteFolder", +[](const Text& path, Flag force) {
      for (const Text& folder : FileTrees::FindFolders(path))
        FileTrees::DeleteFolder(folder, force.value_or(false));
    });
  }
};

}  // namespace

void RegisterFileComponents() {
  DescribeClasses<TFileSystemObject, TScriptTextStream, TScriptFile, TScriptFolder,
                  TScriptFolderItems<TScriptFile>, TScriptFolderItems<TScriptFolder>, TScriptFileReader>();
  auto& service = CoreScriptingService();
  service.RegisterComponent(u"Scripting.FileSystemObject", [] { return Make<TFileSystemObject>(); });
  service.RegisterComponent(u"PM80ActionCtx.FileReaderImpl", [] { return Make<TScriptFileReader>(); });
}

}  // namespace Orvane
