#include "Core/Process/ProgramPipes.h"

#include "Runtime/Exceptions.h"

#include <atomic>
#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <thread>
#include <unistd.h>
#include <utility>

namespace Orvane {
namespace {

// Longer than the last words of a program are on their way, when something it left running holds its output.
constexpr std::chrono::milliseconds GraceAfterTheEnd{50};
constexpr size_t PipeCapacity = 65536;

class PipeEnd {
public:
  PipeEnd() = default;
  explicit PipeEnd(int handle) : FHandle(handle) {}
  PipeEnd(PipeEnd&& other) noexcept : FHandle(std::exchange(other.FHandle, -1)) {}
  PipeEnd& operator=(PipeEnd other) noexcept { return std::swap(FHandle, other.FHandle), *this; }
  ~PipeEnd() {
    if (IsOpen()) close(FHandle);
  }
  int Get() const { return FHandle; }
  bool IsOpen() const { return FHandle >= 0; }
  void Close() { *this = PipeEnd(); }

private:
  int FHandle = -1;
};

struct ProgramPipe {
  PipeEnd Ours, Theirs;
};

ProgramPipe NewPipe(bool isInput) {
  int ends[2];
  if (pipe2(ends, O_CLOEXEC) != 0) RaiseLastOSError(u"Could not create pipe handles for redirect ");
  ProgramPipe made{PipeEnd(ends[isInput]), PipeEnd(ends[!isInput])};
  fcntl(made.Ours.Get(), F_SETFL, O_NONBLOCK);  // ours alone; a program wouldn't expect it
  return made;
}

// A write to a program that reads no more ends a process that doesn't hold back this signal.
void IgnoreBrokenPipes() {
  sigset_t signals;
  sigemptyset(&signals);
  sigaddset(&signals, SIGPIPE);
  pthread_sigmask(SIG_BLOCK, &signals, nullptr);
}

}  // namespace

struct TProgramPipes::State {
  State(Streams streams, TOutputBatches output) : Batches(std::move(output)) {
    if (!WakeUpCall.IsOpen()) RaiseLastOSError(u"Could not create pipe handles for redirect ");
    if (streams.Input) Input = NewPipe(true);
    if (streams.Output) Outputs[0] = NewPipe(false);
    if (streams.Error) Outputs[1] = NewPipe(false);
  }

  void Run() {
    using Clock = std::chrono::steady_clock;
    IgnoreBrokenPipes();
    while (!IsEnding) Pass(Batches.TimeLeft());
    auto deadline = Clock::now() + GraceAfterTheEnd;
    while (HasOutputs() && Clock::now() < deadline) Pass(GraceAfterTheEnd.count());
    Pass(0);  // at most what a pipe holds is left, and that is one read
    Batches.Finish();
    Input.Ours.Close();
    Done.Set();

    while (HasOutputs()) {
      AwaitWork(Forever);
      ReadOutputs([](TOutputStream, BytesView) {});
    }
  }

  void Pass(int64_t milliseconds) {
    AwaitWork(milliseconds);
    ReadOutputs([this](TOutputStream stream, BytesView bytes) { Batches.Add(stream, bytes); });
    WriteInput();
    Batches.HandOnIfDue();
  }

  bool HasOutputs() const { return Outputs[0].Ours.IsOpen() || Outputs[1].Ours.IsOpen(); }

  void AwaitWork(int64_t milliseconds) {
    pollfd polled[] = {{WakeUpCall.Get(), POLLIN},
                       {Outputs[0].Ours.Get(), POLLIN},
                       {Outputs[1].Ours.Get(), POLLIN},
                       {Input.Ours.Get(), short(HasToWrite() ? POLLOUT : 0)}};
    if (poll(polled, std::size(polled), int(milliseconds)) <= 0) return;
    eventfd_t calls;
    if (polled[0].revents) eventfd_read(WakeUpCall.Get(), &calls);
    if (polled[3].revents & POLLERR) Input.Ours.Close();  // the program reads no more
  }

  template <class Receive> void ReadOutputs(Receive receive) {
    for (auto stream : {TOutputStream::Output, TOutputStream::Error}) {
      PipeEnd& end = Outputs[size_t(stream)].Ours;
      ssize_t count = end.IsOpen() ? read(end.Get(), Buffer, sizeof Buffer) : -1;
      if (count > 0) receive(stream, BytesView(Buffer, size_t(count)));
      if (count == 0) end.Close();
    }
  }

  bool HasToWrite() {
    if (Written < Writing.size()) return true;
    std::lock_guard lock(Lock);
    Writing = std::exchange(ToWrite, {});
    Written = 0;
    return !Writing.empty();
  }

  void WriteInput() {
    if (!Input.Ours.IsOpen()) Written = Writing.size();
    if (Written == Writing.size()) return;
    ssize_t count = write(Input.Ours.Get(), Writing.data() + Written, Writing.size() - Written);
    if (count > 0) Written += size_t(count);
  }

  ProgramPipe Input, Outputs[2];
  TOutputBatches Batches;  // the thread's alone until it has finished; so are those below
  char Buffer[PipeCapacity];
  Bytes Writing;
  size_t Written = 0;

  const PipeEnd WakeUpCall{eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)};
  std::atomic<bool> IsEnding = false;
  Event Done{Event::Reset::Manual, true};  // nobody is told anything any more
  std::mutex Lock;  // guards what follows
  Bytes ToWrite;
};

TProgramPipes::TProgramPipes(Streams streams, TOutputBatches output)
    : FState(std::make_shared<State>(streams, std::move(output))) {}

TProgramPipes::~TProgramPipes() { End(); }

void TProgramPipes::Connect(ProcessStart& start) const {
  if (FState->Input.Theirs.IsOpen()) start.Input = FState->Input.Theirs.Get();
  if (FState->Outputs[0].Theirs.IsOpen()) start.Output = FState->Outputs[0].Theirs.Get();
  if (FState->Outputs[1].Theirs.IsOpen()) start.Error = FState->Outputs[1].Theirs.Get();
}

void TProgramPipes::Serve() {
  FState->Input.Theirs.Close();
  for (ProgramPipe& output : FState->Outputs) output.Theirs.Close();
  FState->Done.Clear();
  try {
    std::thread([state = FState] { state->Run(); }).detach();
  } catch (const std::system_error& error) {
    FState->Done.Set();
    throw EOSError(error.code().value(), u"Could not read the output of a program");
  }
}

void TProgramPipes::Write(BytesView bytes) {
  {
    std::lock_guard lock(FState->Lock);
    FState->ToWrite.append(bytes);
  }
  eventfd_write(FState->WakeUpCall.Get(), 1);
}

void TProgramPipes::End() {
  FState->IsEnding = true;
  eventfd_write(FState->WakeUpCall.Get(), 1);
  FState->Done.Wait();
}

void TProgramPipes::Finish() {
  End();
  if (auto error = FState->Batches.TakeError()) std::rethrow_exception(error);
}

}  // namespace Orvane
