#pragma once

#include "Core/Variables/Expanded.h"
#include "Runtime/Enumeration.h"

namespace Orvane::DotNet {

enum class TDotNetTarget { Exe, Lib, Module, WindowsExe };
inline void Describe(EnumBuilder<TDotNetTarget>& e) { e.Members(u"Exe Lib Module WindowsExe"); }
enum class TDotNetDebugOptions { DebugOff, DebugFull, DebugPDBOnly };
inline void Describe(EnumBuilder<TDotNetDebugOptions>& e) { e.Members(u"DebugOff DebugFull DebugPDBOnly"); }
enum class TDotNetWarningLevels { WarnOff, WarnLevel1, WarnLevel2, WarnLevel3, WarnLevel4 };
inline void Describe(EnumBuilder<TDotNetWarningLevels>& e) {
  e.Members(u"WarnOff WarnLevel1 WarnLevel2 WarnLevel3 WarnLevel4");
}
enum class TCSharpFileAlign { faDefault, fa512, fa1024, fa2048, fa4096, fa8192 };
inline void Describe(EnumBuilder<TCSharpFileAlign>& e) {
  e.Members(u"faDefault fa512 fa1024 fa2048 fa4096 fa8192");
}
enum class TVBDotNetOptionCompare { OptCompareBinary, OptCompareText };
inline void Describe(EnumBuilder<TVBDotNetOptionCompare>& e) {
  e.Members(u"OptCompareBinary OptCompareText");
}

// What an action or a project file says of a compile. References in the texts are still to be expanded.
// Languages pass over what they don't know.
struct TCompilerOptions {
  TDotNetTarget Target = TDotNetTarget::Lib;
  TDotNetDebugOptions Debug = TDotNetDebugOptions::DebugFull;
  bool NoLogo = false, OutputInUTF8 = false, Optimize = false, WarnAsError = false;
  Text OutputFile, BaseAddress, MainClass, CodePage;
  Text Defines, SupressWarnings, Modules, LibLocations, Icon, Win32Resources;  // lists
  Text RecurseDir, RecurseFiles;
  Text RootNameSpace, SDKPath;

  // C#, and the first one J# too
  TDotNetWarningLevels WarningLevel = TDotNetWarningLevels::WarnLevel4;
  TCSharpFileAlign FileAlign = TCSharpFileAlign::faDefault;
  Text DocFile;
  bool NoSTDLib = false, NoConfig = false, Checked = false, FullPaths = false;
  bool Incremental = false, CompileUnsafe = false;

  // VB.NET
  bool Verbose = false, Quiet = false, TargetCF = false, DelaySign = false, RemoveIntChecks = false;
  bool OptionExplicit = false, OptionStrict = false;
  TVBDotNetOptionCompare OptionCompare = TVBDotNetOptionCompare::OptCompareBinary;
  Text Imports, KeyContainer, KeyFile;

  // J#
  bool SecureScoping = false, DisableLangExt = false;
  std::vector<Text> PackageAssociations;  // "package=namespace"
  Text AdditionalOptions;                 // a line as the compiler reads it
};

// A file that goes into the output under this name; under its own when that is empty.
struct TManagedResource {
  Text File, Name;
};

// All that a compiler is told.
struct TCompilation {
  TCompilerOptions Options;
  TExpanded Folder;  // where it runs; with its separator
  std::vector<Text> Files, References;
  std::vector<TManagedResource> Resources, LinkedResources;
  bool IsForDevices = false;
  bool HoldsSecrets = false;  // in the lists
};

// The name under which a file becomes part of the output, in a project with a root namespace.
Text ManifestName(const Text& rootNamespace, const Text& file, const Text& projectFolder);

}  // namespace Orvane::DotNet
