#pragma once

#include "Core/CustomActions/UserAction.h"

namespace Orvane {

class TCustomEnvironmentBlock;
class TScriptText;
struct TScriptLanguage;

// What a script of a definition is given besides its context, and what it has made of that.
class TEventValues {
public:
  TEventValues(std::initializer_list<std::pair<TextView, Variant>> values) : FValues(values) {}
  Variant& operator[](TextView name);
  auto begin() { return FValues.begin(); }
  auto end() { return FValues.end(); }

private:
  std::vector<std::pair<TextView, Variant>> FValues;
};

// An action whose definition says in scripts what happens at each of its events.
class TPMScriptBasedAction : public TPMBaseUserAction, public IActionRenameVariableReferences {
public:
  static void Describe(ClassBuilder<TPMScriptBasedAction>& c);
  void RenameVariableReference(const TStrings& newNames) override;

protected:
  bool DoCustomExecute(TCustomActionContext& context) override;
  bool DoCustomValidate(TCustomActionValidateContext& context) override;
  void DoCustomLoaded(TCustomActionContext& context) override;
  void DoCustomPropertiesChanged(TCustomActionContext& context) override;

private:
  struct TOutcome {
    bool HasRun = false;
    Variant Result = true;  // of a script that says nothing
    explicit operator bool() const { return HasRun && Result.ToBool(); }
    Text GetText() const { return Result.IsText() ? Result.ToText() : Text(); }
  };
  // A script without a text doesn't run, and so it never succeeds. The definition must have the script.
  TOutcome RunEvent(TextView event, TCustomActionContext& context, TEventValues&& values = {}) {
    return RunEvent(event, context, values);
  }
  TOutcome RunEvent(TextView event, TCustomActionContext& context, TEventValues& values);
  void RunOptionalEvent(TextView event, TCustomActionContext& context, TEventValues values = {});
  TScriptText TextOf(const TPMUserScriptDef& script, TScriptParams& parameters,
                     const TScriptLanguage& language);

  class TItems;

  // What the scripts have said before a program runs.
  struct TProgram {
    Text Executable, StartDir;
    Ref<TCustomEnvironmentBlock> Environment;
    Ref<TCommandLine> CommandLine;
    bool IsLiveCapture = false;
  };
  bool RunProgram(TCustomActionContext& context);
  TProgram FindProgram(TCustomActionContext& context);
  Ref<TPMProcess> PrepareProcess(TProgram& program, TCustomActionContext& context);
  bool Run(TPMProcess& process, const TProgram& program, TCustomActionContext& context);
  int32_t RunToItsEnd(TPMProcess& process, bool isLiveCapture, TCustomActionContext& context);

  bool RunScript(const TPMUserScriptDef& script, TScriptParams& parameters, Variant& result);
};

}  // namespace Orvane
