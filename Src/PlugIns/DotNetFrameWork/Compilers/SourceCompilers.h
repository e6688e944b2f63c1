/*
 * Gives the three source compilers a common base that holds their settings and makes a compilation
 * job of them. A derived class publishes the properties that only its language has, and answers
 * GetLanguage with the record of its compiler. J# also extends the job.
 */
#pragma once

#include "PlugIns/DotNetFrameWork/Compilers/ManagedCompiler.h"

namespace Orvane::DotNet {

// Compiles source files, with options that the user sets.
class TSourceCompilerAction : public TPMManagedCompilerAction, public TCompilerOptions {
public:
  static void Describe(ClassBuilder<TSourceCompilerAction>& c);
  Text GetFormattedDescription() const override;

protected:
  TCompilation PrepareCompilation() override;

  // As the user typed them, with variables still inside. PrepareCompilation expands them into the
  // job and leaves these unchanged.
  Text FProjectDir, FFiles, FReferences, FResources, FLinkResources;

private:
  std::vector<Text> ExpandList(TCompilation& job, TextView setting, const Text& list,
                               TextView separators) const;
  std::vector<TManagedResource> ExpandResources(TCompilation& job, TextView setting, const Text& list) const;
};

class TPMCSharpCompilerAction : public TSourceCompilerAction {
public:
  static void Describe(ClassBuilder<TPMCSharpCompilerAction>& c);
  const TManagedLanguage& GetLanguage() const override { return CSharp; }
};

class TPMVBDotNetCompilerAction : public TSourceCompilerAction {
public:
  static void Describe(ClassBuilder<TPMVBDotNetCompilerAction>& c);
  const TManagedLanguage& GetLanguage() const override { return VisualBasic; }
};

class TPMJSharpCompilerAction : public TSourceCompilerAction {
public:
  static void Describe(ClassBuilder<TPMJSharpCompilerAction>& c);
  const TManagedLanguage& GetLanguage() const override { return JSharp; }

protected:
  TCompilation PrepareCompilation() override;

private:
  // Reaches the compiler's options only through the PrepareCompilation of this class.
  TStrings FJCPA;
};

}  // namespace Orvane::DotNet
