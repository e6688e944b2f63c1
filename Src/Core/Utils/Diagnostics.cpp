#include "Core/Utils/Diagnostics.h"

namespace Orvane {
namespace {

Ref<ILogger>& CurrentLogger() {
  static auto& logger = *new Ref<ILogger>(Make<TNullLogger>());
  return logger;
}

}  // namespace

ILogger& TDiagnostics::Log() { return *CurrentLogger(); }

void TDiagnostics::SetLog(Ref<ILogger> log) { CurrentLogger() = log ? std::move(log) : Make<TNullLogger>(); }

}  // namespace Orvane
