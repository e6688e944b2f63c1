#pragma once

#include <functional>

#include "PlugIns/DotNetFrameWork/Compilers/ResponseFile.h"

namespace Orvane::DotNet {

// What a project file says under a name; empty when that is nothing.
using TProjectSettings = std::function<Text(TextView name)>;

// What makes the compilers of the framework differ.
struct TManagedLanguage {
  TextView Compiler;                // "csc.exe"
  TextView ErrorMark, WarningMark;  // are in the lines of its output that tell of one
  TextView DefineSeparator = u";";  // between the symbols of one option
  void (*AddOptions)(TResponseFile& file, const TCompilation& job);  // that no other language has

  // The element of the language in project files. Projects for small devices have another one.
  TextView Element, DeviceElement;
  TextView DeviceExtension;
  void (*ReadOptions)(TCompilerOptions& options, const TProjectSettings& settings, bool isForDevices);
  bool NeedsImports = false;

  // The resources of a form are named after its class.
  TextView Comment;
  bool NeedsNamespace = false;     // around that class
  bool FormsHaveRootName = false;  // in front of what the source says

  // The languages are the constants below, so their addresses tell them apart.
  bool operator==(const TManagedLanguage& other) const { return this == &other; }
};

extern const TManagedLanguage CSharp, VisualBasic, JSharp;

// ---- For reading project files ----

struct TOptionSource {
  TextView Name;
  Text TCompilerOptions::*Value = nullptr;
  bool TCompilerOptions::*IsOn = nullptr;
};
void ReadOptionTable(TCompilerOptions& options, std::span<const TOptionSource> table,
                     const TProjectSettings& settings);
bool IsOn(TextView value);  // "true" or "on"
TDotNetDebugOptions DebugOptionOf(TextView value);
TDotNetWarningLevels WarningLevelOf(TextView value);
// Reads one of the four targets by its name, in their order; other values change nothing.
void ReadTarget(TCompilerOptions& options, TextView value, std::span<const TextView> names);
void ReadVisualStudioTarget(TCompilerOptions& options, const TProjectSettings& settings);

}  // namespace Orvane::DotNet
