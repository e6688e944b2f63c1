#pragma once

#include "Runtime/Enumeration.h"

namespace Orvane::Delphi {

// In the order of their release, Delphi after C++ Builder: what holds from some version on holds for all after it.
// Projects store the names, and scripts the numbers.
enum class TCompilerVersion {
  Delphi3, Delphi4, Delphi5, Delphi6, Delphi7,
  BCB3, BCB4, BCB5, BCB6, BCB7,
  Delphi2005, Delphi2006, Delphi2007, Delphi2009, Delphi2010,
  DelphiXE, DelphiXE2, DelphiXE3, DelphiXE4, DelphiXE5, DelphiXE6, DelphiXE7, DelphiXE8,
  Delphi10Seattle, Delphi10Berlin, Delphi10Tokyo, Delphi10_3, Delphi10_4, Delphi11, Delphi12, Delphi13
};
inline void Describe(EnumBuilder<TCompilerVersion>& e) {
  e.Members(u"Delphi3 Delphi4 Delphi5 Delphi6 Delphi7 BCB3 BCB4 BCB5 BCB6 BCB7 "
            u"Delphi2005 Delphi2006 Delphi2007 Delphi2009 Delphi2010 "
            u"DelphiXE DelphiXE2 DelphiXE3 DelphiXE4 DelphiXE5 DelphiXE6 DelphiXE7 DelphiXE8 "
            u"Delphi10Seattle Delphi10Berlin Delphi10Tokyo Delphi10_3 Delphi10_4 Delphi11 Delphi12 Delphi13");
}

enum class TPlatform { Win32, Win64, Win64x, OSX32, Linux64, OSX64, OSXARM64 };
inline void Describe(EnumBuilder<TPlatform>& e) {
  e.Members(u"Win32 Win64 Win64x OSX32 Linux64 OSX64 OSXARM64");
}
inline Text PlatformToString(TPlatform platform) { return EnumInfo::Of<TPlatform>().NameOf(int64_t(platform)); }

enum class TFrameWorkType { None, VCL, FMX };
inline void Describe(EnumBuilder<TFrameWorkType>& e) { e.Members(u"None VCL FMX"); }

// What sets one compiler version apart from the others.
struct TCompiler {
  TextView Title;           // "Delphi 10.4 Sydney"
  TextView IDEVersion;      // "21.0", as the folders of the IDE have it; empty for C++ Builder
  TextView RegistryKey;     // of the IDE, below a root; empty for one that has none
  TextView VariablePrefix;  // "DELPHI10SYDNEY", which the names of its system variables begin with
  TextView PackageManagerName;  // "10.4"; empty before Delphi XE2
  int EurekaLogNumber;
  std::initializer_list<TPlatform> Platforms;  // in the order in which lists show them
};
const TCompiler& CompilerOf(TCompilerVersion version);  // raises for what is no version

inline bool IsCBuilder(TCompilerVersion version) {
  return version >= TCompilerVersion::BCB3 && version <= TCompilerVersion::BCB7;
}

// The variables that say where the compilers are: "DELPHI7", "DELPHI12WIN64_x64", "DELPHI12_BRCC32". Platforms
// count from Delphi XE2 on, and compilers that are 64-bit programs themselves from Delphi 12 on.
Text CompilerVariable(TCompilerVersion version, TPlatform platform, bool is64bit);
Text ResourceCompilerVariable(TCompilerVersion version);

// Folders of an installed IDE, which its user may have moved.
Text GetCatalogRepositoryPath(TCompilerVersion version);
Text GetCatalogRepositoryAllUsersPath(TCompilerVersion version);
Text GetPlatformSDKsDIR(TCompilerVersion version);

// The unit scopes that the IDE gives a new project, each with ";" behind it. Older versions know no scopes.
Text GetNamespacePrefixes(TCompilerVersion version, TPlatform platform, TFrameWorkType framework);

}  // namespace Orvane::Delphi
