#include "PlugIns/DelphiPackage/Resources/ResourceScript.h"

#include "Runtime/CommandLine.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Path.h"

namespace Orvane::Delphi {

Text PathInResourceScript(TextView path, TextView folder, bool hasEscapes) {
  if (FileSystem::FileExists(Path::Absolute(path, folder))) return PathForProgram(path);
  return hasEscapes ? ReplaceAll(path, u"\\", u"\\\\") : Text(path);
}

}  // namespace Orvane::Delphi
