#include "PlugIns/FileAndMiscPackage/Misc/RandomNumber.h"

#include "Runtime/Numbers.h"

#include <random>

namespace Orvane::Files {

void TPMRandomNumberAction::Describe(ClassBuilder<TPMRandomNumberAction>& c) {
  using T = TPMRandomNumberAction;
  c.Base<TPMAction>().Title(u"Generate Random Number").HelpPage(9000, u"Plugins\\GenerateRandomNumber.html");
  c.Published(u"Variable", &T::FVariable);
  c.Published(u"RandInt", &T::FRandInt).Default();
  c.Published(u"LowerRange", &T::FLowerRange).Default();
  c.Published(u"Range", &T::FRange).Default();
  c.Help({u"LowerRange=The least whole number. Others are between 0 and 1",
          u"Range=For whole numbers: they stay below it, unless it equals the lower range"});
  c.Required(u"Variable", u"Variable has not been specified", &T::FVariable);
}

Text TPMRandomNumberAction::GetFormattedDescription() const {
  const Text range = FRandInt ? Concat({IntToText(FLowerRange), u" to ", IntToText(FRange)}) : Text(u"0.0 to 1.0");
  return Concat({GetActionName(), u" [ ", range, u" -> ", FVariable, u" ]"});
}

bool TPMRandomNumberAction::Execute() {
  if (FVariable.empty()) Fail(u"Variable has not been set");
  if (FRandInt && FRange < FLowerRange) Fail(u"Lower range cannot be greater than Upper range");
  std::random_device source;
  Variant number;
  if (FRandInt) number = std::uniform_int_distribution(FLowerRange, FRange - (FRange > FLowerRange))(source);
  else number = std::uniform_real_distribution(0.0, 1.0)(source);
  SetVariable(FVariable, number);
  LogSuccess(FVariable, u" set to ", number.ToText());
  return true;
}

void RandomNumberPage(PageBuilder& p) {
  constexpr int64_t greatest = INT32_MAX - 1;
  p.Section(u"Random number type");
  p.Radio(u"RandInt", u"True", u"Integer");
  p.Radio(u"RandInt", u"False", u"Real");
  p.Section(u"Range");
  p.Spin(u"LowerRange", 0, greatest, u"Lower range (minimum value)");
  p.Spin(u"Range", 0, greatest, u"Upper range (maximum value)");
  p.Section(u"Output");
  p.VariableList(u"Variable", u"Save random number to variable");
}

}  // namespace Orvane::Files
