#pragma once

#include "PlugIns/DelphiPackage/Compiler/CompilerAction.h"
#include "Runtime/Strings.h"

namespace Orvane::Delphi {

// Runs the programs of one build, which share the time that the action has. Their output is logged, and what
// it says of warnings and errors is counted.
class TToolRunner {
public:
  explicit TToolRunner(TDelphiCompilerAction& action);
  // The exit code. What can't be started raises. `output` gets the standard output in place of the log.
  int32_t Run(const TExpanded& program, const TExpanded& parameters, const TExpanded& startingDir,
              TStrings* output = nullptr);
  void RestartTime();

private:
  int64_t TimeLeft() const;  // in milliseconds; 0 when there is no limit

  TDelphiCompilerAction& FAction;
  uint32_t FStart;
};

// A program of the IDE, by the system variable that names it; empty when it isn't installed.
TExpanded FindTool(const TDelphiCompilerAction& action, const Text& variable);

}  // namespace Orvane::Delphi
