/*
 * Runs external programs for an action, passes on their output and limits their time. The clock
 * starts with the runner or at RestartTime, and every Run gets only what is left of it, so one
 * slow program shortens the time of those after it.
 */
#include "PlugIns/DelphiPackage/Compiler/ToolRunner.h"

#include <algorithm>

#include "Core/Actions/ActionProcess.h"
#include "Core/Utils/Machine/WindowsUtils.h"
#include "Runtime/CommandLine.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"
#include "Runtime/Process.h"

namespace Orvane::Delphi {

TToolRunner::TToolRunner(TDelphiCompilerAction& action) : FAction(action) { RestartTime(); }

void TToolRunner::RestartTime() { FStart = TWindowsUtils::TickCount(); }

int64_t TToolRunner::TimeLeft() const {
  if (!FAction.GetEnableTimeout()) return 0;
  // 0 would mean no limit, so time that is used up gives 1. With 10 minutes, 599,000 ms leave
  // 1,000, and 700,000 ms leave 1. The factor is widened first, as the product may exceed 32 bits.
  return std::max<int64_t>(
      int64_t(FAction.GetTimeoutLength()) * 60'000 - TWindowsUtils::GetElapsedTime(FStart), 1);
}

int32_t TToolRunner::Run(const TExpanded& program, const TExpanded& parameters,
                         const TExpanded& startingDir, TStrings* output) {
  const auto process = Make<TPMProcess>();
  process->SetExecutable(program.Value);
  process->SetParams(parameters.Value);
  process->SetStartDir(startingDir.Value);
  process->SetTimeout(TimeLeft());
  const int32_t exitCode = RunForAction(FAction, *process, [&](const Text& line, bool isError) {
    FAction.Counts.Add(line, isError);
    if (isError)
      FAction.LogError(line);
    else if (output)
      output->Add(line);
    else
      FAction.LogInfo(line);
  });
  // A timeout is only logged here. Callers learn of it through the exit code.
  if (process->GetTimedOut())
    FAction.LogError(u"Action timed out after ", UIntToText(FAction.GetTimeoutLength()), u" minutes.");
  return exitCode;
}

TExpanded FindTool(const TDelphiCompilerAction& action, const Text& variable) {
  if (!action.IsVariableDefined(variable)) return {};
  return action.ExpandText(Concat({u"%", variable, u"%"}), false).Changed([](const Text& path) {
    // The tool is started in another folder than ours.
    const Text tool(Trim(path));
    const bool isThere = FileSystem::FileExists(FindProgramFile(Path::SeenFrom(tool)));
    // A path that isn't found is still returned, trimmed, so a result that isn't empty doesn't
    // prove that the tool exists.
    return isThere ? PathForProgram(Path::Absolute(tool)) : tool;
  });
}

}  // namespace Orvane::Delphi
