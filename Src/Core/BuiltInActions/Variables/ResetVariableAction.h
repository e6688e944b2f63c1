#pragma once

#include "Core/Actions/Action.h"
#include "Core/Actions/Complaints.h"
#include "Core/Variables/VariableNamespace.h"

namespace Orvane {

class TPMResetVariableAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TPMResetVariableAction>& c) {
    c.Base<TPMAction>().StoredAs(u"action.variable.reset").Title(u"Reset Variable to Default");
    c.HelpPage(5250, u"ResetVariable.html");
    c.Published(u"PMVariable", &TPMResetVariableAction::FPMVariable);
  }
  Text GetFormattedDescription() const override {
    return Concat({u"Reset variable ", FPMVariable, u" to default"});
  }
  bool Execute() override {
    // What the default value refers to may be missing: the variable then gets what it has at the start of a run.
    std::vector<Text> complaints;
    TVariableAntiRecursion antiRecursion;
    const auto variables = GetVariableNameSpace();
    const bool isThere = TryOrFail(u"An error occured. The variable could not reset : ", [&] {
      return variables->ResetVariable(FPMVariable, {antiRecursion, false, GetVariableExpander(), &complaints});
    });
    if (!isThere) Fail(u"Variable ", FPMVariable, u" is not defined or in scope.");
    for (const Text& complaint : complaints) LogWarning(complaint);
    return true;
  }

private:
  TVariableName FPMVariable;
};

}  // namespace Orvane
