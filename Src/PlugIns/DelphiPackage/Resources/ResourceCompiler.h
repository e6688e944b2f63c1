#pragma once

#include "Core/Actions/Action.h"
#include "Forms/PropertyPage.h"
#include "PlugIns/DelphiPackage/Settings/CompilerVersions.h"

namespace Orvane::Delphi {

enum class TResCompiler { brcc32, cgrc, rc, resinator };
inline void Describe(EnumBuilder<TResCompiler>& e) { e.Members(u"brcc32 cgrc rc resinator"); }

// Compiles a resource script by a compiler of an installed IDE.
class TBorlandResourceCompilerAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TBorlandResourceCompilerAction>& c);
  bool Execute() override;

protected:
  void AfterConstruction() override;

private:
  TResCompiler GetCompiler() const;
  TExpanded FindCompiler();
  void FillCommandLine(TCommandLine& line, const TExpanded& script) const;

  Text FScriptFile, FOutputFileName, FIncludePath, FExtraParams;
  bool FVerboseOutput = false, FEnableMBCS = false;
  int32_t FCompilerVersion = int32_t(TCompilerVersion::Delphi10_3);
  TResCompiler FResCompiler = TResCompiler::rc;
};
void ResourceCompilerPage(PageBuilder& p);
void RegisterResourceCompilerEditors();

}  // namespace Orvane::Delphi
