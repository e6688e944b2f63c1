#include "Runtime/KnownFolders.h"

#include "Runtime/Environment.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Path.h"

#include <dlfcn.h>
#include <pwd.h>
#include <unistd.h>

namespace Orvane::KnownFolders {
namespace {

Text Home() {
  Text home = Environment::Get(u"HOME");
  if (!home.empty()) return home;
  passwd* user = getpwuid(getuid());  // asked only where nobody set a home: services, some cron jobs
  return user ? FromUtf8(user->pw_dir) : u"/";
}

Text Moved(TextView usual) {
  Text root = Environment::Get(u"ORVANE_ROOT");
  return root.empty() ? Text(usual) : Concat({root, usual});
}

// A folder of the user's: where a variable says, else below the home. A moved root wins over both.
Text OfUser(TextView variable, TextView belowHome) {
  Text root = Environment::Get(u"ORVANE_ROOT");
  if (!root.empty()) return Concat({root, u"/home/", belowHome});
  Text stated = Environment::Get(variable);
  return !stated.empty() && stated[0] == u'/' ? stated : Concat({Home(), u"/", belowHome});
}

}  // namespace

Text UserSettings() { return OfUser(u"XDG_CONFIG_HOME", u".config"); }
Text UserDocuments() { return OfUser(u"XDG_DOCUMENTS_DIR", u"Documents"); }
Text UserRuntime() { return OfUser(u"XDG_RUNTIME_DIR", u".cache/run"); }
Text CommonSettings() { return Moved(u"/var/lib"); }
Text CommonDocuments() { return Moved(u"/usr/share/doc"); }
Text CommonPrograms() { return Moved(u"/usr/share"); }
Text SystemPrograms() { return Moved(u"/usr/bin"); }
Text System() { return Moved(u"/usr"); }

Text Temporary() {
  if (Environment::Has(u"ORVANE_ROOT")) return Moved(u"/tmp");
  Text stated = Environment::Get(u"TMPDIR");
  return stated.empty() ? u"/tmp" : stated;
}

Text Engine() {
  Dl_info own;
  dladdr(reinterpret_cast<void*>(&Engine), &own);
  return Path::WithoutSeparator(Path::Folder(FileSystem::Canonical(FromUtf8(own.dli_fname))));
}

Text Application() { return Path::WithoutSeparator(Path::Folder(FileSystem::Canonical(u"/proc/self/exe"))); }

Text Installed(TextView name) {
  const Text ofProgram = Path::Join(Application(), name);
  return FileSystem::Find(ofProgram) ? ofProgram : Path::Join(Engine(), name);
}

}  // namespace Orvane::KnownFolders
