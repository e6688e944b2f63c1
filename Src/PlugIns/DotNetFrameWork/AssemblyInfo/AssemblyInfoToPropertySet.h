#pragma once

#include "Core/BuiltInActions/PropertySets/PropertySetActions.h"
#include "Forms/PropertyPage.h"

namespace Orvane::DotNet {

// Reads the version and the other attributes of an assembly from its source into a property set.
class TAssemblyInfoToPropSetAction : public TPropertySetBaseAction {
public:
  static void Describe(ClassBuilder<TAssemblyInfoToPropSetAction>& c);
  Text GetFormattedDescription() const override;

protected:
  bool DoPropertySetOperation(TPMPropertySetObject& set) override;

private:
  using TValues = std::vector<std::pair<Text, Text>>;  // by the names of their properties
  TValues ReadValues(const TExpanded& file) const;
  void ReadAssemblyVersion(TValues& values, TextView prefix, const Text& text) const;
  void Assign(TPMPropertySetObject& set, const TValues& values);

  Text FAssemblyInfoPath;
  bool FFailIncompleteVersion = true, FFailNoProperties = true;
};
void AssemblyInfoToPropertySetPage(PageBuilder& p);

}  // namespace Orvane::DotNet
