#pragma once

#include "Core/BuiltInActions/DecisionAction.h"
#include "Forms/PropertyPage.h"

// Actions that ask the system for something: to do what a kind of file is registered for, to close a program, to
// tell whether a component is installed.
namespace Orvane::Files {

// Has a verb done on a file, such as "print". The commands are in the registry, below HKEY_CLASSES_ROOT:
//
//   [HKEY_CLASSES_ROOT\.txt\shell\print\command]
//   @="lp \"%1\""
//
// They may also be below the type that the extension names, or below "*" for all files.
class TPMShellExecute : public TPMAction {
public:
  static void Describe(ClassBuilder<TPMShellExecute>& c);
  TPMShellExecute() { SetCanTerminate(true); }
  Text GetFormattedDescription() const override;
  bool Execute() override;

private:
  const Text& GetFileSpec() const { return FFileSpec; }
  void SetFileSpec(const Text& value);

  Text FFileSpec, FAction = u"print", FParameters, FWorkingDir;
  bool FWaitForCompletion = false;
};
void ShellExecutePage(PageBuilder& p);

// Asks a program to end.
class TPMCloseProcessAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TPMCloseProcessAction>& c);
  Text GetFormattedDescription() const override;
  bool Execute() override;

private:
  Text FProcessID;
  uint32_t FProcessIDInt = 0;  // of the last run
  bool FTimeout = false, FSendWMClose = false;
  int32_t FTimeoutLimit = 3;  // in seconds
};
void CloseProcessPage(PageBuilder& p);

// Runs its children if a component is registered, by its name or by its ID.
class TPMIfCOMClassRegistered : public TDecisionAction<TPMAction> {
public:
  static void Describe(ClassBuilder<TPMIfCOMClassRegistered>& c);
  TPMActionType GetActionType() const override { return TPMActionType::atIfThenAction; }
  bool Execute() override;

private:
  TExpanded GetClassID() const;

  Text FCLSID, FProgID;
  bool FUseProgID = true, FInvert = false, FFailIfNotRegistered = false;
};
void IfComponentRegisteredPage(PageBuilder& p);

}  // namespace Orvane::Files
