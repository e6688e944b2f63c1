#pragma once

#include "Core/Actions/Action.h"
#include "Core/Actions/Complaints.h"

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
    TryOrFail(u"An error occured. The variable could not reset : ",
              [this] { SetVariable(FPMVariable, GetVariableDefaultValue(FPMVariable)); });
    return true;
  }

private:
  TVariableName FPMVariable;
};

}  // namespace Orvane
