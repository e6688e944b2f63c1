#include "Core/Actions/BaseWaitAction.h"

#include "Core/Actions/ActionScript.h"
#include "Core/Actions/Complaints.h"
#include "Runtime/Finally.h"
#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane {

void TBaseWaitAction::Describe(ClassBuilder<TBaseWaitAction>& c) {
  c.Base<TPMAction>();
  c.Published(u"PollInterval", &TBaseWaitAction::FPollInterval).Default();
  c.Published(u"EnableTimeout", &TBaseWaitAction::FEnableTimeout).Default();
  c.Published(u"Timeout", &TBaseWaitAction::FTimeout).Default();
  c.Published(u"FailIfTimedOut", &TBaseWaitAction::FFailIfTimedOut).Default();
  c.Event(u"OnSucceeded", {{u"Seconds"}});
  c.Event(u"OnTimedOut", {{u"Seconds"}, {u"Fail", {}, Passing::InOut}});
}

bool TBaseWaitAction::Execute() {
  FTimedOut = false;
  TryOrFail(u"An error occured while preparing to wait : ", [&] { InitialiseWaitFunction(); });
  const Finally ended([this] { FinalizeWaitFunction(); });
  return TryOrFail(u"An error occured while waiting : ", [&] { return Wait(); });
}

bool TBaseWaitAction::Wait() {
  FStart = std::chrono::steady_clock::now();
  if (AwaitCondition()) {
    LogInfo(u"Continuing after ", GetElapsedTime());
    RunScript(u"OnSucceeded");
    return true;
  }
  if (FTimedOut) return HandleTimeout();
  const TextView end = IsTerminated() ? u"Terminated" : u"Stopped";
  LogInfo(end, u" after ", GetElapsedTime());
  SendProgress(Text(end), 0);
  return false;
}

bool TBaseWaitAction::AwaitCondition() {
  SendProgress(u"Waiting...", 0);
  for (size_t pass = 0; !TestWaitCondition(); pass++) {
    if (FTimedOut) return false;
    int64_t pause = std::max<int64_t>(int64_t(FPollInterval) * 1000, 100), elapsed = GetElapsed();
    if (FEnableTimeout && elapsed < FTimeout) pause = std::min(pause, (FTimeout - elapsed) * 1000);
    if (!Sleep(pause)) return false;

    elapsed = GetElapsed();
    FTimedOut = FEnableTimeout && elapsed >= FTimeout;  // then it is tested once more
    const int64_t progress = !FEnableTimeout ? 0 : FTimedOut ? 100 : elapsed * 100 / FTimeout;
    SendProgress(u"Waiting" + Text(pass % 4, u'.'), int32_t(progress));
  }
  FTimedOut = false;
  return true;
}

int64_t TBaseWaitAction::GetElapsed() const {
  return std::chrono::floor<std::chrono::seconds>(std::chrono::steady_clock::now() - FStart).count();
}

Text TBaseWaitAction::GetElapsedTime() const {
  const int64_t seconds = GetElapsed(), minutes = seconds / 60, hours = minutes / 60;
  const auto [count, unit] = seconds < 120   ? std::pair(seconds, u" second")
                             : minutes < 120 ? std::pair(minutes, u" minute")
                             : hours < 24    ? std::pair(hours, u" hour")
                                             : std::pair(hours / 24, u" day");
  return Concat({IntToText(count), unit, count == 1 ? u"" : u"s"});
}

// ---- The time is up ----

bool TBaseWaitAction::HandleTimeout() {
  LogInfo(u"Timed out after ", IntToText(GetElapsed()), u" seconds.");
  SendProgress(u"Timed out", 0);
  bool fails = FFailIfTimedOut;
  RunScript(u"OnTimedOut", [&](TScriptCall& call) {
    if (call[u"Fail"].Type() != VariantType::Boolean)
      throw EWaitException(u"Fail parameter must be set to a boolean value");
    fails = call[u"Fail"].ToBool();
  });
  if (fails) Fail(u"(Failing.)");
  LogInfo(u"(Skipping child actions.)");
  return true;
}

TPMNextAction TBaseWaitAction::GetNextActionSource(TPMNextActionSourceState /*state*/,
                                                   TPMNextAction proposed) {
  return FTimedOut ? TPMNextAction::naDelegateToParent : proposed;
}

// ---- Scripts ----

void TBaseWaitAction::RunScript(TextView name, const std::function<void(TScriptCall& call)>& readBack) {
  TScriptCall call(*this, name);
  if (!call) return;
  call[u"Seconds"] = int32_t(GetElapsed());
  if (readBack) call[u"Fail"] = FFailIfTimedOut;
  TryOrFail(Concat({u"A script error occured executing ", name, u" : "}), [&] { call.Run(); });
  if (readBack) readBack(call);
}

}  // namespace Orvane
