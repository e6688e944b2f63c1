#pragma once

#include "Core/Actions/Forward.h"
#include "Runtime/Strings.h"
#include "Runtime/Variant.h"

// What the code of an action of a package can be asked. A package names it: scripts, a component
// (CoreScriptingService().RegisterComponent), or a class of an assembly (Scripting/Managed/ManagedRuntime.h).
// The code is an object with the interface for the kind of its action, and perhaps with some of the others.
//
// Errors are raised. They fail the action, or are shown to whoever edits the project.
namespace Orvane {

class TCustomActionContext;
class TCustomActionExecuteContext;
class TCustomActionValidateContext;
class TCustomEnvironmentBlock;
class TPMActionMailbox;
class TPMCustomActionMessageImpl;

// A standard action, or a decision: then the result says whether the actions below it run.
class ICustomAction {
public:
  static constexpr TextView Name = u"IPMCustomAction";
  virtual ~ICustomAction() = default;
  virtual bool Validate(TCustomActionValidateContext& context) = 0;
  virtual bool Execute(TCustomActionExecuteContext& context) = 0;
  virtual bool GetCanTerminate() { return false; }
  virtual void Terminate(TCustomActionExecuteContext& /*context*/) {}  // on another thread, while it executes
};

// How a program is run. The output comes line by line with LiveCapture, else all at the end.
struct TCustomProgramSettings {
  bool RedirectStdOut = true, RedirectStdErr = false, LiveCapture = false;
  bool HideWindow = true, WaitForCompletion = true;
};

// An action that runs a program: these are asked in this order. False ends it as a failure.
class ICustomExecuteAction {
public:
  static constexpr TextView Name = u"IPMCustomExecuteAction";
  virtual ~ICustomExecuteAction() = default;
  virtual bool Validate(TCustomActionValidateContext& context) = 0;
  virtual Text GetExecutable(TCustomActionExecuteContext& context) = 0;  // its references are expanded
  virtual Text GetStartingFolder(TCustomActionExecuteContext&) { return {}; }  // empty: that of the program
  virtual bool GetEnvironmentBlock(TCustomActionExecuteContext&, TCustomEnvironmentBlock&) { return true; }
  virtual bool GetCommandLine(TCustomActionExecuteContext& context, TCommandLine& commandLine) = 0;
  virtual bool BeforeExecute(TCustomActionExecuteContext&, TCommandLine&, TCustomProgramSettings&) {
    return true;
  }
  virtual void OnStdOut(TCustomActionExecuteContext&, const Text& /*text*/) {}
  virtual void OnStdErr(TCustomActionExecuteContext&, const Text& /*text*/) {}
  virtual bool CheckExitCode(TCustomActionExecuteContext&, int32_t exitCode) { return exitCode == 0; }
  virtual bool OnSuccess(TCustomActionExecuteContext&, int32_t /*exitCode*/) { return true; }
  virtual bool OnFailure(TCustomActionExecuteContext&, int32_t /*exitCode*/) { return false; }
};

// A loop: it makes a pass for each line that InitialiseIterator puts into the list.
class ICustomIteratorAction {
public:
  static constexpr TextView Name = u"IPMCustomIteratorAction";
  virtual ~ICustomIteratorAction() = default;
  virtual bool Validate(TCustomActionValidateContext& context) = 0;
  virtual bool InitialiseIterator(TCustomActionExecuteContext& context, const Ref<TStrings>& items) = 0;
  virtual Variant GetCurrentValue(TCustomActionExecuteContext& context, const Ref<TStrings>& items,
                                  int32_t iteration) = 0;  // from 1
  virtual bool IsVariableCompulsory(TCustomActionExecuteContext& context) = 0;
};

// ---- While a project is edited ----

class ICustomActionDesignTime {
public:
  virtual ~ICustomActionDesignTime() = default;
  virtual void OnLoaded(TCustomActionContext& context) = 0;
  virtual void OnPropertiesChanged(TCustomActionContext& context) = 0;
};

class ICustomActionDesignTimeCleanup {
public:
  virtual ~ICustomActionDesignTimeCleanup() = default;
  // The object goes, with its action or its assembly.
  virtual void Cleanup(TCustomActionContext& context) = 0;
};

class ICustomActionRenameVariables {
public:
  virtual ~ICustomActionRenameVariables() = default;
  virtual void RenameVariables(TCustomActionContext& context, const Ref<TStrings>& names) = 0;  // "Old=New"
};

// ---- Messages between actions ----

class ICustomActionMailbox {
public:
  virtual ~ICustomActionMailbox() = default;
  // By the mailbox of its action, the code sends messages to whoever has made the action.
  virtual void Open(const Ref<TPMActionMailbox>& mailbox) = 0;
  virtual void Close(const Ref<TPMActionMailbox>& mailbox) = 0;
  virtual void Receive(const Ref<TPMCustomActionMessageImpl>& message, TCustomActionContext& context) = 0;
};

}  // namespace Orvane
