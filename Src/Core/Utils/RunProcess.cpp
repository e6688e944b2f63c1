#include "Core/Utils/RunProcess.h"

#include "Runtime/CommandLine.h"
#include "Runtime/Exceptions.h"
#include "Runtime/FileStream.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Guid.h"
#include "Runtime/KnownFolders.h"
#include "Runtime/Numbers.h"
#include "Runtime/Process.h"

namespace Orvane {
namespace {

// A file without a name: nobody else can read it, and it goes with its stream.
Ref<TFileStream> NewCapture() {
  Text folder = KnownFolders::Temporary();
  FileSystem::CreateDirectories(folder);
  auto file = Make<TFileStream>(Concat({folder, u"/pmo", NewGUIDString()}), FileMode::CreateNew);
  FileSystem::DeleteFile(file->GetFileName());
  return file;
}

Text CapturedText(const TFileStream& capture) {
  // Opened anew: what the program left running still writes at the position of the old stream.
  Bytes content = FileSystem::ReadFile(u"/proc/self/fd/" + IntToText(capture.GetHandle()));
  const TEncoding& encoding = TEncoding::Detect(content);
  BytesView text = content;
  if (text.starts_with(encoding.Preamble())) text.remove_prefix(encoding.Preamble().size());
  return encoding.GetString(text);
}

ProcessStart StartOf(TextView exeName, TextView params, TextView folder) {
  ProcessStart start{Text(exeName), SplitCommandLine(params), Text(folder)};
  if (exeName.find(u'"') == TextView::npos) return start;
  std::vector<Text> parts = SplitCommandLine(exeName);
  start.Program = parts[0];
  start.Arguments.insert(start.Arguments.begin(), parts.begin() + 1, parts.end());
  return start;
}

}  // namespace

int RunProcess(TextView exeName, TextView params, bool wait, TextView startDir, TStrings* output, StopSignal* cancel) {
  Ref<TFileStream> capture;
  std::optional<TProcess> process;
  try {
    ProcessStart start = StartOf(exeName, params, startDir);
    if (output && wait) {
      capture = NewCapture();
      start.Output = start.Error = capture->GetHandle();
    }
    process.emplace(start);
  } catch (const EOSError& error) {
    if (output) output->Add(u"Failed to execute program. Error : " + SystemMessage(error.Code()));
    return error.Code();
  }
  if (!wait) return 0;

  if (cancel ? !process->Wait(*cancel) : !process->Wait()) {
    process->Terminate();
    if (output) output->Add(u"Process Terminated!");
    return RunProcessCancelled;
  }
  if (output) output->SetText(CapturedText(*capture));
  return process->GetExitCode();
}

}  // namespace Orvane
