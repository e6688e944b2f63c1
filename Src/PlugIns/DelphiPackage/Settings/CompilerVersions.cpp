#include "PlugIns/DelphiPackage/Settings/CompilerVersions.h"

#include "Core/Utils/Files/PathUtils.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"
#include "Runtime/Registry.h"

#include <iterator>

namespace Orvane::Delphi {

using enum TPlatform;

static constexpr TCompiler Compilers[] = {
    {u"Delphi 3", u"3.0", u"Software\\Borland\\Delphi\\3.0", u"DELPHI3", u"", 3, {Win32}},
    {u"Delphi 4", u"4.0", u"Software\\Borland\\Delphi\\4.0", u"DELPHI4", u"", 4, {Win32}},
    {u"Delphi 5", u"5.0", u"Software\\Borland\\Delphi\\5.0", u"DELPHI5", u"", 5, {Win32}},
    {u"Delphi 6", u"6.0", u"Software\\Borland\\Delphi\\6.0", u"DELPHI6", u"", 6, {Win32}},
    {u"Delphi 7", u"7.0", u"Software\\Borland\\Delphi\\7.0", u"DELPHI7", u"", 7, {Win32}},
    {u"C++ Builder 3", u"", u"Software\\Borland\\C++Builder\\3.0", u"DELPHI3", u"", 3, {Win32}},
    {u"C++ Builder 4", u"", u"Software\\Borland\\C++Builder\\4.0", u"DELPHI4", u"", 4, {Win32}},
    {u"C++ Builder 5", u"", u"Software\\Borland\\C++Builder\\5.0", u"DELPHI5", u"", 5, {Win32}},
    {u"C++ Builder 6", u"", u"Software\\Borland\\C++Builder\\6.0", u"DELPHI6", u"", 6, {Win32}},
    {u"C++ Builder 7", u"", u"", u"DELPHI7", u"", 7, {Win32}},
    {u"Delphi 2005", u"3.0", u"Software\\Borland\\BDS\\3.0", u"DELPHI2005", u"", 9, {Win32}},
    {u"Delphi 2006", u"4.0", u"Software\\Borland\\BDS\\4.0", u"DELPHI2006", u"", 10, {Win32}},
    {u"Delphi 2007", u"5.0", u"Software\\Borland\\BDS\\5.0", u"DELPHI2007", u"", 11, {Win32}},
    {u"Delphi 2009", u"6.0", u"Software\\CodeGear\\BDS\\6.0", u"DELPHI2009", u"", 12, {Win32}},
    {u"Delphi 2010", u"7.0", u"Software\\CodeGear\\BDS\\7.0", u"DELPHI2010", u"", 14, {Win32}},
    {u"Delphi XE", u"8.0", u"Software\\Embarcadero\\BDS\\8.0", u"DELPHIXE", u"", 15, {Win32}},
    {u"Delphi XE2", u"9.0", u"Software\\Embarcadero\\BDS\\9.0", u"DELPHIXE2", u"XE2", 16, {Win32, Win64}},
    {u"Delphi XE3", u"10.0", u"Software\\Embarcadero\\BDS\\10.0", u"DELPHIXE3", u"XE3", 17, {Win32, Win64}},
    {u"Delphi XE4", u"11.0", u"Software\\Embarcadero\\BDS\\11.0", u"DELPHIXE4", u"XE4", 18, {Win32, Win64}},
    {u"Delphi XE5", u"12.0", u"Software\\Embarcadero\\BDS\\12.0", u"DELPHIXE5", u"XE5", 19, {Win32, Win64}},
    {u"Delphi XE6", u"14.0", u"Software\\Embarcadero\\BDS\\14.0", u"DELPHIXE6", u"XE6", 20, {Win32, Win64}},
    {u"Delphi XE7", u"15.0", u"Software\\Embarcadero\\BDS\\15.0", u"DELPHIXE7", u"XE7", 21, {Win32, Win64}},
    {u"Delphi XE8", u"16.0", u"Software\\Embarcadero\\BDS\\16.0", u"DELPHIXE8", u"XE8", 22,
     {Win32, Win64, OSX32}},
    {u"Delphi 10 Seattle", u"17.0", u"Software\\Embarcadero\\BDS\\17.0", u"DELPHI10SEATTLE", u"10.0", 23,
     {Win32, Win64, OSX32}},
    {u"Delphi 10.1 Berlin", u"18.0", u"Software\\Embarcadero\\BDS\\18.0", u"DELPHI10BERLIN", u"10.1", 24,
     {Win32, Win64, OSX32}},
    {u"Delphi 10.2 Tokyo", u"19.0", u"Software\\Embarcadero\\BDS\\19.0", u"DELPHI10TOKYO", u"10.2", 25,
     {Win32, Win64, OSX32, Linux64}},
    {u"Delphi 10.3 Rio", u"20.0", u"Software\\Embarcadero\\BDS\\20.0", u"DELPHI10RIO", u"10.3", 26,
     {Win32, Win64, OSX32, OSX64, Linux64}},
    {u"Delphi 10.4 Sydney", u"21.0", u"Software\\Embarcadero\\BDS\\21.0", u"DELPHI10SYDNEY", u"10.4", 27,
     {Win32, Win64, OSX64, Linux64}},
    {u"Delphi 11", u"22.0", u"Software\\Embarcadero\\BDS\\22.0", u"DELPHI11", u"11.0", 28,
     {Win32, Win64, OSX64, OSXARM64, Linux64}},
    {u"Delphi 12", u"23.0", u"Software\\Embarcadero\\BDS\\23.0", u"DELPHI12", u"12.0", 29,
     {Win32, Win64, Win64x, OSX64, OSXARM64, Linux64}},
    {u"Delphi 13", u"37.0", u"Software\\Embarcadero\\BDS\\37.0", u"DELPHI13", u"13.0", 37,
     {Win32, Win64, Win64x, OSX64, OSXARM64, Linux64}},
};

const TCompiler& CompilerOf(TCompilerVersion version) {
  const auto index = size_t(version);
  if (index >= std::size(Compilers)) throw EArgumentOutOfRangeException(u"New compiler version not handled!");
  return Compilers[index];
}

Text CompilerVariable(TCompilerVersion version, TPlatform platform, bool is64bit) {
  using enum TCompilerVersion;
  if (IsCBuilder(version)) return Concat({u"BCB", IntToText(3 + int(version) - int(BCB3)), u"DCC"});
  const Text prefix(CompilerOf(version).VariablePrefix);
  if (version < DelphiXE2) return prefix;
  constexpr TextView platforms[] = {u"WIN32",   u"WIN64", u"WIN64",   u"OSX32",
                                    u"LINUX64", u"OSX64", u"OSXARM64"};
  const bool isOther = is64bit && version >= Delphi12 && platform <= TPlatform::Win64x;
  return Concat({prefix, platforms[size_t(platform)], isOther ? u"_x64" : u""});
}

Text ResourceCompilerVariable(TCompilerVersion version) {
  return Text(CompilerOf(version).VariablePrefix) + u"_BRCC32";
}

// As the user has set it in the IDE, which keeps its own references in it.
static Text IDEFolder(TCompilerVersion version, TextView variable, const Text& usual) {
  const TRegistryKey variables(TRegistryRoot::HKEY_CURRENT_USER,
                               Text(CompilerOf(version).RegistryKey) + u"\\Environment Variables");
  return variables.ReadText(variable, usual);
}

static Text CatalogBelow(const Text& documents, TCompilerVersion version) {
  return Concat({documents, u"Embarcadero\\Studio\\", CompilerOf(version).IDEVersion, u"\\CatalogRepository"});
}

Text GetCatalogRepositoryPath(TCompilerVersion version) {
  return IDEFolder(version, u"BDSCatalogRepository", CatalogBelow(TPathUtils::GetMyDocumentsFolder(), version));
}

Text GetCatalogRepositoryAllUsersPath(TCompilerVersion version) {
  return IDEFolder(version, u"BDSCatalogRepositoryAllUsers",
                   CatalogBelow(TPathUtils::GetCommonDocumentsFolder(), version));
}

Text GetPlatformSDKsDIR(TCompilerVersion version) {
  return IDEFolder(version, u"BDSPLATFORMSDKSDIR",
                   TPathUtils::GetMyDocumentsFolder() + u"Embarcadero\\Studio\\SDKs");
}

static TextView ScopesOf(TPlatform platform) {
  switch (platform) {
    case Win32: return u"Winapi;System.Win;Data.Win;Web.Win;Soap.Win;Bde;";
    case Win64: return u"Winapi;System.Win;Data.Win;Web.Win;Soap.Win;";
    case OSX32:
    case OSX64:
    case OSXARM64: return u"System.Mac;Macapi;Posix;";
    default: return {};
  }
}

static TextView ScopesOf(TFrameWorkType framework) {
  switch (framework) {
    case TFrameWorkType::VCL: return u"Vcl;Vcl.Imaging;Vcl.Touch;Vcl.Samples;Vcl.Shell;";
    case TFrameWorkType::FMX: return u"FMX;";
    default: return {};
  }
}

Text GetNamespacePrefixes(TCompilerVersion version, TPlatform platform, TFrameWorkType framework) {
  if (version < TCompilerVersion::DelphiXE2) return {};
  return Concat({u"System;Xml;Data;Datasnap;Web;Soap;", ScopesOf(platform), ScopesOf(framework)});
}

}  // namespace Orvane::Delphi
