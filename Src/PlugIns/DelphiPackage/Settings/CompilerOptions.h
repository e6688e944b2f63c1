#pragma once

#include "Core/Serialization/SerializableObject.h"
#include "PlugIns/DelphiPackage/Settings/CompilerVersions.h"
#include "PlugIns/DelphiPackage/Settings/CompilerWarnings.h"
#include "Runtime/Strings.h"

#include <array>

namespace Orvane::Delphi {

enum class TFieldAlign { fa1, fa2, fa4, fa8, fa16 };
inline void Describe(EnumBuilder<TFieldAlign>& e) { e.Members(u"fa1 fa2 fa4 fa8 fa16"); }

enum class TPMInlining { inOn, inOff, inAuto };
inline void Describe(EnumBuilder<TPMInlining>& e) { e.Members(u"inOn inOff inAuto"); }

// Files hold these two as numbers.
enum TMapFileType { mfNone, mfSegments, mfPublics, mfDetailed };
enum TLinkerOutputType { loGenerateDCU, loGenerateCOBJ, loGenerateCPlusObj, loGenerateAllCBuilder };

// What the compiler and its linker are told: how to compile, what to write where, and where to look for units.
class TDelphiCompilerOptions : public TSerializableObject {
public:
  static void Describe(ClassBuilder<TDelphiCompilerOptions>& c);

  // Code
  bool Optimisation = true, StackFrames = false, SafeDivide = false;
  TFieldAlign RecordFieldAlign = TFieldAlign::fa8;
  TPMInlining Inlining = TPMInlining::inOn;
  bool GetAlignFields() const { return RecordFieldAlign != TFieldAlign::fa1; }
  void SetAlignFields(bool align) { RecordFieldAlign = align ? TFieldAlign::fa8 : TFieldAlign::fa1; }

  // Syntax
  bool VarStringChecks = true, BoolEval = false, ExtendedSyntax = true, TypedPointers = false;
  bool OpenStrings = true, HugeStrings = true, AssignableConst = false, StringChecks = true;

  // Checks while the program runs
  bool RangeChecking = false, IOChecking = true, OverflowChecking = false;

  // Debugging
  bool DebugInfo = true, LocalSymbols = true, ReferenceInfo = true, DefinitionsOnly = true, Assertions = true;
  bool UseDebugDCU = false;
  bool EmitRuntimeTypeInformation = false, GenerateDocumentation = false;

  // Messages. The list has lines such as "-w-UNSAFE_TYPE=0": the name behind three characters, and the number of
  // its TCodeGearTriState.
  bool ShowHints = true, ShowWarnings = true;
  TCodeGearTriState WarningsLevel = TCodeGearTriState::wsTrue;
  TStrings CompilerWarnings{u"-w-UNSAFE_TYPE=0", u"-w-UNSAFE_CODE=0", u"-w-UNSAFE_CAST=0"};

  // Linker
  int32_t Mapfile = mfNone, LinkerOutput = loGenerateDCU;
  bool ConsoleApp = false, IncludeTD32 = false, ExternalTD32 = true, IncludeRemoteSymbols = false;
  bool IncludeNamespaces = false, ExportAllSymbols = false, GenerateHPP = false;  // of C++ output
  uint32_t MinStackSize = 0x4000, MaxStackSize = 0x100000, ImageBase = 0x400000;
  Text ExeDescription;

  // Folders and units
  Text OutputDir, UnitOutputDir, BPLOutputDir, DCPOutputDir, BPIOutputDir, HPPOutputDir, OBJOutputDir;
  Text Conditionals, SearchPath, LibraryPath;
  Text UnitAliases{DefaultUnitAliases};
  Text NamespacePrefixes, DefaultNamespace;
  Text Packages;
  bool UsePackages = false;
  // Taken from the project's settings or the IDE at each build, in place of what is here.
  bool AlwaysUseDOFSearchPath = false, AlwaysUseDelphiLibraryPath = false, AlwaysUseConditionalsFromDOF = false;

  TFrameWorkType FrameworkType = TFrameWorkType::None;
  Text CustomVCLStyles;

  // Read from the project's settings, and never stored.
  Text TargetExtension, ProjectIcon;
  bool NoConfig = false;
  const Text& GetPlatformSDK(TPlatform platform) const { return FPlatformSDKs.at(size_t(platform)); }
  void SetPlatformSDK(TPlatform platform, Text name) { FPlatformSDKs.at(size_t(platform)) = std::move(name); }

  static constexpr TextView DefaultUnitAliases =
      u"WinTypes=Windows;WinProcs=Windows;DbiTypes=BDE;DbiProcs=BDE;DbiErrs=BDE;";

private:
  std::array<Text, 7> FPlatformSDKs;
};

}  // namespace Orvane::Delphi
