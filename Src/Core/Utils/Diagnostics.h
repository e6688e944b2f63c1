#pragma once

#include "Runtime/Object.h"
#include "Runtime/Text.h"

namespace Orvane {

// Where the host wants to read what goes on inside the engine. A logger overrides what it cares for.
class ILogger {
public:
  virtual ~ILogger() = default;
  virtual void Trace(TextView) {}
  virtual void Debug(TextView) {}
  virtual void Information(TextView) {}
  virtual void Warning(TextView) {}
  virtual void Error(TextView) {}
  virtual void Fatal(TextView) {}
  virtual void Enter(TextView /*method*/) {}
  virtual void Leave(TextView /*method*/) {}
};

class TNullLogger : public TObject, public ILogger {};

class TDiagnostics {
public:
  static ILogger& Log();                 // never nothing: at first, a logger that ignores all
  static void SetLog(Ref<ILogger> log);  // by the host at its start; null brings the first one back
};

}  // namespace Orvane
