#include "PlugIns/DelphiPackage/IDE/EurekaLog.h"

#include "PlugIns/DelphiPackage/IDE/InstalledTools.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

namespace Orvane::Delphi {
namespace {

// A user may have installed it for himself alone.
Text ReadInstalled(const Text& key, TextView name) {
  const Text own = TRegistryKey(TRegistryRoot::HKEY_CURRENT_USER, key).ReadText(name);
  return own.empty() ? InstalledToolKey(key).ReadText(name) : own;
}

// Empty unless it is really there.
Text EurekaLogFolder(int eurekaLog) {
  const bool isOld = eurekaLog == 6;
  const Text key =
      isOld ? u"Software\\EurekaLog" : Concat({u"Software\\EurekaLab\\EurekaLog\\", IntToText(eurekaLog), u".0"});
  const Text folder = ReadInstalled(key, u"AppDir");
  const bool isThere =
      !folder.empty() && FileSystem::FileExists(Path::Join(folder, isOld ? u"process.exe" : u"Bin/process.exe"));
  return isThere ? folder : Text();
}

Text CompilerIn(const Text& folder, TCompilerVersion version) {
  for (TextView name : {u"emake.exe", u"ecc32.exe"}) {
    const bool fits = IsCBuilder(version) || name == u"ecc32.exe";
    if (const Text path = Path::Join(folder, name); fits && FileSystem::FileExists(path)) return path;
  }
  return {};
}

// Where it keeps what belongs to one IDE: since version 7 there is a folder for each of them.
Text FolderForIDE(const Text& eurekaLogFolder, int eurekaLog, TCompilerVersion version) {
  const bool isOld = eurekaLog == 6;
  const int ide = CompilerOf(version).EurekaLogNumber;
  const Text packages = isOld ? eurekaLogFolder : Path::Join(eurekaLogFolder, u"Packages");
  const Text number = isOld ? Text() : IntToText(ide);
  if (!isOld && ide >= 8) return Path::Join(packages, u"Studio" + number);
  const Text ofCBuilder = Path::Join(packages, (isOld ? u"Cbuilder" : u"CBuilder") + number);
  if (IsCBuilder(version) && FileSystem::DirectoryExists(ofCBuilder)) return ofCBuilder;
  return Path::Join(packages, u"Delphi" + number);
}

// Up to version 7 it could also be installed into the IDE itself.
Text CompilerInIDE(TCompilerVersion version) {
  const Text key(CompilerOf(version).RegistryKey);
  const Text root = key.empty() ? Text() : ReadInstalled(key, u"RootDir");
  return root.empty() ? Text() : CompilerIn(Path::Join(root, u"bin"), version);
}

}  // namespace

Text FindEurekaLogCompiler(TCompilerVersion version) {
  for (int eurekaLog : {8, 7, 6}) {
    const Text folder = EurekaLogFolder(eurekaLog);
    if (folder.empty()) continue;
    const Text compiler = CompilerIn(FolderForIDE(folder, eurekaLog, version), version);
    return compiler.empty() && eurekaLog < 8 ? CompilerInIDE(version) : compiler;
  }
  return {};
}

}  // namespace Orvane::Delphi
