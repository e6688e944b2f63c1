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

Text CompilerIn(const Text& folder) {
  const Text path = Path::Join(folder, u"ecc32.exe");
  return FileSystem::FileExists(path) ? path : Text();
}

// The folder with EurekaLog's files for one IDE: since version 7 each IDE has its own.
Text FolderForIDE(const Text& eurekaLogFolder, int eurekaLog, TCompilerVersion version) {
  if (eurekaLog == 6) return Path::Join(eurekaLogFolder, u"Delphi");
  const int ide = CompilerOf(version).EurekaLogNumber;
  const TextView name = ide >= 8 ? u"Studio" : u"Delphi";
  return Path::Join(eurekaLogFolder, Concat({u"Packages\\", name, IntToText(ide)}));
}

// Up to version 7 it could also be installed into the IDE itself.
Text CompilerInIDE(TCompilerVersion version) {
  const Text root = ReadInstalled(Text(CompilerOf(version).RegistryKey), u"RootDir");
  return root.empty() ? Text() : CompilerIn(Path::Join(root, u"bin"));
}

}  // namespace

// C++ Builder compiles Delphi code, too: by what EurekaLog has for the Delphi of the same number. What it has
// for C++ Builder itself knows none of the switches.
Text FindEurekaLogCompiler(TCompilerVersion version) {
  if (IsCBuilder(version)) version = TCompilerVersion(int(version) - int(TCompilerVersion::BCB3));
  for (int eurekaLog : {8, 7, 6}) {
    const Text folder = EurekaLogFolder(eurekaLog);
    if (folder.empty()) continue;
    const Text compiler = CompilerIn(FolderForIDE(folder, eurekaLog, version));
    return compiler.empty() && eurekaLog < 8 ? CompilerInIDE(version) : compiler;
  }
  return {};
}

}  // namespace Orvane::Delphi
