#pragma once

#include "Core/Actions/Action.h"
#include "Core/Actions/ActionScript.h"
#include "Core/Scripting/ScriptEngineProvider.h"
#include "Runtime/Numbers.h"
#include "Runtime/Threads.h"

namespace Orvane {

// A language of one statement a line: "Name=True" sets a parameter, "fail WHY" raises, "wait" hangs until it
// is interrupted. A condition is "True" or "False".
class TTinyEngine : public TPMScriptEngine {
public:
  bool Evaluate(TBuildScript& condition) override { return TextToBool(condition.GetScript()); }
  bool ExecuteScript(TBuildScript& script, const Text& globalScript, Variant&, Text& error) override {
    FIsRunning = true;
    bool result = true;
    for (TextView line : SplitLines(script.GetScript())) {
      size_t sign = line.find(u'=');
      if (line.starts_with(u"fail ")) throw Exception(Text(line.substr(5)));
      if (line == u"wait") {
        GetAction()->LogInfo(u"waiting");
        result = !FInterrupted.Wait(10'000);
        error = u"interrupted";
      } else if (line == u"shared") GetAction()->LogInfo(globalScript);
      else script.GetParams().GetParamByName(line.substr(0, sign))->Value = line.substr(sign + 1);
    }
    FIsRunning = false;
    return result;
  }
  bool IsRunning() const override { return FIsRunning; }
  void InterruptScript() override { FInterrupted.Set(); }
  void EngineReleased() override { FInterrupted.Clear(); }

private:
  std::atomic<bool> FIsRunning = false;
  Event FInterrupted{Event::Reset::Manual};
};

}  // namespace Orvane
