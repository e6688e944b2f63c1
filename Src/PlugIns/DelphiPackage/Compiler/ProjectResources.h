#pragma once

#include "PlugIns/DelphiPackage/Compiler/ToolRunner.h"

namespace Orvane::Delphi {

// Makes the resources of a project before the compiler runs, so that icon, manifest, styles and version of
// the program are those of the action. What goes wrong fails the action.
class TProjectResources {
public:
  TProjectResources(TDelphiCompilerAction& action, TToolRunner& tools, const TExpanded& startingDir)
      : FAction(action), FTools(tools), FStartingDir(startingDir) {}

  // Gives the resource script that it writes.
  TExpanded GenerateResource(const TExpanded& projectFile) const;
  void CompileResource(const TExpanded& script, const TExpanded& output = {}) const;

  // From Delphi 2009 on, projects list further resources, and may have the source of a type library.
  void CompileProjectResources(const TExpanded& settingsFile) const;
  void GenerateTypeLibrary(const TExpanded& settingsFile) const;

private:
  struct TCompiler {
    TExpanded Program, Parameters;
  };
  void AddFile(TStrings& lines, TextView start, const TExpanded& file) const;
  void AddStyles(TStrings& lines) const;
  void AddVersion(TStrings& lines, const Text& moduleName) const;
  bool AskScript(Text& fileVersion, Text& productVersion) const;
  TCompiler GetCompiler(const TExpanded& script, const TExpanded& output) const;
  TCompiler GetBorlandCompiler(const TExpanded& script, const TExpanded& output) const;
  TCompiler GetOtherCompiler(const TExpanded& script, const TExpanded& output) const;
  using TFileMarks = std::initializer_list<std::pair<TextView, TExpanded>>;
  TExpanded ExpandAround(const TFileMarks& files, TextView options) const;
  Text LanguageSwitches() const;
  Text GroupName(const TCompiler& compiler) const;

  TDelphiCompilerAction& FAction;
  TToolRunner& FTools;
  const TExpanded FStartingDir;
};

}  // namespace Orvane::Delphi
