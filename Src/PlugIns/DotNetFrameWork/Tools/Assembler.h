#pragma once

#include "PlugIns/DotNetFrameWork/DotNetAction.h"

namespace Orvane::DotNet {

// Assembles programs written in intermediate language, by ilasm.exe.
class TPMMSILAssemblerAction : public TPMDotNetAction {
public:
  static void Describe(ClassBuilder<TPMMSILAssemblerAction>& c);
  TDotNetTool GetTool() const override { return {u"ilasm.exe", ttFramework}; }

protected:
  bool GetCommandLine(TCommandLine& line) override;
  void BeforeExecute(TCommandLine& line) override { LogInfo(u"Command line : ilasm ", line.GetAsLogString()); }

private:
  void SetSourceFile(const Text& value) { FSourceFile = Trim(value); }

  // What the user says in the place of the sources.
  struct TDirective {
    TextView Property, Option;
    bool TPMMSILAssemblerAction::*IsOverridden;
    int32_t TPMMSILAssemblerAction::*Value;
  };
  static const TDirective Directives[];

  Text FSourceFile;  // a line for each
  Text FOutputFile, FResourceFile;
  bool FBuildDLL = false, FDebug = false, FQuiet = false, FUseKey = false;
  Text FKey;
  bool FOverrideFileAlignment = false, FOverrideImageBase = false;
  bool FOverrideImageSubsystem = false, FOverrideImageFlags = false;
  int32_t FFileAlignment = 0, FImageBase = 0, FImageSubsystem = 0, FImageFlags = 0;
};

void AssemblerPage(PageBuilder& p);

}  // namespace Orvane::DotNet
