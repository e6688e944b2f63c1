#pragma once

#include "Core/Actions/Action.h"
#include "Core/Actions/ActionEditing.h"
#include "Forms/PropertyPage.h"

namespace Orvane::Files {

// The names of all variables that the action sees, sorted.
std::vector<Text> SortedVariables(TPMAction& action);
// What a variable holds, without expanding it any further; nothing when that has no text.
std::optional<TExpanded> TextOfVariable(const TPMAction& action, const Text& name);

class TPMLogVariablesAction : public TPMAction, public IActionRenameVariableReferences {
public:
  static void Describe(ClassBuilder<TPMLogVariablesAction>& c);
  Text GetFormattedDescription() const override;
  void RenameVariableReference(const TStrings& newNames) override;
  bool Execute() override;

private:
  void LogListed();

  TStrings FVariablesToLog;
  bool FFailIfNotDefined = true, FLogAllVariables = false;
};
void LogVariablesPage(PageBuilder& p);

}  // namespace Orvane::Files
