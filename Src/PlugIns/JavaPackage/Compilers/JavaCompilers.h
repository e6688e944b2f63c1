#pragma once

#include "Core/Actions/CommandLineBuilder.h"
#include "Core/Serialization/SerializableObject.h"

#include <span>
#include <variant>

namespace Orvane::Java {

enum class TJavaTarget { jtDefault, jt11, jt12, jt13, jt14, jt15, jt16, jt17, jt18 };
inline void Describe(EnumBuilder<TJavaTarget>& e) {
  e.Members(u"jtDefault jt11 jt12 jt13 jt14 jt15 jt16 jt17 jt18");
}

// The options that only one compiler has. The action that compiles keeps them beside its own.
class TPMJavaCompilerSettings : public TSerializableObject {
public:
  static void Describe(ClassBuilder<TPMJavaCompilerSettings>& c) { c.Base<TSerializableObject>(); }
  // Expands texts as the action does.
  virtual void AddSwitches(TCommandLine& line, const TPMAction& action) const = 0;
};

// A switch that is on or off, or one with a text behind it.
template <class T> struct TCompilerSwitch {
  TextView Property, Name;
  std::variant<bool T::*, Text T::*> Field;
};

class TPMJikesCompilerSettings : public TPMJavaCompilerSettings {
public:
  static void Describe(ClassBuilder<TPMJikesCompilerSettings>& c);
  void AddSwitches(TCommandLine& line, const TPMAction& action) const override;

private:
  static const TCompilerSwitch<TPMJikesCompilerSettings> Switches[];

  bool FNoLineNumberTable = false, FIncrementalMode = false, FNoByteCodeCompiler = false;
  bool FEmacErrorReporting = false, FListErrorsInEmacsFormat = false, FFullDependancyNoZip = false;
  bool FGenerateMakeFileDependancies = false, FPedantic = false, FFullDependancyInclZip = false;
  bool FCautionsAsErrors = false, FDoNotDiscardComments = false;
  Text FDependancyReportFile, FKeyWordMap;
  int32_t FTabValue = -1;  // is kept for the projects that have it
};

class TPMBorlandJavaCompilerSettings : public TPMJavaCompilerSettings {
public:
  static void Describe(ClassBuilder<TPMBorlandJavaCompilerSettings>& c);
  void AddSwitches(TCommandLine& line, const TPMAction& action) const override;

private:
  static const TCompilerSwitch<TPMBorlandJavaCompilerSettings> Switches[];

  Text FExclude;
  bool FQuiet = false, FObfuscate = false;
};

// What one kind of compiler has that others haven't.
struct TJavaCompiler {
  TextView Name;  // JDK definitions have it as their compiler type
  TextView Executable;  // in the home folder of the JDK
  TJavaTarget OwnTarget = TJavaTarget::jtDefault;  // the version that it compiles for when it isn't told
  bool TakesDebugList = true, TakesTarget = true;
  Ref<TPMJavaCompilerSettings> (*NewSettings)() = nullptr;  // null: it has no options of its own
};
std::span<const TJavaCompiler> JavaCompilers();
// Also by a name that goes on behind that of the compiler, such as "Sun Javac 1.4.2". Null when there is none.
const TJavaCompiler* FindJavaCompiler(TextView name);
Ref<TPMJavaCompilerSettings> NewJavaCompilerSettings(TextView compilerName);  // null for most

void RegisterJavaCompilerSettings();

}  // namespace Orvane::Java
