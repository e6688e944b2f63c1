#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// Where the machine and the user keep things; paths without a separator at the end, and none is created here. The
// environment variable ORVANE_ROOT moves all of them below one folder.
namespace KnownFolders {
Text UserSettings();    // XDG_CONFIG_HOME, else ~/.config
Text UserDocuments();   // XDG_DOCUMENTS_DIR, else ~/Documents
Text UserRuntime();     // XDG_RUNTIME_DIR, else ~/.cache/run: what lives as long as its process, such as sockets
Text CommonSettings();  // application data that all users share: /var/lib
Text CommonDocuments();
Text CommonPrograms();  // files that programs share: /usr/share
Text Temporary();       // TMPDIR, else /tmp
Text SystemPrograms();  // /usr/bin
Text System();          // /usr
Text Engine();          // where the libraries of the engine are
Text Application();     // where the running program is
Text Installed(TextView name);  // what comes with the engine: beside the program, else beside the libraries
}  // namespace KnownFolders

}  // namespace Orvane
