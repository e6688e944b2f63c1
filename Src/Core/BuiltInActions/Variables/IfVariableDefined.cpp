#include "Core/BuiltInActions/Variables/IfVariableDefined.h"

namespace Orvane {

void TPMIfVariableDefined::Describe(ClassBuilder<TPMIfVariableDefined>& c) {
  c.Base<TPMAction>().StoredAs(u"action.variable.ifdefined").Title(u"If Variable Defined");
  c.HelpPage(5190, u"IfVariableDefined.html");
  c.Published(u"FailIfNotDefined", &TPMIfVariableDefined::FFailIfNotDefined).Default();
  c.Published(u"PMVariable", &TPMIfVariableDefined::FPMVariable);
  c.Published(u"Invert", &TPMIfVariableDefined::FInvert).Default();
  c.Help({u"FailIfNotDefined=Fail in place of passing over the actions below",
          u"PMVariable=The name of the variable",
          u"Invert=Runs the actions below if there is no such variable"});
}

bool TPMIfVariableDefined::Execute() {
  const TExpanded name = ExpandRequired(u"Variable Name", FPMVariable);
  const bool isDefined = IsVariableDefined(name.Value), result = isDefined != FInvert;
  LogInfo(u"Variable ", name, isDefined ? u" is defined." : u" is not defined.");
  if (FFailIfNotDefined && !result)
    Fail(isDefined ? u"Failing because variable is already defined."
                   : u"Failing because variable is not defined.");
  return Decide(result);
}

}  // namespace Orvane
