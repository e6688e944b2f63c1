#pragma once

#include "Core/Actions/Action.h"
#include "Forms/PropertyPage.h"
#include "PlugIns/JavaPackage/Compilers/JavaCompilers.h"

namespace Orvane::Java {

enum class TJavaDebugOption { doSource, doLines, doVars };
inline void Describe(EnumBuilder<TJavaDebugOption>& e) { e.Members(u"doSource doLines doVars"); }
using TJavaDebugOptions = TSet<TJavaDebugOption>;

// Compiles Java sources with one of the JDKs that the options know. Where they know none, the environment says
// which.
class TPMJavaCompilerAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TPMJavaCompilerAction>& c);
  bool Execute() override;

  const Text& GetJDK() const { return FJDK; }
  const Text& GetCompilerType() const { return FCompilerType; }  // that the settings are for
  const Ref<TPMJavaCompilerSettings>& GetSettings() const { return FSettings; }  // null for most compilers
  void AdaptSettings();  // to the compiler of the JDK, when that is another one now

  void GetChildren(const TSerializeChildProc& proc) const override;
  void AddChildObject(const Ref<TSerializableObject>& child) override;
  void Loaded() override;

protected:
  void AfterConstruction() override;

private:
  void SetAssertions(bool value) { FAssertions = value && FTarget >= TJavaTarget::jt14; }
  void SetTarget(TJavaTarget value);

  // What compiles, and what comes in front of the class path.
  struct TKit {
    const TJavaCompiler& Compiler;
    TExpanded Program;
    Text ClassPath;
  };
  TKit FindKit();
  bool TakesKitOfEnvironment() const;
  Text CompilerOfEnvironment() const;  // empty when there is none

  TExpanded GetClassPath(const TKit& kit) const;
  void AddOptions(TCommandLine& line, const TJavaCompiler& compiler) const;
  void AddDebugOptions(TCommandLine& line, const TJavaCompiler& compiler) const;
  void AddVersions(TCommandLine& line, const TJavaCompiler& compiler) const;
  void AddPaths(TCommandLine& line, TextView option, TextView setting, const Text& paths) const;
  void Compile(const TExpanded& program, const TCommandLine& line, const Text& folder);

  Text FJDK, FCompilerType;
  Text FBaseDirectory, FSourceFiles, FDestDirectory;
  Text FClassPath, FSourcePath, FBootClassPath, FExtDirs;
  Text FEncoding, FJVMOptions, FAdditionalArgs;
  bool FAssertions = true, FDisableWarnings = true, FVerbose = false, FDeprecation = false;
  TJavaDebugOptions FDebugOptions{TJavaDebugOption::doSource, TJavaDebugOption::doLines};
  TJavaTarget FTarget = TJavaTarget::jt14;
  Ref<TPMJavaCompilerSettings> FSettings;
};

void JavaCompilerPage(PageBuilder& p);
void JavaCustomSettingsPage(PageBuilder& p);

}  // namespace Orvane::Java
