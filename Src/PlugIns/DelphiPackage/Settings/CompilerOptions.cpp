#include "PlugIns/DelphiPackage/Settings/CompilerOptions.h"

namespace Orvane::Delphi {

static void DescribeSwitches(ClassBuilder<TDelphiCompilerOptions>& c) {
  using T = TDelphiCompilerOptions;
  static constexpr std::pair<TextView, bool T::*> Switches[] = {
      {u"Optimisation", &T::Optimisation},
      {u"StackFrames", &T::StackFrames},
      {u"SafeDivide", &T::SafeDivide},
      {u"VarStringChecks", &T::VarStringChecks},
      {u"BoolEval", &T::BoolEval},
      {u"ExtendedSyntax", &T::ExtendedSyntax},
      {u"TypedPointers", &T::TypedPointers},
      {u"OpenStrings", &T::OpenStrings},
      {u"HugeStrings", &T::HugeStrings},
      {u"AssignableConst", &T::AssignableConst},
      {u"StringChecks", &T::StringChecks},
      {u"RangeChecking", &T::RangeChecking},
      {u"IOChecking", &T::IOChecking},
      {u"OverflowChecking", &T::OverflowChecking},
      {u"DebugInfo", &T::DebugInfo},
      {u"LocalSymbols", &T::LocalSymbols},
      {u"ReferenceInfo", &T::ReferenceInfo},
      {u"DefinitionsOnly", &T::DefinitionsOnly},
      {u"Assertions", &T::Assertions},
      {u"UseDebugDCU", &T::UseDebugDCU},
      {u"ShowHints", &T::ShowHints},
      {u"ShowWarnings", &T::ShowWarnings},
      {u"ConsoleApp", &T::ConsoleApp},
      {u"IncludeTD32", &T::IncludeTD32},
      {u"ExternalTD32", &T::ExternalTD32},
      {u"IncludeRemoteSymbols", &T::IncludeRemoteSymbols},
      {u"IncludeNamespaces", &T::IncludeNamespaces},
      {u"ExportAllSymbols", &T::ExportAllSymbols},
      {u"GenerateHPP", &T::GenerateHPP},
      {u"UsePackages", &T::UsePackages},
      {u"AlwaysUseDOFSearchPath", &T::AlwaysUseDOFSearchPath},
      {u"AlwaysUseDelphiLibraryPath", &T::AlwaysUseDelphiLibraryPath},
      {u"AlwaysUseConditionalsFromDOF", &T::AlwaysUseConditionalsFromDOF},
      {u"GenerateDocumentation", &T::GenerateDocumentation},
      {u"EmitRuntimeTypeInformation", &T::EmitRuntimeTypeInformation},
  };
  for (auto& [name, field] : Switches) c.Published(name, field).Default();
}

static void DescribeTexts(ClassBuilder<TDelphiCompilerOptions>& c) {
  using T = TDelphiCompilerOptions;
  static constexpr std::pair<TextView, Text T::*> Texts[] = {
      {u"ExeDescription", &T::ExeDescription},
      {u"OutputDir", &T::OutputDir},
      {u"UnitOutputDir", &T::UnitOutputDir},
      {u"BPLOutputDir", &T::BPLOutputDir},
      {u"DCPOutputDir", &T::DCPOutputDir},
      {u"BPIOutputDir", &T::BPIOutputDir},
      {u"HPPOutputDir", &T::HPPOutputDir},
      {u"OBJOutputDir", &T::OBJOutputDir},
      {u"Conditionals", &T::Conditionals},
      {u"SearchPath", &T::SearchPath},
      {u"LibraryPath", &T::LibraryPath},
      {u"UnitAliases", &T::UnitAliases},
      {u"Packages", &T::Packages},
      {u"NamespacePrefixes", &T::NamespacePrefixes},
      {u"DefaultNamespace", &T::DefaultNamespace},
      {u"CustomVCLStyles", &T::CustomVCLStyles},
  };
  for (auto& [name, field] : Texts) c.Published(name, field);
}

void TDelphiCompilerOptions::Describe(ClassBuilder<TDelphiCompilerOptions>& c) {
  using T = TDelphiCompilerOptions;
  c.Base<TSerializableObject>().StoredAs(u"delphi.compileroptions");
  DescribeSwitches(c);
  c.Published(u"AlignFields", &T::GetAlignFields, &T::SetAlignFields).NotStored();
  c.Published(u"RecordFieldAlign", &T::RecordFieldAlign).Default();
  c.Published(u"Inlining", &T::Inlining).Default();
  c.Published(u"FrameworkType", &T::FrameworkType).Default();
  c.Published(u"Mapfile", &T::Mapfile).Default();
  c.Published(u"LinkerOutput", &T::LinkerOutput).Default();
  c.Published(u"MinStackSize", &T::MinStackSize).Default();
  c.Published(u"MaxStackSize", &T::MaxStackSize).Default();
  c.Published(u"ImageBase", &T::ImageBase).Default();
  c.Published(u"CompilerWarnings", &T::CompilerWarnings);
  DescribeTexts(c);
}

}  // namespace Orvane::Delphi
