#pragma once

#include "PlugIns/DotNetFrameWork/Compilers/ManagedCompiler.h"
#include "PlugIns/DotNetFrameWork/Compilers/Projects/BuildSteps.h"

namespace Orvane::DotNet {

// Compiles one configuration of a project, without the program that has made it. All options come from the
// project file, and are those of one run.
class TProjectCompilerAction : public TPMManagedCompilerAction {
public:
  static void Describe(ClassBuilder<TProjectCompilerAction>& c);

protected:
  TCompilation PrepareCompilation() override;

  Text FLibLocations, FCFResGen, FSDKPath;
  bool FCopyConfigFiles = false;

private:
  TManagedProject ReadProject() const;
  TProjectBuilder GetBuilder(const TManagedProject& project);
  int32_t RunTool(const Text& program, const Text& folder, const std::vector<Text>& arguments);
  Text FindResGen() const;
  Text FindProject(const Text& file);

  Text FProjectFile, FConfigName;
};

// A compiler action whose script can tell where the assemblies of other projects are.
class TScriptedProjectCompilerAction : public TProjectCompilerAction {
public:
  static void Describe(ClassBuilder<TScriptedProjectCompilerAction>& c);
};

class TPMCSProjCompilerAction : public TScriptedProjectCompilerAction {
public:
  static void Describe(ClassBuilder<TPMCSProjCompilerAction>& c);
  const TManagedLanguage& GetLanguage() const override { return CSharp; }
};

class TPMVBProjCompilerAction : public TScriptedProjectCompilerAction {
public:
  static void Describe(ClassBuilder<TPMVBProjCompilerAction>& c);
  const TManagedLanguage& GetLanguage() const override { return VisualBasic; }
};

class TPMJSProjCompilerAction : public TProjectCompilerAction {
public:
  static void Describe(ClassBuilder<TPMJSProjCompilerAction>& c);
  const TManagedLanguage& GetLanguage() const override { return JSharp; }
};

class TPMBorlandCSBuilderProjCompilerAction : public TProjectCompilerAction {
public:
  static void Describe(ClassBuilder<TPMBorlandCSBuilderProjCompilerAction>& c);
  const TManagedLanguage& GetLanguage() const override { return CSharp; }
};

}  // namespace Orvane::DotNet
